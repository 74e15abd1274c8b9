import { defineComponent } from 'vue'
import { settings } from '@/platform/settings'
import { ErrorForUser, isCancelled, reportFault } from '@/services/failures'
import type { ApiResource } from '@/services/http'
import { mapActions, mapGetters, mapMutations } from '@/store/map'
import { uploadStatus } from '@/store/modules/smallFilesUpload'

interface FileChecks {
  maxMb?: number | string
  /** Endings of accepted names, without the dot; case counts. */
  fileExt?: string[]
  /** The part of the media type before the slash. */
  fileType?: string
}

/** What is wrong with a chosen file, in words for its user. */
function findFault(
  { name, size, type }: File,
  { maxMb = 0, fileExt, fileType }: FileChecks,
): string | undefined {
  if (size > Number(maxMb) * 1024 * 1024) return `Selecione um arquivo de até ${maxMb} MB`
  const isKnown = !fileExt || fileExt.includes(name.split('.').at(-1)!)
  const isRightType = !fileType || type.split('/')[0] === fileType
  if (!isKnown || !isRightType) return 'O formato do arquivo selecionado não é suportado.'
}

/** Sends pictures, attachments and other small files to the storage, and tells where they can be read. */
export default defineComponent({
  data: () => ({ uploadsRunning: 0 }),
  computed: {
    ...mapGetters(['getSmallFileUpload', 'getUploadStatus']),
    uploading(): boolean {
      return this.uploadsRunning > 0
    },
    uploadMaxSize: () => settings.DEFAULT_LIMIT_SMALL_FILES_UPLOAD,
  },
  methods: {
    ...mapActions(['newAlert', 'requestSignedUrl', 'uploadSmallFile']),
    ...mapMutations(['resetSmallFileUpload', 'setUploadFileName', 'setUploadStatus']),

    /** Opens the chooser of a file input. The same file can be chosen again. */
    selectFile(id: string) {
      const input = document.getElementById(id) as HTMLInputElement
      input.value = ''
      setTimeout(() => input.click())
    },

    /** Takes the file that was chosen or dropped, if it passes the checks. Rejects with what to tell the user. */
    async handleChangeEvent(event: Event, checks: FileChecks = {}): Promise<string> {
      const files =
        (event.target as HTMLInputElement | null)?.files ?? (event as DragEvent).dataTransfer?.files
      const file = files?.[0]
      if (!file) throw new ErrorForUser('Não foi possível identificar o arquivo selecionado.')
      const fault = findFault(file, { maxMb: this.uploadMaxSize, ...checks })
      if (fault) throw new ErrorForUser(fault)
      return this.upload(file)
    },

    /** Resolves with the public address of the file. */
    async upload(file: File): Promise<string> {
      this.uploadsRunning++
      this.resetSmallFileUpload()
      this.setUploadStatus(uploadStatus.chosen)
      this.setUploadFileName(file.name)
      try {
        const { data } = await this.requestSignedUrl(file.name)
        const signedUrl = (data?.data as ApiResource | undefined)?.attributes?.signed_url
        if (typeof signedUrl !== 'string') throw new ErrorForUser('Não foi possível iniciar o upload.')
        await this.uploadSmallFile({ file, signedUrl })
        return signedUrl.split('?')[0]
      } catch (failure) {
        if (failure instanceof ErrorForUser || isCancelled(failure)) throw failure
        reportFault(failure)
        throw new ErrorForUser('Não foi solicitar o upload.')
      } finally {
        this.uploadsRunning--
      }
    },
  },
})
