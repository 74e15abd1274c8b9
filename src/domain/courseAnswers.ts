import { findCard, plainTitleOf, type Course, type CourseAnswer, type CourseCard } from './courses'
import type { UnsentText } from './unsentTexts'

/** What of an answer is the learner's. The rest tells it from the others of its card. */
type AnswerField = 'choiceId' | 'trueOrFalse' | 'choiceColumnAId' | 'text'
export type AnswerKey = Pick<CourseAnswer, 'choiceId' | 'choiceColumnAId'>

/** One answer of a card, as it is given: nothing takes it back. */
export interface GivenAnswer {
  cardId: number
  /** What it is about: a statement, an item, a cell of a form. Empty where a card has one answer alone. */
  key: AnswerKey
  field: AnswerField
  value: number | boolean | string | null
  /** The one that the server has. */
  answerId?: number | null
}

export const nameOf = ({ cardId, key }: Pick<GivenAnswer, 'cardId' | 'key'>) =>
  [cardId, key.choiceId, key.choiceColumnAId].join('/')

/** Under it stands what could no longer be sent. */
export const unsentName = (answer: Pick<GivenAnswer, 'cardId' | 'key'>) => `answers/${nameOf(answer)}`
export const isUnsentOf = (cardId: number) => (name: string) => name.startsWith(`answers/${cardId}/`)

/** What its writer calls an activity, or a cell of its form. */
export function titleOf(card: CourseCard, key: AnswerKey): string {
  const textOf = (choiceId?: number | null) =>
    card.$question?.$choices?.find(({ id }) => id === Number(choiceId))?.text
  const cell = [textOf(key.choiceColumnAId), textOf(key.choiceId)].filter(Boolean)
  return [plainTitleOf(card), cell.join(': ')].filter(Boolean).join(' – ')
}

export type WrittenAnswer = Pick<GivenAnswer, 'cardId' | 'key' | 'value'> & { title?: string }

/** As its writer reads it where no page shows it. Cells of a form hold plain text. */
export const unsentAnswer = ({ title, value, ...answer }: WrittenAnswer): UnsentText & { name: string } => ({
  name: unsentName(answer),
  place: title ? `Resposta em “${title}”` : 'Resposta',
  text: String(value ?? ''),
  isPlain: Object.keys(answer.key).length > 0,
})

/** What was answered in activities that aren't there any more, and never sent to be judged. */
export const lostAnswers = (before: Course, now: Course): WrittenAnswer[] =>
  before.$courseMods
    .flatMap(({ $courseCards }) => $courseCards)
    .filter((card) => !card.finished && !findCard(now, card.id))
    .flatMap((card) =>
      (card.$answers ?? []).map(({ choiceId, choiceColumnAId, text = null }) => {
        const key = choiceId ? { choiceId, choiceColumnAId } : {}
        return { cardId: card.id, key, value: text, title: titleOf(card, key) }
      }),
    )

export const findAnswer = (answers: readonly CourseAnswer[], { key }: Pick<GivenAnswer, 'key'>) =>
  answers.find((answer) =>
    Object.entries(key).every(([name, id]) => Number(answer[name as keyof AnswerKey]) === Number(id)),
  )

/** Puts what was given over what the card has. */
export function layAnswer(card: CourseCard, given: GivenAnswer) {
  const { key, field, value, answerId } = given
  const answers = card.$answers ?? []
  const held = findAnswer(answers, given)
  const answer: CourseAnswer = { ...held, ...key, [field]: value, id: answerId ?? undefined }
  if (value === null) card.$answers = answers.filter((other) => other !== held)
  else if (held) card.$answers = answers.map((other) => (other === held ? answer : other))
  else card.$answers = [...answers, answer]
}
