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
} from 'chart.js'
import { markRaw } from 'vue'

Chart.register(LineController, LineElement, PointElement, Filler)
Chart.register(BarController, BarElement, CategoryScale, LinearScale)
Chart.register(DoughnutController, ArcElement, Legend, Tooltip)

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
