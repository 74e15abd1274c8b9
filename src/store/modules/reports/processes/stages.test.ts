import { beforeEach, expect, test } from 'vitest'
import { reportQuery } from '@/domain/reports'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../../../testing/setup'

const { dispatch, getters } = rootStore
const { world } = sample

beforeEach(() => signIn('admin'))

const cycleOf = (name: string) => world.cycles.where('name', name)[0].id
const cycleId = cycleOf('Docência compartilhada')
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString().slice(0, 10)
const groups = {
  selectedGroupIds: [world.groups.where('name', 'Unidade Água Fria')[0].id],
  unselectedGroupIds: [],
}
/** Everything, half of the time, and one school. */
const filters = [{}, { start: daysAgo(100), end: daysAgo(10) }, { groups }].map((filter) =>
  reportQuery('updated_at', filter),
)

test.each(['placement', 'finalEvaluation'] as const)(
  'the figures of %s are those of its rows',
  async (stage) => {
    const own = `reports/processes/${stage}` as const
    const totals = []
    for (const filter of filters) {
      const ask = (params = {}) => ({
        cycleId: cycleOf('Escrita criativa'),
        params: { ...filter, ...params },
      })
      await dispatch(`${own}/fetchStatusData`, ask())
      await dispatch(`${own}/fetchHeaderData`, ask())
      await dispatch(`${own}/fetchLevelsData`, ask())
      await dispatch(`${own}/fetchUsers`, ask({ sort: '-_percent' }))
      const metas = getters[`${own}/getUsers`].map(({ meta }) => meta as Record<string, number>)
      const { total, started, finished } = getters[`${own}/getStatusData`]
      const { levels, total_users } = getters[`${own}/getLevelsData`]
      const percents = metas.flatMap(({ percent }) => percent ?? [])
      expect(metas).toHaveLength(total!)
      expect(
        levels!.map(({ name }) => metas.filter(({ levelName }) => String(levelName) === name).length),
      ).toEqual(levels!.map(({ count }) => count))
      expect(percents).toHaveLength(total_users!)
      expect(percents).toEqual([...percents].sort((one, other) => other - one))
      const sum = percents.reduce((all, one) => all + one, 0)
      expect(getters[`${own}/getHeaderData`].avg ?? 0).toBeCloseTo(sum / (percents.length || 1), 0)

      const step = 'filter[growth_stages.step][in]'
      await dispatch(`${own}/fetchUsers`, ask({ [step]: 'answering', 'page[size]': 1 }))
      expect(getters[`${own}/getUsersMeta`].total_count).toBe(started)
      await dispatch(`${own}/fetchUsers`, ask({ [step]: 'finished', 'page[size]': 1 }))
      expect(getters[`${own}/getUsersMeta`].total_count).toBe(finished)
      totals.push(total)
    }
    expect(totals[0]).toBeGreaterThan(totals[1]!)
  },
)

test('somebody who goes through a cycle again has a row for each time, and finds them all below each', async () => {
  const [again] = world.growthProcesses.where('cycleId', cycleId).filter(({ id }) => id === 231)
  const ids = world.growthProcesses
    .where('userId', again.userId)
    .filter((process) => process.cycleId === cycleId)
    .map(({ id }) => id)
  await dispatch('reports/processes/placement/fetchRecurrences', { cycleId, processId: again.id })
  const levelings = getters['reports/processes/placement/getRecurrences']
  expect(levelings.map(({ _growth_process_id: id }) => id)).toEqual(ids)
  expect(levelings.map(({ _recurrency: time }) => time)).toEqual([1, 2, 3])

  const person = { cycleId, userId: again.userId, groupId: again.teamGroupId! }
  await dispatch('reports/processes/feedback/fetchRecurrences', person)
  const feedbacks = getters['reports/processes/feedback/getRecurrences']
  expect(feedbacks.map(({ growth_process_id: id }) => id)).toEqual(ids)
  const { name, thumbUrl } = world.users.get(again.userId)
  expect(feedbacks[0]).toMatchObject({ name, thumb_url: thumbUrl, recurrency: 1 })
})

