import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../../testing/setup'
import ActivityGradingEnd from './ActivityGradingEnd.vue'

const question = 'deseja finalizar as avaliações dos usuários abaixo?'

function open(query = {}) {
  const $route = { params: { courseId: '5' }, query }
  const page = mount(ActivityGradingEnd, { global: { mocks: { $route } }, attachTo: document.body })
  const tells = (...answers: boolean[]) =>
    vi.waitFor(() => expect(page.emitted('canFinishAllEvaluations')?.flat()).toEqual(answers))
  return { page, tells }
}

test('asks to finish only where the moderator has somebody to finish, on whichever page they are', async () => {
  const { courseCardEvaluateds, courseEvaluations, users } = sample.world
  const [{ id: adriana }] = users.where('email', 'adriana.lopes@escola.example')
  // The last one in the list.
  users.update(users.get(adriana), { name: 'Zuleica Lopes' })
  await signIn('gestora')
  await rootStore.dispatch('courses/fetchAll')
  const { page, tells } = open()
  await tells(true)
  await vi.waitFor(() => expect(page.text()).toContain('1 - 10 de'))
  expect(page.text()).toContain(question)
  expect(page.find('[aria-label^="Finalizar"]').exists()).toBe(false)

  const [evaluation] = courseEvaluations.where('userId', adriana)
  courseEvaluations.update(evaluation, { finishedAt: new Date() })
  await page.vm.loadParticipants()
  await tells(true, false)
  expect(page.text()).not.toContain(question)

  // Davi is another moderator's, with or without his grades.
  const [{ id: userId }] = users.where('email', 'davi.leal@escola.example')
  for (const { courseCardId, graderId } of courseCardEvaluateds.where('userId', adriana))
    courseCardEvaluateds.add({
      userId,
      courseCardId,
      graderId,
      graderRole: 'grader',
      percent: 80,
      text: 'Bom.',
    })
  await page.vm.loadParticipants()
  await tells(true, false, false)
  const row = page.findAll('tbody tr').find((row) => row.text().includes('Davi Leal'))!
  expect(row.text()).toMatch(/3\s\/\s3\s*Aguardando\s+moderador/)
})

test('in a cycle there is nothing to finish', async () => {
  await signIn('mentora')
  const { page, tells } = open({ cycleId: '7' })
  await tells(false)
  expect(page.text()).toContain('Você concluiu as avaliações disponíveis')
  expect(page.find('table').exists()).toBe(false)
})
