import { defineComponent, type PropType } from 'vue'
import type { GrowthStage } from '@/domain/processes'
import { moduleOf, type QuestionnaireType, type StageQuestion } from '@/domain/questionnaires'
import { reportFault } from '@/services/failures'
import { mapActions, mapGetters } from '@/store/map'

/** Shorter than this the wait between two questions would only flicker. */
const SHORTEST_WAIT = 500

/** For the pages of a questionnaire, at the desk and on phones: which question is on screen, or else the result. */
export default defineComponent({
  props: { type: { type: String as PropType<QuestionnaireType>, required: true } },
  data: () => ({ loading: false, showLevelingView: false, wasQuestionRead: false }),
  computed: {
    ...mapGetters(['getGrowthStages']),
    stage(): GrowthStage {
      return this.getGrowthStages.find(({ type }) => type === this.type)!
    },
    getCurrentQuestion(): StageQuestion {
      return this.$store.getters[`${moduleOf(this.type)}/questions/get`]
    },
    isFinished(): boolean {
      return this.stage.attributes.step === 'finished'
    },
    hasNextQuestion(): boolean {
      return this.getCurrentQuestion.meta?.nextQuestionId != null
    },
    hasPreviousQuestion(): boolean {
      return this.getCurrentQuestion.meta?.previousQuestionId != null
    },
  },
  watch: {
    /** Whoever finishes it sees what came of it. */
    isFinished: {
      immediate: true,
      handler(isFinished: boolean) {
        this.showLevelingView = !isFinished
      },
    },
  },
  /** It begins with its result each time it is shown. */
  deactivated() {
    this.showLevelingView = !this.isFinished
  },
  methods: {
    ...mapActions(['refreshGrowthProcess', 'tellFailure']),

    /** A finished stage has its questions on demand. */
    async load() {
      // Whoever has just gone on to another question isn't called back.
      if (this.isFinished || this.loading) return
      // The process tells of the first visit alone: since then the user has gone on.
      await this.fetchCurrentQuestion(this.getCurrentQuestion.id ?? this.stage.meta?.currentQuestionId)
    },
    async fetchCurrentQuestion(questionId?: number | string | null) {
      await this.$store.dispatch(`${moduleOf(this.type)}/questions/fetch`, {
        levelingId: this.stage.id,
        questionId: questionId!,
        params: { include: 'choices,answer' },
      })
      this.wasQuestionRead = true
    },
    /** The user has answered it elsewhere, or even finished the stage: the question follows the process. */
    followRefusal() {
      this.refreshGrowthProcess().catch(reportFault)
    },

    /** Resolves with whether the question is there; if not, the one on screen stays. */
    async fetchData(questionId?: number | string | null): Promise<boolean> {
      if (questionId == null) return false
      this.loading = true
      try {
        await this.fetchCurrentQuestion(questionId)
        return true
      } catch (failure) {
        void this.tellFailure({ message: 'Não foi possível carregar a questão.', failure })
        return false
      } finally {
        setTimeout(() => (this.loading = false), SHORTEST_WAIT)
      }
    },
    requestNextQuestion() {
      return this.fetchData(this.getCurrentQuestion.meta.nextQuestionId)
    },
    requestPreviousQuestion() {
      return this.fetchData(this.getCurrentQuestion.meta.previousQuestionId)
    },

    /** From the result. */
    async goToQuestion(questionId?: number | string | null) {
      this.showLevelingView = true
      if (!(await this.fetchData(questionId))) this.showLevelingView = false
    },
    goToFirstQuestion() {
      return this.goToQuestion(this.stage.meta?.currentQuestionId)
    },
    /** Those that were on screen last, if there are any. */
    showAnswers() {
      if (this.wasQuestionRead) this.showLevelingView = true
      else void this.goToFirstQuestion()
    },
  },
})
