import { defineComponent } from 'vue'
import {
  accountMayExist,
  cycleFaults,
  mayHaveServed,
  readCycleToken,
  takenField,
  type CycleForm,
  type Faults,
  type PublicCycle,
} from '@/domain/joining'
import { cleanName } from '@/domain/people'
import { identifierKinds, isRefusal, outageText } from '@/domain/signIn'
import { cleanAddress } from '@/domain/validateSignUpFields'
import { html } from '@/helpers/html'
import { onReturn } from '@/helpers/returns'
import { settings } from '@/platform/settings'
import { explainFailure } from '@/services/failures'
import { isOutage, type ApiResource, type HttpResult } from '@/services/http'
import { DEFAULT_PRODUCT } from '@/services/palettes'
import { getOwnProductAsset, getProductAsset } from '@/services/productAssets'
import { mapActions, mapGetters } from '@/store/map'
import { navigation } from '@/store/navigation'
import SignUpMixin from './SignUpMixin'

const emptyForm = (): CycleForm => ({ name: '', email: '', cpf: '', password: '', group: '' })

/** What was typed, for whoever looks at the sign-in page and comes back. It goes once somebody has signed in. */
let draft:
  | { token: string; form: Record<string, string>; touched: Record<string, boolean>; unanswered?: string }
  | undefined

