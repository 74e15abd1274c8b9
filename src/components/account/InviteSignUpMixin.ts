import { defineComponent } from 'vue'
import type LoginSync from '@/components/account/LoginSync/index.vue'
import { inviteFaults, type Faults, type InviteForm } from '@/domain/joining'
import { cleanName } from '@/domain/people'
import { accountMayExist, mayHaveServed, MIN_PASSWORD_LENGTH } from '@/domain/signIn'
import { latest } from '@/helpers/latest'
import { isOutage, type HttpResult } from '@/services/http'
import { mapActions } from '@/store/map'
import { navigation } from '@/store/navigation'
import MailedLinkMixin from './MailedLinkMixin'
import SignUpMixin from './SignUpMixin'

/** Accepts an invitation. The host shows a `LoginSync` under the ref of that name, for sign-ins that are handed over. */
export default defineComponent({
  mixins: [MailedLinkMixin, SignUpMixin],
  data() {
    return {
      form: { name: '', password: '', passwordConfirmation: '' },
      loading: false,
      /** Of a sign-in that the institution's own system has yet to confirm. */
      ssoToken: null as string | null,
      identifier: '',
      loginOk: true,
      checks: latest(),
    }
  },
  computed: {
    faults(): Faults {
      return inviteFaults(this.form as InviteForm)
    },
  },
  watch: {
    'form.passwordConfirmation'(text: string) {
      if (text.length >= MIN_PASSWORD_LENGTH) this.touched.passwordConfirmation = true
    },
  },
  created() {
    void this.loadInstitution()
    void this.checkToken()
  },
  beforeUnmount() {
    this.checks.drop()
  },
  methods: {
    ...mapActions(['checkConfirmationToken', 'newUserConfirmation', 'tellFailure']),

    /** Whether the link may still serve. Without an answer the form stays: sending it will tell. */
    async checkToken(): Promise<boolean> {
      const isCurrent = this.checks.begin()
      try {
        await this.checkConfirmationToken({ token: this.confirmationToken })
      } catch (refusal) {
        if (!isCurrent() || isOutage(refusal as HttpResult)) return true
        await this.leaveForSignIn(accountMayExist)
        return false
      }
      return true
    },

    async doConfirmation() {
      if (!this.isFormOk || this.loading || this.loadingInstitution) return
      this.checks.drop()
      this.loading = true
      try {
        const { data } = await this.newUserConfirmation({
          attributes: {
            confirmation_token: this.confirmationToken,
            name: cleanName(this.form.name),
            password: this.form.password,
          },
          product: this.getCurrentProduct,
        })
        if (data?.sso_token && data.email) {
          // The other system may confirm it, and its answer be lost or no longer waited for.
          this.noteUnanswered()
          this.ssoToken = data.sso_token
          this.identifier = data.email
          void (this.$refs.loginSync as InstanceType<typeof LoginSync>).checkLoginConfirmation()
        }
        await navigation.arrive()
      } catch (failure) {
        if (mayHaveServed(failure as HttpResult)) this.noteUnanswered()
        // It may have served in the meantime: elsewhere, or in a try whose answer was lost.
        if (isOutage(failure as HttpResult) || (await this.checkToken())) {
          await this.tellFailure({ message: 'Não foi possível completar o cadastro.', failure })
        }
      }
      this.loading = false
    },
  },
})
