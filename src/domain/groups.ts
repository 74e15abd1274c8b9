/** A group holds groups and teams; a team holds people, and nothing below it. */
export interface GroupRecord {
  id: string
  type: 'nodeGroups' | 'teamGroups'
  name: string | null
  /** The ids of the groups above, from the top down: "12/40". */
  ancestry: string | null
  active: boolean
  readOnly: boolean
  updatedAt?: string | null
  /** The people in it, for a group those of all its teams. */
  viewersCount: number
  childrenCount: number
  /** The names from the top down: "Ensino Fundamental / Anos iniciais". */
  path?: string
  /** In the groups of a cycle or a course: all of it takes part, or some. */
  selected?: boolean
  indeterminate?: boolean
  /** Made since the tree was opened. */
  isNew?: boolean
}

type Place = Pick<GroupRecord, 'id' | 'ancestry'>

export const isTeam = ({ type }: Pick<GroupRecord, 'type'>) => type === 'teamGroups'

export const groupName = ({ name, type }: Pick<GroupRecord, 'name' | 'type'>): string =>
  name?.trim() || (isTeam({ type }) ? 'Equipe sem nome' : 'Grupo sem nome')

/** What the children of a group have as their `ancestry`. */
export const placeBelow = ({ id, ancestry }: Place): string => (ancestry ? `${ancestry}/${id}` : String(id))

/** The ids from the top down to the group itself. */
export const idPath = (place: Place): number[] => placeBelow(place).split('/').map(Number)

/** The names above a group, as its `path` tells them; names may hold " / " themselves. */
export function ancestorNames({ path = '', name }: Pick<GroupRecord, 'path' | 'name'>): string {
  const own = name ?? ''
  return (path.endsWith(own) ? path.slice(0, path.length - own.length) : path).replace(/ \/ $/, '')
}

const { compare } = new Intl.Collator('pt-BR', { numeric: true })
export const byName = (one: GroupRecord, other: GroupRecord) => compare(one.name ?? '', other.name ?? '')

/** "Nenhum participante", "1 participante", "12 participantes"; with `ending` "1 participante ativo". */
export function countPeople(count = 0, ending = ''): string {
  if (count <= 0) return 'Nenhum participante'
  return count === 1 ? `1 participante${ending}` : `${count} participantes${ending && `${ending}s`}`
}

/** The loaded groups, each by its id. A record never changes: a new one takes its place. */
export type Groups = Readonly<Record<string, Readonly<GroupRecord>>>

export function insertGroups(groups: Groups, records: readonly Partial<GroupRecord>[]): Groups {
  const next = { ...groups }
  for (const record of records)
    next[record.id!] = Object.freeze({ ...next[record.id!], ...record } as GroupRecord)
  return next
}

/** Counts people in or out of a group, and of all above it that are loaded. */
export function addPeople(groups: Groups, place: Place, count: number): Groups {
  const known = idPath(place).flatMap((id) => groups[id] ?? [])
  return insertGroups(
    groups,
    known.map(({ id, viewersCount }) => ({ id, viewersCount: viewersCount + count })),
  )
}

/** A new or a removed child shows in its parent. */
export function addChildren(groups: Groups, { ancestry }: Place, count: number): Groups {
  const parent = groups[ancestry?.split('/').at(-1) ?? '']
  if (!parent) return groups
  return insertGroups(groups, [{ id: parent.id, childrenCount: parent.childrenCount + count }])
}

export function removeGroup(groups: Groups, group: GroupRecord): Groups {
  const next = { ...addPeople(addChildren(groups, group, -1), group, -group.viewersCount) }
  delete next[group.id]
  return next
}

/** What stands below each place, by name. The top is ''. */
export function sortByPlace(groups: Groups): Map<string, GroupRecord[]> {
  const places = new Map<string, GroupRecord[]>()
  for (const group of Object.values(groups).sort(byName)) {
    const siblings = places.get(group.ancestry ?? '')
    if (siblings) siblings.push(group)
    else places.set(group.ancestry ?? '', [group])
  }
  return places
}
