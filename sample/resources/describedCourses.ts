/*
 * Turns short descriptions of courses into rows of the sample world. The builders only put
 * together plain objects and leave the world alone; `addCourse` then writes the course, its
 * invitations, its modules and their cards, and `addCard` adds the question and choices of a card.
 * Rows go in from the outside inwards, as each needs the id of the one that holds it. The invited
 * groups and the editor who owns the lesson videos have to be in the world before that.
 */
import type { CourseRole } from '../../src/domain/courses'
import { dayOf } from '../figures'
import type { World } from '../kit'
import type { Course, CourseCard, CourseMod } from './courses'
import type { Choice, Question } from './questions'
import { HORIZONTE } from './institutions'

/** A course of the sample institution, as its seeds write it down. */
export interface DescribedCourse extends Partial<Omit<Course, 'id'>> {
  name: string
  description: string
  mods: DescribedMod[]
  /** The teams that take part, and those that moderate it. */
  participants?: string[]
  graders?: string[]
}

interface DescribedMod extends Partial<Omit<CourseMod, 'id'>> {
  name: string
  cards: DescribedCard[]
}

/**
 * Mixes columns of a card, which go into its row as they stand, with shorthands such as `lesson`
 * or `page`, which `addCard` translates.
 */
interface DescribedCard extends Partial<Omit<CourseCard, 'id'>> {
  cardType: CourseCard['cardType']
  /** The subject of a lesson that is shown. */
  lesson?: string
  /** It isn't there yet. */
  isPending?: boolean
  /** A page that is embedded. */
  page?: string
  /** In days from now. */
  opensIn?: number
  question?: Pick<Question, 'kind' | 'text'>
  /** Stands below the question. */
  explanation?: string
  /**
   * Their order counts: it gives the positions, and `theme` refers to it.
   */
  choices?: DescribedChoice[]
}

interface DescribedChoice extends Partial<Omit<Choice, 'id'>> {
  text: string
  /** The place of its theme among the choices. */
  theme?: number
}

type More = Partial<DescribedCard>

/**
 * `more` is spread last, here as in the other builders, so it can replace whatever was set before
 * it.
 */
export const guidance = (title: string, text: string, more?: More): DescribedCard => ({
  cardType: 'guidance',
  title,
  text,
  ...more,
})

/** Whatever has a title, a description and something to open. */
export const material = (
  cardType: CourseCard['cardType'],
  title: string,
  description: string,
  more?: More,
): DescribedCard => ({ cardType, title, description, ...more })

/**
 * An empty text stays empty instead of becoming an empty paragraph. The text isn't escaped, so it
 * may hold markup.
 */
const question = (
  kind: Question['kind'],
  text: string,
  choices: DescribedChoice[],
  more?: More,
): DescribedCard => ({
  cardType: 'question',
  question: { kind, text: text && `<p>${text}</p>` },
  choices,
  ...more,
})

/** Each answer with what it scores: the right one 100. */
export const pickOne = (
  kind: 'multiple_choice' | 'placement',
  text: string,
  answers: [text: string, percent: number, explanation?: string][],
  more?: More,
) =>
  question(
    kind,
    text,
    answers.map(([text, percent, explanation]) => ({ text, percent, explanation })),
    more,
  )

/** Each statement with what is expected, and what is said of a right and of a wrong answer. */
export const judgeEach = (
  kind: 'checklist' | 'true_or_false',
  text: string,
  statements: [text: string, expected: boolean, right?: string, wrong?: string][],
  more?: More,
) =>
  question(
    kind,
    text,
    statements.map(([text, trueOrFalse, explanation, explanationWrongAnswer]) => ({
      text,
      trueOrFalse,
      explanation,
      explanationWrongAnswer,
      percent: 100,
    })),
    more,
  )

/** The items below the theme to which each belongs. */
export function matchColumns(
  text: string,
  columns: Record<string, [text: string, explanation?: string][]>,
  more?: More,
) {
  // Keys and values of an object come in the same order, so the index of a list below is also the
  // index of its theme here.
  const themes = Object.keys(columns).map((text) => ({ text, bColumn: false }))
  // With the columns A: [x, y] and B: [z] the choices are A, B, x, y, z, where x and y have theme
  // 0 and z has theme 1.
  const items = Object.values(columns).flatMap((list, theme) =>
    list.map(([text, explanation]) => ({ text, explanation, theme, bColumn: true, percent: 100 })),
  )
  // Themes have to come first: `addCard` finds a theme by its index among the choices already
  // added.
  return question('ab_columns', text, [...themes, ...items], more)
}

/**
 * Unlike in `matchColumns`, the criteria aren't tied to a theme; `bColumn` alone tells the two
 * apart.
 */
export const fillForm = (text: string, themes: string[], criteria: string[], more?: More) =>
  question(
    'form',
    text,
    [
      ...themes.map((text) => ({ text, bColumn: false })),
      ...criteria.map((text) => ({ text, bColumn: true })),
    ],
    more,
  )

