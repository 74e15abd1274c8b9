import { readLines } from '@/helpers/plainText'

/** An answer that can be picked. */
export interface Choice {
  id: number
  text: string
  explanation: string | null
  /** What picking it scores. */
  percent: number
  /** The later question that follows it in place of the next one. */
  questionOverrideId: number | null
  position: number
  tags?: string[]
}

/** Its text and its explanation are markup. */
export interface Question {
  id: number
  text: string
  explanation: string | null
  kind: 'placement'
  position: number
  $choices: Choice[]
}

/** What a score is called from one whole percentage to another, both included. */
export interface LevelingRule {
  id: number
  type: string
  name: string
  minPercentage: number
  maxPercentage: number
  position: number
}

/** A competency: its questions, and the results that they lead to. */
export interface LevelingMod {
  id: number
  type: string
  name: string
  description: string | null
  position: number
  $questions: Question[]
  $levelingFormRules: LevelingRule[]
}

/** A leveling questionnaire. Lists bring of its relations what was asked for, and mere ids of all others. */
export interface Leveling {
  /** 0 until it is there. */
  id: number
  type: string
  name: string | null
  description: string | null
  updatedAt?: Date | string
  $levelingMods: LevelingMod[]
  $levelingFormRules: LevelingRule[]
  /** Those that use it. While there are any, it can't change. */
  $cycles?: { id: number }[]
}

type Identification = { name?: string | null; description?: string | null }

export const createLeveling = (): Leveling => ({
  id: 0,
  type: 'levelingForms',
  name: '',
  description: '',
  $levelingMods: [],
  $levelingFormRules: [],
  $cycles: [],
})

export const levelingName = ({ name }: Pick<Leveling, 'name'>): string =>
  name?.trim() || 'Nivelamento sem nome'

/** An editor that was closed in the middle leaves questions and answers without one. */
const hasText = ({ text }: Pick<Question | Choice, 'text'>) => Boolean(text?.trim())

const isAnswerable = (question: Question) =>
  hasText(question) && question.$choices.length > 0 && question.$choices.every(hasText)

/** Cycles can use it. Whether its results cover every score is another question. */
export const isComplete = ({ $levelingMods: mods, $levelingFormRules: rules }: Leveling) =>
  mods.length > 0 &&
  rules.length > 0 &&
  mods.every(({ $questions }) => $questions.length > 0 && $questions.every(isAnswerable))

/** Nothing has come to what it was created with. */
export const isUntouched = (leveling: Leveling, { name, description }: Identification) =>
  (leveling.name ?? '') === (name ?? '') &&
  (leveling.description ?? '') === (description ?? '') &&
  !leveling.$levelingMods.length &&
  !leveling.$levelingFormRules.length

type Bounds = Pick<LevelingRule, 'minPercentage' | 'maxPercentage'>

/** 100 when separate intervals cover every whole percentage from 0 on. */
export const coverage = (rules: readonly Bounds[]) =>
  rules.reduce(
    (sum, { minPercentage, maxPercentage }) => sum + maxPercentage - minPercentage + 1,
    rules.length ? -1 : 0,
  )

/** What a score is called. Its decimals don't count; where several rules hold it, the first names it. */
export const ruleAt = <Rule extends Bounds>(rules: readonly Rule[], score: number): Rule | undefined =>
  rules.find(
    ({ minPercentage, maxPercentage }) =>
      minPercentage <= Math.trunc(score) && Math.trunc(score) <= maxPercentage,
  )

/** A result as it is being typed; a new one has no id. */
export interface RuleDraft {
  id?: number
  name: string
  minPercentage: number | string
  maxPercentage: number | string
}

const wholeNumber = (lowest: number, highest: number) => (value: number | string) =>
  /^\d+$/.test(String(value).trim()) && Number(value) >= lowest && Number(value) <= highest

export const isMinimum = wholeNumber(0, 99)
export const isMaximum = wholeNumber(1, 100)

/** It holds what was typed. */
export const isRuleOf = (draft: RuleDraft, { name, minPercentage, maxPercentage }: LevelingRule): boolean =>
  name === draft.name.trim() &&
  minPercentage === Number(draft.minPercentage) &&
  maxPercentage === Number(draft.maxPercentage)

/** What is amiss with the name of a result, among those that stand beside it. */
export function nameFault({ id, name }: RuleDraft, rules: readonly LevelingRule[]): string | undefined {
  const plain = (text: string) => text.trim().toLocaleLowerCase('pt-BR')
  if (!plain(name)) return 'Nome é obrigatório'
  const isTaken = rules.some((other) => other.id !== id && plain(other.name) === plain(name))
  return isTaken ? 'Já existe uma regra com o mesmo nome' : undefined
}

/** What is amiss with its interval. */
export function intervalFaults(
  { id, minPercentage, maxPercentage }: Omit<RuleDraft, 'name'>,
  rules: readonly (Bounds & { id: number })[],
): string[] {
  const [hasMinimum, hasMaximum] = [minPercentage, maxPercentage].map((value) => String(value).trim() !== '')
  const faults = [
    hasMinimum && !isMinimum(minPercentage) && 'O valor mínimo deve está entre 0 e 99%',
    hasMaximum && !isMaximum(maxPercentage) && 'O valor máximo deve estar entre 1 e 100%',
    !(hasMinimum && hasMaximum) && 'Os valores do intervalo são obrigatórios.',
  ].filter((fault) => fault !== false)
  if (faults.length) return faults

  const [first, last] = [Number(minPercentage), Number(maxPercentage)]
  if (last <= first) return ['Os valor final do intervalo deve ser maior.']
  const isTaken = rules.some(
    (other) => other.id !== id && first <= other.maxPercentage && last >= other.minPercentage,
  )
  return isTaken ? ['O intervalo definido está incluido em um intervalo existente.'] : []
}

export interface LaterQuestion {
  id: number
  /** "2.1 - Como você planeja a leitura?" */
  label: string
}

/** Those that an answer to this question can lead to. */
export function laterQuestions({ $levelingMods }: Leveling, questionId: number): LaterQuestion[] {
  const all = $levelingMods.flatMap(({ $questions }, mod) =>
    $questions.map(({ id, text }, index) => ({ id, text, number: `${mod + 1}.${index + 1}` })),
  )
  const place = all.findIndex(({ id }) => id === questionId)
  if (place < 0) return []
  return all.slice(place + 1).map(({ id, text, number }) => ({ id, label: `${number} - ${readLines(text)}` }))
}

/** Where an answer leads: nowhere when that question is gone, or no longer comes later. */
export const targetOf = ({ questionOverrideId }: Choice, later: readonly LaterQuestion[]) =>
  later.find(({ id }) => id === questionOverrideId)

/** What the server does when questions move or go: an answer whose target no longer comes later leads nowhere. */
export function endLostSkips({ $levelingMods }: Leveling) {
  const questions = $levelingMods.flatMap(({ $questions }) => $questions ?? [])
  const places = new Map(questions.map(({ id }, place) => [id, place]))
  questions.forEach(({ $choices = [] }, place) => {
    for (const choice of $choices) {
      const { questionOverrideId: target } = choice
      if (target && (places.get(target) ?? -1) <= place) choice.questionOverrideId = null
    }
  })
}

/** The 27th choice has none. */
export const letterOf = (index: number) => 'ABCDEFGHIJKLMNOPQRSTUVWXYZ'.charAt(index)
