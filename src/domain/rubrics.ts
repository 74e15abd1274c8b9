import { changesSince } from '@/helpers/changes'
import { eachField, eachItem, keepMine, settle, type Rule } from './late'
import type { Level, Scale } from './scales'

/** What the server names of related records. */
interface Link {
  id: string
  type: string
}

interface Removable {
  /** Missing until it is saved. */
  id?: string | null
  /** Taken out in the editor; the next save removes it. */
  _destroy?: boolean
}

/** A competency or a criterion, in the state that the editor has brought it to. */
interface Item extends Removable {
  /** Given to what was added or changed, until the server has taken it. */
  temporaryId?: string
  /** The `temporaryId` under which it was added. Rows and dialogs that knew it then find it by that. */
  key?: string
  name: string | null
  description?: string | null
  /** Its place as the server keeps it. New items have none. */
  number?: number
  /** Its row is open. */
  openedTab?: boolean
  /** What it was before it was changed here: of all that is still the same, others may have made something else. */
  read?: Omit<Item, 'read'> & Pick<Criterion, 'examples' | 'evaluationScales'>
}

/** What one level of the scale looks like for a criterion. */
export interface LevelDescription {
  id?: string
  level: number
  levelName: string
  descriptors?: string[]
}

export interface Criterion extends Item {
  examples?: string[]
  evaluationScales?: LevelDescription[]
  /** The `id` or `temporaryId` of its competency, when the editor hands it back. */
  competencyId?: string
}

export interface Competency extends Item {
  criteria?: Criterion[]
  wasCriteriaChanged?: boolean
}

export interface RubricChoice {
  id: number
  type: string
  text: string | null
  [key: string]: unknown
}

/** A checklist or a selection list. */
export interface RubricQuestion {
  id: number
  type: string
  kind: 'checklist' | 'multiple_choice'
  text: string | null
  $choices?: RubricChoice[]
  [key: string]: unknown
}

/** An observation form: what mentors look at in a lesson, and on which scale they rate it. */
export interface Rubric {
  id: string | number | null
  name: string | null
  description: string | null
  /** Without competencies. It is settled when the form is made. */
  byCriteria?: boolean
  /** The scale itself, or what names it. */
  scale?: Partial<Scale> | { data?: Link | null } | null
  competencies: Competency[]
  /** In a form by competencies those of all of them, as the server had them last. */
  criteria: Criterion[]
  checklists: RubricQuestion[]
  selectionLists: RubricQuestion[]
  withoutCriteria?: boolean
  updatedAt?: Date | string
  /** Those that use it. */
  cycles?: { data?: Link[] }
}

/** What the list of forms tells of each. */
export interface RubricEntry extends Pick<Rubric, 'name' | 'description' | 'byCriteria'> {
  id: string
  /** It can't be used yet. */
  withoutCriteria: boolean
  cycles?: { data?: Link[] }
  scale?: { data?: Link | null }
  competencies?: { data?: Link[] }
  criteria?: { data?: Link[] }
  checklists?: { data?: Link[] }
  selectionLists?: { data?: Link[] }
}

/** A ticked item of a checklist, or the chosen one of a selection list. */
export interface RubricAnswer {
  answerId: string
  choiceId: number
  growthProcessId: number
  growthStageType: string
  rubricQuestionType: RubricQuestion['kind']
  rubricQuestionId: number
  rubricId: number
}

export const createRubric = (): Rubric => ({
  id: null,
  name: null,
  description: null,
  scale: {},
  competencies: [],
  criteria: [],
  checklists: [],
  selectionLists: [],
})

export const rubricName = ({ name }: Pick<Rubric, 'name'>): string => name?.trim() || 'Formulário sem nome'

/** While there are any, it can't change. */
export const countCycles = ({ cycles }: Pick<Rubric, 'cycles'>) => cycles?.data?.length ?? 0

export function scaleIdOf({ scale }: Pick<Rubric, 'scale'>): string | undefined {
  if (!scale) return undefined
  return ('data' in scale ? scale.data?.id : (scale as Partial<Scale>).id) || undefined
}

export const kept = <T extends Removable>(items: readonly T[] = []) =>
  items.filter(({ _destroy }) => !_destroy)

interface Structure {
  byCriteria?: boolean
  criteria?: readonly Removable[]
  competencies?: readonly (Removable & { criteria?: readonly Removable[] })[]
}

const criteriaOf = ({ byCriteria, criteria, competencies }: Structure) =>
  kept(byCriteria ? criteria : kept(competencies).flatMap(({ criteria = [] }) => criteria))

/** Without any a form can't be used. With one its scale stays, for every criterion describes the levels. */
export const hasCriteria = (form: Structure): boolean => criteriaOf(form).length > 0

