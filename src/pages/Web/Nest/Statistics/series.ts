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

/** It fills its card, with its legend beside it. */
export const doughnutLook = {
  width: '100%',
  height: '180px',
  customOptions: {
    plugins: { legend: { position: 'right', labels: { boxWidth: 8, padding: 8, font: { size: 11 } } } },
  },
}
