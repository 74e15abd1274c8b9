import { settleSaves } from '@/helpers/autosave'
import { sameId } from '@/helpers/ids'
import { latest } from '@/helpers/latest'
import { whileResting } from '@/platform/appearance'
import { institutionCookie, userIdCookie } from '@/platform/cookies'
import { settings } from '@/platform/settings'
import { pageStorage } from '@/platform/storage'
import { apiClient, atRoot } from '@/services/clients'
import type { ApiResource, HttpResult } from '@/services/http'
import { normalizeDocument, type NormalizedRecord } from '@/services/jsonApi'
import { navigation } from '../navigation'
import { send } from '../send'
import type { RootContext } from '../typing'
import type { Redirect } from './user/session'

export interface CustomFeatures {
  product?: string
  title?: string
  colorPrimary?: string
  hasSupport?: boolean
  hasPasswordRecovery?: boolean
  customLogin?: string[]
}

export interface InstitutionAttributes {
  name: string | null
  subdomain: string | null
  subdomainAlias: string | null
  iconUrl: string | null
  logoUrl: string | null
  settings: { cycle?: boolean; course?: boolean; channel?: boolean } | null
  customFeatures?: CustomFeatures | null
  /** The kinds of stage that its cycles can have, in the order in which a new one gets them. */
  stages?: string[] | null
  /** Its cycles may be open to whoever has their link. */
  publicCyclePermited?: boolean | null
  active: boolean | null
  address: string | null
  admEmail: string | null
  city: string | null
  phone: string | null
  state: string | null
}

export interface Institution extends InstitutionAttributes {
  id: number | string | null
}

export type InstitutionEntry = NormalizedRecord<InstitutionAttributes>

interface State {
  institution: Institution
  /** The one that the session works in. A page that a link opens may put on another for its look. */
  ownInstitutionId: number | null
  institutionList: Record<string, InstitutionEntry>
}

type Context = RootContext<State>

const none = (): Institution => ({
  id: null,
  name: null,
  subdomain: null,
  subdomainAlias: null,
  iconUrl: null,
  logoUrl: null,
  settings: null,
  customFeatures: null,
  active: null,
  address: null,
  admEmail: null,
  city: null,
  phone: null,
  state: null,
})

export function institutionOf({ data }: { data: object }, id: number | string): Partial<Institution> {
  const record = normalizeDocument(data).institutions?.[id] as InstitutionEntry | undefined
  return { id: Number(id), ...record?.attributes }
}

/** The one of them that a label of an address names: its alias, or what older links have. */
export const findNamed = (list: Record<string, InstitutionEntry>, label: string) =>
  Object.values(list).find(({ attributes: { subdomain, subdomainAlias } }) =>
    [subdomain, subdomainAlias].includes(label),
  )

/** Where the user worked last: on this page, which stays there when it is loaded anew, or else on any other. */
export const lastInstitution = {
  ids() {
    const own = pageStorage.get<{ id: string; user?: string }>(settings.COOKIE_INSTITUTION_ID)
    return [own?.user === userIdCookie.get() && own?.id, institutionCookie.get()]
  },
  set(id: number | string) {
    institutionCookie.set(id)
    pageStorage.set(settings.COOKIE_INSTITUTION_ID, { id, user: userIdCookie.get() })
  },
  remove() {
    institutionCookie.remove()
    pageStorage.remove(settings.COOKIE_INSTITUTION_ID)
  },
}

/** Stands before the "#" where the host of the page names another of the user's institutions. `SignedInRoot` adds it. */
export const addressedInstitution = () => Number(new URLSearchParams(location.search).get('institution'))

/** What pages have asked for to put on. */
const wearing = latest()

