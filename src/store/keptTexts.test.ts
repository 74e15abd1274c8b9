import { afterEach, expect, test, vi } from 'vitest'
import { dropSaves } from '@/helpers/autosave'
import { rootStore } from '@/store'
import { sample, signIn } from '../../testing/setup'
import { beginningOf } from './keptChanges'

const { commit, dispatch, getters } = rootStore
const leave = async () => {
  commit('setDialogInfo', {})
  await dispatch('signOut')
  return getters.getDialogInfo.content ?? ''
}

afterEach(() => {
  dropSaves()
  localStorage.clear()
})

test('whoever signs out reads every text that would be lost, and where it belongs', async () => {
  await signIn('mentora')
  const put = (part: string, value: unknown) =>
    localStorage.setItem(beginningOf(getters, part) + 'other', JSON.stringify(value))
  const stage = { type: 'selfReflections', id: '5', processId: '9' }
  put('rated', [
    { id: 'a', kind: 'comment', stage, value: '<p>Refleti.</p>', mustSync: true },
    { id: 'b', kind: 'comment', stage, criterionId: '3', value: '<p><br></p>', mustSync: true },
  ])
  const answer = { cardId: 7, field: 'text', mustSync: true }
  put('courses', [
    { ...answer, id: 'c', key: {}, value: '<p>Respondi.</p>', title: 'Diário' },
    { ...answer, id: 'd', key: { choiceId: 1, choiceColumnAId: 2 }, value: 'a < b\nc' },
  ])
  put('drafts/finalProjects/4/answer', {
    title: 'Resposta do projeto final',
    form: { draft: '<p>Projetei.</p>', unanswered: [] },
  })
  put('drafts/users/3/courses/2/course_cards/1/course_card_evaluateds', {
    title: 'Avaliação de Ana em “Diário”',
    form: { draft: { text: 'Boa <aula>' } },
  })
  const late = { name: 'feedbacks/5/comment', text: '<p>Tarde.</p>', place: 'Feedback de Ana' }
  await dispatch('unsentTexts/add', late)

  const content = await leave()
  expect(content).toContain('Algumas respostas ainda não foram enviadas')
  const { body } = new DOMParser().parseFromString(content, 'text/html')
  const texts = [...body.querySelectorAll('blockquote')].map((text) => [
    text.previousElementSibling!.textContent,
    text.innerHTML,
  ])
  expect(texts.sort()).toEqual([
    ['Autorreflexão', '<p>Refleti.</p>'],
    ['Avaliação de Ana em “Diário”', 'Boa &lt;aula&gt;'],
    ['Feedback de Ana', '<p>Tarde.</p>'],
    ['Resposta do projeto final', '<p>Projetei.</p>'],
    ['Resposta em “Diário”', '<p>Respondi.</p>'],
    ['Resposta', 'a &lt; b<br>c'],
  ])

  getters.getDialogInfo.action1.callback!()
  await vi.waitFor(() => expect(getters.getUser.id).toBeNull())
  expect(Object.keys(localStorage).filter((key) => key.includes('pending_changes'))).toEqual([])
})

test('a text that the device has no room for is read, too', async () => {
  await signIn('mentora')
  await dispatch('requestGrowthProcess', 8)
  const { id } = getters.getGrowthStages.find(({ type }) => type === 'feedbacks')!
  const stage = { type: 'feedbacks' as const, id, processId: '8' }
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('full')
  })
  for (let time = 0; time < 9; time++) sample.next({ path: /comment/ }, { drop: true })
  await dispatch('ratedChanges/change', {
    change: { kind: 'comment', stage, value: '<p>Sem espaço.</p>', commentId: null, confirmed: null },
  })
  expect(await leave()).toMatch(/O texto abaixo.*Feedback de Adriana Lopes em .*<p>Sem espaço/)
  full.mockRestore()
})
