import { beforeEach, expect, test } from 'vitest'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../../testing/setup'

const { dispatch, getters } = rootStore

beforeEach(() => signIn('admin'))

/** What the next request gets. */
const answer = (body: object) => sample.next({ path: /reports\// }, { body })

/** What the last one asked for, below the institution. */
function asked() {
  const { method, path, query } = sample.requests.at(-1)!
  const rest = decodeURIComponent(query.toString())
  return `${method} ${path.replace(/^.*institutions\/\d+\//, '')}${rest && `?${rest}`}`
}

const data = (type: string, ...metas: object[]) =>
  metas.map((meta, index) => ({ type, id: String(index + 1), attributes: {}, meta }))

test('criteria stand in the order of their numbers, and their levels in that of the scale', async () => {
  const rates = ['10', '2', '1'].map((position) => ({ position }))
  const numbers = ['1.10', '2', '1.2', '1']
  answer({
    data: data('criteria', ...numbers.map((number) => ({ criteria_number: number, rates_count: rates }))),
  })
  await dispatch('reports/processes/feedback/fetchCriteriaByLevel', { cycleId: 3 })
  expect(asked()).toBe('GET reports/cycles/3/growth_processes/feedbacks/criteria_by_level')
  const sorted = getters['reports/processes/feedback/getCriteriaByLevel']
  expect(sorted.map(({ meta }) => meta.criteriaNumber)).toEqual(['1', '1.2', '1.10', '2'])
  expect(sorted[0].meta.ratesCount.map(({ position }) => position)).toEqual(['1', '2', '10'])
})

test('a stage sums up how far people are, whatever steps the server tells', async () => {
  answer({
    data: [],
    meta: { totals: { locked: 1, collecting: 2, mentoring: 3, finished: 4 }, total_count: 7 },
  })
  await dispatch('reports/processes/evidences/fetchEvidenceData', { cycleId: 3 })
  const summary = { total: 10, total_filtered: 7, not_started: 1, started: 2, finished: 7 }
  expect(getters['reports/processes/evidences/getEvidencesMetaData']).toEqual(summary)

  answer({ data: [], meta: { totals: { finished: 4, other: 1 } } })
  await dispatch('reports/processes/finalProject/fetchFinalProjectData', { cycleId: 3 })
  const rest = { total: 5, total_filtered: 0, not_started: 0, started: 0, finished: 4 }
  expect(getters['reports/processes/finalProject/getFinalProjectMetaData']).toEqual(rest)
})

test('schools and mentors are rows of one kind', async () => {
  const categories = { category_one: 1, category_two: 2, category_three: 3 }
  const counts = { users_count: 4, total_users_count: 5, finished_count: 6 }
  const school = { school_group_id: 8, school_name: 'Ipê', finished_users_count: 4, total_users_count: 5 }
  const schools = [{ ...categories, ...school, finished_mentoring_count: 6 }]
  answer({ meta: { schools, schools_count: 12, max_school_users: 40 } })
  await dispatch('reports/general/activities/fetchSchoolsActivitesData', {})
  const ownGetters = 'reports/general/activities/get' as const
  expect(getters[`${ownGetters}SchoolsActivities`]).toEqual([
    { dataId: 8, name: 'Ipê', ...categories, ...counts },
  ])
  expect(getters[`${ownGetters}SchoolsActivitiesMetadata`]).toEqual({ total: 12, max_itens: 40 })

  const mentor = { mentor_id: 9, mentor_name: 'Ana', mentor_avatar: null, mentored_count: 4 }
  const mentors = [{ ...categories, ...mentor, total_mentored_count: 5, processes_count: 6 }]
  answer({ meta: { mentors, mentors_count: 1, max_mentor_activity_count: 2 } })
  await dispatch('reports/general/activities/fetchMentorsActivitesData', {})
  const row = { dataId: 9, name: 'Ana', avatar: null, ...categories, ...counts }
  expect(getters[`${ownGetters}MentorsActivities`]).toEqual([row])
})

test('the participants of a mentor are of the type of their stage, and what an answer lacks is forgotten', async () => {
  const details = { cycleId: 3, mentorId: 7, stage: 'courses' as const, params: { sort: '_status' } }
  answer({ data: data('course_stages', { user_name: 'Ana' }), meta: { mentor_name: 'Bia' } })
  await dispatch('reports/mentors/fetchMentorDetails', details)
  expect(asked()).toBe('GET reports/cycles/3/growth_processes/courses/mentors/users/7/details?sort=_status')
  expect(getters['reports/mentors/getMentoreds']).toMatchObject([{ id: 1, meta: { userName: 'Ana' } }])
  answer({})
  await dispatch('reports/mentors/fetchMentorDetails', details)
  expect(getters['reports/mentors/getMentoreds']).toEqual([])
  expect(getters['reports/mentors/getMentoredsMetaData']).toEqual({})
})

test('the earlier questionnaires of somebody are a plain list', async () => {
  const list = [{ _recurrency: 1, _name: 'Ana' }]
  answer(list)
  await dispatch('reports/processes/finalEvaluation/fetchRecurrences', { cycleId: 3, processId: 7 })
  expect(asked()).toBe('GET reports/cycles/3/growth_processes/7/final_evaluations/recurrencies')
  expect(getters['reports/processes/finalEvaluation/getRecurrences']).toEqual(list)
})

test('an export is on its way when the server says so', async () => {
  const order = { cycleId: 3, step: 'all' }
  sample.next({ method: 'POST', path: /export_reports/ }, { status: 201, body: {} })
  await expect(dispatch('reports/cycles/requestCycleReportExportation', order)).resolves.toMatchObject({
    status: 201,
  })
  expect(sample.requests.at(-1)!.body).toEqual({ data: { type: 'GrowthStage', attributes: { type: 'all' } } })
  sample.next({ method: 'POST', path: /export_reports/ }, { status: 200, body: {} })
  await expect(dispatch('reports/cycles/requestCycleReportExportation', order)).rejects.toMatchObject({
    status: 200,
  })
})

test('the videos of a channel go on as long as there are pages', async () => {
  const videos = (first: number) =>
    Array.from({ length: 10 }, (_, index) => ({ type: 'videos', id: String(first + index), attributes: {} }))
  const list = () => getters['reports/general/channels/getChannelVideos']
  answer({ data: videos(1), meta: { total_pages: 2 } })
  await dispatch('reports/general/channels/fetchChannelVideos', 5)
  expect([list().items.length, list().hasMore]).toEqual([10, true])
  answer({ data: videos(11), meta: { total_pages: 2 } })
  await dispatch('reports/general/channels/fetchChannelVideos', 5)
  expect(asked()).toContain('page[number]=2')
  expect([list().items.length, list().hasMore]).toEqual([20, false])
})
