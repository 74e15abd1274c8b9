import { defineComponent, type PropType } from 'vue'
import type LoadedContent from '@/components/LoadedContent/index.vue'
import { isStageFinished, mayEndStage, nextOpenStage, type GrowthStage } from '@/domain/processes'
import type { ProcessPage } from '@/mixins/processPage'
import { mapGetters } from '@/store/map'
import GrowthStageMixin from './GrowthStageMixin'

/** What the user can do to end the stage. */
export interface FinishOffer {
  /** Stands beside the button. */
  text?: string
  /** What is still missing: until then it can't be pressed. */
  hint?: string
  /** It is there before it is the user's turn. */
  isEarly?: boolean
}

/**
 * What the frame of a stage knows, at the desk and on phones: whose turn it is, whether it is over, and what comes next.
 * Whenever the process was read again, so is the stage on screen, behind what is there: somebody can have gone on with it
 * on another device. Its `LoadedContent` has the ref `content`.
 */
export default defineComponent({
  mixins: [GrowthStageMixin],
  inject: { processAround: { from: 'processPage' } },
  props: {
    stage: { type: Object as PropType<GrowthStage>, required: true },
    title: { type: String, required: true },
    load: { type: Function as PropType<() => Promise<unknown>>, required: true },
    failure: { type: String, default: undefined },
    finish: { type: Object as PropType<FinishOffer>, default: undefined },
    /** There is nothing to see yet. Where nothing will come any more, the frame says so in place of the page. */
    isEmpty: Boolean,
  },
  data: () => ({ isLoaded: false, wasLeft: false }),
  computed: {
    ...mapGetters(['getGrowthStages']),
    processPage(): ProcessPage {
      return this.processAround as ProcessPage
    },
    isOver(): boolean {
      return isStageFinished(this.stage, this.isMentored)
    },
    /** Whoever only looks on goes through the stages by their list. */
    isOnlooker(): boolean {
      const hasPart = this.isMentored || this.isManager || this.isAdmin
      return !hasPart && (this.isPreviewCycle || this.hasNoMentor)
    },
    mayBecomeMentor(): boolean {
      const isMentorHere = this.isMentorInThisCycle(this.getGrowthProcess.cycle)
      return this.previewStage && this.hasNoMentor && !this.isAdmin && isMentorHere && !this.stopNotice
    },
    mayFinish(): boolean {
      const { finish, getGrowthProcess: process } = this
      const isOffered = finish?.isEarly
        ? process.attributes.status === 'initiated'
        : mayEndStage(process, this.stage)
      return isOffered && this.isLoaded && !this.isOnlooker && finish !== undefined
    },
    next(): GrowthStage | undefined {
      return this.isOver ? nextOpenStage(this.getGrowthStages, this.stage.type, this.isMentored) : undefined
    },
    /** As it was read last. What is being ended is read after that. */
    standing(): GrowthStage | undefined {
      return this.processPage?.isEndingStage ? undefined : this.stage
    },
  },
  watch: {
    standing: {
      flush: 'post',
      handler(stage?: GrowthStage) {
        if (stage && !this.wasLeft) this.refresh()
      },
    },
  },
  /** Also runs at the first showing, when it loads anyway. */
  activated() {
    if (this.wasLeft) this.refresh()
    this.wasLeft = false
  },
  deactivated() {
    this.wasLeft = true
  },
  methods: {
    async loadStage() {
      await this.load()
      this.isLoaded = true
    },
    refresh() {
      void (this.$refs.content as InstanceType<typeof LoadedContent> | null)?.refresh()
    },
  },
})
