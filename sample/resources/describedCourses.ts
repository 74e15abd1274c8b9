import type { Course, CourseCard, CourseMod } from './courses'
import type { Choice, Question } from './questions'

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

export interface DescribedCard extends Partial<Omit<CourseCard, 'id'>> {
  cardType: CourseCard['cardType']
  /** The subject of a lesson that is shown. */
  lesson?: string
  /** A page that is embedded. */
  page?: string
  /** In days from now. */
  opensIn?: number
  question?: Pick<Question, 'kind' | 'text'>
  /** Stands below the question. */
  explanation?: string
  choices?: DescribedChoice[]
}

interface DescribedChoice extends Partial<Omit<Choice, 'id'>> {
  text: string
  /** The place of its theme among the choices. */
  theme?: number
}

type More = Partial<DescribedCard>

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

const question = (
  kind: Question['kind'],
  text: string,
  choices: DescribedChoice[],
  more?: More,
): DescribedCard => ({
  cardType: 'question',
  question: { kind, text: `<p>${text}</p>` },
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
      percent: 1,
    })),
    more,
  )

/** The items below the theme to which each belongs. */
export function matchColumns(
  text: string,
  columns: Record<string, [text: string, explanation?: string][]>,
  more?: More,
) {
  const themes = Object.keys(columns).map((text) => ({ text, bColumn: false }))
  const items = Object.values(columns).flatMap((list, theme) =>
    list.map(([text, explanation]) => ({ text, explanation, theme, bColumn: true, percent: 1 })),
  )
  return question('ab_columns', text, [...themes, ...items], more)
}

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
