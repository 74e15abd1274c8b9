import { listedName, personName, type PersonStatus, type UserListRow } from '@/domain/people'
import { escapeHtml, html } from '@/helpers/html'
import { sameId } from '@/helpers/ids'
import { latest } from '@/helpers/latest'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import { ErrorForUser } from '@/services/failures'
import type { ApiDocument, HttpResult, Query } from '@/services/http'
import { appI18n } from '@/services/i18n'
import { normalizeDocument, type NormalizedRecord } from '@/services/jsonApi'
import { listQuery } from '@/services/listQuery'
import { fetchInto } from '../fetchInto'
import { ask, send } from '../send'
import type { RootContext } from '../typing'

interface State {
  search: string
  filter: Record<string, boolean>
  /** How many people there are on all pages. */
  usersListLength: number
  usersList: UserListRow[]
  users: object[]
}

type Context = RootContext<State>

/** Reads of the list. What is changed meanwhile, they don't know of. */
const lists = latest()

/** Many requests at once would wait for each other, and the time that each one has runs from its call. */
const AT_ONCE = 6

/** The people of a document in its order, with the records that came along. */
function readPeople(document: ApiDocument) {
  const index = normalizeDocument(document)
  const people = [document.data ?? []].flat().map(({ id }) => index.users![id])
  return { people, roles: index.roles ?? {} }
}

const statusFields = (status: PersonStatus) => ({ status, menu: status })

function readPage(document: ApiDocument): Partial<State> {
  const { people, roles } = readPeople(document)
  const usersList = people.map(({ id, attributes, relationships }): UserListRow => {
    const { name, email, status, thumbUrl, imported } = attributes as unknown as UserListRow
    const [role] = [relationships?.roles?.data ?? []].flat()
    return {
      id,
      name: listedName(name),
      email,
      ...statusFields(status),
      role: String(roles[role?.id]?.attributes.name ?? ''),
      thumbUrl,
      imported,
    }
  })
  const total = document.meta?.total_count
  return total === undefined ? { usersList } : { usersList, usersListLength: total }
}

const readRecord = ({ id, attributes, relationships = {} }: NormalizedRecord) => ({
  id,
  ...attributes,
  ...Object.fromEntries(Object.entries(relationships).map(([name, { data }]) => [name, data])),
})

const mutations = {
  setUsersPage: (state: State, page: Partial<State>) => void Object.assign(state, page),
  setUsersList: (state: State, rows: UserListRow[]) => void (state.usersList = rows),
  setUsersListLength: (state: State, total: number) => void (state.usersListLength = total),
  setUsers: (state: State, users: object[]) => void (state.users = users),
  setSearch: (state: State, search: string) => void (state.search = search),
  setFilter: (state: State, filter: State['filter']) => void (state.filter = filter),
  cleanUsersList: (state: State) => void (state.usersList = []),
  updateUserFromList(state: State, changes: Partial<UserListRow> & Pick<UserListRow, 'id'>) {
    state.usersList = state.usersList.map((row) =>
      sameId(row.id, changes.id) ? { ...row, ...changes } : row,
    )
  },
  removeUserFromList(state: State, id: string) {
    state.usersList = state.usersList.filter((row) => !sameId(row.id, id))
  },
  removeUsersFromList(state: State, rows: Pick<UserListRow, 'id'>[]) {
    const ids = new Set(rows.map(({ id }) => id))
    state.usersList = state.usersList.filter(({ id }) => !ids.has(id))
  },
}

/** Those who are still here, as they are now. */
async function findAgain(rows: UserListRow[]): Promise<UserListRow[]> {
  const filter = { id: { in: rows.map(({ id }) => id) } }
  const { data } = await ask(apiClient.get('users', listQuery({ filter })))
  return readPage(data).usersList!
}

