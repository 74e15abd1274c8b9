import { defineComponent } from 'vue'
import { cleanName } from '@/domain/people'
import {
  accountDialogFor,
  accountMayExist,
  emptyForm,
  isEmailTaken,
  isRecovering,
  isRefusal,
  mayHaveServed,
  obstacleText,
  type AccountDialog,
  type SignInUser,
} from '@/domain/signIn'
import { camelizeKeys, cleanAddress } from '@/domain/validateSignUpFields'
import { reportFault } from '@/services/failures'
import type { ApiResource, HttpResult } from '@/services/http'
import { mapActions, mapGetters } from '@/store/map'
import { pageLabel, type SessionStart } from '@/store/modules/user/session'
import { navigation } from '@/store/navigation'
import { lastUser } from './lastUser'

/** Scripted sign-ins are kept out elsewhere; the server still wants to read a token. */
const recaptchaToken = ''

/** The road from a name typed into the form to an open session. */
export default defineComponent({
  data: () => ({
    form: emptyForm(),
    loading: false,
    /** What to tell that is no fault of a field. */
    notice: '',
    accountDialog: null as AccountDialog | null,
    /** The address that was sent without an answer. */
    unanswered: '',
    /** Of a sign-in that the institution's own system has yet to confirm. */
    ssoToken: null as string | null,
    /** The session that opens once the user has an address. */
    sessionPayload: null as SessionStart | null,
  }),
  computed: mapGetters(['getCurrentProduct']),
  methods: {
    ...mapActions([
      'checkIdentifier',
      'confirmPasswordUpdate',
      'createSession',
      'loginUser',
      'recoverAccess',
      'updateUser',
    ]),

    /**
     * Takes one step while the page rests, and tells whether it succeeded. A step that opens a session ends with the
     * next page. Where nothing that was typed is at fault the page says so; a refusal is the caller's.
     */
    async attempt(step: () => void | Promise<void>, refuse: (result: HttpResult) => void): Promise<boolean> {
      this.notice = ''
      this.loading = true
      try {
        await step()
        await navigation.arrive()
        return true
      } catch (failure) {
        this.tell(failure)
        if (!this.notice) refuse(failure as HttpResult)
        return false
      } finally {
        this.loading = false
      }
    },

    tell(failure: unknown) {
      reportFault(failure)
      this.notice = obstacleText(failure) ?? ''
    },

    /** Either the account itself can't sign in, or what was typed is wrong. A recovery has no field to show that. */
    refuse({ status }: HttpResult) {
      const { loginStage } = this.form
      const dialog = accountDialogFor(loginStage, status)
      if (dialog) this.accountDialog = dialog
      else if (isRecovering(loginStage)) {
        this.notice =
          'Não foi possível enviar o e-mail. Confira seu usuário de acesso ou contate o administrador da conta.'
      } else this.form.loginOk = false
    },

    refuseEmail({ data }: HttpResult) {
      Object.assign(this.form, { loginOk: false, emailTaken: isEmailTaken(data?.errors) })
    },

    identify() {
      return this.attempt(async () => {
        const identifier = cleanAddress(this.form.identifier)
        const product = this.getCurrentProduct
        const { data, meta = {} } = await this.checkIdentifier({ identifier, product, recaptchaToken })

        const user = data?.attributes ? camelizeKeys<SignInUser>(data.attributes) : null
        const name = user?.name ?? ''
        const thumbUrl = user?.thumbUrl ?? ''
        const hasPassword = meta.has_password || meta.allow_import_on_login
        Object.assign(this.form, {
          identifier,
          name,
          thumbUrl,
          currentUser: user,
          hasName: Boolean(meta.has_name || meta.allow_import_on_login),
          loginStage: hasPassword ? 'get_password' : 'set_password',
        })
        if (meta.has_name && meta.has_password) lastUser.set({ name, email: identifier, thumbUrl })
      }, this.refuse)
    },

    /** The session that it opens moves the user on. */
    signIn() {
      Object.assign(this.form, { loginOk: true, emailTaken: false })
      return this.attempt(async () => {
        const { identifier, password } = this.form
        const product = this.getCurrentProduct
        const { data: answer } = await this.loginUser({
          payload: { identifier, password },
          product,
          recaptchaToken,
        })
        if (answer.sso_token) {
          this.ssoToken = answer.sso_token
          return
        }
        const { attributes } = (answer.data ?? {}) as ApiResource
        const user = attributes && camelizeKeys<SignInUser>(attributes)
        if (user && !user.email) this.askForEmail({ user, sessionPayload: { apiResponse: answer } })
      }, this.refuse)
    },

    /** Refused, the profile can be there already: its answer was lost, or it was made on another device. */
    async sendProfile() {
      const { identifier, password, confirmPassword: passwordConfirmation } = this.form
      const email = cleanAddress(this.form.email)
      const name = cleanName(this.form.name)
      const profile = { identifier, name, password, passwordConfirmation, email, recaptchaToken }
      try {
        await this.confirmPasswordUpdate(profile)
      } catch (failure) {
        if (!isRefusal((failure as HttpResult).status)) throw failure
        const { meta } = await this.checkIdentifier({
          identifier,
          product: this.getCurrentProduct,
          recaptchaToken,
        })
        if (!meta?.has_password) throw failure
      }
    },

    async createProfile() {
      // What is left to repeat after a failure is the sign-in.
      if ((await this.attempt(this.sendProfile, this.refuseEmail)) && !(await this.signIn())) {
        Object.assign(this.form, { hasName: true, loginStage: 'get_password' })
        // The profile has the password of another try.
        if (!this.form.loginOk) this.notice = accountMayExist
      }
    },

    askForEmail({ user, sessionPayload }: { user: SignInUser; sessionPayload: SessionStart }) {
      this.sessionPayload = sessionPayload
      Object.assign(this.form, { identifier: '', currentUser: user, loginStage: 'set_email' })
    },

    /** Refused after a try whose answer was lost, the address is there already. */
    async sendEmail(email: string) {
      const requestHeaders = { Authorization: `Bearer ${this.form.currentUser?.accessToken}` }
      try {
        await this.updateUser({ email, requestHeaders })
      } catch (failure) {
        const { data, status } = failure as HttpResult
        const isThere = this.unanswered === email && isRefusal(status) && !isEmailTaken(data?.errors)
        if (mayHaveServed({ status })) this.unanswered = email
        if (!isThere) throw failure
      }
    },

    completeEmail() {
      return this.attempt(async () => {
        const email = cleanAddress(this.form.identifier)
        await this.sendEmail(email)
        const { apiResponse, ...redirect } = this.sessionPayload!
        const user = apiResponse.data as ApiResource
        const data = { ...user, attributes: { ...user.attributes, email } }
        await this.createSession({ ...redirect, apiResponse: { ...apiResponse, data } })
      }, this.refuseEmail)
    },

    recover() {
      return this.attempt(async () => {
        const email = cleanAddress(this.form.identifier)
        await this.recoverAccess({ email, subdomain: pageLabel(), recaptchaToken })
        this.form.loginStage = 'recover_email_sent'
      }, this.refuse)
    },
  },
})
