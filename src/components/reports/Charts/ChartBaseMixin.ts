import { defineComponent, type PropType, type StyleValue } from 'vue'
import ThemeColorMixin from '@/mixins/ThemeColorMixin'
import type { ChartData, ChartPoint, ChartTooltip } from './charts'

/** Lower than this, no curve can be read. */
const LEAST_HEIGHT = '260px'
/** A longer name would leave the chart no room. The tooltip has it whole. */
const LONGEST_NAME = 30

/** What all charts take, and the look that they share. */
export default defineComponent({
  mixins: [ThemeColorMixin],
  props: {
    chartData: { type: Object as PropType<ChartData>, required: true },
    /** Names the chart for those who don't see it. */
    label: { type: String, required: true },
    tooltip: { type: Function as PropType<(point: ChartPoint) => ChartTooltip>, default: undefined },
    /** The most that it takes, as `height`. */
    width: { type: String, default: '516px' },
    height: { type: String, default: '200px' },
    /** A chart that gets narrower than `width` gets lower, too. */
    maintainAspectRatio: { type: Boolean, default: true },
  },
  computed: {
    /** The chart fills it. */
    box(): StyleValue {
      const { width, height } = this
      const [ratio, minHeight] = [
        `${parseInt(width)} / ${parseInt(height)}`,
        `min(${height}, ${LEAST_HEIGHT})`,
      ]
      const keepsRatio = this.maintainAspectRatio && [width, height].every((length) => length.endsWith('px'))
      const size = keepsRatio ? { aspectRatio: ratio, minHeight } : { height }
      return { position: 'relative', width: '100%', maxWidth: width, ...size }
    },
  },
  methods: {
    /** How the legend writes its entries: behind dots, which are the same in all charts. */
    entries(padding: number, size = 14, width = 12) {
      const [color, boxHeight] = [this.getColor('Grey', 500), width / Math.SQRT2]
      return { usePointStyle: true, pointStyleWidth: width, boxHeight, padding, color, font: { size } }
    },
    nameAt(index: number | string): string {
      const name = this.chartData.labels[Number(index)] ?? ''
      return name.length > LONGEST_NAME ? `${name.slice(0, LONGEST_NAME - 1)}…` : name
    },
    axis(title: string | null) {
      const color = this.getColor('Grey', 500)
      return {
        title: { display: Boolean(title), text: title ?? '', color, font: { size: 12 } },
        ticks: { color: this.getColor('Grey', 600), font: { size: 11 }, callback: this.nameAt },
        grid: { color: this.getColor('Grey', 200) },
        border: { color: this.getColor('Grey', 200) },
      }
    },
  },
})
