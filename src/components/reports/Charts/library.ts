import {
  ArcElement,
  BarController,
  BarElement,
  CategoryScale,
  Chart,
  DoughnutController,
  Filler,
  Legend,
  LinearScale,
  LineController,
  LineElement,
  PointElement,
  Tooltip,
  type ChartConfiguration,
  type Plugin,
} from 'chart.js'
import { markRaw } from 'vue'
import { getColorWithoutProduct } from '@/services/palettes'

/** A doughnut that has nothing to share out, or nothing left, is still one. */
const emptyRing: Plugin<'doughnut'> = {
  id: 'emptyRing',
  beforeDraw(chart) {
    const { config, ctx, chartArea, data, options } = chart
    const isDoughnut = 'type' in config && config.type === 'doughnut'
    const isSeen = (value: number | null, index: number) => Boolean(value) && chart.getDataVisibility(index)
    if (!isDoughnut || data.datasets[0]?.data.some(isSeen)) return
    const { left, right, top, bottom, width, height } = chartArea
    const radius = Math.min(width, height) / 2
    const thickness = radius * (1 - parseFloat(String(options.cutout)) / 100)
    ctx.save()
    ctx.beginPath()
    ctx.arc((left + right) / 2, (top + bottom) / 2, radius - thickness / 2, 0, 2 * Math.PI)
    ctx.lineWidth = thickness
    ctx.strokeStyle = getColorWithoutProduct('Grey', 200)
    ctx.stroke()
    ctx.restore()
  },
}

Chart.register(LineController, LineElement, PointElement, Filler)
Chart.register(BarController, BarElement, CategoryScale, LinearScale)
Chart.register(DoughnutController, ArcElement, Legend, Tooltip, emptyRing)

// The box around a chart has its measures.
Chart.defaults.maintainAspectRatio = false
Chart.defaults.font.family = getComputedStyle(document.body).fontFamily
Chart.defaults.plugins.tooltip.boxPadding = 4
Chart.defaults.plugins.legend.onHover = (_, item, { chart }) => void (chart.canvas.style.cursor = 'pointer')
Chart.defaults.plugins.legend.onLeave = (_, item, { chart }) => void (chart.canvas.style.cursor = '')

/** Not for Vue to look into: it would never come to an end. */
export const makeChart = (canvas: HTMLCanvasElement, config: ChartConfiguration) =>
  markRaw(new Chart(canvas, config))

export type DrawnChart = ReturnType<typeof makeChart>
