import { defineComponent } from 'vue'
import { holdWork, releaseWork, type Work } from '@/helpers/unsavedWork'
import OwnSavesMixin from './OwnSavesMixin'

/**
 * For pages and dialogs whose texts are saved by a button: nothing leads away from them unasked while `isUnsaved()`, no
 * link, no typed address, no reload. What they close themselves asks with the same question.
 *
 *     <dialog-close-confirmation v-bind="leaveQuestion(save)" />
 *
 *     isUnsaved() { return this.answer !== this.saved },
 *     async close() { if (await this.mayLeave()) this.$emit('closeDialog') }
 *
 * `save` resolves with whether the server has taken it. It begins with `await this.ownSaves.flush()` where there are texts
 * with pictures.
 */
export default defineComponent({
  mixins: [OwnSavesMixin],
  data: () => ({
    isAsking: false,
    decide: (() => {}) as (mayLeave: boolean | Promise<boolean>) => void,
    work: undefined as Work | undefined,
  }),
  created() {
    this.work = {
      isUnsaved: () => this.holdsWork(),
      isKept: () => this.outlastsPage() && !this.ownSaves.isUnsaved(),
      ask: () => this.mayLeave(),
    }
    holdWork(this.work)
  },
  // A page that is kept while another one is shown holds nobody back.
  activated() {
    holdWork(this.work!)
  },
  deactivated() {
    releaseWork(this.work!)
  },
  beforeUnmount() {
    releaseWork(this.work!)
    this.decide(true)
  },
  methods: {
    isUnsaved(): boolean {
      return false
    },
    /** What was typed is on the device. */
    outlastsPage: (): boolean => false,
    /** The user discards it. */
    giveUp() {},
    /** A picture that isn't in its text yet is lost with it. */
    holdsWork(): boolean {
      return this.isUnsaved() || this.ownSaves.isUnsaved()
    },
    async mayLeave(): Promise<boolean> {
      // Asked again, the former question is answered by the new one.
      this.decide(false)
      if (!this.holdsWork()) return true
      this.isAsking = true
      return new Promise<boolean>((resolve) => (this.decide = resolve))
    },
    /** The question closes before its answer comes, or without one. */
    stay() {
      const { decide } = this
      this.isAsking = false
      queueMicrotask(() => decide(false))
    },
    /** What `DialogCloseConfirmation` takes. */
    leaveQuestion(save: () => Promise<boolean>) {
      return {
        dialogStatus: this.isAsking,
        onCloseDialog: this.stay,
        onDiscard: () => {
          this.giveUp()
          this.decide(true)
        },
        onSave: () => this.decide(save()),
      }
    },
  },
})
