import { defineComponent, markRaw, nextTick } from 'vue'
import { holdWork, releaseWork, type Work } from '@/helpers/unsavedWork'
import SavesMixin from '@/mixins/SavesMixin'
import SmallFileUploadMixin from '@/mixins/SmallFileUploadMixin'
import { ErrorForUser } from '@/services/failures'
import { ComingPicture, Delta, Quill } from './formats'
import { keepRoom, pictureKinds, pictureTypes, readPicture, reducePicture } from './pictures'

const { API, SILENT, USER } = Quill.sources

/**
 * How pictures come into the text of an editor: a preview stands for each of them until it is there. Whatever sends the
 * text waits for that, and hears of those that failed until they are sent again or given up.
 */
export default defineComponent({
  mixins: [SavesMixin, SmallFileUploadMixin],
  props: {
    /** Its text holds the pictures itself. */
    compactOptions: Boolean,
  },
  emits: {
    uploadingImage: () => true,
    /** The upload has ended: whether the picture is in the text now. */
    imageUploaded: (isSent: boolean) => typeof isSent === 'boolean',
  },
  data: () => ({
    quill: null as ReturnType<typeof markRaw<Quill>> | null,
    /** By the addresses of their previews. */
    coming: new Map<string, File>(),
    /** The addresses of those that are there. */
    arrived: new Map<string, string>(),
    /** One after the other: on a slow line the first is there sooner. */
    sending: Promise.resolve(),
    isUploadingImage: false,
    /** Previews stand in the text. */
    isWaiting: false,
    endWaiting: () => {},
    /** With the places in the text where they belong. */
    lostPictures: [] as { file: File; index: number }[],
    work: undefined as Work | undefined,
  }),
  mounted() {
    const isUnsaved = () => this.lostPictures.length > 0
    const flush = async () => {
      if (!isUnsaved()) return
      await nextTick()
      const notice = this.$refs.lostNotice as HTMLElement | undefined
      notice?.scrollIntoView({ block: 'center' })
      throw new ErrorForUser('Não foi possível enviar a imagem.')
    }
    this.takePart({ isUnsaved, flush, drop: () => void (this.lostPictures = []) })
    // The browser asks before it reloads or closes the page. On all other ways out it is for the host to ask.
    this.work = { isUnsaved: () => this.isWaiting || isUnsaved(), ask: () => Promise.resolve(true) }
    holdWork(this.work)
  },
  /** The page waits for the end of each upload, and would wait for ever. */
  beforeUnmount() {
    releaseWork(this.work!)
    this.coming.clear()
    this.endWaiting()
    if (this.isUploadingImage) this.$emit('imageUploaded', false)
  },
  methods: {
    takeFiles(index: number, files: File[]) {
      const pictures = files.filter(({ type }) => pictureTypes.includes(type))
      if (pictures.length < files.length) {
        const html = `O formato do arquivo selecionado não é suportado. Use ${pictureKinds}.`
        void this.newAlert({ context: 'error', html })
      }
      if (!pictures.length) return
      this.insertPictures(index, pictures)
      this.quill!.setSelection(index + pictures.length, SILENT)
    },
    /** A text was pasted that has left them behind. */
    tellMissing() {
      const html = 'As imagens não vieram com o texto copiado. Insira-as com o botão "Imagem".'
      void this.newAlert({ context: 'warning', html })
    },
    insertPictures(index: number, files: File[]) {
      const change = new Delta().retain(index)
      for (const file of files) change.insert({ coming: this.sendPicture(file) })
      this.quill!.updateContents(change, USER)
    },
    /** Hands back the address of its preview, which belongs into the text at once. */
    sendPicture(file: File): string {
      const preview = URL.createObjectURL(file)
      this.coming.set(preview, file)
      this.sending = this.sending.then(() => this.bringPicture(preview, file))
      return preview
    },
    async bringPicture(preview: string, file: File) {
      if (this.coming.has(preview)) {
        const address = await (this.compactOptions ? readPicture(file) : this.uploadPicture(file)).catch(
          (error: unknown) => console.error(error),
        )
        // Else its text has gone meanwhile, or it was taken out.
        const wanted = this.coming.delete(preview) && this.findPreviews().find(({ src }) => src === preview)
        if (address) this.arrived.set(preview, address)
        else if (wanted) this.lostPictures.push({ file, index: this.quill!.getIndex(wanted.blot) })
        this.settlePictures()
        if (this.isUploadingImage) this.$emit('imageUploaded', Boolean(wanted && address))
        this.isUploadingImage = false
      }
      URL.revokeObjectURL(preview)
    },
    async uploadPicture(file: File): Promise<string> {
      this.isUploadingImage = true
      this.$emit('uploadingImage')
      return this.upload(await reducePicture(file))
    },
    /** Another text takes the place of theirs, and has none for them but its end. */
    losePictures() {
      const files = this.findPreviews().flatMap(({ src }) => this.coming.get(src) ?? [])
      this.lostPictures = [...this.lostPictures.map(({ file }) => file), ...files].map((file) => ({
        file,
        index: Infinity,
      }))
      this.coming.clear()
    },
    /** The places of those that failed move with the text. */
    movePictures(change: Delta) {
      for (const lost of this.lostPictures) lost.index = change.transformPosition(lost.index, true)
    },

    findPreviews() {
      return this.quill!.scroll.descendants(ComingPicture).map((blot) => ({ blot, src: blot.domNode.src }))
    },
    /**
     * Each picture that is there takes the place of its preview, also when a step back has brought that again. Previews of
     * others go. Tells whether it has changed something.
     */
    settlePictures(): boolean {
      const quill = this.quill!
      const settled = this.findPreviews().find(({ src }) => !this.coming.has(src))
      // A word that is being composed would break off.
      if (!settled || quill.composition.isComposing) return false
      const address = this.arrived.get(settled.src)
      const index = quill.getIndex(settled.blot)
      const { offsetHeight } = settled.blot.domNode
      const change = new Delta().retain(index).delete(1)
      // It may have been made smaller already.
      if (address) change.insert({ image: address }, quill.getContents(index, 1).ops[0].attributes)
      // The control would go back to where one has written, wherever one is by now.
      if (!quill.hasFocus()) this.leaveSelection()
      // A step back leads to before it was picked.
      quill.history.ignoreChange = Boolean(address)
      quill.updateContents(change, API)
      quill.history.ignoreChange = false
      const picture = [...quill.root.querySelectorAll('img')].find(({ src }) => src === address)
      if (picture) keepRoom(picture, offsetHeight)
      return true
    },
    leaveSelection() {
      const selection = document.getSelection()
      if (selection && this.quill!.root.contains(selection.anchorNode)) selection.removeAllRanges()
    },
    followPictures() {
      const isWaiting = this.findPreviews().length > 0
      if (isWaiting === this.isWaiting) return
      this.isWaiting = isWaiting
      this.endWaiting()
      if (isWaiting) this.saves.wait(new Promise<void>((resolve) => (this.endWaiting = resolve)))
    },
    tryAgain() {
      const quill = this.quill!
      quill.focus()
      const end = quill.getLength() - 1
      for (const lost of this.lostPictures) lost.index = Math.min(lost.index, end)
      // Each one moves those that are left.
      for (let lost = this.lostPictures.pop(); lost; lost = this.lostPictures.pop()) {
        this.insertPictures(lost.index, [lost.file])
      }
    },
  },
})
