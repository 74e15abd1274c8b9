import { dropSaves, keepSaves, settleSaves } from '@/helpers/autosave'
import { hostLabel } from '@/helpers/hosts'
import { sameId } from '@/helpers/ids'
import { dropWork, mayLeavePage } from '@/helpers/unsavedWork'
import { whileResting } from '@/platform/appearance'
import { tokenCookie, userIdCookie } from '@/platform/cookies'
import { crashReporter } from '@/platform/crashReporter'
import { settings } from '@/platform/settings'
import { storage } from '@/platform/storage'
import { supportChat } from '@/platform/supportChat'
import { apiClient, authClient } from '@/services/clients'
import type { ApiDocument, ApiResource, HttpResult } from '@/services/http'
import { normalizeDocument } from '@/services/jsonApi'
import { forgetKeptChanges } from '../../keptChanges'
import { navigation } from '../../navigation'
import { send } from '../../send'
import type { RootContext } from '../../typing'
import { notPermitted } from '../alerts'
import { addressedInstitution, findNamed, lastInstitution, type InstitutionEntry } from '../institution'
import type { PushDevice } from '../pushNotifications'
import type { Role, User, UserState } from '.'

type Context = RootContext<UserState>

export interface Redirect {
  goHome?: boolean
  /** A route of the app, followed on the institution's own address alone. */
  urlRedirect?: string
}

export interface SessionStart extends Redirect {
  /** A document of the user with institutions, roles and push devices. */
  apiResponse: ApiDocument
  isUserDataFromLocalStorage?: boolean
}

/** What every answer that opens a session must bring along. */
export const sessionQuery = { include: 'institutions,roles,push_devices' }

/** At the start, when the last answer can stand in for a new one. */
const CHECK_PATIENCE = 10_000

/** How long it takes at most until a server out of reach is asked for notifications again. */
const LONGEST_PAUSE = 60_000
let nextQuestion: ReturnType<typeof setTimeout> | undefined

let isFollowingRights = false

/** The last sign-in answer of each user, for starts without a connection. The token is not in it: its place is the cookie. */
export const signInAnswers = {
  key: (userId: number | string) => `${settings.STORAGE_KEY_OFFLINE_USER}/${userId}`,
  get: (userId: number | string) => storage.get<ApiDocument>(signInAnswers.key(userId)),
  remove: (userId: number | string) => storage.remove(signInAnswers.key(userId)),
  /** The id of the user with this address. */
  findId(email: string): string | undefined {
    const place = signInAnswers.key('')
    const ids = storage.keys(place).map((key) => key.slice(place.length))
    return ids.find((id) => {
      const user = signInAnswers.get(id)?.data as ApiResource | undefined
      return String(user?.attributes?.email).toLowerCase() === email.toLowerCase()
    })
  },
  set(userId: number | string, document: ApiDocument) {
    const { attributes, ...user } = document.data as ApiResource
    const withoutToken = { ...attributes }
    delete withoutToken.access_token
    storage.set(signInAnswers.key(userId), { ...document, data: { ...user, attributes: withoutToken } })
  },
  /** Has the next start know what the user has changed. Of that, only what a server tells is kept: no password. */
  renew(userId: number | string, changes: Record<string, unknown>) {
    const document = signInAnswers.get(userId)
    const attributes = (document?.data as ApiResource | undefined)?.attributes
    if (!document || !attributes) return
    const known = Object.entries(changes).filter(([name]) => name in attributes)
    Object.assign(attributes, Object.fromEntries(known))
    signInAnswers.set(userId, document)
  },
}

async function fetchSession(
  token = tokenCookie.get() ?? '',
  timeout?: number,
): Promise<HttpResult & { data: ApiDocument }> {
  const headers = { Authorization: `Bearer ${token}` }
  const result = await send(authClient.get('user', sessionQuery, { headers, timeout }))
  if ((result.data?.data as ApiResource | undefined)?.id == null) throw result
  return result
}

/** The label under which the page was opened: an institution's alias, or the default one. */
export function pageLabel(): string {
  return hostLabel(location.host) ?? settings.DEFAULT_SUBDOMAIN
}

/** From here users go home, into the institution that they used last. */
const startPages = /^\/((mobile\/)?login|institution\/selection)?$/

