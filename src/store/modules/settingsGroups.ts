import {
  addChildren,
  addPeople,
  groupName,
  idPath,
  insertGroups,
  isTeam,
  placeBelow,
  removeGroup,
  type GroupRecord,
  type Groups,
} from '@/domain/groups'
import { html } from '@/helpers/html'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import { ErrorForUser } from '@/services/failures'
import type { ApiDocument, ApiResource, HttpResult, Query } from '@/services/http'
import { normalizeDocument } from '@/services/jsonApi'
import { createOnce, deletionAlert, isDeleted } from '../sharedRecords'
import { ask, send } from '../send'
import type { RootContext } from '../typing'

/** What has come of the children of one group, page by page. */
interface Pages {
  /** The names under which they came: the server counts its pages by them. */
  names: Record<string, string | null>
  hasMore: boolean
}

interface State {
  /** All that have arrived, in the tree or in a search, by their ids. */
  groups: Groups
  /** How often something was changed here. */
  changes: number
  /** The last change of each group. Those that are no longer there were removed. */
  changedAt: Record<string, number>
  /** By the `ancestry` of the children; the top is ''. */
  pages: Record<string, Pages>
  /** The people of the whole institution. */
  viewersCountRootGroup: number
  /** Rises when the tree is emptied: what was asked for before is no longer wanted. */
  life: number
}

type Context = RootContext<State>

type GroupPage = HttpResult & {
  data: ApiDocument
  records: GroupRecord[]
  /** The same as the server had them when it was asked. */
  answered: GroupRecord[]
}

/** A new group: without a parent it stands at the top. */
export interface NewGroup {
  type: 'node_groups' | 'team_groups'
  name: string
  parent_id: number | string | null
}

const PAGE_SIZE = 20
/** Of lists that are read again. */
const LARGE_PAGE = 5 * PAGE_SIZE
const fields = 'name,ancestry,active,updated_at,read_only'

const childrenQuery = (place: string, page: { number: number; size: number }, sort = 'name'): Query => ({
  sort,
  'page[number]': page.number,
  'page[size]': page.size,
  ...(place ? { 'filter[ancestry][eq]': place } : { 'filter[ancestry][isnull]': '' }),
  'fields[team_groups]': fields,
  'fields[node_groups]': fields,
})

/** In the server's order. */
function readGroups(document: ApiDocument): GroupRecord[] {
  const { nodeGroups = {}, teamGroups = {} } = normalizeDocument(document)
  return [document.data ?? []].flat().map(({ id }: ApiResource) => {
    const { type, attributes, meta } = nodeGroups[id] ?? teamGroups[id]
    return { ...attributes, ...meta, id, type } as unknown as GroupRecord
  })
}

/** What was asked for before doesn't know of it. */
function change(state: State, groups: Groups) {
  state.changes++
  for (const id of Object.keys({ ...state.groups, ...groups })) {
    if (groups[id] !== state.groups[id]) state.changedAt[id] = state.changes
  }
  state.groups = groups
}

/** Groups as they are now: an answer is passed over where something has changed since it was asked for. */
async function read({ state, commit }: Context, request: () => Promise<HttpResult<ApiDocument>>) {
  const { life, changes } = state
  const result = await send(request())
  if (state.life !== life) throw { ...result, ok: false, problem: 'CANCEL_ERROR' } satisfies HttpResult
  const answered = readGroups(result.data)
  commit('takeGroups', { groups: answered, asked: changes })
  if (state.changes === changes && result.data.meta?.viewers_count !== undefined) {
    commit('setViewersCountRootGroup', Number(result.data.meta.viewers_count))
  }
  return { ...result, answered, records: answered.flatMap(({ id }) => state.groups[id] ?? []) }
}

