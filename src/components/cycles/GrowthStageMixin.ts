import { defineComponent } from 'vue'
import CycleRoleMixin from './CycleRoleMixin'

/** For the pages of stages: whether the viewer takes part, or only looks on. */
export default defineComponent({
  mixins: [CycleRoleMixin],
  props: {
    /** It is shown without its deadline. */
    isPreview: Boolean,
    /** The page of the process was opened for looking on. */
    isPreviewCycle: Boolean,
  },
  computed: {
    hasNoMentor(): boolean {
      const { relationships } = this.getGrowthProcess
      return relationships?.mentor !== undefined && !relationships.mentor.data
    },
    /** The viewer may still become the mentor. */
    previewStage(): boolean {
      return !this.isMentored && (this.isPreviewCycle || this.hasNoMentor)
    },
  },
})