async function destroy({ getters }: Context, rows: UserListRow[]): Promise<void> {
  if (rows.some(({ id }) => sameId(id, getters.getUser.id))) {
    throw new ErrorForUser('Você não pode apagar seu próprio usuário.')
  }
  try {
    const users = rows.map(({ id }) => Number(id)).join(',')
    const result = await apiClient.delete('users/destroy', { users })
    // The server refuses all when one of them is gone already.
    if (result.status === 404 ? (await findAgain(rows)).length : !result.ok) throw result
  } catch (failure) {
    const busy = ((failure as HttpResult).data?.errors ?? [])
      .filter(({ code }) => code === 'user_in_active_cycle')
      .flatMap(({ meta }) => (meta?.users ?? []) as string[])
    if (!busy.length) throw failure
    const userList = new Intl.ListFormat('pt-BR').format(busy)
    throw new ErrorForUser(escapeHtml(appI18n.t('errors.users.user_in_active_cycle', { userList })))
  }
}

/** The people of the institution, as its administrators see them: a page of the list, and all that can be done to them. */
export default {
  belongsTo: 'institution' as const,

  state: (): State => ({
    search: '',
    filter: {
      admin: true,
      gestor: true,
      mentor: true,
      professor: true,
      active: true,
      blocked: true,
      pending: true,
    },
    usersListLength: 0,
    usersList: [],
    users: [],
  }),

  getters: {
    getUserList: (state: State, getters: { isFiltering: boolean }): UserListRow[] =>
      getters.isFiltering ? state.usersList : [],
    getUserListLength: (state: State): number => state.usersListLength,
    isFiltering: (state: State): boolean => Object.values(state.filter).includes(true),
    getUsers: (state: State): object[] => state.users,
  },

  mutations,

  actions: {
    requestUsersList: fetchInto(
      mutations,
      'setUsersPage',
      readPage,
      ({ params }: { params?: Query } = {}) => ['users', params],
      lists,
    ),

    fetchUsers: fetchInto(
      mutations,
      'setUsers',
      (document) => readPeople(document).people.map(readRecord),
      (params?: Query) => ['users', params],
    ),

    async changeUserStatus(
      { getters, commit, dispatch }: Context,
      { user: { id }, blocked, multiple }: { user: UserListRow; blocked: boolean; multiple?: boolean },
    ): Promise<void> {
      if (sameId(id, getters.getUser.id)) {
        const html = 'Você não pode bloquear seu próprio usuário.'
        return dispatch('newAlert', { context: 'warning', html })
      }
      const data = { type: 'user', attributes: { blocked } }
      await send(apiClient.put(path`users/${id}`, { data })).catch((failure) => {
        if (!multiple) void dispatch('tellFailure', { message: 'Algo deu errado, tente novamente.', failure })
        throw failure
      })
      lists.change()
      commit('updateUserFromList', { id, ...statusFields(blocked ? 'blocked' : 'active') })
      if (multiple) return
      const html = `Usuário ${blocked ? 'bloqueado' : 'desbloqueado'} com sucesso.`
      void dispatch('newAlert', { context: 'success', html })
    },

    blockUser: ({ dispatch }: Context, user: UserListRow) =>
      dispatch('changeUserStatus', { user, blocked: true }),

    unblockUser: ({ dispatch }: Context, user: UserListRow) =>
      dispatch('changeUserStatus', { user, blocked: false }),

    /**
     * Whoever isn't blocked yet, or is; people who haven't signed up can't be either. Resolves with those who changed.
     * What still waits when the user or the institution changes would reach people of the next one: it is given up.
     */
    async changeUsersStatus(
      { getters, dispatch }: Context,
      { users, blocked }: { users: UserListRow[]; blocked: boolean },
    ): Promise<UserListRow[]> {
      const scope = () => `${getters.getUser.id}/${getters.getCurrentInstitution.id}`
      const start = scope()
      const waiting = users.filter(({ status }) => status === (blocked ? 'active' : 'blocked'))
      const changed: UserListRow[] = []
      const failures: unknown[] = []
      const work = async () => {
        while (waiting.length && scope() === start) {
          const user = waiting.shift()!
          try {
            await dispatch('changeUserStatus', { user, blocked, multiple: true })
            changed.push({ ...user, ...statusFields(blocked ? 'blocked' : 'active') })
          } catch (failure) {
            failures.push(failure)
          }
        }
      }
      await Promise.all(Array.from({ length: AT_ONCE }, work))
      if (scope() !== start) return []
      const verb = blocked ? 'bloqueados' : 'desbloqueados'
      if (failures.length) {
        const message = `Alguns usuários não foram ${verb}.`
        void dispatch('tellFailure', { message, failure: failures[0] })
      } else void dispatch('newAlert', { context: 'success', html: `Usuários ${verb} com sucesso.` })
      return changed
    },

    async deleteUser(context: Context, user: UserListRow): Promise<void> {
      await destroy(context, [user])
      lists.change()
      context.commit('removeUserFromList', user.id)
      void context.dispatch('newAlert', { context: 'success', html: 'Usuário excluído com sucesso.' })
    },

    async deleteUsers(context: Context, users: UserListRow[]): Promise<void> {
      await destroy(context, users)
      lists.change()
      context.commit('removeUsersFromList', users)
      void context.dispatch('newAlert', { context: 'success', html: 'Usuários excluídos com sucesso.' })
    },

    /**
     * After a failure: resolves with those of the people for whom it came too late, and says why. Somebody else has deleted
     * them, or the one who was invited is there by now.
     */
    async findChanged({ dispatch }: Context, users: UserListRow[]): Promise<UserListRow[]> {
      const warn = (message: string) => void dispatch('newAlert', { context: 'warning', html: message })
      const here = await findAgain(users).catch(() => users)
      const gone = users.filter((user) => !here.some(({ id }) => id === user.id))
      const names = new Intl.ListFormat('pt-BR').format(gone.map(personName))
      if (gone.length) warn(html`Um ou mais usuários não fazem mais parte da instituição: ${names}.`)
      const hasAccepted = users.length === 1 && users[0].status === 'pending' && here[0]?.status === 'active'
      if (!hasAccepted) return gone
      warn(html`${personName(here[0])} já aceitou o convite.`)
      return users
    },

    async changeRole(
      { getters, commit }: Context,
      { users, role }: { users: UserListRow[]; role: string },
    ): Promise<HttpResult> {
      if (users.some(({ id }) => sameId(id, getters.getUser.id))) {
        throw new ErrorForUser('Você não pode alterar sua própria permissão.')
      }
      const ids = users.map(({ id }) => id)
      const result = await send(apiClient.post('users/assign_role', { users: ids, role_name: role }))
      lists.change()
      for (const id of ids) commit('updateUserFromList', { id, role })
      return result
    },

    /** Resolves with an entry for each address, an empty one where nobody was added. */
    async registerUsers(
      { getters, commit }: Context,
      { newUsers, role }: { newUsers: string[]; role: string },
    ) {
      type Answer = { users: ({ id: number | string; email: string } | null | false)[] }
      const result = await send(apiClient.post<Answer>('users', { users: newUsers, role }))
      const invited = result.data.users.flatMap((user): UserListRow[] => {
        if (!user) return []
        const { id, email } = user
        const unknown = { name: '--', thumbUrl: null, imported: null }
        return [{ ...unknown, id: String(id), email, role: role.toLowerCase(), ...statusFields('pending') }]
      })
      lists.change()
      commit('setUsersList', [...invited, ...getters.getUserList])
      return result
    },

    async resendInvite({ dispatch }: Context, { id, email }: UserListRow): Promise<void> {
      try {
        await send(apiClient.get(path`users/${id}/mail_confirm_token`, { email }))
        void dispatch('newAlert', { context: 'success', html: 'E-mail enviado com sucesso.' })
      } catch (failure) {
        void dispatch('tellFailure', { message: 'Não foi possível enviar o convite.', failure })
        throw failure
      }
    },

    /** The link is empty where only the mail may lead in: the person has been invited elsewhere, too. */
    async requestInviteLink(_: Context, { id }: UserListRow): Promise<{ data: { link: string } }> {
      const request = apiClient.get<{ link: string }>(path`users/${id}/confirmation_link`, { user_id: id })
      return send(request).catch((failure: HttpResult) => {
        if (failure.data?.errors?.some(({ code }) => code === 'only_by_mail')) return { data: { link: '' } }
        throw failure
      })
    },

    checkIfNewUsersExists: (_: Context, users: string[]) =>
      send(apiClient.post<{ existing_users: string[] }>('users/check_existence', { users })),
  },
}
