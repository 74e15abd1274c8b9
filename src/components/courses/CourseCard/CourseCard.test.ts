import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import type { ListedCourse } from '@/domain/courses'
import type { CycleRole } from '@/domain/cycles'
import { rootStore } from '@/store'
import CourseCard from './index.vue'

const course: ListedCourse = { id: 12, name: 'Ler', percentFinished: 0, modCount: 1, published: true }
const begun: ListedCourse = { ...course, percentFinished: 42.857 }
const moderated: ListedCourse = { ...begun, userRole: 'grader', percentFinishedMentor: '10.0' }

const inStage = { cycleId: '31' }
type Place = Partial<InstanceType<typeof CourseCard>['$props']>

test.each<[string, ListedCourse, CycleRole | undefined, Place, string, string]>([
  ['a learner', course, undefined, {}, 'Iniciar', '/courses/12'],
  ['a learner on his way', begun, undefined, {}, '42.9% Continuar', '/courses/12'],
  ['a moderator', moderated, undefined, {}, '10.0% Avaliar', 'openCourseEvaluation'],
  ['an editor', course, undefined, { invalid: true }, 'Iniciar', 'openInvalidCourse'],
  ['a participant', begun, 'mentored', inStage, '42.9% Continuar', '/courses/12?cycleId=31'],
  // What he is elsewhere doesn't count there.
  ['a moderator who takes part', moderated, 'mentored', inStage, '42.9% Continuar', '/courses/12?cycleId=31'],
  ['a mentor', begun, 'mentor', inStage, '42.9% Avaliar', 'openCourseEvaluation'],
  [
    'a mentor who has graded all',
    { ...begun, percentFinished: 100, percentFinishedMentor: '100.0' },
    'mentor',
    inStage,
    '100.0% Rever',
    'openCourseEvaluation',
  ],
  ['whoever looks through a cycle', begun, undefined, { isPreview: true }, 'Visualizar', 'openCoursePreview'],
])('%s reads what can be done, and gets there', async (_, shown, userRole, place, text, way) => {
  rootStore.commit('setGrowthProcessDirectly', { attributes: {}, meta: { userRole } })
  const card = mount(CourseCard, { props: { course: shown, ...place } })
  expect(card.text().replace(/\s+/g, ' ')).toMatch(new RegExp(`^Ler ?1 módulo ?${text.replace(' ', ' ?')}$`))
  await card.trigger('click')
  expect(card.attributes('to') ?? Object.keys(card.emitted()).find((name) => name !== 'click')).toBe(way)
})
