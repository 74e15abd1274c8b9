import { defineComponent } from 'vue'
import type { StageConfiguration } from '@/domain/cycles'
import type { GrowthStage } from '@/domain/processes'
import { mapGetters } from '@/store/map'
import CycleRoleMixin from './CycleRoleMixin'

/** The final project of the open process; in a preview, what the cycle on screen asks for. */
export default defineComponent({
  mixins: [CycleRoleMixin],
  props: { preview: Boolean },
  computed: {
    ...mapGetters({ stages: 'getGrowthStages', cycle: 'cycles/getCycle' }),
    stage(): GrowthStage | undefined {
      return this.preview ? undefined : this.stages.find(({ type }) => type === 'finalProjects')
    },
    configuration(): StageConfiguration {
      const previewed = () => this.cycle?.$stages?.find(({ kind }) => kind === 'FinalProject')
      return (this.preview ? previewed()?.configuration : this.stage?.attributes.configuration) ?? {}
    },
    step(): string | undefined {
      return this.stage?.attributes.step
    },
    /** The participant can still change what is handed in. */
    isAnswering(): boolean {
      return this.isMentored && this.step === 'answering' && !this.stopNotice
    },
  },
})
