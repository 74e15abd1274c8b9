import type { FormField, SentAnswers } from '@/domain/signUpForm'
import { path } from '@/helpers/path'
import { apiClient, atRoot } from '@/services/clients'
import type { HttpResult } from '@/services/http'
import { readResource, type ResourceRecord } from '@/services/jsonApi'
import { send } from '../send'
import type { ModuleContext } from '../typing'
import { sessionQuery } from './user/session'

/** What a partner of the institution asks of those who join through it. */
interface PartnerForm extends ResourceRecord {
  logoUrl: string | null
  $formFields: FormField[]
}

interface State {
  loading: boolean
  form: PartnerForm | null
}

const getters = {
  get: (state: State) => state.form,
  getLoading: (state: State) => state.loading,
}

const mutations = {
  set: (state: State, form: PartnerForm | null) => void (state.form = form),
  setLoading: (state: State, isLoading: boolean) => void (state.loading = isLoading),
}

type Context = ModuleContext<State, typeof getters, typeof mutations>

const formsPath = ({ rootGetters }: Context) =>
  path`institutions/${rootGetters.getCurrentInstitution.id ?? ''}/forms`

export default {
  namespaced: true,
  belongsTo: 'institution' as const,
  state: (): State => ({ loading: false, form: null }),
  getters,
  mutations,
  actions: {
    async fetch(context: Context, partner: string): Promise<HttpResult> {
      context.commit('setLoading', true)
      try {
        const result = await send(apiClient.get(formsPath(context), { partner }, atRoot))
        context.commit('set', readResource<PartnerForm>(result, 'forms') ?? null)
        return result
      } finally {
        context.commit('setLoading', false)
      }
    },

    /** 201 opens the session of the new user; 200 says that the address has an account already. */
    async signUp(
      context: Context,
      { formId, user }: { formId: number; user: SentAnswers },
    ): Promise<HttpResult> {
      const place = `${formsPath(context)}${path`/${formId}/users`}?include=${sessionQuery.include}`
      const result = await send(apiClient.post(place, { data: { attributes: user } }, atRoot))
      if (result.status === 201) {
        const urlRedirect = context.rootGetters.getRoute.query.redirect
        await context.dispatch('createSession', { apiResponse: result.data, urlRedirect }, { root: true })
      }
      return result
    },
  },
}