/** A group that is gone takes its people and its tick along. */
function leaveTree({ state, commit }: Context, id: string) {
  const group = state.groups[id]
  if (group) {
    commit('setGroups', removeGroup(state.groups, group))
    commit('setViewersCountRootGroup', state.viewersCountRootGroup - group.viewersCount)
  }
  commit('deleteGroupInSelected', id)
  commit('deleteUnselectedGroups', id)
}

/** A colleague has deleted it meanwhile: it leaves the tree, and the user hears of it. */
function dropDeleted(context: Context, id: number | string, otherwise = 'Este grupo') {
  const group = context.state.groups[id]
  leaveTree(context, String(id))
  void context.dispatch('newAlert', deletionAlert(group ? groupName(group) : otherwise))
}

/** Resolves with nothing when the group is gone. */
async function unlessDeleted<Result>(
  context: Context,
  id: number | string | null,
  request: Promise<Result>,
): Promise<Result | undefined> {
  try {
    return await request
  } catch (failure) {
    if (id === null || !isDeleted(failure)) throw failure
    dropDeleted(context, id)
  }
}

/** People join or leave a team. It may be gone, or one of them. */
async function changePeople<Result>({ dispatch }: Context, { id }: GroupRecord, request: Promise<Result>) {
  try {
    return await request
  } catch (failure) {
    const isGone = isDeleted(failure) && !(await dispatch('requestGroup', id))
    // That has been told.
    throw isGone ? ({ ok: false, problem: 'CANCEL_ERROR' } satisfies HttpResult) : failure
  }
}

const asTicked = (group: GroupRecord) => ({
  id: Number(group.id),
  path: idPath(group),
  children: [],
  selected: group.selected,
  indeterminate: group.indeterminate,
})

