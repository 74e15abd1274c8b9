import { afterAll, beforeEach, expect, test } from 'vitest'
import { startSample } from './server'
import { signIn } from './testClient'

const sample = await startSample({ quiet: true })

beforeEach(() => sample.reset())
afterAll(() => sample.close())

type Sum = Record<string, number>
interface Person {
  meta: { mentoring_count: number }
}

async function read(path: string) {
  const { body } = await (await signIn(sample, 'admin')).list(`institutions/1/reports/oxlan/${path}`)
  return { people: body.data as unknown as Person[], sums: body.meta as Record<string, Sum[]> }
}

const names = {
  school: {
    list: 'schools',
    sort: 'total_mentoring_count',
    count: 'finished_mentoring_count',
    mentored: 'finished_users_count',
    total: 'total_users_count',
    key: 'group_id',
    id: 'school_group_id',
  },
  mentor: {
    list: 'mentors',
    sort: 'processes_count',
    count: 'processes_count',
    mentored: 'mentored_count',
    total: 'total_mentored_count',
    key: 'user_id',
    id: 'mentor_id',
  },
}

test.each(['school', 'mentor'] as const)('each %s has the figures of its people', async (name) => {
  const { list, sort, count, mentored, total, key, id } = names[name]
  const { [list]: sums } = (await read(`${name}_activities?sort=-${sort}`)).sums
  expect(sums.length).toBeGreaterThanOrEqual(12)
  expect(sums[0][count]).toBeGreaterThan(sums.at(-1)![count])
  for (const sum of sums) {
    const { people } = await read(`${name}_activity_details?${key}=${sum[id]}`)
    const counts = people.map(({ meta }) => meta.mentoring_count)
    expect(counts).toHaveLength(sum[total])
    expect(counts.filter(Boolean)).toHaveLength(sum[mentored])
    expect(counts.reduce((all, one) => all + one, 0)).toBe(sum[count])
    expect(sum.category_one + sum.category_two + sum.category_three).toBe(sum[mentored])
  }
})

test.each([
  ['2020-03-05', 1],
  ['2020-03-04', 0],
])('the last day of a period counts whole: %s', async (day, count) => {
  const { growthProcesses } = sample.world
  const process = growthProcesses.all.find(({ finishedAt, mentorId }) => finishedAt && mentorId)!
  growthProcesses.update(process, { finishedAt: new Date('2020-03-05T23:30:00-03:00') })
  const period = ['ge', 'le']
    .map((bound) => `filter[growth_processes.finished_at][${bound}]=${day}`)
    .join('&')
  const { mentors } = (await read(`mentor_activities?${period}`)).sums
  expect(mentors.reduce((sum, { processes_count }) => sum + processes_count, 0)).toBe(count)
})
