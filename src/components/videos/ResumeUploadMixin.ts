import { defineComponent } from 'vue'
import { needsFile } from '@/domain/uploads'
import { chooseVideos } from '@/platform/files'
import { reportFault } from '@/services/failures'
import { mapActions, mapGetters } from '@/store/map'

/** Goes on with an upload that stands still, wherever it is shown. */
export default defineComponent({
  computed: mapGetters(['getVideoUploadQueue']),
  methods: {
    ...mapActions(['recoverUploadsFromLocalStorage', 'resumeUpload', 'startUploadProcess']),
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
