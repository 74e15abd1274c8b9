import type { ErrorObject, Validation } from '@vuelidate/core'
import { defineComponent, nextTick } from 'vue'
import { refusedFields } from '@/domain/formRules'
import { toCamelCase } from '@/helpers/stringHelpers'
import { ErrorForUser } from '@/services/failures'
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
 *     validations: { form: { name: { required: required('Dê um nome à turma.') }, seats: { between: between(1, 60) } } },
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

      /** What is amiss with a field, once that may be said. */
      faultOf(name: string): string | undefined {
        const [error]: ErrorObject[] = this.checks()[name]?.$errors ?? []
        return this.refused[name] ?? (error && String(error.$message))
      },

      /** Begins with what a record holds, or anew. What the form has no field for is left out. */
      fill(record: object = {}) {
        const values = Object.entries(create()).map(([name, empty]) => {
          const value = (record as Fields)[name] ?? empty
          return [name, typeof empty === 'string' ? String(value) : value]
        })
        this.form = Object.fromEntries(values)
        this.refused = {}
        // A form that begins with a record is filled before there are any.
        ;(this.checks() as Checks | undefined)?.$reset()
      },

      /** What the input of a field needs. Required ones are marked. */
      field(name: keyof Form & string, label: string) {
        const check = this.checks()[name]
        const isRequired = check !== undefined && 'required' in check
        const fault = this.faultOf(name)
        return {
          name,
          label: isRequired ? `${label} *` : label,
          'aria-required': isRequired,
          modelValue: String((this.form as Form)[name]),
          errorMessages: fault ? [fault] : [],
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
        const names = Object.keys(this.form)
        const faults = names.filter((name) => this.faultOf(name))
        if (faults.length) {
          const failure = new ErrorForUser(this.faultOf(faults[0]))
          if (!(await this.leadTo(faults))) void this.tellFailure({ message, failure })
          return false
        }
        this.isSending = true
        try {
          await request()
          return true
        } catch (failure) {
          // What a dialog's spinner covers can't take the focus.
          this.isSending = false
          const result = Object(failure) as HttpResult
          const refused = Object.entries(isOutage(result) ? {} : refusedFields(result.data?.errors))
            .map(([name, text]) => [toCamelCase(name), text])
            .filter(([name]) => names.includes(name))
          this.refused = Object.fromEntries(refused)
          if (!(await this.leadTo(Object.keys(this.refused)))) void this.tellFailure({ message, failure })
          return false
        } finally {
          this.isSending = false
        }
      },

      /** The first input that says what is amiss takes the focus. Ticks can't say it: then an alert has to. */
      async leadTo(names: string[]): Promise<boolean> {
        await nextTick()
        const inputs = [...document.querySelectorAll<HTMLElement>('[aria-invalid=true]')]
        const input = inputs.find((found) => names.includes(found.getAttribute('name') ?? ''))
        input?.focus()
        return input !== undefined
      },
    },
  })
