import { unsentAnswer } from '@/domain/courseAnswers'
import { stageTypes } from '@/domain/processes'
import { unsentComment } from '@/domain/ratedItems'
import { isEmpty, type UnsentText } from '@/domain/unsentTexts'
import { storage } from '@/platform/storage'
import { keysOf } from './keptChanges'
import type { KeptDraft } from './keptDraft'
import { joinOf, type AnswerChange } from './modules/courses/answers'
import type { RatedChange } from './ratedDelivery'

export type KeptChange = RatedChange | AnswerChange
type Texts = Readonly<Record<string, string>>
type NamedText = UnsentText & { name: string }

/** Choices have none. */
function readChange(change: KeptChange): NamedText | undefined {
  if ('kind' in change) return change.kind === 'comment' ? unsentComment(change) : undefined
  return joinOf(change) && unsentAnswer(change)
}

/** Cells of a form hold plain text. */
const readUnsent = (texts: Texts, places: Texts = {}): NamedText[] =>
  Object.entries(texts).map(([name, text]) => {
    const [type] = name.split('/')
    const place = places[name] ?? (type in stageTypes ? stageTypes[type as 'feedbacks'].title : 'Resposta')
    return { name, place, text, isPlain: /^answers\/\d+\/\d/.test(name) }
  })

/** Grades, and comments on activities, are plain text. */
function readDraft(name: string, { title, form }: KeptDraft): NamedText {
  const { draft } = form
  const isPlain = typeof draft !== 'string'
  return { name, place: title, text: isPlain ? draft.text : draft, isPlain }
}

/**
 * All that this device alone has of a user, in any institution: the texts, and whether there is anything else. `here` is what
 * this page knows, for the device can be full.
 */
export function findKeptTexts(userId: number, here: { changes: KeptChange[]; unsent: Texts }) {
  const found: (NamedText | undefined)[] = [...here.changes.map(readChange), ...readUnsent(here.unsent)]
  for (const key of keysOf(userId)) {
    const [, , , part, ...name] = key.split('/')
    const kept = storage.get<never>(key)
    if (!kept) continue
    if (part === 'drafts') found.push(readDraft(name.slice(0, -1).join('/'), kept))
    else if (part !== 'unsent') found.push(...(kept as KeptChange[]).map(readChange))
    else if (name[0] === 'texts')
      found.push(...readUnsent(kept, storage.get(key.replace(/texts$/, 'places'))))
  }
  const texts = found.filter((one) => one !== undefined && !isEmpty(one)) as NamedText[]
  // The device knows what some of the same are called.
  const distinct = new Map(texts.map((one) => [`${one.name} ${one.text}`, one]))
  return { texts: [...distinct.values()], hasOthers: texts.length < found.length }
}
