import { beforeEach, expect, test } from 'vitest'
import { reportQuery } from '@/domain/reports'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../../testing/setup'

const { dispatch, getters } = rootStore
const { world } = sample

beforeEach(() => signIn('admin'))

const cycleOf = (name: string) => world.cycles.where('name', name)[0].id
const cycleId = cycleOf('Docência compartilhada')
const groupOf = (name: string) => world.groups.where('name', name)[0].id
const groups = {
  selectedGroupIds: [groupOf('Unidade Água Fria')],
  unselectedGroupIds: [groupOf('Equipe Água Fria, manhã')],
}

const read = async (id: number, params = {}) => {
  await dispatch('reports/cycles/fetchCycleReport', { cycleId: id, params })
  return getters['reports/cycles/getCycleReport']
}

test('the overview counts every process once in each stage, and what waits for mentors and managers', async () => {
  const report = await read(cycleId)
  expect(report.header_section).toEqual({ total: 59, not_started: 2, started: 21, finished: 36 })
  expect(Object.keys(report.overall_section!)).toHaveLength(7)
  for (const { finished, not_finished } of Object.values(report.overall_section!))
    expect(finished + not_finished).toBe(59)
  expect(report.manager_section).toEqual({ final_project_stage: { finished: 36, not_finished: 2 } })

  const narrowed = await read(cycleId, reportQuery('created_at', { start: '2020-01-01', groups }))
  expect(narrowed.header_section!.total).toBeGreaterThan(0)
  expect(narrowed.header_section!.total).toBeLessThan(20)
  expect((await read(cycleId, reportQuery('created_at', { end: '2020-01-01' }))).header_section!.total).toBe(
    0,
  )

  const alone = await read(cycleOf('Planejamento do semestre'))
  expect(Object.keys(alone)).toEqual(['header_section', 'overall_section'])
})

test('an export brings the rows of its stage, or of all, by mail', async () => {
  const lines = async (step: string) => {
    await dispatch('reports/cycles/requestCycleReportExportation', { cycleId, step })
    const { to, link } = sample.mails.at(-1)!
    expect(to).toBe('admin@escola.example')
    return (await (await fetch(link)).text()).split('\n')
  }
  const feedbacks = await lines('feedback')
  expect(feedbacks).toHaveLength(1 + 59)
  expect(feedbacks[1]).toMatch(/^Feedback\tTelma Abrantes\t1\tFINALIZADO\t[\d-]+\t[\d-]+\t[\d.]+$/)
  expect(await lines('all')).toHaveLength(1 + 7 * 59)
  await expect(lines('other')).rejects.toMatchObject({ status: 422 })
})

test('a manager reads of the cycles in their list, and of no others', async () => {
  await signIn('gestora')
  expect((await read(cycleId)).header_section!.total).toBe(59)
  await expect(read(cycleOf('Inclusão na prática'))).rejects.toMatchObject({ status: 403 })
  await signIn('mentora')
  await expect(read(cycleId)).rejects.toMatchObject({ status: 403 })
})
