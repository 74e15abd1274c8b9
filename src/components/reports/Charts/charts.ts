import type { ChartDataset } from 'chart.js'

type Kind = 'line' | 'bar' | 'doughnut'

/** A series is a dataset of `chart.js`, with one figure for each label. */
export interface ChartData {
  labels: string[]
  datasets: ChartDataset<Kind, (number | null)[]>[]
}

/** What the pointer is on. */
export interface ChartPoint {
  index: number
  label: string
  value: number
  /** The name of its series. */
  series: string
  color: string
}

/** What a tooltip says otherwise than by itself. An empty title leaves none. */
export interface ChartTooltip {
  title?: string
  lines?: string | string[]
  footer?: string | string[]
  color?: string
}