/** Nobody can choose another scale any more. */
export const isScaleSettled = (form: Structure): boolean => criteriaOf(form).some(({ id }) => id)

/** Finds an item by its `id`, or by a `temporaryId` that it has or had. */
export function findItem<T extends Item>(
  items: readonly T[],
  { id, temporaryId }: Pick<Item, 'id' | 'temporaryId'>,
): T | undefined {
  const name = id ?? temporaryId
  return name ? items.find((item) => [item.id, item.key, item.temporaryId].includes(name)) : undefined
}

/** The same as long as the editor is open, whatever is saved meanwhile: for the rows of a list. */
export const keyOf = ({ key, id, temporaryId }: Item) => key ?? id ?? temporaryId

/** Lays an item over the one that is held. A new one comes last. */
export function putItem<T extends Item>(items: readonly T[], item: T, opened = true): T[] {
  const held = findItem(items, item)
  if (!held) return [...items, opened ? { ...item, openedTab: true } : { ...item }]
  // A dialog may have been opened before these were known.
  const { id, number } = held
  const read = id ? (item.read ?? held.read ?? held) : undefined
  return items.map((one) => (one === held ? { ...held, ...item, id, number, read } : one))
}

export function putCriterion(criteria: readonly Criterion[], criterion: Criterion, opened?: boolean) {
  const { evaluationScales } = criterion
  const known = findItem(criteria, criterion)?.evaluationScales
  if (!evaluationScales || !known) return putItem(criteria, criterion, opened)
  return putItem(criteria, { ...criterion, evaluationScales: identify(evaluationScales, known) })
}

/** Without its `id` the server would make a description anew. */
const identify = (descriptions: readonly LevelDescription[], known: readonly LevelDescription[] = []) =>
  descriptions.map((one) => ({ ...one, id: one.id ?? known.find(({ level }) => level === one.level)?.id }))

/** Puts a changed item in the place of the one that is found. */
export function changeItem<T extends Item>(
  items: readonly T[],
  sought: Pick<Item, 'id' | 'temporaryId'>,
  change: (item: T) => Partial<T>,
): T[] {
  const held = findItem(items, sought)
  return items.map((item) => (item === held ? { ...item, ...change(item) } : item))
}

const isChanged = ({ temporaryId, _destroy }: Item) => Boolean(temporaryId || _destroy)

/** The places after the next save, in their order: new items come last. A removed one shares the place before it. */
function numberItems<T extends Item>(items: readonly T[]): Map<T, number> {
  const placeOf = ({ number = Number.MAX_SAFE_INTEGER }: T) => number
  let number = 0
  return new Map(
    [...items]
      .sort((one, other) => placeOf(one) - placeOf(other))
      .map((item) => [item, item._destroy ? number : ++number]),
  )
}

type Written = Pick<Criterion, 'name' | 'description' | 'examples' | 'evaluationScales'>

const textsOf = ({ name, description, examples }: Written): Written => ({ name, description, examples })
const writtenOf = (item: Written) => ({ ...textsOf(item), evaluationScales: item.evaluationScales })

/** The competencies and criteria that were written since the last save, and what the server has of them. */
export function unsavedItems({ competencies, criteria }: Content): { now: Written[]; saved: Written[] } {
  const items = [...competencies, ...competencies.flatMap(({ criteria = [] }) => criteria), ...criteria]
  const unsaved = items.filter(({ temporaryId, _destroy }) => temporaryId && !_destroy)
  return { now: unsaved.map(writtenOf), saved: unsaved.flatMap(({ read }) => read ?? []) }
}

/** A new record goes with all that it has, a known one with what was changed of it. */
const levelAttributes = (
  described: readonly LevelDescription[] = [],
  read: readonly LevelDescription[] = [],
) =>
  described.flatMap((one) => {
    const known = one.id && read.find(({ id }) => id === one.id)
    const changes = known ? changesSince(known, one) : one
    return Object.keys(changes).length ? [{ id: one.id, ...changes, level_name: changes.levelName }] : []
  })

function itemAttributes<T extends Item>(item: T, number: number, below: object): object[] {
  const { id, read, _destroy } = item
  if (id && _destroy) return [{ id, number, _destroy }]
  if (!id || (isChanged(item) && !read)) return [{ ...item, read: undefined, number, ...below }]
  const place = number === item.number ? {} : { number }
  const changes = { ...(read && changesSince(textsOf(read), textsOf(item))), ...place, ...below }
  return Object.keys(changes).length ? [{ id, ...changes }] : []
}