/** Signs somebody up for the public cycle that the link's token names. */
export default defineComponent({
  mixins: [SignUpMixin],
  data() {
    return {
      form: emptyForm() as Record<string, string>,
      token: '',
      publicCycle: undefined as PublicCycle | undefined,
      isCyclePublic: false,
      cycleGroups: [] as ApiResource[],
      /** What to tell when the server couldn't be asked for the cycle, or for its groups. */
      outage: '',
      groupsOutage: '',
      /** The chosen group was removed meanwhile. */
      isGroupGone: false,
      fieldTaken: undefined as 'email' | 'cpf' | undefined,
      /** The address of a try whose answer was lost: the account may be there. */
      unanswered: undefined as string | undefined,
      loading: false,
      loadingGroups: false,
      saving: false,
      stopFollowing: () => {},
    }
  },
  computed: {
    ...mapGetters(['getCustomFeatures', 'getUser', 'isLoggedIn']),
    faults(): Faults {
      return cycleFaults(this.form as CycleForm)
    },
    getInstitutionName(): string {
      return this.getCustomFeatures.title || settings.PRODUCT_TITLE
    },
    /** The default product has a picture there. */
    imageLogoUrl(): string | undefined {
      const product = this.getCurrentProduct
      if (product === DEFAULT_PRODUCT) return undefined
      return (
        getOwnProductAsset(product, 'logo-mobile.png') ??
        getOwnProductAsset(product, 'logo-web.png') ??
        (this.getCurrentInstitution.logoUrl || getProductAsset(DEFAULT_PRODUCT, 'icon-web.png'))
      )
    },
    redirectLink(): string {
      const { email, cpf } = this.form
      const typed = (this.fieldTaken && this.form[this.fieldTaken]) || cleanAddress(email) || cpf
      // A CPF that signs nobody in leaves the field empty.
      const mayServe = typed !== cpf || identifierKinds(this.getCustomFeatures.customLogin).includes('cpf')
      const identifier = mayServe ? typed : ''
      return `/login?${new URLSearchParams({ t: this.token, ...(typed && { identifier }) })}`
    },
  },
  watch: {
    'form.password'() {
      this.touched.password = true
    },
    /** Whoever typed here has been signed out. */
    'getUser.id'(id: number | null) {
      if (id === null) Object.assign(this, { form: emptyForm(), touched: {} })
    },
  },
  created() {
    this.token = this.getRoute.query.t ?? ''
    if (draft?.token === this.token) Object.assign(this, draft)
    void this.start()
  },
  mounted() {
    this.stopFollowing = onReturn(() => {
      if (this.publicCycle && !this.loading && !this.saving) void this.followCycle()
    })
  },
  beforeUnmount() {
    this.stopFollowing()
    if (this.isLoggedIn) return
    const { token, form, touched, unanswered } = this
    draft = {
      token,
      form: { ...form, password: '' },
      touched: { ...touched, password: false },
      unanswered,
    }
    const { $store } = this
    const stop = $store.subscribe(() => {
      if (!$store.getters.isLoggedIn) return
      draft = undefined
      stop()
    })
  },
  methods: {
    ...mapActions(['loadCycleGroups', 'loadPublicCycle', 'signUpCpf']),

    async start() {
      this.loading = true
      await Promise.all([this.readToken(), this.loadInstitution()])
      this.loading = false
    },

    async readToken() {
      this.publicCycle = readCycleToken(this.token)
      if (this.publicCycle) {
        await this.loadCycleData(this.publicCycle)
        void this.loadGroups()
      } else
        await this.tell(this.token ? 'Erro ao validar token de acesso' : 'Token de acesso não encontrado')
    },

    /** Without an answer, a form that is there stays. */
    async loadCycleData(publicCycle: PublicCycle) {
      this.outage = ''
      try {
        const { data } = await this.loadPublicCycle(publicCycle)
        this.isCyclePublic = (data?.data as ApiResource).attributes?.public === true
      } catch (failure) {
        const { data, status } = failure as HttpResult
        if (isOutage(failure as HttpResult)) this.outage = outageText(status)
        else this.isCyclePublic = false
        const isClosed = data?.errors?.some(({ code }) => code === 'public_cycle_not_permited')
        if (this.isCyclePublic || isClosed) return
        await this.tell('Erro ao carregar dados do processo de formação. Tente novamente. ☹️')
      }
    },

    async loadGroups() {
      if (!this.isCyclePublic) return
      this.groupsOutage = ''
      this.loadingGroups = true
      try {
        const { data } = await this.loadCycleGroups(this.publicCycle!)
        this.cycleGroups = data?.data as ApiResource[]
        if (this.form.group && !this.cycleGroups.some(({ id }) => id === this.form.group)) {
          this.form.group = ''
          this.isGroupGone = true
        }
      } catch (failure) {
        this.groupsOutage = explainFailure('Não foi possível carregar os grupos.', failure)
      }
      this.loadingGroups = false
    },

    /** The cycle may have closed meanwhile, or lost the chosen group. Then the page says so, and this is true. */
    async followCycle(): Promise<boolean> {
      await this.loadCycleData(this.publicCycle!)
      await this.loadGroups()
      return !this.isCyclePublic || this.isGroupGone
    },

    async doConfirmation() {
      if (!this.isFormOk || this.saving) return
      const { name, cpf, email, password, group } = this.form
      this.saving = true
      try {
        await this.signUpCpf({
          user: {
            name: cleanName(name),
            cpf,
            email: cleanAddress(email),
            password,
            password_confirmation: password,
          },
          ...this.publicCycle!,
          group,
        })
        await navigation.arrive()
      } catch (failure) {
        this.fieldTaken = takenField((failure as HttpResult).data?.errors)
        if (mayHaveServed(failure as HttpResult)) this.unanswered = email
        else if (this.fieldTaken && this.unanswered === email) {
          this.fieldTaken = 'email'
          navigation.go(this.redirectLink)
          await this.newAlert({ context: 'warning', html: accountMayExist })
          return
        }
        const isUnexplained = isRefusal((failure as HttpResult).status) && !this.fieldTaken
        if (isUnexplained && (await this.followCycle())) return
        await this.tell(
          this.fieldTaken
            ? html`Já existe usuário com o ${this.fieldTaken}: ${this.form[this.fieldTaken]}.`
            : explainFailure('Algo deu errado.', failure),
        )
      } finally {
        this.saving = false
      }
    },

    chooseGroup() {
      this.touched.group = true
      this.isGroupGone = false
    },

    tell(message: string) {
      return this.newAlert({ context: 'error', html: message })
    },
  },
})
