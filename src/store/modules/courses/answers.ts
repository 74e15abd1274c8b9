import { findAnswer, type GivenAnswer } from '@/domain/courseAnswers'
import { findCard, type Course } from '@/domain/courses'
import { snakeKeys } from '@/helpers/stringHelpers'
import { apiClient } from '@/services/clients'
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
}

/** The last request can have made one, though its answer was lost. */
async function findLost(change: AnswerChange): Promise<number | undefined> {
  const include = 'course_mods,course_mods.course_cards,course_mods.course_cards.answers'
  const result = await ask(apiClient.get(change.path, { include }))
  const card = findCard(readResource<Course>(result, 'courses')!, change.cardId)
  return findAnswer(card?.$answers ?? [], change)?.id
}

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
  const { place, value, hasFailed } = change
  const root = { root: true } as const
  const answerId = change.answerId ?? (hasFailed ? await findLost(change) : undefined)
  if (answerId) learn({ answerId })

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