/** The groups and teams of the institution, as far as they have been loaded. */
export default {
  belongsTo: 'institution' as const,

  state: (): State => ({
    groups: {},
    changes: 0,
    changedAt: {},
    pages: {},
    viewersCountRootGroup: 0,
    life: 0,
  }),

  getters: {
    getGroups: (state: State): Groups => state.groups,
    getGroupPages: (state: State): State['pages'] => state.pages,
    getViewersCountRootGroup: (state: State): number => state.viewersCountRootGroup,
  },

  mutations: {
    setGroups: change,
    takeGroups(state: State, { groups, asked }: { groups: readonly GroupRecord[]; asked: number }) {
      const isCurrent = ({ id }: GroupRecord) => (state.changedAt[id] ?? 0) <= asked
      state.groups = insertGroups(state.groups, groups.filter(isCurrent))
    },
    cleanGroups: (state: State) =>
      void Object.assign(state, { groups: {}, changedAt: {}, pages: {}, life: state.life + 1 }),
    setViewersCountRootGroup: (state: State, count: number) => void (state.viewersCountRootGroup = count),
    addGroupPage(
      state: State,
      { place, groups, hasMore }: { place: string; groups: GroupRecord[]; hasMore: boolean },
    ) {
      const names = Object.fromEntries(groups.map(({ id, name }) => [id, name]))
      state.pages[place] = { names: { ...state.pages[place]?.names, ...names }, hasMore }
    },
    /** What a whole list no longer tells is gone, unless it was made since. */
    followPlace(
      state: State,
      {
        place,
        groups,
        hasMore,
        asked,
      }: { place: string; groups: GroupRecord[]; hasMore: boolean; asked: number },
    ) {
      const names = Object.fromEntries(groups.map(({ id, name }) => [id, name]))
      state.pages[place] = { names, hasMore }
      const isGone = ({ id, ancestry }: GroupRecord) =>
        (ancestry ?? '') === place && !(id in names) && (state.changedAt[id] ?? 0) <= asked
      if (hasMore || !Object.values(state.groups).some(isGone)) return
      change(state, Object.fromEntries(Object.entries(state.groups).filter(([, group]) => !isGone(group))))
    },
    /** In a team that people have joined or left: they count in all groups above it. */
    countPeople(state: State, { group, count }: { group: GroupRecord; count: number }) {
      change(state, addPeople(state.groups, group, count))
      state.viewersCountRootGroup += count
    },
  },

  actions: {
    /** A page of any list of groups; they bring their ticks along. */
    async requestGroups(
      context: Context,
      { params, endPointPath }: { params: Query; endPointPath?: string },
    ): Promise<GroupPage> {
      const page = await read(context, () => apiClient.get(endPointPath ?? 'groups', params))
      context.commit('takeUpGroups', page.records.map(asTicked))
      return page
    },

    /**
     * The next page of what stands below a group, or at the top. It is counted by what came before and is still there
     * under the same name: after a removal or a new name the pages of the server begin elsewhere. Where colleagues have
     * removed something, groups have moved up to pages that came before: those are read again.
     */
    async requestChildren(
      { state, commit, dispatch }: Context,
      { parent, endPointPath }: { parent?: GroupRecord; endPointPath?: string } = {},
    ): Promise<GroupPage> {
      const place = parent ? placeBelow(parent) : ''
      const came = Object.entries(state.pages[place]?.names ?? {})
      const standing = came.filter(([id, name]) => state.groups[id]?.name === name).length
      const readPage = (number: number) =>
        dispatch('requestGroups', { endPointPath, params: childrenQuery(place, { number, size: PAGE_SIZE }) })
      const next = Math.floor(standing / PAGE_SIZE) + 1
      const result = await readPage(next)
      const hasMore = Boolean(result.data.links?.next)
      commit('addGroupPage', { place, groups: result.answered, hasMore })
      const before = ((result.data.meta?.all_group_ids ?? []) as number[]).slice(0, (next - 1) * PAGE_SIZE)
      const missed = before.flatMap((id, index) =>
        state.groups[id] ? [] : Math.floor(index / PAGE_SIZE) + 1,
      )
      for (const number of new Set(missed)) {
        const { answered } = await readPage(number)
        commit('addGroupPage', { place, groups: answered, hasMore })
      }
      return result
    },

    /** Others add, rename and remove groups, too: reads again what has come of each list. */
    async followGroups(
      { state, commit, dispatch }: Context,
      { endPointPath }: { endPointPath?: string } = {},
    ): Promise<void> {
      const ticked: GroupRecord[] = []
      for (const [place, before] of Object.entries(state.pages)) {
        const asked = state.changes
        const pages = Math.max(1, Math.ceil(Object.keys(before.names).length / LARGE_PAGE))
        const groups: GroupRecord[] = []
        let hasMore = true
        for (let number = 1; hasMore && number <= pages; number++) {
          const params = childrenQuery(place, { number, size: LARGE_PAGE })
          const result = await dispatch('requestGroups', { endPointPath, params })
          groups.push(...result.answered)
          hasMore = Boolean(result.data.links?.next)
        }
        if (state.pages[place] === before) commit('followPlace', { place, groups, hasMore, asked })
        ticked.push(...groups)
      }
      // Only these know who takes part.
      if (endPointPath) commit('renewGroups', ticked.map(asTicked))
    },

    /** Those of the picked groups that colleagues have deleted lose their ticks: no tree shows them any more. */
    async dropDeletedTicks(context: Context): Promise<void> {
      const { getSelectedGroups, getUnselectedGroups } = context.getters
      const ids = [...getSelectedGroups, ...getUnselectedGroups]
      if (!ids.length) return
      const { data } = await ask(apiClient.get('groups', { 'page[size]': 1 }))
      const there = new Set((data.meta!.all_group_ids as (number | string)[]).map(Number))
      for (const id of ids) if (!there.has(id)) dropDeleted(context, id, 'Um grupo selecionado')
    },

    // These resolve with nothing when the group was deleted meanwhile, or the one in which it was to stand.

    async requestGroup(context: Context, id: number | string): Promise<GroupRecord | undefined> {
      const request = read(context, () => apiClient.get(path`groups/${id}`))
      return (await unlessDeleted(context, id, request))?.records[0]
    },

    async addGroup(context: Context, attributes: NewGroup): Promise<GroupRecord | undefined> {
      const { type, name, parent_id: parentId } = attributes
      const parent = context.state.groups[parentId ?? '']
      const place = parent ? placeBelow(parent) : ''
      const request = createOnce<GroupRecord, GroupRecord | undefined>(
        { rootGetters: context.getters },
        {
          place: `groups/${place}`,
          known: Object.values(context.state.groups),
          async read() {
            const query = childrenQuery(place, { number: 1, size: PAGE_SIZE }, '-created_at')
            return readGroups((await ask(apiClient.get('groups', query))).data)
          },
          // The first try of an editor has no name yet.
          isMade: (group) =>
            isTeam(group) === (type === 'team_groups') &&
            (!group.name || group.name === name) &&
            group.childrenCount + group.viewersCount === 0,
          make: async () =>
            readGroups((await send(apiClient.post('groups', { data: { type, attributes } }))).data)[0],
          takeOver: (group) =>
            group.name === name ? group : context.dispatch('editGroup', { id: group.id, type, name }),
        },
      )
      const group = await unlessDeleted(context, parentId, request)
      if (!group) return undefined
      const groups = insertGroups(context.state.groups, [{ ...group, isNew: true }])
      context.commit('setGroups', addChildren(groups, group, 1))
      return group
    },

    /** Of the answer its name alone counts: people may have joined or left since. */
    async editGroup(
      context: Context,
      { id, type, name }: Pick<NewGroup, 'type' | 'name'> & { id: string },
    ): Promise<GroupRecord | undefined> {
      const { state, commit } = context
      const data = { type, attributes: { type, id, name } }
      const result = await unlessDeleted(context, id, send(apiClient.put(path`groups/${id}`, { data })))
      if (!result) return undefined
      const [answer] = readGroups(result.data)
      const group = { ...answer, ...state.groups[id], name: answer.name, path: answer.path }
      if (state.groups[id]) commit('setGroups', insertGroups(state.groups, [group]))
      return group
    },

    /** A colleague may have been faster, or have put something into it. */
    async deleteGroup(context: Context, { id }: GroupRecord): Promise<HttpResult> {
      const result = await apiClient.delete(path`groups/${id}`)
      if (result.status === 422) {
        const group = await context.dispatch('requestGroup', id)
        if (group && group.childrenCount > 0) {
          throw new ErrorForUser(
            html`${groupName(group)} não pode ser excluído: há grupos ou equipes dentro dele.`,
          )
        }
      }
      if (!result.ok && !isDeleted(result)) throw result
      leaveTree(context, id)
      return result
    },

    /** Resolves with how many people the team has now. */
    async addUsersToGroup(
      context: Context,
      { group, users }: { group: GroupRecord; users: readonly { id: number | string }[] },
    ): Promise<number> {
      const data = users.map(({ id }) => ({ type: 'users', id: String(id) }))
      const request = send(apiClient.post(path`groups/${group.id}/relationships/users`, { data }))
      const result = await changePeople(context, group, request)
      const total = result.data.meta!.total_count!
      const { viewersCount } = context.state.groups[group.id] ?? group
      context.commit('countPeople', { group, count: total - viewersCount })
      return total
    },

    async deleteUsersToGroup(
      context: Context,
      { group, userIds }: { group: GroupRecord; userIds: readonly (number | string)[] },
    ): Promise<HttpResult> {
      const data = userIds.map((id) => JSON.stringify({ type: 'users', id: String(id) }))
      const request = send(apiClient.delete(path`groups/${group.id}/relationships/users`, { data }))
      const result = await changePeople(context, group, request)
      context.commit('countPeople', { group, count: -userIds.length })
      return result
    },
  },
}
