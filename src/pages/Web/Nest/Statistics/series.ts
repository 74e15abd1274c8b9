import type { ChartData } from '@/components/reports/Charts/charts'

const colors = [
  'rgba(255, 99, 132, 1)',
  'rgba(54, 162, 235, 1)',
  'rgba(255, 206, 86, 1)',
  'rgba(255, 0, 86, 1)',
  'rgba(0, 206, 86, 1)',
  'rgba(153, 102, 255, 1)',
  'rgba(255, 159, 64, 1)',
]

/** Named figures, each with a colour of its own. */
export const seriesOf = (figures: [name: string, count: number][]): ChartData => ({
  labels: figures.map(([name]) => name),
  datasets: [{ data: figures.map(([, count]) => count), backgroundColor: colors }],
})

/** It fills the height of its card, with its legend close by. */
export const doughnutLook = { width: '360px', height: '180px', legendPosition: 'right' as const }
