import { beforeEach, expect, test } from 'vitest'
import { apiClient } from '@/services/clients'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../../testing/setup'

const { dispatch, getters } = rootStore
const { world } = sample

beforeEach(() => signIn('admin'))

const [{ id: cycleId }] = world.cycles.where('name', 'Docência compartilhada')

interface Counts {
  waitingMentoredCount: number
  waitingMentorCount: number
  finishedCount: number
}

test.each([
  ['courses', 59],
  ['evidences', 59],
  // One has expired before its mentor came to it.
  ['feedbacks', 58],
] as const)(
  'the mentors of %s share %i processes, and their tiles count their rows',
  async (stage, total) => {
    const asked = { cycleId, stage }
    await dispatch('reports/mentors/fetchHeaderData', asked)
    const header = getters['reports/mentors/getHeaderData']
    await dispatch('reports/mentors/fetchMentorsData', { ...asked, params: { sort: '-_finished_count' } })
    const mentors = getters['reports/mentors/getMentors']
    const counts = mentors.map(({ meta }) => meta as unknown as Counts)
    const sum = (key: keyof Counts) => counts.reduce((total, row) => total + row[key], 0)
    expect(header).toMatchObject({
      mentors_count: 12,
      growth_processes_count: total,
      finished_mentoring_count: sum('finishedCount'),
      waiting_mentor_count: sum('waitingMentorCount'),
    })
    expect(sum('waitingMentoredCount') + sum('waitingMentorCount') + sum('finishedCount')).toBe(total)
    expect(counts[0].finishedCount).toBeGreaterThan(counts[11].finishedCount)

    const details = async (params = {}) => {
      await dispatch('reports/mentors/fetchMentorDetails', { ...asked, mentorId: mentors[0].id, params })
      return getters['reports/mentors/getMentoreds']
    }
    const all = await details({ sort: '-_score_avg' })
    const { mentor_name, mentor_stats } = getters['reports/mentors/getMentoredsMetaData']
    expect(mentor_name).toBe(mentors[0].name)
    expect(mentor_stats).toEqual({
      total_count: all.length,
      _waiting_mentored_count: counts[0].waitingMentoredCount,
      _waiting_manager_count: counts[0].waitingMentorCount,
      _finished_count: counts[0].finishedCount,
    })
    const waiting = await details({ 'filter[step][in]': 'mentoring,rating', sort: '_status' })
    expect(waiting.map(({ meta }) => (meta as { status: string }).status)).toEqual(
      Array.from({ length: counts[0].waitingMentorCount }, () => 'AGUARDANDO MENTOR'),
    )
    expect(getters['reports/mentors/getMentoredsMetaData'].mentor_stats).toEqual(mentor_stats)
  },
)

test('a project waits for each manager, and belongs to the one who has graded it', async () => {
  const list = async () => {
    await dispatch('reports/managers/fetchManagersData', { cycleId, params: { sort: '_name' } })
    return Object.fromEntries(
      getters['reports/managers/getManagers'].map(({ name, meta }) => [
        name,
        meta as { waitingManagerCount: number; finishedCount: number },
      ]),
    )
  }
  const before = await list()
  const nameOf = (login: string) => world.users.where('email', `${login}@escola.example`)[0].name!
  const [own, other] = ['gestora', 'sergio.tanaka'].map(nameOf)
  expect(before[own]).toMatchObject({ waitingManagerCount: 2, finishedCount: 36 })
  expect(before[other]).toMatchObject({ waitingManagerCount: 2, finishedCount: 0 })

  const stage = world.growthStages
    .where('step', 'evaluating')
    .find(({ processId }) => world.growthProcesses.get(processId).cycleId === cycleId)!
  await signIn('gestora')
  await dispatch('reports/managers/fetchManagerDetails', {
    cycleId,
    managerId: world.users.where('email', 'gestora@escola.example')[0].id,
    params: { 'filter[step][eq]': 'evaluating' },
  })
  expect(getters['reports/managers/getMentoreds'].map(({ meta }) => meta)).toMatchObject([
    { status: 'AGUARDANDO GESTOR' },
    { status: 'AGUARDANDO GESTOR' },
  ])
  const rate = { data: { type: 'rates', attributes: { text: 'Muito bom.', value: 80 } } }
  await apiClient.post(`final_projects/${stage.number}/rate`, rate)
  await apiClient.put(`processes/${stage.processId}/finish_stage`)

  const after = await list()
  expect(after[own]).toMatchObject({ waitingManagerCount: 1, finishedCount: before[own].finishedCount + 1 })
  expect(after[other]).toMatchObject({ waitingManagerCount: 1, finishedCount: before[other].finishedCount })
  await dispatch('reports/processes/finalProject/fetchFinalProjectData', {
    cycleId,
    params: { 'filter[id][eq]': stage.processId },
  })
  expect(getters['reports/processes/finalProject/getFinalProject']).toMatchObject([
    { step: 'finished', meta: { managerName: own, rateValue: 80 } },
  ])
})
