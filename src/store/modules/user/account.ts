import { path } from '@/helpers/path'
import { apiClient, atRoot, authClient } from '@/services/clients'
import type { ApiDocument, ApiResource, HttpResult, RequestOptions } from '@/services/http'
import { readResource } from '@/services/jsonApi'
import { navigation } from '../../navigation'
import { pageLabel, sessionQuery, signInAnswers, type SessionStart } from './session'
import { send } from '../../send'
import type { RootContext } from '../../typing'
import type { User, UserState } from '.'

type Context = RootContext<UserState>

/** An answer that opens a session, or the token of a sign-in that the institution's own system has yet to confirm. */
type SignInAnswer = ApiDocument & { sso_token?: string; email?: string }

type IdentifierAnswer = ApiDocument & {
  data?: { attributes?: { name?: string; email?: string; thumb_url?: string } } | null
  meta?: { has_name?: boolean; has_password?: boolean; allow_import_on_login?: boolean }
}

type IdentifiedUser = Partial<User> & { id: number }

const withSession = (place: string) =>
  `${place}${place.includes('?') ? '&' : '?'}include=${sessionQuery.include}`

const users = (attributes: object) => ({ data: { type: 'users', attributes } })

function headers(product?: string, recaptchaToken?: string): RequestOptions {
  return {
    headers: {
      ...(recaptchaToken !== undefined && { 'Recaptcha-Token': recaptchaToken }),
      ...(product && { Product: product }),
    },
  }
}

export const account = {
  async checkIdentifier(
    _: Context,
    { identifier, product, recaptchaToken }: { identifier: string; product?: string; recaptchaToken: string },
  ): Promise<IdentifierAnswer> {
    const { data } = await send(
      authClient.get<IdentifierAnswer>(
        path`check/users/${identifier}`,
        { recaptcha_action: 'login' },
        headers(product, recaptchaToken),
      ),
    )
    return data
  },

  /** Opens the session unless the sign-in is handed over to another system or the account lacks an e-mail. */
  async loginUser(
    { getters, dispatch }: Context,
    {
      payload,
      product,
      recaptchaToken,
    }: { payload: { identifier: string; password: string }; product?: string; recaptchaToken: string },
  ): Promise<HttpResult<SignInAnswer> & { data: SignInAnswer }> {
    const result = await send(
      authClient.post<SignInAnswer>(
        withSession('auth/login?recaptcha_action=login'),
        users(payload),
        headers(product, recaptchaToken),
      ),
    )
    const user = result.data.data as ApiResource | undefined
    if (!result.data.sso_token && user?.attributes?.email) {
      await dispatch('createSession', {
        apiResponse: result.data,
        urlRedirect: getters.getRoute.query.redirect,
      })
    }
    return result
  },

  /** Asks whether the other system has confirmed a sign-in that was handed over to it. */
  async loginConfirmation(
    { getters, dispatch }: Context,
    { ssoToken, product }: { ssoToken: string; product: string },
  ): Promise<{ user: IdentifiedUser; sessionPayload: SessionStart }> {
    const result = await send(
      authClient.post(withSession('auth/login_confirm'), users({ sso_token: ssoToken }), {
        headers: { Product: product },
      }),
    )
    const user = readResource<IdentifiedUser>(result, 'users')!
    const sessionPayload = { apiResponse: result.data, urlRedirect: getters.getRoute.query.redirect }
    if (user.email) await dispatch('createSession', sessionPayload)
    return { user, sessionPayload }
  },

  async newUserConfirmation(
    { dispatch }: Context,
    { attributes, product }: { attributes: object; product?: string },
  ): Promise<HttpResult<SignInAnswer>> {
    const result = await send(
      authClient.post<SignInAnswer>(
        withSession('auth/new_user_confirm'),
        users(attributes),
        headers(product),
      ),
    )
    const isHandedOver = result.data.sso_token && result.data.email
    if (!isHandedOver) await dispatch('createSession', { apiResponse: result.data })
    return result
  },

  async signUpCpf(
    { dispatch }: Context,
    {
      user,
      institution,
      cycle,
      group,
    }: { user: object } & Record<'institution' | 'cycle' | 'group', string | number>,
  ): Promise<HttpResult> {
    const result = await send(
      authClient.post(
        withSession(path`institutions/${institution}/public/cycles/${cycle}/team_groups/${group}/users`),
        { data: { attributes: { ...user } } },
      ),
    )
    const process = result.data.meta?.growth_process as { id: number; available: boolean } | undefined
    await dispatch('createSession', {
      apiResponse: result.data,
      urlRedirect: process?.available ? `/cycle/${process.id}` : '/processes',
    })
    return result
  },

  async recoverAccess(
    { state, commit }: Context,
    { email, subdomain, recaptchaToken }: { email: string; subdomain: string; recaptchaToken: string },
  ): Promise<HttpResult> {
    const result = await send(
      authClient.post(
        'auth/reset_password?recaptcha_action=login',
        users({ email, subdomain }),
        headers(undefined, recaptchaToken),
      ),
    )
    // Somebody else may be signed in.
    if (state.id === null) commit('setUser', { email })
    return result
  },

  async changePassword(
    { getters, dispatch }: Context,
    attributes: { confirmation_token: string; password: string },
  ): Promise<HttpResult> {
    const result = await send(authClient.post(withSession('auth/reset_password_confirm'), users(attributes)))
    const isOwnHost = () => pageLabel() === getters.getCurrentInstitution.subdomainAlias
    await dispatch('createSession', { apiResponse: result.data })
    if (isOwnHost()) navigation.go('/processes')
    return result
  },

  checkConfirmationToken(_: Context, { token }: { token: string }): Promise<HttpResult> {
    return send(authClient.get('auth/confirm_token_exists', { confirmation_token: token }))
  },

  loadPublicCycle(
    _: Context,
    { institution, cycle }: Record<'institution' | 'cycle', string | number>,
  ): Promise<HttpResult> {
    return send(authClient.get(path`institutions/${institution}/public/cycles/${cycle}`))
  },

  loadCycleGroups(
    _: Context,
    { institution, cycle }: Record<'institution' | 'cycle', string | number>,
  ): Promise<HttpResult> {
    return send(authClient.get(path`institutions/${institution}/public/cycles/${cycle}/team_groups`))
  },

  /** `requestHeaders` lets a user act who has no session yet. */
  async updateUser(
    { state, commit }: Context,
    { requestHeaders, ...attributes }: Record<string, unknown> & { requestHeaders?: Record<string, string> },
  ): Promise<HttpResult> {
    const result = await send(
      apiClient.put('user', users(attributes), { ...atRoot, headers: requestHeaders }),
    )
    commit('setUser', attributes)
    if (state.id !== null) signInAnswers.renew(state.id, attributes)
    return result
  },

  async confirmPasswordUpdate(
    _: Context,
    {
      identifier,
      name,
      password,
      passwordConfirmation,
      email,
      recaptchaToken,
    }: Record<'identifier' | 'name' | 'password' | 'passwordConfirmation' | 'recaptchaToken', string> & {
      email?: string
    },
  ): Promise<ApiDocument> {
    const attributes = {
      name,
      password,
      password_confirmation: passwordConfirmation,
      ...(email && { email }),
    }
    const { data } = await send(
      authClient.put(
        `${path`check/users/${identifier}`}?recaptcha_action=login`,
        users(attributes),
        headers(undefined, recaptchaToken),
      ),
    )
    return data
  },
}
