import { defineComponent } from 'vue'
import {
  getColorByProduct,
  getColorWithoutProduct,
  type NeutralRamp,
  type ProductRamp,
  type Shade,
} from '@/services/palettes'
import { mapGetters } from '@/store/map'

const reportColors = [
  '#5CA9CA',
  '#AA94DC',
  '#D785BF',
  '#D29074',
  '#47B62A',
  '#8E9DDA',
  '#C888D8',
  '#D98999',
  '#85AD28',
  '#29B397',
] as const

const isOfProduct = (name: ProductRamp | NeutralRamp): name is ProductRamp =>
  ['Primary', 'Secondary', 'Tertiary'].includes(name)

/** The colours of the current product, for what a stylesheet can't reach. */
export default defineComponent({
  computed: {
    ...mapGetters(['getCurrentProduct']),
    /** One colour for each series of a chart, then from the start again. */
    reportColors: () => reportColors,
  },
  methods: {
    getColor(name: ProductRamp | NeutralRamp, shade: Shade): string {
      return isOfProduct(name)
        ? getColorByProduct(this.getCurrentProduct, name, shade)
        : getColorWithoutProduct(name, shade)
    },
    hexToRgba(color: string, alpha = 1): string {
      const channels = [1, 3, 5].map((at) => parseInt(color.slice(at, at + 2), 16))
      return `rgba(${[...channels, alpha].join()})`
    },
    /** The tertiary colour where the product has no secondary one of its own. */
    secondaryColor(shade: Shade): string {
      const isDistinct = this.getColor('Primary', 500) !== this.getColor('Secondary', 500)
      return this.getColor(isDistinct ? 'Secondary' : 'Tertiary', shade)
    },
  },
})
