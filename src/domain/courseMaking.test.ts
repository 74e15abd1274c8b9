/*
 * Pins down when an activity is complete, what a course still lacks, when its activities are
 * locked and whether a new course was touched. Small builders make cards, modules and courses with
 * just the fields a case needs. The cards whose completeness is settled first serve again as the
 * whole and the partial content of the modules.
 */
import { expect, test } from 'vitest'
import {
  createCourse,
  isCardComplete,
  isLocked,
  isUntouched,
  whatIsMissing,
  type Course,
  type CourseCard,
  type CourseMod,
} from './courses'

/**
 * The cast takes whatever fields come, so the compiler won't notice a misspelt one here.
 */
const card = (cardType: string, fields: object = {}) => ({ id: 1, cardType, ...fields }) as CourseCard
/**
 * Ids come from the index, so the first choice has the id 0.
 */
const ask = (kind: string, text: string, ...choices: string[]) =>
  card('question', { $question: { id: 1, kind, text, $choices: choices.map((text, id) => ({ id, text })) } })
const title = 'Leia'

// In each pair the second card lacks something that its kind needs, such as a text, a link, an
// available medium or a second filled choice. The file has its link but no title. Rows with
// undefined check the complete card alone: a presentation, a question card without its question,
// and a kind that isn't known all count as complete.
test.each([
  [card('guidance', { title, text: '<p>Oi</p>' }), card('guidance', { title })],
  [card('embed', { title, text: 'x', iframelyHtml: '<iframe>' }), card('embed', { title, text: 'x' })],
  [
    card('external_activity', { title, description: 'x', externalLink: 'https://a.example' }),
    card('external_activity', { title, description: 'x' }),
  ],
  [
    card('video', { title, $medium: { available: true } }),
    card('video', { title, $medium: { available: false } }),
  ],
  [
    card('audio', { title, externalLink: 'https://a.example' }),
    card('file', { externalLink: 'https://a.example' }),
  ],
  [ask('open_question', 'Por quê?'), ask('open_question', '')],
  [ask('form', 'Avalie', 'Tema'), ask('form', 'Avalie')],
  [ask('placement', 'Qual?', 'Este', 'Aquele'), ask('placement', 'Qual?', 'Este', '')],
  [card('presentation'), undefined],
  [card('question'), undefined],
  [card('of_tomorrow'), undefined],
])('an activity is complete once learners can work with it', (complete, incomplete) => {
  expect(isCardComplete(complete)).toBe(true)
  if (incomplete) expect(isCardComplete(incomplete)).toBe(false)
})

const mod = (published: boolean, ...$courseCards: CourseCard[]) => ({ published, $courseCards }) as CourseMod
const course = (...$courseMods: CourseMod[]): Course => ({ ...createCourse(), $courseMods })
/**
 * A presentation is complete without any fields, while a guidance without title and text isn't.
 */
const [whole, part] = [card('presentation'), card('guidance')]

// Unpublished modules don't count: alone they leave the course without activities, and in the last
// row neither the partial card nor the empty module is held against it. A published module without
// cards is reported even beside a filled one.
test.each([
  ['activities', course()],
  ['activities', course(mod(false))],
  ['activities', course(mod(true, whole), mod(true))],
  ['contents', course(mod(true, whole, part))],
  [undefined, course(mod(true, whole), mod(false, part), mod(false))],
])('a course lacks %s', (missing, course) => expect(whatIsMissing(course)).toBe(missing))

test('activities are locked while learners have both their module and the course', () => {
  const published = { ...course(), published: true }
  expect(isLocked(published, mod(true))).toBe(true)
  expect(isLocked(published, mod(false))).toBe(false)
  expect(isLocked(course(), mod(true))).toBe(false)
})

test('a new course is untouched until something has come to it', () => {
  // This is the state to compare with. Null instructors must equal its empty list.
  const created = { ...course(), name: 'Novo curso', instructors: [], feedbackRecurrencyAttempts: false }
  // The server leaves out what is empty.
  expect(isUntouched({ ...created, description: '', instructors: null, level: null }, created)).toBe(true)
  // Each change is laid over the new course by itself, so one alone has to be enough, even a
  // module without cards.
  for (const change of [
    { name: 'Leitura' },
    { public: true },
    { instructors: [{ name: 'Ana' }] },
    { $courseMods: [mod(true)] },
  ])
    expect(isUntouched({ ...created, ...change }, created)).toBe(false)
})
