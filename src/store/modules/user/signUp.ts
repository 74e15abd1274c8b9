import type { SentAnswers } from '@/domain/signUpForm'
import { path } from '@/helpers/path'
import { apiClient, atRoot } from '@/services/clients'
import { isOutage, type ApiResource, type HttpResult } from '@/services/http'
import { DALQUIN } from '@/services/palettes'
import { send } from '../../send'
import type { RootContext } from '../../typing'
import { sessionQuery, signInAnswers } from './session'

/** The pictures of the community, the form, and the code that confirms the new account. */
type SignUpStep = 'onboarding' | 'signup' | 'confirmation'

interface SignUpState {
  showSignUp: boolean
  signUpStep: SignUpStep
}

/** How teachers join the open community by themselves. */
export const signUp = {
  state: (): SignUpState => ({ showSignUp: false, signUpStep: 'onboarding' }),

  getters: {
    getShowSignUp: (state: SignUpState): boolean => state.showSignUp,
    getSignUpStep: (state: SignUpState): SignUpStep => state.signUpStep,
  },

  mutations: {
    setShowSignUp: (state: SignUpState, isShown: boolean) => void (state.showSignUp = isShown),
    setSignUpStep: (state: SignUpState, step: SignUpStep) => void (state.signUpStep = step),
  },

  actions: {
    /** The community itself, and the link of a partner, begin with the form. */
    openSignUp({ getters, commit }: RootContext<SignUpState>): void {
      const isForm = getters.getCurrentProduct === DALQUIN || getters.getRoute.query.partner
      commit('setSignUpStep', isForm ? 'signup' : 'onboarding')
      commit('setShowSignUp', true)
    },

    /** 201 opens the session of the new user; 200 says that the address has an account already. */
    async signUp(
      { dispatch }: RootContext<SignUpState>,
      { institutionId, user }: { institutionId: number | string; user: SentAnswers },
    ): Promise<HttpResult> {
      const { email, name, password, institution, schoolRole, teachTo } = user
      const attributes = {
        email,
        name,
        password,
        external_institution: institution,
        school_role: schoolRole,
        teach_to: teachTo,
      }
      const place = path`institutions/${institutionId}/self_signed_users`
      const result = await send(
        apiClient.post(`${place}?include=${sessionQuery.include}`, { data: { attributes } }, atRoot),
      )
      if (result.status === 201) await dispatch('createSession', { apiResponse: result.data })
      return result
    },

    /** Confirms the signed-in user's address with the code of the mail; a start without a connection knows it, too. */
    async checkCode(
      { getters, commit, dispatch }: RootContext<SignUpState>,
      code: string,
    ): Promise<HttpResult> {
      const data = { type: 'users', attributes: { confirmation_token: code } }
      const result = await apiClient.post('auth/numeric_user_confirm', { data }, atRoot)
      if (!result.ok) {
        // It may have served already, in a try whose answer was lost.
        const answer = isOutage(result) ? undefined : await dispatch('fetchUser').catch(() => undefined)
        const user = answer?.data?.data as ApiResource | undefined
        if (!user || user.attributes?.numeric_confirmation_status) throw result
      }
      const { id } = getters.getUser
      if (id !== null) signInAnswers.renew(id, { numeric_confirmation_status: null })
      commit('setUser', { numericConfirmationStatus: null })
      return result
    },

    /** People open the mail beside the page that asks for its code, and may type it there. */
    followConfirmation({ getters, commit }: RootContext<SignUpState>, { key }: StorageEvent): void {
      const { id } = getters.getUser
      if (id === null || key !== signInAnswers.key(id)) return
      const user = signInAnswers.get(id)?.data as ApiResource | undefined
      const numericConfirmationStatus = user?.attributes?.numeric_confirmation_status as
        string | null | undefined
      commit('setUser', { numericConfirmationStatus })
    },

    resendCode(_: RootContext<SignUpState>, institutionId: number | string): Promise<HttpResult> {
      return send(
        apiClient.get('auth/resend_numeric_user_confirm', { institution_id: institutionId }, atRoot),
      )
    },
  },
}
