import { defineComponent } from 'vue'
import { isStageFinished, stopText, type GrowthStage } from '@/domain/processes'
import PictureQuestionMixin from '@/mixins/PictureQuestionMixin'
import { inTime, isLineDown } from '@/services/failures'
import { isOutage } from '@/services/http'
import { mapActions } from '@/store/map'
import OpenProcessMixin from './OpenProcessMixin'

/** For the page around the stages, at the desk and on phones: what they hold is sent before one of them is finished. */
export default defineComponent({
  mixins: [OpenProcessMixin, PictureQuestionMixin],
  data: () => ({
    /** The processes of which a stage is being ended: meanwhile the page can show another one. */
    ending: [] as string[],
  }),
  computed: {
    isEndingStage(): boolean {
      return this.ending.includes(this.getGrowthProcess.id ?? '')
    },
  },
  methods: {
    ...mapActions({
      endStage: 'endStage',
      finishOfflineFeedback: 'offlineCycles/finish',
      removeOffline: 'offlineCycles/remove',
      restoreChanges: 'ratedChanges/restore',
      tellFailure: 'tellFailure',
    }),
    async finishOnPhone(processId: string): Promise<boolean> {
      // A text that found no room would come after the end, and be refused.
      if (!(await this.restoreChanges())) return false
      const isKept = await this.finishOfflineFeedback(processId)
      if (isKept) void this.newAlert({ context: 'success', html: 'Etapa salva localmente 👌' })
      return isKept
    },
    /**
     * Sends what is unsaved first, and tells how it went. Resolves with whether the user goes on from here: the stage is
     * over, and this page is still theirs.
     */
    async finishStage(stage: GrowthStage, message = 'Erro ao concluir etapa.'): Promise<boolean> {
      return (await this.tryToFinish(stage, message)) && !this.$.isUnmounted
    },
    async tryToFinish(stage: GrowthStage, message: string): Promise<boolean> {
      const { id: processId, meta } = this.getGrowthProcess
      // While the question stood there, this page has heard of an end on another device.
      const wasOver = isStageFinished(stage, meta.userRole === 'mentored')
      if (this.isEndingStage || !processId) return false
      this.ending.push(processId)
      // Its feedback can end on the phone, and is sent later.
      const isKept = stage.type === 'feedbacks' && !wasOver && this.isOnPhone(processId)
      try {
        if (isKept && !this.isOnline && (await this.finishOnPhone(processId))) return true
        await (isKept ? inTime(this.ownSaves.flush()) : this.ownSaves.flush())
        if (!wasOver) await this.endStage({ processId, stage })
        if (isKept) await this.removeOffline(processId)
        void this.newAlert({ context: 'success', html: 'Etapa concluída com sucesso.' })
        return true
      } catch (failure) {
        if (isKept && isLineDown(failure) && (await this.finishOnPhone(processId))) return true
        const { id, attributes } = this.getGrowthProcess
        const reason = id === processId && stopText(attributes.status)
        void this.tellFailure({ message: reason || message, failure })
        if (!isOutage(Object(failure))) void this.followOthers()
        return false
      } finally {
        this.ending = this.ending.filter((id) => id !== processId)
      }
    },
  },
})
