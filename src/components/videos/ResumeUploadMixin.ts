import { defineComponent } from 'vue'
import { needsFile } from '@/domain/uploads'
import { chooseVideos } from '@/platform/files'
import { reportFault } from '@/services/failures'
import { mapActions, mapGetters } from '@/store/map'

/** What can be done about an upload, wherever it is shown. */
export default defineComponent({
  computed: mapGetters(['getVideoUploadQueue']),
  methods: {
    ...mapActions([
      'cancelUploadItem',
      'newAlert',
      'recoverUploadsFromLocalStorage',
      'resumeUpload',
      'startUploadProcess',
    ]),
    async dropUpload(index: number) {
      const hasArrived = this.getVideoUploadQueue[index]?.status === 'transcoding'
      try {
        await this.cancelUploadItem(index)
        const html = 'O vídeo já foi enviado e continua no seu portfólio.'
        if (hasArrived) void this.newAlert({ context: 'info', html })
      } catch (failure) {
        // What the phone refuses has been told of.
        reportFault(failure)
      }
    },
    /** Takes its position in the queue. Where its file is needed again, the user is asked for it: call this within a click. */
    resumeOrAskForFile(index: number) {
      const item = this.getVideoUploadQueue[index]
      if (!needsFile(item)) return void this.resumeUpload(index)
      const { relationship, institutionId } = item
      chooseVideos(async ([file]) => {
        await this.recoverUploadsFromLocalStorage()
        const isSameFile = file.name === item.fileName && file.size === item.fileSize
        // Another tab has ended it meanwhile.
        if (isSameFile && this.getVideoUploadQueue[index]?.status !== 'interrupted') return
        // A refused format has been told of.
        this.startUploadProcess({ file, relationship, institutionId }).catch(reportFault)
      })
    },
  },
})
