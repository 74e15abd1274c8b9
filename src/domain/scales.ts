import { eachField, keepMine, settle, type Late, type Rule } from './late'

export interface Level {
  name: string
  value: number
}

interface Attributes {
  name: string
  description: string
  /** Shown from the highest level down. */
  inverted: boolean
  levels: Level[]
}

/** A development scale, as the server writes it. */
export interface Scale {
  /** Empty until it is saved. */
  id: string
  type?: string
  attributes: Attributes
  relationships?: { rubrics?: { data?: { id: string; type: string }[] } }
}

/** For criteria that a lesson gives no occasion to rate. The level comes first, and counts for nothing. */
export const NOT_APPLICABLE = -1

const isOrdinary = ({ value }: Level) => value !== NOT_APPLICABLE

function arrange(levels: Level[], change: (ordinary: Level[]) => Level[]): Level[] {
  return [...levels.filter((level) => !isOrdinary(level)), ...change(levels.filter(isOrdinary))]
}

/** The ordinary levels count from 1, in their order. */
const number = (levels: Level[]) => levels.map(({ name }, index) => ({ name, value: index + 1 }))

export const addLevel = (levels: Level[]) =>
  arrange(levels, (ordinary) => number([...ordinary, { name: '', value: 0 }]))

export const renameLevel = (levels: Level[], value: number, name: string) =>
  levels.map((level) => (level.value === value ? { name, value } : level))

export const removeLevel = (levels: Level[], removed: number) =>
  arrange(levels, (ordinary) => number(ordinary.filter(({ value }) => value !== removed)))

export const hasNotApplicable = (levels: Level[]) => !levels.every(isOrdinary)

export function offerNotApplicable(levels: Level[], isOffered: boolean): Level[] {
  if (isOffered === hasNotApplicable(levels)) return levels
  return isOffered ? [{ name: 'Não aplicável', value: NOT_APPLICABLE }, ...levels] : levels.filter(isOrdinary)
}

/** As forms and results show them: levels, or whatever else stands for one. */
export function orderLevels<T extends Pick<Level, 'value'> | { level: number }>(
  entries: readonly T[],
  inverted: boolean,
): T[] {
  const valueOf = (entry: T) => ('level' in entry ? entry.level : entry.value)
  const ordinary = entries
    .filter((entry) => valueOf(entry) !== NOT_APPLICABLE)
    .sort((one, other) => valueOf(one) - valueOf(other))
  const apart = entries.filter((entry) => valueOf(entry) === NOT_APPLICABLE)
  return [...apart, ...(inverted ? ordinary.reverse() : ordinary)]
}

export function createScale(levelCount = 0): Scale {
  const levels = Array.from({ length: levelCount }, (_, index) => ({ name: '', value: index + 1 }))
  return { id: '', attributes: { name: '', description: '', inverted: false, levels } }
}

export const isComplete = ({ name, levels }: Attributes) =>
  levels.length > 0 && [name, ...levels.map(({ name }) => name)].every((text) => text.trim())

/** The observation forms that rate with it. While there are any, it can't change. */
export const countForms = ({ relationships }: Scale) => relationships?.rubrics?.data?.length ?? 0

/**
 * The same for levels: names and new levels of both stay. Once either has taken one away they count otherwise, and those of
 * whoever saves hold.
 */
const followLevels: Rule<Level[]> = ({ was: read, mine: edited, tried = [] }, stored) => {
  const nameOf = (levels: Level[], value: number) => levels.find((level) => level.value === value)?.name
  const has = (levels: Level[]) => read.every(({ value }) => nameOf(levels, value) !== undefined)
  if (!has(edited) || !has(stored)) return { value: edited }
  const longer = edited.length > stored.length ? edited : stored
  const value = longer.map(({ value }) => {
    const own = nameOf(edited, value)
    const isKept = [read, ...tried].every((levels) => nameOf(levels, value) === own)
    const name = own === undefined || isKept ? nameOf(stored, value) : own
    return { name: name ?? '', value }
  })
  return { value }
}

/** What others have made of it since it was read, with all that was changed here laid over it. */
export const followScale = (change: Late<Attributes>, stored: Attributes): Attributes => ({
  ...settle(change, stored, eachField<Attributes>({ levels: followLevels }, keepMine)).value,
})
