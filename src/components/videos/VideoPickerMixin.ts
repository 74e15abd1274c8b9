import { defineComponent, type PropType } from 'vue'
import type { UploadRelationship } from '@/domain/uploads'
import { pluralize } from '@/helpers/stringHelpers'
import StatusBarMixin from '@/mixins/StatusBarMixin'
import { reportFault } from '@/services/failures'
import { isOutage } from '@/services/http'
import { mapActions } from '@/store/map'
import VideoSelectionMixin from './VideoSelectionMixin'

/** A dialog in which videos of the user's own are chosen and put where its page says. */
export default defineComponent({
  mixins: [StatusBarMixin, VideoSelectionMixin],
  props: {
    dialogStatus: { type: Boolean, required: true },
    /** Where they go. */
    relationship: { type: Object as PropType<UploadRelationship>, required: true },
    /** Changes nothing, like `stageType`: the relationship says it all. */
    stage: { type: Object, default: undefined },
    stageType: { type: String, default: undefined },
    /** The place takes one video, not a list. */
    singleSelection: Boolean,
  },
  emits: {
    closeDialog: () => true,
    /** A video was opened: the page shows its player. */
    openVideoPlayer: () => true,
  },
  data: () => ({ isAdding: false }),
  computed: {
    /** "2 vídeos selecionados" */
    selectionText(): string {
      const { length } = this.selectedVideos
      return `${length} ${pluralize('vídeo', length)} ${pluralize('selecionado', length)}`
    },
  },
  watch: {
    dialogStatus: {
      immediate: true,
      handler(isOpen: boolean) {
        this.darkenStatusBar(isOpen)
        if (!isOpen) this.selectedVideos = []
      },
    },
  },
  methods: {
    ...mapActions(['attachVideos', 'fetchVideos', 'tellFailure']),
    close() {
      this.$emit('closeDialog')
    },
    play() {
      this.$emit('openVideoPlayer')
    },
    /** Refused, the dialog stays as it is. */
    async add() {
      const { relationship, singleSelection: hasOne } = this
      const videos = this.selectedVideos.map(({ id }) => ({ id }))
      this.isAdding = true
      try {
        await this.attachVideos({ relationship: { ...relationship, hasOne }, videos })
        this.close()
      } catch (failure) {
        // One that was deleted elsewhere blocks the others.
        if (!isOutage(Object(failure))) await this.fetchVideos().catch(reportFault)
        await this.$nextTick()
        const isFewer = this.selectedVideos.length < videos.length
        const reason = isFewer ? ' O que não está mais disponível saiu da seleção.' : ''
        const message = `Erro ao adicionar ${pluralize('vídeo', videos.length)}.${reason}`
        void this.tellFailure({ message, failure })
      } finally {
        this.isAdding = false
      }
    },
  },
})
