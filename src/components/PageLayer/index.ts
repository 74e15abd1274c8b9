import { defineComponent } from 'vue'
import { layOver } from '@/router/layers'

/**
 * Stands in whatever lies over the page, as long as that is open: the browser's Back then asks to close it, and the page
 * stays.
 *
 *     <page-layer v-if="visible" @close="$emit('closeMenu')" />
 */
export default defineComponent({
  name: 'PageLayer',
  props: {
    /** The query of the address says whether it is open, and what it shows: a step back that changes only that passes. */
    addressed: Boolean,
  },
  emits: { close: () => true },
  data: () => ({ lift: () => {} }),
  mounted() {
    this.lift = layOver(() => this.$emit('close'), this.addressed)
  },
  unmounted() {
    this.lift()
  },
  render: () => null,
})
