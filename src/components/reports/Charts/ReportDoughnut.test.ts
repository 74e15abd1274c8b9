import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import ReportDoughnut from './ReportDoughnut.vue'

const chartData = { labels: ['Finalizado', 'Andamento', 'Não iniciados'], datasets: [{ data: [12, 5, 3] }] }

test('what belongs into the hole is told at most every 200 ms, and the last of it always', async () => {
  vi.useFakeTimers()
  const chart = mount(ReportDoughnut, { props: { label: 'Formações', customLegends: true, chartData } })
  const told = () => chart.emitted('centerContentChanged')!.flat()
  for (const entry of chart.findAll('button').slice(0, 2)) await entry.trigger('click')
  expect(told()).toEqual([{ centerText: 20, subtitleText: 'Total' }])
  vi.advanceTimersByTime(200)
  expect(told().slice(1)).toEqual([{ centerText: 3, subtitleText: 'Não iniciados' }])
  vi.useRealTimers()
})

test('its figures can be read where nothing can be drawn', async () => {
  const chart = mount(ReportDoughnut, { props: { label: 'Formações', chartData } })
  await vi.waitFor(() => expect(chart.find('table').text()).toMatch(/Formações.*Andamento\s*5/))
  await chart.setProps({ chartData: { ...chartData, datasets: [{ data: [12, 6, 2] }] } })
  await vi.waitFor(() => expect(chart.find('table').text()).toMatch(/Andamento\s*6/))
})
