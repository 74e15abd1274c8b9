import { beforeEach, expect, test } from 'vitest'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../testing/setup'

const { dispatch, getters } = rootStore
const { world } = sample
const held = () =>
  getters['cycleCourses/getAll'].map(({ $levelingFormRule, $courses }) => [
    $levelingFormRule?.id ?? null,
    $courses!.map(({ id }) => id),
  ])
const sets = /cycle_courses$/
const courses = /relationships\/courses$/

const [{ id: cycleId }] = world.cycles.where('name', 'Clube de leitura')
const everybody = { cycleId, ruleId: null }
const [one, other, third] = world.courses.where('published', true).map(({ id }) => id)
const read = () =>
  dispatch('cycleCourses/fetchAll', {
    cycleId,
    params: { include: 'courses,cycle,leveling_form_rule', 'filter[leveling_form_rule_id][isnull]': '' },
  })

beforeEach(async () => {
  await signIn('admin')
  for (const set of world.cycleCourses.where('cycleId', cycleId)) world.cycleCourses.remove(set)
  await read()
})

test('quick changes to a list follow each other, whichever the server is slow with', async () => {
  sample.next({ method: 'POST', path: sets }, { delay: 300 })
  sample.next({ method: 'POST', path: courses }, { delay: 200 })
  const add = (courseIds: number[]) => dispatch('cycleCourses/add', { ...everybody, courseIds })
  await Promise.all([
    add([one]),
    add([other, third]),
    dispatch('cycleCourses/remove', { ...everybody, courseIds: [one] }),
  ])
  expect(held()).toEqual([[null, [other, third]]])
  await read()
  expect(held()).toEqual([[null, [other, third]]])
})

test('each result has a list of its own, and none waits for another', async () => {
  const [{ id: formId }] = world.levelingForms.where('name', 'Tecnologia na sala de aula')
  const [first, second] = world.levelingFormRules.where('levelingFormId', formId).map(({ id }) => id)
  let answer = () => {}
  sample.next({ method: 'POST', path: sets }, { until: new Promise<void>((resolve) => (answer = resolve)) })
  const slow = dispatch('cycleCourses/add', { cycleId, ruleId: first, courseIds: [one] })
  await dispatch('cycleCourses/add', { cycleId, ruleId: second, courseIds: [other] })
  expect(held()).toEqual([[second, [other]]])
  answer()
  await slow
  expect(held()).toEqual([
    [second, [other]],
    [first, [one]],
  ])
})

test('a refusal changes nothing, and what follows it goes on', async () => {
  await dispatch('cycleCourses/add', { ...everybody, courseIds: [one, other] })
  sample.next({ method: 'DELETE', path: courses }, { status: 500 })
  const refused = dispatch('cycleCourses/remove', { ...everybody, courseIds: [one] })
  const following = dispatch('cycleCourses/remove', { ...everybody, courseIds: [other] })
  await expect(refused).rejects.toMatchObject({ status: 500 })
  await following
  expect(held()).toEqual([[null, [one]]])
})

test('what waits for its turn is given up with the institution', async () => {
  sample.next({ method: 'POST', path: sets }, { delay: 300 })
  const additions = () => sample.requests.filter(({ method, path }) => method === 'POST' && sets.test(path))
  const before = additions().length
  const add = (courseIds: number[]) => dispatch('cycleCourses/add', { ...everybody, courseIds })
  const ends = Promise.allSettled([add([one]), add([other])])
  await signIn('secretaria')
  expect(await ends).toMatchObject([
    { status: 'rejected', reason: { problem: 'CANCEL_ERROR' } },
    { status: 'rejected', reason: { problem: 'CANCEL_ERROR' } },
  ])
  expect(additions()).toHaveLength(before + 1)
})
