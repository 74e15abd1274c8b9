import { defineComponent, type PropType } from 'vue'
import type { CourseGrade } from '@/domain/courses'
import { draftForm } from '@/mixins/draftForm'
import { ErrorForUser } from '@/services/failures'
import { isOutage } from '@/services/http'
import { mapActions } from '@/store/map'
import type { DecidedCard } from '@/store/decisions'
import type { GradedAnswer, GradedPerson } from '@/store/modules/courses/evaluations'

interface Grade {
  text: string
  /** Open until somebody has chosen it. */
  percent?: number
}

/** What is wrong with a text that nobody could do anything with. */
export const tooShort = 'A descrição deve ter ao menos 3 caracteres'

/**
 * Gives somebody's answer its grade. The form is there for one answer alone: another one gets a new form, by its `key`. What
 * is typed stays until the server has it, and nobody leaves unasked.
 */
export default defineComponent({
  mixins: [draftForm<Partial<Grade>>()],
  props: {
    answer: { type: Object as PropType<GradedAnswer>, required: true },
    /** As the server has it. */
    grade: { type: Object as PropType<CourseGrade>, default: undefined },
    /** The value that a new one begins with. */
    start: { type: Number, default: undefined },
    /** Outside of a cycle whoever gives a grade takes on the participant. */
    isModerator: Boolean,
    /** Where the answers of all are graded: whose it is, and to what. */
    about: { type: Object as PropType<DecidedCard & { person: GradedPerson }>, default: undefined },
  },
  emits: {
    given: () => true,
    /** Somebody else can have been faster: what is shown is out of date. */
    refused: () => true,
  },
  computed: {
    known(): Grade {
      return { text: this.grade?.text ?? '', percent: this.grade?.percent ?? this.start }
    },
    form(): Grade {
      return { ...this.known, ...this.draft }
    },
    isShort(): boolean {
      return this.form.text.trim().length < 3
    },
    maySend(): boolean {
      return this.draft !== undefined && !this.isShort && this.form.percent !== undefined
    },
    outcomes(): [string, string] {
      const word = this.grade ? 'editada' : 'criada'
      return [`A sua avaliação foi ${word} com sucesso`, 'Erro ao criar avaliação']
    },
  },
  methods: {
    ...mapActions({ evaluate: 'courses/evaluations/evaluate' }),
    change(part: Partial<Grade>) {
      const { text = this.known.text, percent = this.known.percent } = { ...this.draft, ...part }
      const draft = {
        ...(text !== this.known.text && { text }),
        ...(percent !== this.known.percent && { percent }),
      }
      this.draft = Object.keys(draft).length ? draft : undefined
    },
    async saveDraft() {
      const { answer, grade, isModerator, about } = this
      const { text, percent } = this.form
      if (this.isShort) throw new ErrorForUser(tooShort)
      if (percent === undefined) throw new ErrorForUser('Escolha o valor da avaliação.')
      try {
        const params = { text, percent }
        await this.evaluate({ answer, params, isEdit: grade !== undefined, isModerator, about })
      } catch (failure) {
        if (!isOutage(Object(failure))) this.$emit('refused')
        throw failure
      }
    },
    /** The second click of a double one would press what stands there by then. */
    async send(event: Event) {
      if ((event as MouseEvent).detail < 2 && (await this.save())) this.$emit('given')
    },
  },
})
