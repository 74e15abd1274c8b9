import { mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import type { CourseCard } from '@/domain/courses'
import type { Grading } from '@/domain/grading'
import { rootStore } from '@/store'
import type { GradedPerson } from '@/store/modules/courses/evaluations'
import { idOf } from '../../../../sample/resources/people'
import { sample, signIn } from '../../../../testing/setup'
import AnswersByActivity from './AnswersByActivity.vue'
import GradeForm from './GradeForm.vue'

const courseId = 5
const cardsOf = () => rootStore.getters['courses/get'].$courseMods.flatMap(({ $courseCards }) => $courseCards)

/** What the players do with the list. */
const Player = defineComponent({
  components: { AnswersByActivity, GradeForm },
  props: { index: { type: Number, default: 1 } },
  data: () => ({ person: undefined as GradedPerson | undefined, courseId }),
  computed: {
    card(): CourseCard {
      return cardsOf()[this.index]
    },
    grading: (): Grading => ({ viewer: { id: rootStore.getters.getUser.id! }, role: 'grader' }),
  },
  template: `
    <answers-by-activity
      :key="card.id"
      v-bind="{ courseId, card, grading }"
      @evaluate="person = $event"
      @leave="person = undefined"
    />
    <grade-form
      v-if="person"
      :key="person.id"
      :answer="{ courseId, cardId: card.id, userId: person.id }"
      :grade="person.$courseCardEvaluated"
      subject="Ana em “Diário”"
      is-moderator
      :about="{ courseId, cardId: card.id, person }"
      @close="person = undefined"
      @given="person = undefined"
    />`,
})

beforeEach(async () => {
  rootStore.commit('setAlerts', [])
  await signIn('gestora')
  await rootStore.dispatch('courses/fetch', { courseId })
})

async function open(index?: number) {
  const page = mount(Player, { props: { index }, attachTo: document.body })
  const button = (name: string) => page.findAll('button').find((one) => one.text() === name)!
  const names = () => page.findAll('article header strong').map((name) => name.text())
  const show = (tab: string) => page.get(`[aria-label="${tab}"][role=tab]`).trigger('click')
  const give = async (text: string) => {
    await page.get('textarea').setValue(text)
    if (page.text().includes('-%')) {
      expect(button('Enviar Avaliação').attributes('disabled')).toBeDefined()
      // To the 0, where it seems to stand.
      await page.get('[role=slider]').trigger('keydown', { keyCode: 36 })
    }
    await button('Enviar Avaliação').trigger('click')
  }
  await vi.waitFor(() => expect(names()).not.toEqual([]))
  return { page, button, names, show, give, tabs: () => page.findAll('[role=tab]').map((tab) => tab.text()) }
}

test('on a slow line everybody gets a grade, and nobody is missing or there twice', async () => {
  const { button, names, give, tabs, page } = await open()
  expect(tabs()).toEqual(['18 usuários aguardando avaliação', '3 usuários avaliados'])
  const { recordViews, courseCardEvaluateds, users } = sample.world
  const waiting = recordViews
    .where('courseCardId', page.vm.card.id)
    .sort((one, other) => Number(other.finishedAt) - Number(one.finishedAt))
    .map(({ userId }) => users.get(userId).name)
  const graded: string[] = []
  while (names().length) {
    graded.push(names()[0])
    await button('Avaliar').trigger('click')
    let arrive = () => {}
    const until = new Promise<void>((resolve) => (arrive = resolve))
    sample.next({ method: 'POST', path: /course_card_evaluateds$/ }, { until })
    await give('Muito bem')
    if (graded.length === 1) {
      // The server counts a grade of which nobody knows here: its second page begins one later.
      await vi.waitFor(() => expect(courseCardEvaluateds.where('text', 'Muito bem')).toHaveLength(1))
      await button('Carregar mais').trigger('click')
      await vi.waitFor(() => expect(sample.requests.at(-1)!.path).toMatch(/users$/))
    }
    arrive()
    await vi.waitFor(() => expect(page.find('textarea').exists()).toBe(false))
    await vi.waitFor(() => expect(page.find('[aria-label=Carregando]').exists()).toBe(false))
  }
  expect(graded).toEqual(waiting.filter((name) => graded.includes(name!)))
  expect(graded).toHaveLength(18)
  expect(page.text()).toContain('Não há avaliações disponíveis.')
  expect(tabs()).toEqual(['0 usuários aguardando avaliação', '21 usuários avaliados'])
  expect(cardsOf()[1].meta!.activitiesToCorrect).toBe(0)
})

const alert = () => rootStore.getters.getAlerts[0]?.html

test.each([
  { tab: 'Aguardando avaliação', told: 'já tinha sido avaliada' },
  { tab: 'Avaliações concluídas', told: 'mudou desde que você a abriu' },
])('where a colleague was faster, both grades show: $tab', async ({ tab, told }) => {
  const { page, button, names, show, give } = await open()
  const { card } = page.vm
  const { courseCardEvaluateds } = sample.world
  for (const { id } of sample.world.courseEvaluations.all) sample.world.courseEvaluations.remove({ id })
  await show(tab)
  await vi.waitFor(() => expect(names()).not.toEqual([]))
  const [name] = names()
  await page.get(`[aria-label$=" de ${name}"]`).trigger('click')
  const userId = page.vm.person!.id
  const find = () => courseCardEvaluateds.where('userId', userId).find((one) => one.courseCardId === card.id)
  const theirs = { percent: 40, text: 'Quase lá' }
  const held = find()
  const percent = held?.percent ?? 0
  if (held) courseCardEvaluateds.update(held, theirs)
  else {
    const place = { userId, courseCardId: card.id, graderId: 1, graderRole: 'grader' as const }
    courseCardEvaluateds.add({ ...place, ...theirs })
  }

  await give('Muito bem')
  await vi.waitFor(() => expect(alert()).toContain(told))
  expect(find()).toMatchObject(theirs)
  expect(page.get('textarea').element.value).toBe('Muito bem')
  expect(page.get('form').text()).toMatch(/Quase lá.*40%/)
  await button('Enviar Avaliação').trigger('click')
  await vi.waitFor(() => expect(page.find('textarea').exists()).toBe(false))
  // Each is one value: hers leaves no percentage below the new text.
  expect(find()).toMatchObject({ text: 'Muito bem', percent })
  await show('Avaliações concluídas')
  await vi.waitFor(() => expect(names()).toContain(name))
  const row = page.findAll('article').find((article) => article.text().includes(name))!
  expect(row.text()).toContain('Muito bem')
})

test.each(['Aguardando avaliação', 'Avaliações concluídas'])(
  'where another moderator has taken on the participant, no grade is sent, and one reads why: %s',
  async (tab) => {
    const { page, names, show, give } = await open()
    await show(tab)
    await vi.waitFor(() => expect(names()).not.toEqual([]))
    await page.get('article button, article [aria-label^="Editar avaliação"]').trigger('click')
    const userId = page.vm.person!.id
    const { courseEvaluations, courseCardEvaluateds } = sample.world
    const grades = () => courseCardEvaluateds.where('userId', userId).map(({ text }) => text)
    const before = grades()
    for (const held of courseEvaluations.where('userId', userId)) courseEvaluations.remove(held)
    const graderId = idOf(sample.world, 'mentora')
    courseEvaluations.add({ userId, courseId, graderId, finishedAt: null })
    await give('Muito bem')
    await vi.waitFor(() => expect(alert()).toContain('Não foi possível confirmar a moderação'))
    expect(page.get('textarea').element.value).toBe('Muito bem')
    expect(grades()).toEqual(before)
  },
)

test('a grade that already stands beside the own one gives way at the first press', async () => {
  const { page, give } = await open()
  await page.get('article button').trigger('click')
  const person = page.vm.person!
  const answer = { courseId, cardId: page.vm.card.id, userId: person.id }
  const place = { userId: person.id, courseCardId: answer.cardId, graderId: 1, graderRole: 'grader' as const }
  const { id } = sample.world.courseCardEvaluateds.add({ ...place, percent: 40, text: 'Quase lá' })
  await page.get('textarea').setValue('Muito')
  await rootStore.dispatch('courses/evaluations/fetch', { ...answer, person })
  expect(page.get('form').text()).toMatch(/Quase lá.*40%/)
  await give('Muito bem')
  await vi.waitFor(() => expect(page.find('textarea').exists()).toBe(false))
  expect(sample.world.courseCardEvaluateds.get(id)).toMatchObject({ text: 'Muito bem', percent: 0 })
})

test("a grade whose answer was lost is nobody else's: what was typed since takes its place", async () => {
  const { page, give } = await open()
  await page.get('article button').trigger('click')
  const { id } = page.vm.person!
  sample.next({ method: 'POST', path: /course_card_evaluateds$/ }, { lose: true })
  await give('Muito')
  await vi.waitFor(() => expect(alert()).toContain('Erro ao criar avaliação'))
  await give('Muito bem')
  await vi.waitFor(() => expect(page.find('textarea').exists()).toBe(false))
  expect(sample.world.courseCardEvaluateds.where('userId', id).map(({ text }) => text)).toContain('Muito bem')
})

test('whoever comes back finds the lists as the others have left them', async () => {
  const { page, button, names, tabs } = await open()
  await button('Carregar mais').trigger('click')
  await vi.waitFor(() => expect(names()).toHaveLength(18))
  const [name, ...others] = names()
  const [{ id: userId }] = sample.world.users.where('name', name)
  const place = { userId, courseCardId: page.vm.card.id, graderId: 1, graderRole: 'grader' as const }
  sample.world.courseCardEvaluateds.add({ ...place, percent: 40, text: 'Quase lá' })
  await rootStore.dispatch('courses/evaluations/refreshDecisions')
  expect(names()).toEqual(others)
  expect(tabs()).toEqual(['17 usuários aguardando avaliação', '4 usuários avaliados'])
})

test('a grade of an evaluation that is over stays as it is, and the moderator reads why', async () => {
  const { page, names, show, give } = await open()
  await show('Avaliações concluídas')
  await vi.waitFor(() => expect(names()).toContain('Elisa Marques'))
  await page.get('[aria-label="Editar avaliação de Elisa Marques"]').trigger('click')
  await give('Outra nota')
  await vi.waitFor(() => expect(alert()).toContain('A avaliação já foi finalizada'))
  await vi.waitFor(() => expect(page.text()).toContain('Um elogio, um passo.'))
})

test('another tab asks about what is typed, and what fails can be read again', async () => {
  const { page, button, names, show, tabs } = await open()
  await button('Avaliar').trigger('click')
  await page.get('textarea').setValue('Muito')
  sample.next({ method: 'GET', path: /users$/ }, { status: 500 })
  await show('Avaliações concluídas')
  await vi.waitFor(() => expect(document.body.textContent).toContain('A sua avaliação ainda não foi salva.'))
  expect(names()).toHaveLength(10)
  const discard = [...document.querySelectorAll('button')].find(({ textContent }) =>
    textContent!.includes('Descartar'),
  )!
  discard.click()
  await vi.waitFor(() => expect(page.text()).toContain('Erro na requisição de usuários da atividade'))
  expect([names(), page.find('textarea').exists()]).toEqual([[], false])
  await button('Tentar novamente').trigger('click')
  await vi.waitFor(() => expect(names()).toHaveLength(3))
  expect(tabs()[1]).toBe('3 usuários avaliados')
})