export default {
  state: (): State => ({ institution: none(), ownInstitutionId: null, institutionList: {} }),

  getters: {
    /** A copy: pages edit it freely. */
    getCurrentInstitution: (state: State): Institution => JSON.parse(JSON.stringify(state.institution)),
    getOwnInstitutionId: (state: State): number | null => state.ownInstitutionId,
    getInstitutionList: (state: State): Record<string, InstitutionEntry> => state.institutionList,
    getCustomFeatures: (state: State): CustomFeatures => ({ ...state.institution.customFeatures }),
  },

  mutations: {
    /** Lays the given fields over the current institution, or over what the list knows of another one. */
    setInstitution(state: State, fields: Partial<Institution>) {
      const isOther = fields.id != null && !sameId(fields.id, state.institution.id)
      const known = isOther
        ? { ...none(), ...state.institutionList[fields.id!]?.attributes }
        : state.institution
      const { id, ...attributes } = { ...known, ...fields }
      state.institution = { id, ...attributes }
      const entry = id != null && state.institutionList[id]
      if (entry) entry.attributes = attributes
    },
    resetInstitution(state: State) {
      lastInstitution.remove()
      state.ownInstitutionId = null
      state.institution = none()
    },
    setInstitutionList(state: State, list: Record<string, InstitutionEntry>) {
      state.institutionList = list
    },
    persistCurrentInstitution(state: State, { id }: { id: number | string }) {
      lastInstitution.set(id)
      state.ownInstitutionId = Number(id)
    },
  },

  actions: {
    setCurrentInstitution({ state, commit }: Context, institution: Partial<Institution>): void {
      commit('setInstitution', institution)
      commit('setProduct', state.institution.customFeatures)
    },

    /** Has the session work in one of the user's institutions; the page on screen stays. */
    async enterInstitution(
      { state, getters, commit, dispatch }: Context,
      institutionId: number | string,
    ): Promise<void> {
      await settleSaves()
      await dispatch('unbindNotifications')
      await dispatch('unbindNotificationsDetail')
      const { id, attributes } = state.institutionList[institutionId]
      await dispatch('setCurrentInstitution', { id: Number(id), ...attributes })
      commit('persistCurrentInstitution', { id })
      commit('setFreshchatUserData', {
        institution: getters.getCurrentInstitution,
        user: { ...getters.getUser },
      })
      void dispatch('bindNotifications')
      void dispatch('bindNotificationsDetail')
    },

    /** The page rests from the last text of the former institution to the first page of the new one. */
    changeInstitution(
      { dispatch }: Context,
      { institutionId, redirectPayload }: { institutionId: number | string; redirectPayload?: Redirect },
    ): Promise<void> {
      return whileResting(async () => {
        await dispatch('enterInstitution', institutionId)
        await dispatch('redirectUser', redirectPayload)
        if (redirectPayload && !redirectPayload.goHome) navigation.reload()
        await navigation.arrive()
      })
    },

    /** Puts on the institution that a label of an address names, for the look of a page. Rejects where there is none. */
    async wearInstitution({ dispatch }: Context, label: string): Promise<void> {
      const isWanted = wearing.begin()
      try {
        const institution = await dispatch('findInstitution', label)
        await settleSaves()
        if (isWanted()) await dispatch('setCurrentInstitution', { ...institution, subdomainAlias: label })
      } catch (failure) {
        if (isWanted()) throw failure
      }
    },

    /** Protected pages open in the session's own institution, whatever a page has put on or still waits for. */
    async takeOffInstitution({ state, dispatch }: Context): Promise<void> {
      wearing.drop()
      const { ownInstitutionId: own, institution } = state
      if (own !== null && !sameId(own, institution.id)) await dispatch('enterInstitution', own)
    },

    /** Resolves whatever the answer is: 404 says that no institution has the alias. */
    checkSubdomainAvailability(_: Context, alias: string): Promise<HttpResult> {
      return apiClient.get(
        'institutions/institution_by_subdomain',
        { value: alias, by_subdomain_alias: false },
        atRoot,
      )
    },

    /** The institution that a label of an address names. Rejects with the answer where there is none. */
    async findInstitution({ dispatch }: Context, label: string): Promise<Partial<Institution>> {
      const result = await send(dispatch('checkSubdomainAvailability', label))
      const { id } = result.data.data as ApiResource
      return { subdomainAlias: label, ...institutionOf(result, id) }
    },
  },
}