const criteriaAttributes = (criteria: readonly Criterion[]) =>
  [...numberItems(criteria)].flatMap(([criterion, number]) => {
    const { evaluationScales, read } = criterion
    const levels = isChanged(criterion) ? levelAttributes(evaluationScales, read?.evaluationScales) : []
    return itemAttributes(criterion, number, levels.length ? { evaluation_scales_attributes: levels } : {})
  })

type Content = Pick<Rubric, 'competencies' | 'criteria'>
/** The editor's own copy: what it holds of competencies and criteria isn't looked at. */
export type RubricFields = Pick<Rubric, 'id' | 'name' | 'description' | 'byCriteria' | 'scale'>
/** What goes to the server: of a form that is there already, the fields that were changed. */
export type RubricChanges = Partial<RubricFields> & Pick<RubricFields, 'id' | 'byCriteria'>

/** The body of a save. It lists the competencies and criteria that are new or changed. */
export function writeRubric({ name, description, scale, byCriteria }: RubricChanges, content: Content) {
  const { competencies, criteria } = content
  const attributes = {
    name,
    description,
    // Left out, it stays as it is.
    scale_id: scale && (scale as Partial<Scale>).id,
    by_criteria: byCriteria,
  }
  if (byCriteria) {
    if (!criteria.some(isChanged)) return { data: { attributes } }
    return { data: { attributes: { ...attributes, criteria_attributes: criteriaAttributes(criteria) } } }
  }
  if (!competencies.some((item) => isChanged(item) || item.wasCriteriaChanged))
    return { data: { attributes } }
  const competencies_attributes = [...numberItems(competencies)].flatMap(([competency, number]) => {
    const { criteria } = competency
    const below = criteria?.some(isChanged) ? { criteria_attributes: criteriaAttributes(criteria) } : {}
    return itemAttributes(competency, number, below)
  })
  return { data: { attributes: { ...attributes, competencies_attributes } } }
}

/**
 * What the server answered to a save, but for what was changed since the request left: that keeps its fields and marks.
 * No item is ever changed in place, so one that is still the same hasn't been touched.
 */
function mergeItems<T extends Item>(
  answered: readonly T[] = [],
  sent: readonly T[] = [],
  held: readonly T[] = [],
  mergeInside: (answered: T, sent: T, held: T) => Partial<T>,
): T[] {
  const numbers = numberItems(sent)
  const known = new Set(sent.map(({ id }) => id))
  // Somebody else may have added one at the same place.
  const rivals = (number?: number) =>
    answered.filter((item) => item.number === number && !known.has(item.id)).length > 1
  const isMade = (one: T, { number, name }: T) =>
    !one.id &&
    !one._destroy &&
    numbers.get(one) === number &&
    (!rivals(number) || one.name?.trim() === name?.trim())
  const merged = answered.map((item) => {
    const before = sent.find((one) => (known.has(item.id) ? one.id === item.id : isMade(one, item)))
    const now = before && findItem(held, before)
    if (!now) return item
    const { id, number } = item
    const { openedTab, key = now.id ? undefined : now.temporaryId } = now
    const own = now === before ? item : { ...now, id, number, read: item }
    return { ...own, openedTab, key, ...mergeInside(item, before, now) }
  })
  return [...merged, ...held.filter((item) => !findItem(sent, item))]
}

const mergeCriteria = (answered?: Criterion[], sent?: Criterion[], held?: Criterion[]) =>
  mergeItems(answered, sent, held, ({ evaluationScales }, before, now) =>
    now === before || !now.evaluationScales
      ? {}
      : { evaluationScales: identify(now.evaluationScales, evaluationScales) },
  )

export const mergeAnswer = (answered: Content, sent: Content, held: Content): Content => ({
  criteria: mergeCriteria(answered.criteria, sent.criteria, held.criteria),
  competencies: mergeItems(
    answered.competencies,
    sent.competencies,
    held.competencies,
    ({ criteria }, before, now) => ({ criteria: mergeCriteria(criteria, before.criteria, now.criteria) }),
  ),
})

/** Missing as long as there is nothing in it. */
const maybeList =
  <T>(rule: Rule<T[]>): Rule<T[] | undefined> =>
  ({ was, mine, tried = [] }, theirs) =>
    rule({ was: was ?? [], mine: mine ?? [], tried: tried.map((one) => one ?? []) }, theirs ?? [])

const texts = maybeList(eachItem<string>((text) => text, keepMine))
const levelDescription = eachField<LevelDescription>({ descriptors: texts }, keepMine)
const writtenHere = eachField<Written>(
  { examples: texts, evaluationScales: maybeList(eachItem(({ level }) => level, levelDescription)) },
  keepMine,
)

/**
 * What the server has by now, with all that was changed here laid over it. What somebody else has removed goes, unless it
 * was changed here: then it is new. `tried` was sent without an answer: the server may have any of it, and a new item is
 * found there by its name.
 */
