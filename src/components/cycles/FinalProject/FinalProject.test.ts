import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, test } from 'vitest'
import { rootStore } from '@/store'
import { findKeptTexts } from '@/store/keptTexts'
import { sample, signIn } from '../../../../testing/setup'
import FinalProjectAnswer from './FinalProjectAnswer.vue'
import FinalProjectEvaluation from './FinalProjectEvaluation.vue'

const { commit, dispatch, getters } = rootStore

beforeEach(() => {
  localStorage.clear()
  commit('resetGrowthProcess')
})

async function open(login: string, processId: number) {
  await signIn(login)
  await dispatch('requestGrowthProcess', processId)
  return {
    id: getters.getGrowthStages.find(({ type }) => type === 'finalProjects')!.id,
    stageId: sample.world.growthStages.where('processId', processId).at(-1)!.id,
  }
}

/** `grade` is what the other manager gives meanwhile. */
async function openGrade() {
  const { id, stageId } = await open('gestora', 10)
  const { projectRates } = sample.world
  const rate = projectRates.add({ stageId, managerId: 1, text: 'Bom.', value: 50 })
  await dispatch('finalProject/rate/fetch', id)
  const page = mount(FinalProjectEvaluation)
  return {
    vm: page.vm,
    openAgain: () => {
      page.unmount()
      return mount(FinalProjectEvaluation)
    },
    text: () => page.text(),
    grade: (text: string, value: number) => projectRates.update(projectRates.get(rate.id), { text, value }),
    stored: () => {
      const { text, value } = projectRates.get(rate.id)
      return { text, value }
    },
    read: async () => {
      await dispatch('finalProject/rate/fetch', id)
      await flushPromises()
    },
  }
}

const told = 'A avaliação mudou enquanto esta página estava aberta. Confira-a antes de continuar.'

test('two managers grade one project: the later one sees both grades before hers counts', async () => {
  const { vm, text, grade, stored } = await openGrade()
  vm.change({ text: 'Excelente.' })
  grade('Fraco.', 10)
  expect(await vm.save()).toBe(false)
  expect(stored()).toEqual({ text: 'Fraco.', value: 10 })
  expect(vm.form).toEqual({ text: 'Excelente.', value: 50 })
  expect(text()).toMatch(/salva enquanto isso: 10%\s*Fraco\./)
  expect(await vm.save()).toBe(true)
  expect(stored()).toEqual({ text: 'Excelente.', value: 50 })
  expect(text()).not.toContain('Fraco.')
})

test.each([
  ['that is noticed only then', false],
  ['that was read on a return, behind the question', true],
])('no stage ends at once with a colleague’s grade %s', async (_, isRead) => {
  const { vm, grade, read } = await openGrade()
  grade('Fraco.', 10)
  if (isRead) await read()
  await expect(vm.flush()).rejects.toThrow(told)
  expect(vm.form).toEqual({ text: 'Fraco.', value: 10 })
  await vm.flush()
})

test('a colleague’s grade can stay in place of one’s own', async () => {
  const { vm, grade, read, stored } = await openGrade()
  vm.change({ value: 90 })
  grade('Fraco.', 10)
  await read()
  expect(vm.form.value).toBe(90)
  vm.dropDraft()
  await vm.flush()
  expect(stored()).toEqual({ text: 'Fraco.', value: 10 })
})

test('a grade whose answer was lost is known again, and can be taken back', async () => {
  const { vm, stored } = await openGrade()
  const lose = () => sample.next({ method: 'PUT', path: /rate$/ }, { lose: true })
  vm.change({ text: 'Excelente. ', value: 90 })
  lose()
  expect(await vm.save()).toBe(false)
  expect(stored()).toEqual({ text: 'Excelente.', value: 90 })
  vm.change({ text: 'Bom.', value: 50 })
  expect(vm.isUnsaved()).toBe(true)
  expect(await vm.save()).toBe(true)
  expect(stored()).toEqual({ text: 'Bom.', value: 50 })
  expect(vm.isUnsaved()).toBe(false)
})

test('a grade that was left is compared with what the server has by then', async () => {
  const { vm, grade, read, stored, openAgain } = await openGrade()
  vm.change({ text: 'Excelente.' })
  const { texts } = findKeptTexts(getters.getUser.id!, { changes: [], unsent: {} })
  expect(texts).toMatchObject([
    { place: 'Avaliação do projeto final de Aline Cardoso em “Escrita criativa”', text: 'Excelente.' },
  ])
  grade('Fraco.', 10)
  await read()
  const next = openAgain()
  expect(next.text()).toMatch(/salva enquanto isso: 10%\s*Fraco\./)
  await expect(next.vm.flush()).rejects.toThrow(told)
  sample.next({ method: 'PUT', path: /rate$/ }, { lose: true })
  expect(await next.vm.save()).toBe(false)
  expect(stored()).toEqual({ text: 'Excelente.', value: 50 })
  next.unmount()
  await read()
  expect(mount(FinalProjectEvaluation).vm.isUnsaved()).toBe(false)
  expect(Object.keys(localStorage).filter((key) => key.includes('drafts'))).toEqual([])
})

test('a participant on two devices hands in no joined text unread', async () => {
  const { id, stageId } = await open('professor', 9)
  const { projectAnswers } = sample.world
  const stored = () => projectAnswers.where('stageId', stageId)[0]
  projectAnswers.update(stored(), { text: '<p>Um</p>' })
  await dispatch('finalProject/answer/fetch', id)
  const { vm } = mount(FinalProjectAnswer, { global: { stubs: { Editor: true } } })
  vm.setDraft('<p>Um</p><p>Mesa</p>')
  projectAnswers.update(stored(), { text: '<p>Um</p><p>Telefone</p>' })
  await expect(vm.flush()).rejects.toThrow('também mudou em outro aparelho')
  expect(stored().text).toBe('<p>Um</p><p>Telefone</p>')
  expect(vm.text).toBe('<p>Um</p><p>Mesa</p><p>Telefone</p>')
  await vm.flush()
  expect(stored().text).toBe('<p>Um</p><p>Mesa</p><p>Telefone</p>')

  // Saving alone ends nothing: the text is joined at once, and can still be read before the end.
  vm.setDraft(`${vm.text}<p>Fim</p>`)
  projectAnswers.update(stored(), { text: `${stored().text}<p>Ônibus</p>` })
  expect(await vm.save()).toBe(true)
  expect(stored().text).toMatch(/Fim.*Ônibus/)
  await expect(vm.flush()).rejects.toThrow('também mudou em outro aparelho')
  await vm.flush()
})
