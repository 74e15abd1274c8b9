import { findAnswer, type GivenAnswer } from '@/domain/courseAnswers'
import { findCard, type Course } from '@/domain/courses'
import { joinLines, joinTexts } from '@/helpers/joinTexts'
import { path } from '@/helpers/path'
import { readTogether } from '@/helpers/readTogether'
import { snakeKeys } from '@/helpers/stringHelpers'
import { apiClient } from '@/services/clients'
import { ErrorForUser } from '@/services/failures'
import { isOutage, type HttpResult } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import type { Waiting } from '../../pendingSender'
import { ask } from '../../send'
import { isDeleted } from '../../sharedRecords'
import type { ModuleContext } from '../../typing'

/** An answer on its way to the server. */
export interface AnswerChange extends GivenAnswer, Omit<Waiting, 'value'> {
  value: GivenAnswer['value']
  confirmed?: GivenAnswer['value']
  place: { courseId: number; modId: number; cardId: number; questionId: number }
  /** Where its course is read. */
  path: string
  /** What its writer calls it. */
  title?: string
}

const readOnce = readTogether()

/** All that are sent together learn from one request what the server has. */
const readAt = (path: string): Promise<Course> =>
  readOnce(path, async () => {
    const include = 'course_mods,course_mods.course_cards,course_mods.course_cards.answers'
    return readResource<Course>(await ask(apiClient.get(path, { include })), 'courses')!
  })

/**
 * The cycle in which it was begun can be gone: its course is still there for whoever takes it without one. For all others it is
 * gone, too.
 */
async function readCourse({ path: begun, place }: AnswerChange): Promise<Course> {
  const own = path`courses/${place.courseId}`
  try {
    return await readAt(begun)
  } catch (failure) {
    if (isOutage(Object(failure)) || begun === own) throw failure
    return readAt(own).catch((second) => {
      throw isOutage(Object(second)) ? second : failure
    })
  }
}

const closedText =
  'Esta atividade não está disponível agora. Seu texto está guardado neste aparelho e volta com ela.'

/** What the server has of it. A text whose activity is gone fails as deleted. */
export async function readGiven(change: AnswerChange) {
  const isText = joinOf(change) !== undefined
  const refuse = (status: number) => ({ ok: false, status, problem: 'CLIENT_ERROR' }) satisfies HttpResult
  const closed = () => Object.assign(new ErrorForUser(closedText), { status: 422 })
  const course = await readCourse(change).catch((failure) => {
    throw isText && Object(failure).status === 403 ? closed() : failure
  })
  const card = findCard(course, change.cardId)
  const answer = findAnswer(card?.$answers ?? [], change)
  const value = answer?.[change.field] ?? null
  // Sent, it would be refused, at each start anew. It waits until its course is opened.
  if (isText && value !== change.value) {
    if (!card) throw refuse(404)
    const mod = course.$courseMods.find(({ $courseCards }) => $courseCards.includes(card))
    if (!card.published || !mod?.published) throw closed()
    if (card.finished) throw refuse(422)
  }
  return { value, answerId: answer?.id }
}

/** Cells of a form hold plain text. */
export const joinOf = ({ field, key }: GivenAnswer) =>
  field !== 'text' ? undefined : Object.keys(key).length ? joinLines : joinTexts

/** Cells of a form are named by texts. */
const paramsOf = ({ key, field, value }: GivenAnswer) => ({
  ...Object.fromEntries(
    Object.entries(snakeKeys(key)).map(([name, id]) => [name, field === 'text' ? String(id) : id]),
  ),
  ...snakeKeys({ [field]: value }),
})

export async function deliverAnswer(
  dispatch: ModuleContext['dispatch'],
  change: AnswerChange,
  learn: (news: Partial<AnswerChange>) => void,
) {
  const { place, value, answerId } = change
  const root = { root: true } as const

  if (value === null) {
    if (answerId) await dispatch('courses/questions/deleteAnswer', { ...place, answerId }, root)
    return learn({ answerId: null })
  }
  const params = paramsOf(change)
  if (answerId) {
    try {
      return void (await dispatch('courses/questions/updateAnswer', { ...place, answerId, params }, root))
    } catch (failure) {
      // Another device has taken it back.
      if (!isDeleted(failure)) throw failure
      learn({ answerId: null })
    }
  }
  const { answer } = await dispatch('courses/questions/createAnswer', { ...place, params }, root)
  learn({ answerId: answer.id })
}
