import { mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, nextTick } from 'vue'
import type { CourseCard } from '@/domain/courses'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../../testing/setup'
import CommentDecisions from './CommentDecisions.vue'
import CommentsApproval from './CommentsApproval.vue'

const cardsOf = () => rootStore.getters['courses/get'].$courseMods.flatMap(({ $courseCards }) => $courseCards)

/** What the players do with the list. */
const Player = defineComponent({
  components: { CommentDecisions, CommentsApproval },
  data: () => ({ index: 0, courseId: 6 }),
  computed: {
    card(): CourseCard {
      return cardsOf()[this.index]
    },
    waits: () => rootStore.getters['courses/commentsApproval/getComments'].counts.waiting > 0,
  },
  template: `
    <main>
      <comments-approval :key="card.id" v-bind="{ courseId, card }" />
      <comment-decisions v-if="waits" />
      <button v-else>Próximo</button>
    </main>`,
})

beforeEach(async () => {
  rootStore.commit('setAlerts', [])
  await signIn('gestora')
  await rootStore.dispatch('courses/fetch', { courseId: 6 })
})

async function open(index = 0) {
  const page = mount(Player, { data: () => ({ index }), attachTo: document.body })
  const texts = () => page.findAll('article p').map((text) => text.text())
  await vi.waitFor(() => expect(texts()).not.toEqual([]))
  return {
    page,
    texts,
    press: (name: string, detail = 1) =>
      page
        .findAll('button')
        .find((one) => one.text() === name)!
        .trigger('click', { detail }),
    tabs: () => page.findAll('[role=tab]').map((tab) => tab.text()),
    foot: () => page.find('.comment-decisions span').text(),
    alert: () => rootStore.getters.getAlerts[0]?.html,
    toApprove: () => cardsOf()[index].meta!.commentsToApprove,
  }
}

test('comments are decided one by one, and the next ones come by themselves', async () => {
  const { page, press, texts, tabs, foot, toApprove } = await open()
  expect(tabs()).toEqual(['12 aguardando aprovação', '2 comentários aprovados'])
  const [first, second] = texts()
  await press('Aprovar')
  await vi.waitFor(() => expect(texts()[0]).toBe(second))
  // By the second click of a double one the next comment is there.
  await press('Aprovar', 2)
  await press('Recusar')
  await vi.waitFor(() => expect(texts()).toHaveLength(8))
  expect(tabs()).toEqual(['10 aguardando aprovação', '3 comentários aprovados'])
  expect([foot(), toApprove()]).toEqual(['10 comentários aguardando sua aprovação', 10])

  for (let left = 7; left; left--) {
    await press('Aprovar')
    await vi.waitFor(() => expect(texts()).toHaveLength(left))
  }
  await press('Aprovar')
  await vi.waitFor(() => expect(texts()).toHaveLength(2))
  expect(tabs()).toEqual(['2 aguardando aprovação', '11 comentários aprovados'])
  await page.get('[aria-label="Avaliações concluídas"][role=tab]').trigger('click')
  await vi.waitFor(() => expect(texts()).toContain(first))
  expect([texts().includes(second), page.find('article button').exists()]).toEqual([false, false])
})

test('all that wait are decided at once; where that fails they are read again', async () => {
  const { press, page, texts, tabs, alert, toApprove } = await open()
  const decision = { method: 'POST', path: /approval_comments$/ }
  sample.next(decision, { lose: true })
  await press('Recusar tudo')
  await vi.waitFor(() => expect(alert()).toContain('Erro na aprovação de comentário'))
  await vi.waitFor(() => expect(page.text()).toContain('Não há comentários disponíveis.'))
  expect([texts(), tabs(), toApprove()]).toEqual([
    [],
    ['0 aguardando aprovação', '2 comentários aprovados'],
    0,
  ])
})

test('a decision whose answer was lost can be sent again', async () => {
  const { press, texts, tabs, alert } = await open()
  const [, second] = texts()
  sample.next({ method: 'POST', path: /approval_comments$/ }, { lose: true })
  await press('Aprovar')
  await vi.waitFor(() => expect(alert()).toContain('Erro na aprovação de comentário'))
  rootStore.commit('setAlerts', [])
  await nextTick()
  await press('Aprovar')
  await vi.waitFor(() => expect(texts()[0]).toBe(second))
  expect([alert(), tabs()]).toEqual([undefined, ['11 aguardando aprovação', '3 comentários aprovados']])
})

test('the only comment on screen is decided, and none that has come since', async () => {
  const { page, press, texts, tabs, foot } = await open(1)
  expect(tabs()).toEqual(['1 aguardando aprovação', '0 comentários aprovados'])
  expect([texts().length, foot()]).toEqual([1, '1 comentário aguardando sua aprovação'])
  const [comment] = sample.world.courseComments.where('courseCardId', page.vm.card.id)
  sample.world.courseComments.add({ ...comment, id: undefined, text: 'Cheguei agora', createdAt: new Date() })
  await press('Aprovar')
  await vi.waitFor(() => expect(texts()).toEqual(['Cheguei agora']))
  expect(tabs()).toEqual(['1 aguardando aprovação', '1 comentário aprovado'])
})

test('what a colleague has decided is told, and gone', async () => {
  const { page, press, texts, tabs, alert } = await open()
  const waiting = sample.world.courseComments.where('courseCardId', page.vm.card.id)
  const theirs = waiting.filter(({ text }) => texts().slice(0, 2).includes(text))
  for (const comment of theirs) sample.world.courseComments.update(comment, { approved: false })
  await press('Aprovar')
  await vi.waitFor(() => expect(alert()).toContain('já tinha sido avaliado'))
  await vi.waitFor(() => expect(tabs()).toEqual(['10 aguardando aprovação', '2 comentários aprovados']))
  await vi.waitFor(() => expect(texts()).toHaveLength(10))
})

test('nobody approves with all the others what has come since', async () => {
  const { page, press, texts, tabs, alert } = await open()
  const { courseComments } = sample.world
  // What moves up from the next page was counted before.
  await press('Aprovar')
  await vi.waitFor(() => expect(texts()).toHaveLength(9))
  const [comment] = courseComments.where('courseCardId', page.vm.card.id)
  const waits = { approved: undefined, parentId: null, createdAt: new Date() }
  const { id } = courseComments.add({ ...comment, ...waits, id: undefined, text: 'Cheguei agora' })
  await press('Aprovar tudo')
  await vi.waitFor(() => expect(alert()).toContain('ainda não viu'))
  expect([texts()[0], tabs()[0], courseComments.get(id).approved]).toEqual([
    'Cheguei agora',
    '12 aguardando aprovação',
    undefined,
  ])
  await press('Aprovar tudo')
  await vi.waitFor(() => expect(page.text()).toContain('Não há comentários disponíveis.'))
  expect([tabs()[0], courseComments.get(id).approved]).toEqual(['0 aguardando aprovação', true])
})
