import { inject } from 'vue'
import type { CourseMode } from '@/domain/courseModes'
import type { Course } from '@/domain/courses'
import { isCancelled } from '@/services/failures'
import { isOutage } from '@/services/http'

/**
 * What the player of a course is to the activity that it shows, at the desk and on phones. It provides itself as
 * `coursePage`; whatever stands below it takes `CoursePageMixin`.
 */
export interface CoursePage {
  course: Course
  mode: CourseMode
  /** The stage of a process that it belongs to: there its people talk among themselves. */
  stageId?: string
  /** What is told is what the viewer has made of it. */
  isOwn: boolean
  /** The viewer takes the course: he answers, and what he does counts. */
  isLearning: boolean
  /** Says why nobody goes on with its process; empty where it goes on, and outside of one. */
  stopNotice: string
  /** Somebody's grading is only looked at. */
  isPreview?: boolean
  /** How far the learner is, or whoever grades him, in percent. */
  progress?: number

  /** Reads the course again: something of it can be gone, or closed to the viewer. */
  followCourse(): unknown
  /** How often something was said here, or taken back: then counts are out of date. */
  commentChanges: number
  /** The learner has said something about an activity, or taken it back: he may be asked for it. */
  onCommented(): void
  /** He types a comment: on phones all else makes room for it. */
  onWriting(isWriting: boolean): void
  /** Shows what is said of the activity, and puts the cursor there. */
  focusComment(): void
  openComments(): void
}

/** Whoever is refused something may see a course that has changed, or that is closed to them by now: it is read again. */
export function useRefusals() {
  const page = inject<CoursePage | undefined>('coursePage', undefined)
  return {
    followRefusal(failure: unknown) {
      if (!isCancelled(failure) && !isOutage(Object(failure))) page?.followCourse()
    },
  }
}
