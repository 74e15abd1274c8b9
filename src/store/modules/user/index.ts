import { sameId } from '@/helpers/ids'
import { tokenCookie, userIdCookie } from '@/platform/cookies'
import { isShell } from '@/platform/device'
import { settings } from '@/platform/settings'
import { shell } from '@/platform/shell'
import { supportChat } from '@/platform/supportChat'
import type { PermissionRule } from '@/services/ability'
import type { NormalizedRecord } from '@/services/jsonApi'
import type { RootGetters } from '../../typing'
import type { Institution } from '../institution'
import { account } from './account'
import { session } from './session'
import { signUp } from './signUp'

export type Role = NormalizedRecord<{ name: string }>

/** The signed-in user. */
export interface User {
  id: number | null
  accessToken: string | null
  name: string | null
  email: string | null
  thumbUrl: string | null
  company: Record<string, unknown>
  numericConfirmationStatus: string | null
  /** By role id. */
  roles: Record<string, Role>
  /** By institution id. */
  rules: Record<string, PermissionRule[]>
  /** The account came from another system, which keeps its name and password. */
  imported: boolean | null
  excludedWidgets?: string[]
}

export interface UserState extends User {
  showLoader: boolean
  showContentLoader: boolean
  waitSingleSignOn: boolean
  firstRedirectFinished: boolean
  isOnline: boolean
  deviceModel: string | null
  deviceManufacturer: string | null
}

const nobody = (): User => ({
  id: null,
  accessToken: null,
  name: null,
  email: null,
  thumbUrl: null,
  company: {},
  numericConfirmationStatus: null,
  roles: {},
  rules: {},
  imported: null,
  excludedWidgets: undefined,
})

const isToken = (text: string | null): text is string => text !== null && text.length > 10

/** The user's roles in the current institution, the one with the lowest id first. */
function rolesHere({ roles }: User, { id }: Institution): string[] {
  return Object.values(roles)
    .filter(({ relationships }) => {
      const institution = relationships?.institution?.data
      return institution && !Array.isArray(institution) && sameId(institution.id, id)
    })
    .sort((one, other) => Number(one.id) - Number(other.id))
    .map(({ attributes }) => attributes.name)
}

const hasRole = (name: string) => (_: UserState, getters: RootGetters) => getters.getRoles.includes(name)

export default {
  state: (): UserState & ReturnType<typeof signUp.state> => ({
    ...nobody(),
    ...signUp.state(),
    showLoader: false,
    showContentLoader: false,
    waitSingleSignOn: false,
    firstRedirectFinished: false,
    isOnline: true,
    deviceModel: null,
    deviceManufacturer: null,
  }),

  getters: {
    ...signUp.getters,
    getUser: (state: UserState): UserState => state,
    getToken: (state: UserState): string | undefined =>
      isToken(state.accessToken) ? state.accessToken : tokenCookie.get(),
    isLoggedIn: (state: UserState): boolean => isToken(state.accessToken) || Boolean(tokenCookie.get()),
    isOnline: (state: UserState): boolean => state.isOnline,
    showLoader: (state: UserState): boolean => state.showLoader,
    showContentLoader: (state: UserState): boolean => state.showContentLoader,
    shouldAwaitSingleSignOn: (state: UserState): boolean => state.waitSingleSignOn,
    isFirstRedirectFinished: (state: UserState): boolean => state.firstRedirectFinished,
    getDeviceModel: (state: UserState): string | null => state.deviceModel,
    getDeviceManufacturer: (state: UserState): string | null => state.deviceManufacturer,
    getRoles: (state: UserState, getters: RootGetters): string[] =>
      rolesHere(state, getters.getCurrentInstitution),
    getRole: (_: UserState, getters: RootGetters): string | null => getters.getRoles[0] ?? null,
    isAdmin: hasRole('admin'),
    isEditor: hasRole('editor'),
    isViewer: hasRole('viewer'),
  },

  mutations: {
    ...signUp.mutations,
    /** Takes over what is given and not empty; a picture and a confirmation status can also be emptied. */
    setUser(state: UserState, { id, thumbUrl, numericConfirmationStatus, ...fields }: Partial<User>) {
      for (const [key, value] of Object.entries(fields)) {
        if (key in nobody() && value) Object.assign(state, { [key]: value })
      }
      if (id) state.id = Number(id)
      if (thumbUrl !== undefined) state.thumbUrl = thumbUrl
      if (numericConfirmationStatus !== undefined) state.numericConfirmationStatus = numericConfirmationStatus
    },
    resetUser(state: UserState) {
      tokenCookie.remove()
      userIdCookie.remove()
      Object.assign(state, nobody())
    },
    persistUserToken: (_: UserState, { accessToken }: Pick<User, 'accessToken'>) =>
      tokenCookie.set(accessToken ?? ''),
    persistUserId: (_: UserState, { id }: { id: number | string | null }) => userIdCookie.set(id ?? ''),
    setOnline: (state: UserState, isOnline: boolean) => void (state.isOnline = isOnline),
    setShowLoader: (state: UserState, isShown: boolean) => void (state.showLoader = isShown),
    setShowContentLoader: (state: UserState, isShown: boolean) => void (state.showContentLoader = isShown),
    setWaitSingleSignOn: (state: UserState, isWaiting: boolean) => void (state.waitSingleSignOn = isWaiting),
    setFirstRedirectFinished: (state: UserState, isDone: boolean) =>
      void (state.firstRedirectFinished = isDone),
    setDeviceModel: (state: UserState, model: string) => void (state.deviceModel = model),
    setDeviceManufacturer: (state: UserState, maker: string) => void (state.deviceManufacturer = maker),

    /** Tells the support chat who asks. */
    setFreshchatUserData(
      state: UserState,
      { institution, user }: { institution: Pick<Institution, 'name'>; user: Partial<User> },
    ) {
      const [firstName, ...others] = (user.name ?? '').trim().split(/\s+/)
      const isStillHere = () => state.id === user.id
      const introduce = async () => {
        await supportChat.start(user.email ?? undefined, isStillHere)
        if (!isStillHere()) return
        supportChat.greet(user.name ?? '')
        supportChat.setUser({
          id: user.id,
          email: user.email,
          firstName,
          lastName: others.at(-1) ?? '',
          app: isShell,
          imported_user: user.imported,
          tarvel_version: settings.VERSION,
          device_model: state.deviceModel,
          device_manufacturer: state.deviceManufacturer,
          institution: institution.name,
        })
      }
      const begin = () => void introduce().catch((error) => console.error('erro setChat', error))
      if (shell) shell.onReady(begin)
      else begin()
    },
  },

  actions: { ...session, ...account, ...signUp.actions },
}
