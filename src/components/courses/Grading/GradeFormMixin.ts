import { defineComponent, type PropType } from 'vue'
import type { CourseGrade } from '@/domain/courses'
import { isOvertaken, valueOf, type GradeChange, type GradeValue } from '@/domain/grading'
import { isSame } from '@/domain/late'
import { draftForm } from '@/mixins/draftForm'
import { ErrorForUser } from '@/services/failures'
import { isOutage } from '@/services/http'
import { mapActions } from '@/store/map'
import type { DecidedCard } from '@/store/decisions'
import { gradePath, type GradedAnswer, type GradedPerson } from '@/store/modules/courses/evaluations'

export interface Grade {
  text: string
  /** Open until somebody has chosen it. */
  percent?: number
}

/** What the device keeps of it. */
export interface KeptGrade {
  draft: Grade
  was?: CourseGrade
  wasNew: boolean
  unanswered: Grade[]
}

/** What is wrong with a text that nobody could do anything with. */
export const tooShort = 'A descrição deve ter ao menos 3 caracteres'

/**
 * Gives somebody's answer its grade. The form is there for one answer alone: another one gets a new form, by its `key`. What
 * is typed stays until the server has it, and nobody leaves unasked. Where somebody else has given a grade since, both are
 * shown, and the grader presses again.
 */
export default defineComponent({
  mixins: [draftForm<Grade>()],
  props: {
    answer: { type: Object as PropType<GradedAnswer>, required: true },
    /** As the server has it. */
    grade: { type: Object as PropType<CourseGrade>, default: undefined },
    /** Whose answer it is, and to what: "Ana em “Planejamento”". */
    subject: { type: String, required: true },
    /** Outside of a cycle whoever gives a grade takes on the participant. */
    isModerator: Boolean,
    /** Where the answers of all are graded: whose it is, and to what. */
    about: { type: Object as PropType<DecidedCard & { person: GradedPerson }>, default: undefined },
    /** Why nothing can be sent any more. */
    refusal: { type: String, default: '' },
  },
  emits: {
    given: () => true,
    /** Somebody else can have been faster: what is shown is out of date. */
    refused: () => true,
  },
  data: () => ({
    /** The one that the draft takes the place of: the grader has seen it. */
    was: undefined as CourseGrade | undefined,
    /** It has come while the draft was written. */
    wasNew: false,
  }),
  computed: {
    draftName(): string {
      return gradePath(this.answer)
    },
    draftTitle(): string {
      return `Avaliação de ${this.subject}`
    },
    kept(): KeptGrade | undefined {
      const { draft, was, wasNew, unanswered } = this
      return draft && { draft, was, wasNew, unanswered: [...unanswered] }
    },
    /** By an earlier try, or on another device. What is to be taken back is no such thing. */
    hasArrived(): boolean {
      const { draft, known, was, writing } = this
      return !writing && draft !== undefined && isSame(draft, known) && !isSame(draft, valueOf(was))
    },
    known(): Grade {
      return { text: this.grade?.text ?? '', percent: this.grade?.percent }
    },
    form(): Grade {
      return this.draft ?? this.known
    },
    given(): GradeChange {
      const { text, percent = 0 } = this.form
      return { was: valueOf(this.was), mine: { text, percent }, tried: this.unanswered as GradeValue[] }
    },
    isNew(): boolean {
      return this.draft !== undefined && isOvertaken(this.given, this.grade)
    },
    /** Stands beside what was typed. */
    news(): CourseGrade | undefined {
      return this.draft && !this.writing && (this.wasNew || this.isNew) ? this.grade : undefined
    },
    isShort(): boolean {
      return this.form.text.trim().length < 3
    },
    /** Only that is missing: the slider looks as if it stood at 0. */
    lacksValue(): boolean {
      return !this.isShort && this.form.percent === undefined
    },
    maySend(): boolean {
      return !this.refusal && this.draft !== undefined && !this.isShort && this.form.percent !== undefined
    },
    outcomes(): [string, string] {
      const word = this.grade ? 'editada' : 'criada'
      return [`A sua avaliação foi ${word} com sucesso`, 'Erro ao criar avaliação']
    },
  },
  methods: {
    ...mapActions({ evaluate: 'courses/evaluations/evaluate' }),
    change(part: Partial<Grade>) {
      if (!this.draft) Object.assign(this, { was: this.grade, wasNew: false })
      const draft = { ...this.form, ...part }
      // What was sent without an answer may have to be taken back.
      this.draft = isSame(draft, this.known) && !this.unanswered.length ? undefined : draft
    },
    async saveDraft() {
      const { about, answer, form, given, isModerator, refusal } = this
      if (refusal) throw new ErrorForUser(refusal)
      if (this.isShort) throw new ErrorForUser(tooShort)
      if (form.percent === undefined) throw new ErrorForUser('Escolha o valor da avaliação.')
      try {
        await this.evaluate({ answer, change: given, isModerator, about })
      } catch (failure) {
        if (!isOutage(Object(failure))) await this.followRefused()
        throw failure
      }
    },
    /** The grader sees what has come: the draft takes the place of that from now on. */
    seeNews() {
      if (this.isNew) Object.assign(this, { was: this.grade, wasNew: true })
    },
    async followRefused() {
      await this.$nextTick()
      this.seeNews()
      this.$emit('refused')
    },
    /** The second click of a double one would press what stands there by then. */
    async send(event: Event) {
      if ((event as MouseEvent).detail > 1) return
      this.seeNews()
      if (await this.save()) this.$emit('given')
    },
  },
})