test.each(['feedback', 'selfReflection'] as const)(
  'the figures of %s are those of its rows',
  async (stage) => {
    const own = `reports/processes/${stage}` as const
    for (const filter of filters) {
      const ask = (params = {}) => ({ cycleId, params: { ...filter, ...params } })
      await dispatch(`${own}/fetchStageStatus`, ask())
      await dispatch(`${own}/fetchStageStats`, ask())
      await dispatch(`${own}/fetchDevelopmentData`, ask())
      await dispatch(`${own}/fetchCriteria`, ask({ sort: '-_criteria_number' }))
      await dispatch(`${own}/fetchCriteriaByLevel`, ask({ sort: '-_criteria_number' }))
      await dispatch(`${own}/fetchUsers`, ask({ sort: '-_score' }))
      const users = getters[`${own}/getUsers`] as unknown as {
        score: number | null
        finishedAt: string | null
      }[]
      const finished = users.filter(({ finishedAt }) => finishedAt)
      expect(getters[`${own}/getStageStatus`]).toMatchObject({
        total: users.length,
        finished: finished.length,
      })
      const scores = users.flatMap(({ score }) => score ?? [])
      const average = scores.reduce((sum, score) => sum + score, 0) / scores.length
      expect(getters[`${own}/getStageStats`].score_average).toBeCloseTo(average)
      expect(scores).toEqual([...scores].sort((one, other) => other - one))
      expect(getters[`${own}/getDevelopmentData`].length).toBe(
        new Set(
          finished.map(({ finishedAt }) =>
            new Date(Date.parse(finishedAt!) - 10_800_000).toISOString().slice(0, 7),
          ),
        ).size,
      )

      // Each has picked one answer of each list.
      await dispatch(`${own}/fetchSelectionLists`, ask())
      const lists = getters[`${own}/getSelectionLists`].map(
        ({ meta }) => meta as { choiceCount: { value: number }[] },
      )
      expect(lists.map(({ choiceCount }) => choiceCount.reduce((sum, { value }) => sum + value, 0))).toEqual(
        Array.from({ length: 4 }, () => finished.length),
      )

      const levels = getters[`${own}/getCriteriaByLevel`]
      expect(levels.map(({ meta }) => meta.criteriaNumber)).toEqual([
        '1.1',
        '1.2',
        '1.3',
        '2.1',
        '2.2',
        '2.3',
        '3.1',
        '3.2',
      ])
      for (const { id, meta } of levels) {
        const [notApplicable, ...rates] = meta.ratesCount.map(({ value }) => Number(value))
        expect(notApplicable + rates.reduce((sum, count) => sum + count)).toBe(finished.length)
        const bands = getters[`${own}/getCriteria`].find((criterion) => criterion.id === id)!.meta
        // Of five levels, one lies in the lower third and two in the upper.
        expect(bands).toMatchObject({
          avgLower: rates[0],
          avgMedium: rates[1] + rates[2],
          avgUpper: rates[3] + rates[4],
        })
      }
    }
  },
)

