import { defineComponent, type PropType } from 'vue'
import CoursePageMixin from '@/components/courses/CoursePageMixin'
import type { GivenAnswer } from '@/domain/courseAnswers'
import { attemptsOf, kindOf, type CourseCard, type CourseChoice, type CourseQuestion } from '@/domain/courses'
import { mapActions } from '@/store/map'

/** These stay judged after a wrong try, until one begins another. The others can be answered anew as soon as one comes back. */
const judgedOnReturn = ['placement', 'true_or_false']

const shuffle = <T>(list: readonly T[]): T[] =>
  list
    .map((item) => [Math.random(), item] as const)
    .sort(([one], [other]) => one - other)
    .map(([, item]) => item)

/**
 * For questions that the server judges: how often they can be sent, what shows after that, and another try. Where they are
 * answered is the ref `answers`.
 */
export default defineComponent({
  mixins: [CoursePageMixin],
  props: {
    card: { type: Object as PropType<CourseCard>, required: true },
    isSending: Boolean,
    /** Since it was opened. */
    wasSent: Boolean,
  },
  emits: { retry: () => true },
  data: () => ({
    /** Another try has begun. */
    isOpenAgain: false,
    /** What was answered since: the server still has the former answers. */
    given: [] as number[],
    /** The order of the choices, once they were mixed. */
    order: [] as number[],
  }),
  computed: {
    question(): CourseQuestion {
      return this.card.$question!
    },
    choices(): CourseChoice[] {
      const { $choices = [] } = this.question
      const placeOf = ({ id }: CourseChoice) => this.order.indexOf(id)
      return this.order.length ? [...$choices].sort((one, other) => placeOf(one) - placeOf(other)) : $choices
    },
    isPreview(): boolean {
      return this.coursePage.mode.task === 'preview'
    },
    attemptsLeft(): number {
      return attemptsOf(this.coursePage.course, this.card) - (this.card.attempts ?? 0)
    },
    isUsedUp(): boolean {
      return this.attemptsLeft <= 0
    },
    /** Its answers are marked as right and wrong. */
    isJudged(): boolean {
      const { card, isOpenAgain, isUsedUp, wasSent } = this
      if (card.finished) return true
      if (!card.attempts || isOpenAgain) return false
      return wasSent || isUsedUp || judgedOnReturn.includes(kindOf(card))
    },
    isLocked(): boolean {
      return !this.coursePage.isLearning || this.isJudged || this.isSending
    },
    /** What is said of all choices, and not only of the answer. */
    tellsAll(): boolean {
      return this.card.finished || (this.isJudged && this.isUsedUp)
    },
    tellsAnswer(): boolean {
      return this.tellsAll || (this.isJudged && Boolean(this.coursePage.course.feedbackRecurrencyAttempts))
    },
  },
  watch: {
    wasSent(wasSent: boolean) {
      if (wasSent) this.isOpenAgain = false
    },
  },
  methods: {
    ...mapActions({ giveAnswer: 'courses/answer' }),
    give(answer: Omit<GivenAnswer, 'cardId' | 'answerId'>) {
      void this.giveAnswer({ cardId: this.card.id, ...answer })
    },
    async beginAgain() {
      this.isOpenAgain = true
      this.given = []
      this.order = shuffle(this.question.$choices ?? []).map(({ id }) => id)
      this.$emit('retry')
      // The button that has led here is gone.
      await this.$nextTick()
      const answers = this.$refs.answers as HTMLElement | null
      answers?.querySelector<HTMLElement>('input, button')?.focus()
    },
  },
})
