import { defineComponent } from 'vue'
import { mapActions, mapGetters } from '@/store/map'
import FinalProjectMixin from './FinalProjectMixin'
import type { FinishOffer } from './StageFrameMixin'

/** What the pages of the final project have in common, at the desk and on phones. */
export default defineComponent({
  mixins: [FinalProjectMixin],
  data: () => ({ failure: '' }),
  computed: {
    ...mapGetters({
      answer: 'finalProject/getAnswer',
      attachments: 'finalProject/getAttachments',
      rate: 'finalProject/getRate',
    }),
    /** Everybody else reads it in the end. */
    isEvaluationShown(): boolean {
      return this.isManager || this.step === 'finished'
    },
    /** Managers finish what they have graded, participants what they have handed in. */
    finish(): FinishOffer | undefined {
      if (this.isManager) return this.rate && {}
      const { filesAnexed, texts } = this.configuration
      const isComplete = (!filesAnexed || this.attachments.length > 0) && (!texts || Boolean(this.answer))
      return { hint: isComplete ? undefined : 'Complete o projeto final para finalizar' }
    },
  },
  methods: {
    ...mapActions({
      fetchAnswer: 'finalProject/answer/fetch',
      fetchAttachments: 'finalProject/attachments/fetchAll',
      fetchRate: 'finalProject/rate/fetch',
    }),
    async load() {
      const { id } = this.stage!
      const { filesAnexed, texts } = this.configuration
      const read = (request: Promise<unknown>, failure: string) =>
        request.catch((reason) => {
          this.failure = failure
          throw reason
        })
      await Promise.all([
        read(this.fetchRate(id), 'Erro na requisição da avaliação.'),
        filesAnexed && read(this.fetchAttachments(id), 'Erro ao recuperar anexos.'),
        texts && read(this.fetchAnswer(id), 'Erro ao recuperar answer.'),
      ])
    },
  },
})
