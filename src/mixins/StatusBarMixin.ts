import { defineComponent } from 'vue'
import { colorStatusBar } from '@/platform/appearance'
import ThemeColorMixin from './ThemeColorMixin'

/** How many there are at the moment: one may lie over another. */
let darkOnes = 0

/** The phone's status bar goes along with what is dark and fills the screen. */
export default defineComponent({
  mixins: [ThemeColorMixin],
  data: () => ({
    isStatusBarDark: false,
    statusBarTimer: undefined as ReturnType<typeof setTimeout> | undefined,
  }),
  beforeUnmount() {
    this.darkenStatusBar(false)
  },
  methods: {
    /** Dark once what opens has come to rest, and in the product's colour as soon as it closes. */
    darkenStatusBar(isDark: boolean) {
      if (isDark === this.isStatusBarDark) return
      this.isStatusBarDark = isDark
      darkOnes += isDark ? 1 : -1
      clearTimeout(this.statusBarTimer)
      if (isDark) this.statusBarTimer = setTimeout(() => colorStatusBar(this.getColor('Grey', 700)), 300)
      else if (!darkOnes) colorStatusBar(this.getColor('Primary', 500))
    },
  },
})