/** Where an institution is chosen; the page that was asked for opens after that. */
function choiceFor(page?: string): string {
  return `/institution/selection${page ? `?redirect=${encodeURIComponent(page)}` : ''}`
}

/**
 * Other pages of this browser sign people in and out, too, and the cookies tell who came last. A newer token of the same user
 * serves here as well. For somebody else the page begins anew, and after a sign-out the session ends here, too: then this is
 * true. A cookie that merely lapsed is no sign-out.
 */
export function followDevice({
  getters,
  commit,
  dispatch,
}: Pick<Context, 'getters' | 'commit' | 'dispatch'>): boolean {
  const { id, accessToken } = getters.getUser
  const held = tokenCookie.get()
  if (id === null || held === accessToken) return false
  if (!held) {
    const hasLeft = tokenCookie.isTakenAway()
    if (hasLeft) void dispatch('expireSession')
    return hasLeft
  }
  if (!sameId(userIdCookie.get(), id)) {
    navigation.startOver()
    return true
  }
  commit('setUser', { accessToken: held })
  apiClient.setUser(id, held)
  return false
}

export const session = {
  /** Takes up the session that the device holds, from the server or, without it, from the last answer. */
  async initializeSession({ getters, commit, dispatch }: Context): Promise<void> {
    const held = tokenCookie.get()
    if (!held) return
    commit('setWaitSingleSignOn', true)
    const isValid = getters.isOnline && (await dispatch('validateToken').then(Boolean, () => false))
    const next = tokenCookie.get()
    // Meanwhile another page has signed somebody in.
    if (getters.getUser.id === null && next && next !== held) return dispatch('initializeSession')
    if (!isValid) {
      await dispatch('restoreSession').catch((error) => {
        console.error(error)
        return dispatch('logoutUser')
      })
      commit('setOnline', navigator.onLine)
    }
    commit('setWaitSingleSignOn', false)
  },

  async restoreSession({ dispatch }: Context): Promise<void> {
    if (!tokenCookie.get()) return dispatch('logoutUser')
    const apiResponse = signInAnswers.get(userIdCookie.get() ?? 0)
    // Signed in below another host of the domain: the session is still good there.
    if (!apiResponse) return
    await dispatch('createSession', { apiResponse, isUserDataFromLocalStorage: true, goHome: false })
    if (!navigator.onLine) return
    setTimeout(
      () =>
        dispatch('newAlert', {
          context: 'neutral',
          html: 'Carregando dados locais devido à instabilidade na conexão.',
        }),
      100,
    )
  },

  /** Asks the server whose the device's token is, and opens that user's session. */
  async validateToken(
    { getters, dispatch }: Context,
    { goHome = false }: Redirect = {},
  ): Promise<HttpResult> {
    const held = tokenCookie.get()
    const result = await fetchSession(held, CHECK_PATIENCE)
    const hasLeft = tokenCookie.get() !== held
    if (hasLeft) throw result
    await dispatch('createSession', {
      apiResponse: result.data,
      goHome,
      urlRedirect: getters.getRoute.query.redirect,
    })
    return result
  },

  /**
   * Another page of this browser has signed somebody in: whoever comes back to the sign-in page needn't do so again, and a
   * link that leads into an account asks first.
   */
  async leaveSignIn({ state, getters, dispatch }: Context): Promise<void> {
    if (state.id !== null || !tokenCookie.get()) return
    const { path } = getters.getRoute
    if (path.endsWith('/login')) await dispatch('validateToken', { goHome: true }).catch(() => {})
    else if (/^\/(recovery|(mobile\/)?invite)\//.test(path)) await dispatch('initializeSession')
  },

  /** The same answer without a session, for another token, too: it is kept for starts without a connection. */
  fetchUser({ getters }: Context, token?: string): Promise<HttpResult> {
    // The cookie may have lapsed.
    return fetchSession(token ?? getters.getToken)
  },

  /** After a refusal: whoever has lost a role or a right at work is told, and doesn't stay on a page that is closed now. */
  async followRights({ state, commit, dispatch }: Context): Promise<void> {
    const { id } = state
    if (isFollowingRights || id === null) return
    isFollowingRights = true
    const answer = await dispatch('fetchUser').catch(() => undefined)
    isFollowingRights = false
    const document = answer?.data as ApiDocument
    const index = answer && normalizeDocument(document)
    const user = index?.users?.[id]
    if (!user || state.id !== id) return
    const rights = () => JSON.stringify([state.roles, state.rules])
    const former = rights()
    const { rules } = user.attributes as unknown as Partial<User>
    commit('setUser', { rules: rules ?? {}, roles: (index.roles ?? {}) as Record<string, Role> })
    signInAnswers.set(id, document)
    // Whoever stays there for an unsaved text is told at each try.
    if (!navigation.leaveRefused() && rights() === former) return
    void dispatch('newAlert', notPermitted)
  },

  async createSession(
    { state, commit, dispatch }: Context,
    { apiResponse, goHome = true, urlRedirect, isUserDataFromLocalStorage }: SessionStart,
  ): Promise<void> {
    const { id } = apiResponse.data as ApiResource
    const index = normalizeDocument(apiResponse)
    const attributes = index.users?.[id].attributes as Partial<User>
    const accessToken = attributes.accessToken ?? tokenCookie.get() ?? null
    const user = {
      ...attributes,
      id: Number(id),
      accessToken,
      roles: (index.roles ?? {}) as Record<string, Role>,
    }

    const former = state.id ?? userIdCookie.get()
    if (former != null && !sameId(former, id)) {
      await dispatch('forgetUser')
      lastInstitution.remove()
    }

    commit('setUser', user)
    commit('persistUserToken', user)
    commit('persistUserId', user)
    commit('setInstitutionList', (index.institutions ?? {}) as unknown as Record<string, InstitutionEntry>)
    if (!isUserDataFromLocalStorage) signInAnswers.set(id, apiResponse)
    apiClient.setUser(id, accessToken)
    crashReporter.setUser({ id, name: user.name ?? undefined, email: user.email ?? undefined })
    await dispatch('followPushToken', Object.values(index.pushDevices ?? {}) as PushDevice[])

    await dispatch('chooseInstitution', { goHome, urlRedirect })
    void dispatch('followNotifications')
  },

  /**
   * The institution that the address of a link names, that of this page, the one used last, the only one, the one that the page
   * has put on, or the user's choice.
   */
  async chooseInstitution({ state, getters, commit, dispatch }: Context, redirect: Redirect): Promise<void> {
    const list = getters.getInstitutionList
    const entries = Object.values(list)
    const { id, subdomainAlias } = getters.getCurrentInstitution
    const [own, used] = lastInstitution.ids()
    const only = entries.length === 1 && entries[0].id
    const named = subdomainAlias && id
    const { path } = getters.getRoute
    const isLink = !startPages.test(redirect.urlRedirect ?? path)
    const linked = isLink && (list[addressedInstitution()] ?? findNamed(list, pageLabel()))?.id
    // Another system, or an invitation, leads to the address of an institution: that one is meant.
    const isSent = redirect.goHome && /^\/(sso$|(mobile\/)?invite\/)/.test(path)
    // A link that anybody can open leaves the session where it is.
    const isOpen = /^\/(recovery|(mobile\/)?invite)/.test(path)
    // Changed without a connection, it isn't in the address yet.
    const isKept = isOpen || !getters.isOnline
    const candidates = [isSent && named, isKept && own, linked, own, used, only, named]
    const chosen = candidates.map((candidate) => list[candidate || '']).find(Boolean)

    if (chosen) {
      await dispatch('setCurrentInstitution', { id: Number(chosen.id), ...chosen.attributes })
      commit('persistCurrentInstitution', chosen)
      commit('setFreshchatUserData', { institution: getters.getCurrentInstitution, user: { ...state } })
    } else commit('resetInstitution')
    await dispatch('redirectUser', redirect)
    commit('setFirstRedirectFinished', true)
  },

  /** The device holds it for a day from now on, unless the user has left on another page. */
  renewSession(context: Context): void {
    if (followDevice(context)) return
    const { state, getters, commit } = context
    commit('persistUserToken', state)
    commit('persistUserId', state)
    commit('persistCurrentInstitution', { id: getters.getOwnInstitutionId! })
  },

  /** Moves the user on: to the page that was asked for, home, or first to the choice of an institution. */
  redirectUser({ getters, commit }: Context, { goHome, urlRedirect }: Redirect = { goHome: true }): void {
    const { id, subdomainAlias } = getters.getCurrentInstitution
    if (id == null) {
      if (goHome) navigation.go(choiceFor(urlRedirect))
      return
    }
    const isOwnAddress =
      pageLabel() === (subdomainAlias || settings.DEFAULT_SUBDOMAIN) || sameId(addressedInstitution(), id)
    if (isOwnAddress && urlRedirect) navigation.go(urlRedirect)
    else if (goHome) navigation.go('/')
    else commit('setFirstRedirectFinished', true)
  },

  /** Signs in to the live documents and follows the user's notifications; without them the app works on. */
  async followNotifications({ state, getters, dispatch }: Context, pause: number = 2000): Promise<void> {
    const { id } = state
    clearTimeout(nextQuestion)
    try {
      const { data } = await dispatch('getFirebaseToken')
      if (state.id !== id) return
      await dispatch('signInFirebase', data.token)
    } catch {
      const askAgain = () => dispatch('followNotifications', Math.min(2 * pause, LONGEST_PAUSE))
      if (id !== null) nextQuestion = setTimeout(() => state.id === id && askAgain(), pause)
      return
    }
    if (state.id !== id || getters.getCurrentInstitution.id == null) return
    await dispatch('unbindNotifications')
    void dispatch('bindNotifications')
    void dispatch('bindNotificationsDetail')
  },

  /** The user presses "Sair": what couldn't be saved or sent would be lost, or wait until they are back, and they decide. */
  async signOut({ state, commit, dispatch }: Context): Promise<void> {
    if (!(await mayLeavePage())) return
    await whileResting(() => settleSaves())
    const leave = () => {
      // What is left of it was given up.
      dropWork()
      return dispatch('logoutUser')
    }
    if (state.id === null) return leave()
    const content = await dispatch('unsentTexts/askToLeave')
    if (!content) return leave()
    commit('openNewDialogInfo', {
      title: 'Atenção',
      content,
      action1: { text: 'Sair', callback: () => void leave() },
    })
  },

  /** The user leaves: what was typed is saved first, while the page rests. */
  async logoutUser(context: Context): Promise<void> {
    const { state, dispatch } = context
    const { id } = state
    await whileResting(() => settleSaves())
    // The server may have ended it meanwhile, or another page opened that of somebody else.
    if (state.id !== id || followDevice(context)) return
    await dispatch('endSession')
    if (id !== null) forgetKeptChanges(id)
  },

  /** The server has ended the session, or its user has on another page. At work, the user reads why the page goes. */
  expireSession({ state, dispatch }: Context): void {
    const isAtWork = state.id !== null
    keepSaves()
    const isLost = [dropSaves(), dropWork()].includes(true)
    void dispatch('endSession')
    if (!isAtWork) return
    // Only the newest alert shows: whatever has failed with the session says so before.
    const html = `Sua sessão terminou. Entre novamente.${isLost ? ' As últimas alterações não foram salvas.' : ''}`
    setTimeout(() => state.id === null && dispatch('newAlert', { context: 'warning', html }))
  },

  /** Signs out at once. */
  endSession({ state, getters, commit, dispatch }: Context): void {
    if (getters.isLoggedIn || state.id !== null) {
      const { id, name, email, thumbUrl } = state
      if (id !== null) storage.set(settings.STORAGE_KEY_LOGIN_INFO, { id, name, email, thumbUrl })
      void dispatch('forgetUser')
      commit('resetInstitution')
    }
    setTimeout(navigation.goToSignIn)
  },

  /** Everything of the user that the next one on this device must not meet. */
  forgetUser({ state, commit, dispatch }: Context): void {
    // It is answered after the session has ended.
    dispatch('unregisterDevice').catch(() => {})
    const id = state.id ?? userIdCookie.get()
    if (id != null) signInAnswers.remove(id)
    void dispatch('unbindNotifications')
    void dispatch('unbindNotificationsDetail')
    void dispatch('signOutFirebase')
    apiClient.setUser()
    commit('resetUser')
    commit('setInstitutionList', {})
    crashReporter.setUser()
    supportChat.clearUser()
  },
}
