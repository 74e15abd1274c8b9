import { defineComponent } from 'vue'
import UnsavedWorkMixin from './UnsavedWorkMixin'

/**
 * For pages whose texts are sent by themselves when they are left: they wait for the pictures on their way into them, and ask
 * about those that failed.
 *
 *     <lost-picture-dialog v-bind="pictureQuestion()" />
 */
export default defineComponent({
  mixins: [UnsavedWorkMixin],
  watch: {
    async isAsking(isAsking: boolean) {
      if (!isAsking) return
      await this.ownSaves.settle()
      if (!this.isAsking || this.holdsWork()) return
      this.isAsking = false
      this.decide(true)
    },
  },
  methods: {
    /** What `LostPictureDialog` takes. */
    pictureQuestion() {
      return {
        dialogStatus: this.isAsking,
        isComing: this.ownSaves.isWaiting(),
        onCloseDialog: this.stay,
        onLeave: () => this.decide(true),
      }
    },
  },
})
