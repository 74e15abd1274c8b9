import { readDescription, settledNames, type CourseAttributes, type SettledCourse } from '@/domain/courses'
import { eachField, eachItem, keepMine, settle, type Late } from '@/domain/late'
import { escapeHtml } from '@/helpers/html'
import { readAuthors, writeAuthors } from './authors'

type Instructor = NonNullable<CourseAttributes['instructors']>[number]

export const createTexts = () => ({ name: '', description: '', videoUrl: '', level: '', duration: '' })
export type CourseTexts = ReturnType<typeof createTexts>

type Cover = Pick<CourseAttributes, 'styleType' | 'styleValue'>
type Settled = Partial<Omit<SettledCourse, keyof CourseTexts | keyof Cover | 'instructors' | 'published'>>

/** What a course says of itself, as its editor shows it. Its publication is saved on its own. */
export interface CourseSettings extends CourseTexts, Settled {
  /** One value: a colour is no picture of the gallery. */
  cover: Cover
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
  const names = Object.keys(createTexts()) as (keyof CourseTexts)[]
  const shown = settledNames.filter((name) => name !== 'published')
  const settled: Partial<SettledCourse> = Object.fromEntries(shown.map((name) => [name, course[name]]))
  const { styleType, styleValue, instructors, ...others } = settled
  return {
    ...others,
    ...(Object.fromEntries(names.map((name) => [name, read(name)])) as CourseTexts),
    cover: { styleType, styleValue },
    instructors: writeAuthors(readAuthors(instructors)),
  }
}

/** Some texts would be taken for markup, such as one about the tags of a page. */
const writeDescription = (text: string) =>
  readDescription(text) === text ? text : `<p>${escapeHtml(text).replace(/\n/g, '<br>')}</p>`

/** With the names of the course. */
export function attributesOf({ cover, ...settings }: Partial<CourseSettings>): Partial<CourseAttributes> {
  const { description } = settings
  return {
    ...settings,
    ...(description !== undefined && { description: writeDescription(description) }),
    ...cover,
  }
}

const nameOf = ({ name, thumbUrl }: Instructor) => name || String(thumbUrl)

/** What was changed here, laid over what others have settled meanwhile. */
export function joinSettings(change: Late<CourseSettings>, theirs: CourseSettings): CourseSettings {
  return settle(
    change,
    theirs,
    eachField<CourseSettings>({ instructors: eachItem(nameOf, keepMine) }, keepMine),
  ).value
}
