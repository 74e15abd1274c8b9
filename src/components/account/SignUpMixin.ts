import { defineComponent } from 'vue'
import type { Faults } from '@/domain/joining'
import { outageText } from '@/domain/signIn'
import { isPhone } from '@/platform/device'
import { settings } from '@/platform/settings'
import { isOutage, type HttpResult } from '@/services/http'
import { mapActions, mapGetters } from '@/store/map'
import { pageLabel } from '@/store/modules/user/session'

/** How long the form waits for the institution. */
const PATIENCE = 10_000

/** A form through which somebody new joins the institution that the page's address names. */
export default defineComponent({
  data: () => ({
    form: {} as Record<string, string>,
    /** The fields that the user has been to. Nobody is blamed for the others. */
    touched: {} as Record<string, boolean>,
    loadingInstitution: false,
  }),
  computed: {
    ...mapGetters(['getCurrentInstitution', 'getCurrentProduct', 'getRoute']),
    /** The host says what is wrong with the form. */
    faults: (): Faults => ({}),
    isFormOk(): boolean {
      return Object.entries(this.faults).every(([name, fault]) => this.touched[name] && fault === undefined)
    },
  },
  methods: {
    ...mapActions(['newAlert', 'wearInstitution']),

    /** What the input of a field needs. */
    field(name: string) {
      const fault = this.touched[name] && this.faults[name]
      return {
        name,
        modelValue: this.form[name],
        errorMessages: fault ? [fault] : [],
        // On a phone the keyboard would cover the welcome.
        autofocus: name === 'name' && !isPhone,
        onBlur: () => void (this.touched[name] = true),
        'onUpdate:modelValue': (text: string) => void (this.form[name] = text),
      }
    },

    /** On a bad line the form is there without. What still comes is put on. */
    async loadInstitution() {
      const label = pageLabel()
      if (label === settings.DEFAULT_SUBDOMAIN) return
      this.loadingInstitution = true
      const search = this.wearInstitution(label).catch((result: HttpResult) => {
        const html = isOutage(result) ? outageText(result.status) : 'Instituição não encontrada.'
        return this.newAlert({ context: 'error', html })
      })
      await Promise.race([search, new Promise((resolve) => setTimeout(resolve, PATIENCE))])
      this.loadingInstitution = false
    },
  },
})