function followItems<T extends Competency & Criterion>(
  held: readonly T[] = [],
  stored: readonly T[] | undefined,
  tried: readonly T[] = [],
  followInside: (item: T, found?: T, tried?: T) => Partial<T>,
): T[] {
  const isOwn = (item: T) => isChanged(item) || Boolean(item.wasCriteriaChanged)
  const left = new Set(held)
  const isMade = (item: T, found: T) =>
    !item.id &&
    !item._destroy &&
    findItem(tried, item)?.name === found.name &&
    !findItem(held, { id: found.id })
  const followed = (stored ?? []).map((found) => {
    const item = [...left].find((one) => one.id === found.id || isMade(one, found))
    if (!item) return found
    left.delete(item)
    const { id, number } = found
    const { key, openedTab, wasCriteriaChanged } = item
    const marks = { key, openedTab, wasCriteriaChanged }
    const before = findItem(tried, item)
    if (!isChanged(item)) {
      const own = { ...found, ...marks }
      return isOwn(item) ? { ...own, ...followInside(item, found, before) } : own
    }
    const { read, temporaryId, _destroy } = item
    const change = {
      was: writtenOf(read ?? found),
      mine: writtenOf(item),
      tried: before && [writtenOf(before)],
    }
    const { value } = settle(change, writtenOf(found), writtenHere)
    const own = { ...found, ...value, ...marks, temporaryId, _destroy, read: found }
    return { ...own, id, number, ...followInside(item, found, before) }
  })
  // Where all around it is gone, all of it is new.
  const added = [...left].filter((item) => !item._destroy && (isOwn(item) || !stored))
  return [
    ...followed,
    ...added.map((item) => {
      const { id, key = id, temporaryId = id } = item
      return { ...item, id: undefined, read: undefined, key, temporaryId, ...followInside(item) } as T
    }),
  ]
}

const followCriteria = (held?: Criterion[], stored?: Criterion[], tried?: Criterion[]) =>
  followItems(held, stored, tried, ({ evaluationScales = [] }, found) =>
    found ? {} : { evaluationScales: evaluationScales.map((one) => ({ ...one, id: undefined })) },
  )

export const followContent = (held: Content, stored: Content, tried?: Content): Content => ({
  criteria: followCriteria(held.criteria, stored.criteria, tried?.criteria),
  competencies: followItems(
    held.competencies,
    stored.competencies,
    tried?.competencies,
    ({ criteria }, found, before) => ({
      criteria: followCriteria(criteria, found && (found.criteria ?? []), before?.criteria),
    }),
  ),
})

/**
 * Somebody else can have chosen another scale since its levels were described: what was written goes along, level by level,
 * to the highest one where there is no such level any more.
 */
export function fitLevels(described: LevelDescription[], levels: readonly Level[]): LevelDescription[] {
  const isFit =
    levels.length === described.length &&
    levels.every(({ name, value }) =>
      described.some(({ level, levelName }) => level === value && levelName === name),
    )
  if (isFit || !levels.length) return described
  const highest = Math.max(...levels.map(({ value }) => value))
  const placeOf = ({ level }: LevelDescription) =>
    levels.some(({ value }) => value === level) ? level : highest
  return levels.map(({ name, value }) => {
    const known = described.filter((one) => placeOf(one) === value)
    return {
      level: value,
      levelName: name,
      descriptors: known.flatMap(({ descriptors }) => descriptors ?? []),
    }
  })
}

export const scaleNotice =
  'Outra pessoa trocou a escala deste formulário. Confira o que você escreveu para cada nível.'

/** The same for the criteria that the server doesn't have yet. */
export function fitContent({ competencies, criteria }: Content, levels: readonly Level[]): Content {
  const fit = (items: Criterion[]) =>
    items.map((one) =>
      one.id ? one : { ...one, evaluationScales: fitLevels(one.evaluationScales ?? [], levels) },
    )
  return {
    competencies: competencies.map((one) => (one.criteria ? { ...one, criteria: fit(one.criteria) } : one)),
    criteria: fit(criteria),
  }
}

/** A checklist takes every answer, a selection list one for each stage of a process. */
export function recordAnswer(answers: readonly RubricAnswer[], answer: RubricAnswer): RubricAnswer[] {
  const isFormer = (one: RubricAnswer) =>
    answer.rubricQuestionType === 'multiple_choice' &&
    (['rubricQuestionId', 'growthStageType', 'growthProcessId'] as const).every(
      (key) => one[key] === answer[key],
    )
  return answers.some(isFormer) ? answers.map((one) => (isFormer(one) ? answer : one)) : [...answers, answer]
}
