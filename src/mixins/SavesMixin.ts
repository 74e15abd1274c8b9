import { defineComponent } from 'vue'
import { saveGroup, type Member, type SaveGroup } from '@/helpers/autosave'

/**
 * For whatever holds something that the server doesn't have yet: a field, a draft, a picture on its way. It takes part in
 * `saves`, the group of what is left as a whole, a process or the window of an editor: that has all of it sent before it
 * goes. Where there is none, it is alone.
 */
export default defineComponent({
  inject: { savesAround: { from: 'saves', default: saveGroup } },
  data: () => ({ leaveSaves: () => {} }),
  computed: {
    saves(): SaveGroup {
      return this.savesAround as SaveGroup
    },
  },
  beforeUnmount() {
    this.leaveSaves()
  },
  methods: {
    takePart(member: Member) {
      this.leaveSaves()
      this.leaveSaves = this.saves.add(member)
    },
  },
})