test.each([
  [
    'evidences',
    'fetchEvidenceData',
    'getEvidences',
    'getEvidencesMetaData',
    'collecting',
    'mentoring,finished',
  ],
  [
    'finalProject',
    'fetchFinalProjectData',
    'getFinalProject',
    'getFinalProjectMetaData',
    'answering',
    'evaluating,finished',
  ],
] as const)('the figures of %s are those of its rows', async (stage, fetch, rows, meta, open, done) => {
  for (const filter of filters) {
    const list = async (params = {}) => {
      const asked = { cycleId, params: { ...filter, sort: '-_step', 'page[size]': 100, ...params } }
      await dispatch(
        `reports/processes/${stage}/${fetch}` as 'reports/processes/evidences/fetchEvidenceData',
        asked,
      )
      const own = getters[`reports/processes/${stage}/${rows}` as 'reports/processes/evidences/getEvidences']
      return { steps: own.map(({ step }) => step), first: own[0] }
    }
    const counts = () =>
      getters[`reports/processes/${stage}/${meta}` as 'reports/processes/evidences/getEvidencesMetaData']
    const { steps, first } = await list()
    const { total, total_filtered, ...tiles } = counts()
    expect([total, total_filtered]).toEqual([steps.length, steps.length])
    expect(first).toMatchObject({
      $user: { name: expect.any(String) },
      $growthProcess: { recurrency: expect.any(Number) },
    })
    const search = { 'filter[users.name][like]': `%${(first.$user as { name: string }).name}%` }
    await list(search)
    expect(counts()).toMatchObject(tiles)
    expect((await list({ 'filter[step][eq]': open })).steps).toHaveLength(tiles.started!)
    expect((await list({ 'filter[step][in]': done })).steps).toHaveLength(tiles.finished!)
  }
})

test('the chart of evidences has every lesson, in the month in which it was sent', async () => {
  for (const params of filters) {
    await dispatch('reports/processes/evidences/fetchHeaderData', { cycleId, params })
    await dispatch('reports/processes/evidences/fetchEvidencesChartData', { cycleId, params })
    const months = getters['reports/processes/evidences/getEvidencesChartData'] as unknown as {
      date: string
      total_media: number
      total_mentor_comments: number
    }[]
    const { total_media } = getters['reports/processes/evidences/getHeaderData']
    expect(months.reduce((sum, month) => sum + month.total_media, 0)).toBe(total_media)
    expect(months.some((month) => month.total_mentor_comments > 0)).toBe(true)
    expect(new Set(months.map(({ date }) => date)).size).toBe(months.length)
  }
})

test('a list of the form is there before anybody has answered it', async () => {
  const params = reportQuery('updated_at', { end: '2020-01-01' })
  await dispatch('reports/processes/feedback/fetchChecklists', { cycleId, params })
  const lists = getters['reports/processes/feedback/getChecklists']
  expect(lists).toMatchObject([
    { text: 'Antes da aula', meta: { choiceCount: [{ value: 0 }, { value: 0 }, { value: 0 }] } },
    { text: 'Na sala', meta: { choiceCount: [{ value: 0 }, { value: 0 }, { value: 0 }] } },
  ])
})

test('the average grade of projects lies between those of the months', async () => {
  await dispatch('reports/processes/finalProject/fetchHeaderData', { cycleId })
  await dispatch('reports/processes/finalProject/fetchFinalProjectChartData', { cycleId })
  const header = getters['reports/processes/finalProject/getHeaderData']
  expect(header).toMatchObject({ total: 59, total_answered: 38, total_evaluated: 36, total_finished: 36 })
  const months = getters['reports/processes/finalProject/getFinalProjectChartData'] as unknown as {
    percent: number
  }[]
  const percents = months.map(({ percent }) => percent)
  expect(months.length).toBeGreaterThan(5)
  expect(header.percent).toBeGreaterThan(Math.min(...percents))
  expect(header.percent).toBeLessThan(Math.max(...percents))
})

test('the rows and months of chosen people are theirs alone', async () => {
  const [one, other] = world.growthProcesses.where('cycleId', cycleId).map(({ userId }) => userId)
  const own = 'reports/processes/feedback' as const
  const ask = (...people: number[]) => ({ cycleId, params: { 'filter[users.id][in]': people.join() } })
  await dispatch(`${own}/fetchUsers`, ask(one, other))
  const rows = getters[`${own}/getUsers`] as unknown as { userId: number; score: number | null }[]
  expect(new Set(rows.map(({ userId }) => userId))).toEqual(new Set([one, other]))
  await dispatch(`${own}/fetchFirstUserDevelopmentData`, ask(one))
  const scores = rows.flatMap(({ userId, score }) => (userId === one ? (score ?? []) : []))
  const months = getters[`${own}/getFirstUserDevelopmentData`]
  expect(months.map(({ average }) => average)).toEqual(scores)
})
