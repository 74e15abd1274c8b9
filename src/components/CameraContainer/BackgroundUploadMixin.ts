import { defineComponent } from 'vue'
import { convertUploadIdToUploadIndex, isUnsent } from '@/domain/uploads'
import type { UploaderEvent } from '@/platform/shell'
import { eventBus } from '@/services/eventBus'
import { mapActions, mapGetters, mapMutations } from '@/store/map'

const REPORT_PAUSE = 300

/** Has the queue know what the phone's uploader tells, and offers to send again what failed. */
export default defineComponent({
  data: () => ({
    /** The latest report of each upload that the queue hasn't heard of yet. */
    reports: new Map<string, UploaderEvent>(),
  }),
  computed: mapGetters(['getVideoUploadQueue']),
  created() {
    eventBus.on('background-upload-success', this.onSuccess)
    eventBus.on('background-upload-progress', this.onProgress)
    eventBus.on('background-upload-error', this.onError)
  },
  beforeUnmount() {
    eventBus.off('background-upload-success', this.onSuccess)
    eventBus.off('background-upload-progress', this.onProgress)
    eventBus.off('background-upload-error', this.onError)
  },
  methods: {
    ...mapActions(['onUploadComplete', 'onUploadError', 'onUploadProgress', 'startNewUploadWithSameFile']),
    ...mapMutations(['openNewDialogInfo']),

    onSuccess({ id }: UploaderEvent) {
      void this.onUploadComplete(this.indexOf(id))
    },

    /** The phone may report more often than a screen has to change. */
    onProgress(event: UploaderEvent) {
      if (!this.reports.size) setTimeout(this.passReportsOn, REPORT_PAUSE)
      this.reports.set(event.id, event)
    },

    passReportsOn() {
      for (const event of this.reports.values()) {
        const { id, progress = 0, awsUploadId, bytesTotal, bytesCurrent, transferRate } = event
        void this.onUploadProgress({
          uploadIndex: this.indexOf(id),
          progress: progress / 100,
          awsUploadId,
          bytesTotal,
          bytesUploaded: bytesCurrent,
          transferRate,
        })
      }
      this.reports.clear()
    },

    /** Other users' uploads fail here, too: that stays between them and the phone. */
    onError(event: UploaderEvent) {
      const index = this.indexOf(event.id)
      if (index < 0 || !isUnsent(this.getVideoUploadQueue[index])) return
      void this.onUploadError({ uploadIndex: index, details: event })
      this.openNewDialogInfo({
        title: 'Ops!',
        content: 'Ocorreu um erro durante o upload do seu vídeo.',
        action1: { text: 'Enviar novamente', callback: () => this.sendAgain(event.id) },
      })
    },

    /** The queue may be another user's by now. */
    sendAgain(uploadId: string) {
      const index = this.indexOf(uploadId)
      if (index >= 0) void this.startNewUploadWithSameFile(index)
    },

    indexOf(uploadId: string): number {
      return convertUploadIdToUploadIndex(this.getVideoUploadQueue, uploadId)
    },
  },
})
