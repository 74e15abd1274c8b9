import { defineComponent } from 'vue'
import { saveGroup } from '@/helpers/autosave'

/**
 * For whatever sends or leaves what its fields hold as a whole: a form with a button, the window of an editor, a process.
 * They take part in `ownSaves`, by `SavesMixin`, and so do the pictures on their way into their texts:
 *
 *     async save() {
 *       await this.ownSaves.flush()
 *       await this.send(this.text)
 */
export default defineComponent({
  provide() {
    return { saves: this.ownSaves }
  },
  data: () => ({ ownSaves: saveGroup() }),
})
