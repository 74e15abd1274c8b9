import type { ErrorObject, Validation } from '@vuelidate/core'
import { defineComponent, nextTick } from 'vue'
import { refusedFields } from '@/domain/formRules'
import { toCamelCase } from '@/helpers/stringHelpers'
import { isOutage, type HttpResult } from '@/services/http'
import { mapActions } from '@/store/map'

type Checks = Validation & Record<string, Validation | undefined>
type Fields = Record<string, string | boolean>

/**
 * A form whose fields say what they lack once they were left, and what the server refused of them. "Salvar" can always be
 * pressed: with something amiss it leads to the first such field.
 *
 *     setup: () => ({ v$: useVuelidate() }),
 *     mixins: [formFields(() => ({ name: '', seats: '', isOpen: true }))],
 *     validations: { form: { name: { required: required('Dê um nome à turma.') }, seats: { number } } },
 *
 *     <morvish-input v-bind="field('name', 'Nome')" />
 *     <q-checkbox v-model="form.isOpen" label="Aberta" />
 *     <morvish-btn type="button" :loading="isSending" @click="submit">Salvar</morvish-btn>
 *
 *     async submit() {
 *       const { name, seats } = this.form
 *       await this.send(() => this.save({ name, seats: readNumber(seats) }), 'Não foi possível salvar a turma.')
 *     }
 */
export const formFields = <Form extends Fields>(create: () => Form) =>
  defineComponent({
    data: () => ({
      form: create() as Form,
      isSending: false,
      /** What the server didn't take, until the field changes. */
      refused: {} as Record<string, string>,
    }),
    methods: {
      ...mapActions(['tellFailure']),

      checks(): Checks {
        return (this as unknown as { v$: { form: Checks } }).v$.form
      },

      /** What the input of a field needs. Required ones are marked. */
      field(name: keyof Form & string, label: string) {
        const check = this.checks()[name]
        const isRequired = check !== undefined && 'required' in check
        const messages = check?.$errors.map((error: ErrorObject) => String(error.$message)) ?? []
        return {
          name,
          label: isRequired ? `${label} *` : label,
          'aria-required': isRequired,
          modelValue: String((this.form as Form)[name]),
          errorMessages: this.refused[name] ? [this.refused[name]] : messages.slice(0, 1),
          onBlur: () => void check?.$touch(),
          'onUpdate:modelValue': (text: string) => {
            delete this.refused[name]
            Object.assign(this.form, { [name]: text })
          },
        }
      },

      /** Sends the form unless something is amiss, and tells whether the server took it. */
      async send(request: () => Promise<unknown>, message: string): Promise<boolean> {
        if (this.isSending) return false
        this.refused = {}
        this.checks().$touch()
        if (await this.showFaults()) return false
        this.isSending = true
        try {
          await request()
          return true
        } catch (failure) {
          const names = Object.keys(this.form)
          const refused = Object.entries(refusedFields((failure as HttpResult).data?.errors))
            .map(([name, text]) => [toCamelCase(name), text])
            .filter(([name]) => names.includes(name))
          this.refused = isOutage(failure as HttpResult) ? {} : Object.fromEntries(refused)
          if (!(await this.showFaults())) void this.tellFailure({ message, failure })
          return false
        } finally {
          this.isSending = false
        }
      },

      /** The first field that is amiss takes the focus. */
      async showFaults(): Promise<boolean> {
        const checks = this.checks()
        const fault = Object.keys(this.form).find((name) => this.refused[name] || checks[name]?.$invalid)
        await nextTick()
        if (fault) document.getElementsByName(fault)[0]?.focus()
        return fault !== undefined
      },
    },
  })