export const writeText = (text: string, more?: More) => question('open_question', text, [], more)

const DAY = 24 * 60 * 60 * 1000
const dayFromNow = (days: number) => dayOf(new Date(Date.now() + days * DAY))

/** A frame, as services for link previews write it. */
export const frameOf = (address: string) =>
  `<div style="left: 0; width: 100%; height: 0; position: relative; padding-bottom: 56.25%;"><iframe src="${address}" style="top: 0; left: 0; width: 100%; height: 100%; position: absolute; border: 0;" allowfullscreen></iframe></div>`

/** What has to be watched to its end is short. */
function addVideo(world: World, subject: string, { title, mandatory }: DescribedCard, isPending: boolean) {
  // Also serves as `availableAt`, so a video that isn't pending has been available since it was
  // created.
  const createdAt = new Date(Date.now() - 30 * DAY)
  return world.videos.add({
    userId: world.users.where('email', 'editora@escola.example')[0].id,
    institutionId: HORIZONTE,
    title: title ?? '',
    description: '',
    createdAt,
    duration: mandatory ? 7 : 52,
    subject,
    isShort: mandatory ?? false,
    availableAt: isPending ? null : createdAt,
    scheduledAt: null,
  }).id
}

type AddressOf = (path: string) => string

function addCard(
  world: World,
  addressOf: AddressOf,
  courseModId: number,
  position: number,
  described: DescribedCard,
) {
  // Takes the shorthands out, so that `fields` holds just columns and can be spread into the row.
  const {
    lesson,
    isPending = false,
    page,
    opensIn,
    question,
    explanation,
    choices = [],
    ...fields
  } = described
  const { externalLink = null } = fields
  // The defaults come before `fields` and give way to it. Module, position and link come after it:
  // the first two can't be overridden, and a link that starts with a slash goes through
  // `addressOf` first. A lesson's video is added while this row is being put together, so its id
  // is there in time.
  const { id: courseCardId } = world.courseCards.add({
    title: null,
    description: null,
    text: null,
    html: null,
    iframelyHtml: page ? frameOf(addressOf(page)) : null,
    templateFileUrl: null,
    mentorGuidance: null,
    publishedAt: opensIn ? dayFromNow(opensIn) : null,
    hasComments: {},
    hasRecurrency: false,
    mandatory: null,
    videoId: lesson ? addVideo(world, lesson, described, isPending) : null,
    ...fields,
    courseModId,
    position,
    externalLink: externalLink?.startsWith('/') ? addressOf(externalLink) : externalLink,
  })
  // Without a question there is nothing to attach choices to, so an explanation or choices given
  // alone are dropped.
  if (!question) return
  const { id: questionId } = world.questions.add({ courseCardId, position: 1, explanation, ...question })
  // The ids of the choices so far, by index, to turn the place of a theme into the id of its row.
  const added: number[] = []
  choices.forEach(({ theme, ...choice }, index) => {
    // Compared with undefined because 0 is a valid place. In the example of `matchColumns`, z is
    // the fifth choice and gets the id of the second, B.
    const aColumnId = theme === undefined ? undefined : added[theme]
    added.push(world.choices.add({ questionId, position: index + 1, aColumnId, ...choice }).id)
  })
}

/** Its modules and activities are published, unless they say otherwise. */
export function addCourse(world: World, described: DescribedCourse, addressOf: AddressOf = (path) => path) {
  // The defaults apply when nothing is given; an empty list invites nobody.
  const { mods, participants = ['Turma da manhã'], graders = ['Mentoria'], ...fields } = described
  const course = world.courses.add({
    institutionId: HORIZONTE,
    published: true,
    public: false,
    videoUrl: null,
    level: null,
    duration: null,
    activitiesRecurrency: null,
    feedbackRecurrencyAttempts: false,
    instructors: [],
    styleType: 'color',
    styleValue: '#106094',
    createdAt: new Date(Date.now() - 300 * DAY),
    updatedAt: new Date(Date.now() - 5 * DAY),
    ...fields,
  })
  // The destructuring throws when no group has the name, so a misspelt team stops the seeding.
  const invite = (names: string[], role: CourseRole) => {
    for (const name of names) {
      const [{ id: groupId }] = world.groups.where('name', name)
      world.invitedGroups.add({ courseId: course.id, groupId, role, isIn: true })
    }
  }
  invite(participants, 'participant')
  invite(graders, 'grader')
  mods.forEach(({ cards, ...mod }, index) => {
    // Positions start at 1. What the module says comes last and wins over these defaults.
    const row = { courseId: course.id, position: index + 1, published: true, description: null, ...mod }
    const { id } = world.courseMods.add(row)
    cards.forEach((card, index) => addCard(world, addressOf, id, index + 1, card))
  })
  return course
}
