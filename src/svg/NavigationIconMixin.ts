import { defineComponent } from 'vue'
import ThemeColorMixin from '@/mixins/ThemeColorMixin'

/** The two looks of a navigation icon: in two shades of the product while it is `active` or `hover`, else grey. */
export default defineComponent({
  mixins: [ThemeColorMixin],
  props: {
    active: { type: null, default: false },
    hover: { type: null, default: false },
  },
  computed: {
    isLit(): boolean {
      return Boolean(this.active || this.hover)
    },
    main(): string {
      return this.isLit ? this.getColor('Primary', 500) : '#868686'
    },
    /** None in the grey look: the drawing says what stands there instead. */
    accent(): string | undefined {
      return this.isLit ? this.getColor('Primary', 100) : undefined
    },
  },
})
