import { readDescription, type CourseAttributes } from '@/domain/courses'
import { eachField, eachItem, settle, type Late, type Rule } from '@/domain/late'
import { readAuthors, writeAuthors } from './authors'

type Instructor = NonNullable<CourseAttributes['instructors']>[number]

export const createTexts = () => ({ name: '', description: '', videoUrl: '', level: '', duration: '' })
export type CourseTexts = ReturnType<typeof createTexts>

/** What a course says of itself, as its editor shows it. */
export interface CourseSettings
  extends
    CourseTexts,
    Pick<CourseAttributes, 'public' | 'activitiesRecurrency' | 'feedbackRecurrencyAttempts'> {
  /** One value: a colour is no picture of the gallery. */
  cover: Pick<CourseAttributes, 'styleType' | 'styleValue'>
  instructors: Instructor[]
}

/** Of a text that was sent from here: what the server has made of it, and what was typed. */
export type SentTexts = Partial<Record<keyof CourseTexts, { stored: string; typed: string }>>

/** What was typed here reads as it was typed. */
export function readSettings(course: CourseAttributes, sent: SentTexts = {}): CourseSettings {
  const read = (name: keyof CourseTexts) => {
    const stored = course[name] ?? ''
    if (sent[name]?.stored === stored) return sent[name].typed
    return name === 'description' ? readDescription(stored) : stored
  }
  return {
    name: read('name'),
    description: read('description'),
    videoUrl: read('videoUrl'),
    level: read('level'),
    duration: read('duration'),
    public: course.public,
    activitiesRecurrency: course.activitiesRecurrency,
    feedbackRecurrencyAttempts: course.feedbackRecurrencyAttempts,
    cover: { styleType: course.styleType, styleValue: course.styleValue },
    instructors: writeAuthors(readAuthors(course.instructors)),
  }
}

/** With the names of the course. */
export const attributesOf = ({ cover, ...settings }: Partial<CourseSettings>): Partial<CourseAttributes> => ({
  ...settings,
  ...cover,
})

const nameOf = ({ name, thumbUrl }: Instructor) => name || String(thumbUrl)

const joinInstructors: Rule<Instructor[]> = (change, theirs) => {
  const { value, unsent = [] } = eachItem(nameOf)(change, theirs)
  return { value: value.map((one) => unsent.find((own) => own && nameOf(own) === nameOf(one)) ?? one) }
}

/** What was changed here, laid over what others have settled meanwhile. */
export function joinSettings(change: Late<CourseSettings>, theirs: CourseSettings): CourseSettings {
  const { value, unsent } = settle(
    change,
    theirs,
    eachField<CourseSettings>({ instructors: joinInstructors }),
  )
  return { ...value, ...unsent }
}
