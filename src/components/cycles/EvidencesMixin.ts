import { defineComponent } from 'vue'
import EvidenceCommentsFilterMixin from '@/components/videos/EvidenceCommentsFilterMixin'
import { areAllCommented } from '@/domain/evidenceComments'
import type { UploadQueueItem, UploadRelationship } from '@/domain/uploads'
import { sameId } from '@/helpers/ids'
import { pluralize } from '@/helpers/stringHelpers'
import evidencesPicture from '@/statics/process/icon-page-evidences.svg'
import recordPicture from '@/statics/process/record_evidence.svg'
import { mapActions, mapGetters } from '@/store/map'
import GrowthStageMixin from './GrowthStageMixin'
import type { FinishOffer } from './StageFrameMixin'

const failure = 'Erro ao carregar observações de sala de aula.'

/** The classroom observation, at the desk and on phones: teachers send filmed lessons, and mentors comment on them. */
export default defineComponent({
  mixins: [EvidenceCommentsFilterMixin, GrowthStageMixin],
  data: () => ({
    openDialogAddVideoFromGallery: false,
    openDialogVideoPlayer: false,
    failure,
    evidencesPicture,
  }),
  computed: {
    ...mapGetters({
      getVideos: 'evidence/getVideos',
      getVideoUploadQueue: 'getVideoUploadQueue',
      howManyUploadsFinished: 'howManyUploadsFinished',
      uploads: 'evidence/uploads',
    }),
    step(): string | undefined {
      return this.evidenceStage?.attributes.step
    },
    /** The viewer adds lessons, and takes them away. */
    isCollecting(): boolean {
      return this.isMentored && this.step === 'collecting' && !this.stopNotice
    },
    /** The mentor's turn comes when the teacher has sent all lessons. */
    isEarly(): boolean {
      return this.isMentor && this.step === 'collecting' && !this.stopNotice
    },
    /** Where new videos go. */
    relationship(): UploadRelationship {
      return { id: this.evidenceStage!.id, type: 'evidence', action: 'evidence/saveVideos' }
    },
    /** Those that were turned away at first, and have been added since, here or on another device. */
    belatedUploads(): UploadQueueItem[] {
      const isThere = (videoId?: number) => this.getVideos.some(({ id }) => sameId(id, videoId))
      return this.uploads.filter(
        ({ status, isTurnedAway, videoId }) => status === 'finished' && isTurnedAway && isThere(videoId),
      )
    },
    finish(): FinishOffer | undefined {
      if (!this.getVideos.length) return undefined
      const isReady = !this.isMentor || areAllCommented(this.getVideos, this.viewer)
      return { hint: isReady ? undefined : 'Você não comentou em todas as observações de sala de aula' }
    },
    emptyState() {
      if (!this.isMentored) {
        const description =
          'Aguarde o professor finalizar o envio das aulas. Você será notificado quando estiverem disponíveis.'
        return { description, picture: evidencesPicture }
      }
      return {
        title: 'Compartilhe suas aulas',
        description: 'Adicione vídeos da sala de aula que mostrem como é a sua experiência de ensino.',
        picture: recordPicture,
      }
    },
  },
  watch: {
    /** They grow fewer when the user clears them away. */
    howManyUploadsFinished(count: number, before: number) {
      if (count > before) void this.updateVideoList()
    },
    belatedUploads(uploads: UploadQueueItem[]) {
      for (const upload of uploads) void this.cancelUploadItem(this.getVideoUploadQueue.indexOf(upload))
    },
    openDialogAddVideoFromGallery(isOpen: boolean) {
      if (!isOpen) void this.updateVideoList()
    },
  },
  methods: {
    ...mapActions({
      cancelUploadItem: 'cancelUploadItem',
      newAlert: 'newAlert',
      tellFailure: 'tellFailure',
      fetchVideos: 'evidence/fetchVideos',
      deleteVideo: 'evidence/deleteVideo',
    }),
    async updateVideoList() {
      if (!this.evidenceStage) return
      try {
        await this.fetchVideos(this.evidenceStage.id)
      } catch (reason) {
        void this.tellFailure({ message: failure, failure: reason })
      }
    },
    /** Resolves with whether they are gone. */
    async deleteVideos(ids: (number | string)[]): Promise<boolean> {
      try {
        await this.deleteVideo({ evidenceId: this.evidenceStage!.id, videoIdArray: ids })
        const [videos, removed] = ['Vídeo', 'removido'].map((word) => pluralize(word, ids.length))
        void this.newAlert({ context: 'success', html: `${videos} ${removed} com sucesso.` })
        return true
      } catch (reason) {
        void this.tellFailure({ message: 'Erro ao remover vídeo.', failure: reason })
        return false
      }
    },
  },
})
