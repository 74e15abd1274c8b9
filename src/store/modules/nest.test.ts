import { beforeEach, expect, test } from 'vitest'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../testing/setup'

const { dispatch, getters } = rootStore

beforeEach(() => signIn('super'))

test('somebody is a teacher or a mentor by what they are in the institution that was asked for', async () => {
  const role = (id: number, name: string, user: string, institution: string) => ({
    id: String(id),
    type: 'roles',
    attributes: { name },
    relationships: {
      user: { data: { id: user, type: 'users' } },
      institution: { data: { id: institution, type: 'institutions' } },
    },
  })
  const body = {
    data: ['5', '6', '7'].map((id) => ({ id, type: 'users', attributes: { name: `Pessoa ${id}` } })),
    included: [
      role(1, 'mentor', '5', '4'),
      role(2, 'professor', '5', '9'),
      role(3, 'mentor', '6', '9'),
      role(4, 'viewer', '7', '9'),
    ],
  }
  const read = async (id: number) => {
    sample.next({ path: `/institutions/${id}/users` }, { body })
    await dispatch('nest/statistics/users/fetchAll', id)
    const { 'nest/statistics/users/getTeachers': teachers, 'nest/statistics/users/getMentors': mentors } =
      getters
    return [teachers, mentors].map((people) => people.map(({ id }) => id))
  }
  expect(await read(9)).toEqual([['5'], ['6']])
  expect(await read(4)).toEqual([[], ['5']])
})

test.each([
  ['counts what is under way', { collecting: 12, mentoring: 3 }, 5, 1, [7, 2]],
  ['never counts fewer than nobody', { collecting: 1 }, 5, 4, [0, 0]],
  ['has no steps', undefined, undefined, undefined, [0, 0]],
])('an answer that %s', async (_, by_step, with_media, with_comments, figures) => {
  const meta = {
    processes_by_status: { available: 2, initiated: 3, locked: 1 },
    ...(by_step && { stages: { evidences: { by_step, with_media, with_comments } } }),
  }
  sample.next({ path: '/statistics/processes' }, { body: { meta } })
  await dispatch('nest/statistics/processes/fetchStats')
  const read = (
    name: 'Total' | 'TotalActive' | 'TotalEvidenceInitiated' | 'TotalEvidenceFinishedByTeacher',
  ) => getters[`nest/statistics/processes/get${name}`]
  expect([read('Total'), read('TotalActive')]).toEqual([6, 5])
  expect([read('TotalEvidenceInitiated'), read('TotalEvidenceFinishedByTeacher')]).toEqual(figures)
})
