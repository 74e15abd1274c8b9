import { shell } from '@/platform/shell'
import { DEFAULT_PRODUCT, getColorByProduct } from '@/services/palettes'
import type { RootContext } from '../typing'
import type { CustomFeatures } from './institution'

interface State {
  currentProduct: string
}

/** The product whose colours and pictures the app wears; empty where the institution names none. */
export default {
  state: (): State => ({ currentProduct: DEFAULT_PRODUCT }),

  getters: {
    getCurrentProduct: (state: State): string => state.currentProduct,
  },

  mutations: {
    setProduct(state: State, customFeatures: CustomFeatures | null | undefined) {
      state.currentProduct = customFeatures?.product ?? ''
    },
  },

  actions: {
    /** The phone's camera hides the status bar. Its plugin takes one change a turn. */
    showStatusBar({ state }: RootContext<State>): void {
      const bar = shell?.statusBar
      if (!bar) return
      setTimeout(() => bar.show())
      setTimeout(() => bar.overlay(true))
      setTimeout(() => bar.overlay(false))
      setTimeout(() => bar.setColor(getColorByProduct(state.currentProduct, 'Primary', 500)!))
    },
  },
}
