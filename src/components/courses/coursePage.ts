import type { CourseMode } from '@/domain/courseModes'
import type { Course } from '@/domain/courses'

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
