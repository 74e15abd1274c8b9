import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import OfflineSync from '@/components/cycles/OfflineSync/index.vue'
import { dropSaves } from '@/helpers/autosave'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../testing/setup'
import FinishStageMixin from './FinishStageMixin'
import { sendOfflineFeedbacks } from './OfflineFeedbackMixin'
import RatedStageMixin from './RatedStageMixin'

const { commit, dispatch, getters } = rootStore
const Page = defineComponent({ mixins: [RatedStageMixin], render: () => null })
const opened: { unmount(): void }[] = []

/** The feedback of a process, as its page opens it. */
async function open(processId: string) {
  if (getters.isOnline) await dispatch('requestGrowthProcess', processId)
  else expect(await dispatch('offlineCycles/open', processId)).toBe(true)
  const wrapper = mount(Page, { props: { stageType: 'feedbacks' } })
  opened.push(wrapper)
  await wrapper.vm.load()
  return wrapper.vm
}
function close() {
  opened.splice(0).forEach((wrapper) => wrapper.unmount())
  commit('resetGrowthProcess')
}

/** What the app knew is gone, and the phone keeps what it has. */
async function restart(isOnline: boolean) {
  close()
  await dispatch('endSession')
  commit('setOnline', true)
  await signIn('mentora')
  commit('setOnline', isOnline)
}

async function download(...processIds: string[]) {
  await dispatch('cycles/list', {})
  const [{ cycleId }] = sample.world.growthProcesses.where('id', Number(processIds[0]))
  const cycle = getters['cycles/all'].find(({ id }) => Number(id) === cycleId)!
  await dispatch('offlineCycles/download', { cycle, processIds })
  return cycle
}

const stage = () => sample.world.growthStages.where('processId', 8)[0]
const comments = () => sample.world.criterionComments.where('stageId', stage().id).map(({ text }) => text)
const rates = () => sample.world.rates.where('stageId', stage().id).map(({ value }) => value)
const ticks = () => sample.world.rubricAnswers.where('growthProcessId', 8).map(({ choiceId }) => choiceId)

beforeEach(async () => {
  localStorage.clear()
  await signIn('mentora')
  commit('setAlerts', [])
})
afterEach(() => {
  close()
  vi.useRealTimers()
  dropSaves()
  commit('setOnline', true)
})

test('a feedback given without a connection arrives whole, once, after the app was closed', async () => {
  await download('8')
  commit('setOnline', false)
  const asked = sample.requests.length
  const page = await open('8')
  const criteria = page.sections.flatMap((section) => section.criteria)
  for (const { id } of criteria) page.setRate(id, 2)
  page.setRate(criteria[0].id, 3)
  page.setComment(criteria[0].id, 'Foi claro.')
  page.setStageComment('Conversamos.')
  const [{ id: list, choices }] = page.checklists
  page.tick(list, choices[0].id)
  page.tick(list, choices[1].id)
  page.tick(list, choices[1].id)
  const [selection] = page.selectionLists
  page.choose(selection.id, selection.choices[0].id)
  page.choose(selection.id, selection.choices[1].id)
  await dispatch('ratedChanges/restore')
  expect(await dispatch('offlineCycles/finish', '8')).toBe(true)
  expect([page.isReadOnly, page.commentOf(criteria[0].id).text]).toEqual([true, 'Foi claro.'])
  expect(sample.requests.length).toBe(asked)

  await restart(false)
  const again = await open('8')
  expect([again.rateOf(criteria[0].id), again.commentOf(criteria[0].id).text]).toEqual([3, 'Foi claro.'])
  expect(again.checklists[0].choices.map(({ isTicked }) => isTicked).slice(0, 2)).toEqual([true, false])
  expect(again.isReadOnly).toBe(true)
  expect(again.figures.ratesAverage).toBeGreaterThan(2)
  close()
  await flushPromises()

  commit('setOnline', true)
  // All of it is done, and the first answers are lost.
  for (const path of [/rates/, /comments$/, /comment\/$/, /answers$/, /answers$/]) {
    sample.next({ method: path.source.includes('rates') ? 'PUT' : 'POST', path }, { lose: true })
  }
  sample.requests.length = 0
  await sendOfflineFeedbacks()
  expect(stage().step).toBe('rating')
  const reads = sample.requests.filter(({ method, path }) => method === 'GET' && path.endsWith('/answers'))
  expect(reads).toHaveLength(1)
  sample.next({ path: /finish_stage/ }, { lose: true })
  await sendOfflineFeedbacks()
  expect(getters['offlineCycles/pending']).toHaveLength(1)
  await sendOfflineFeedbacks()
  expect(rates()).toEqual([3, ...criteria.slice(1).map(() => 2)])
  expect(comments().sort()).toEqual(['Conversamos.', 'Foi claro.'])
  expect(ticks().sort()).toEqual([choices[0].id, selection.choices[1].id].sort())
  expect(stage().step).toBe('finished')
  expect(getters['offlineCycles/holds']('8')).toBe(false)
  expect(Object.keys(localStorage).filter((key) => key.includes('cycle_item'))).toEqual([])
})

test('a download that breaks off leaves what was there, and what waits survives a load', async () => {
  const cycle = await download('8')
  commit('setOnline', false)
  const page = await open('8')
  const [{ id }] = page.sections[0].criteria
  page.setComment(id, 'Ainda aqui.')
  await dispatch('ratedChanges/restore')
  commit('setOnline', true)

  sample.next({ method: 'POST', path: /comments/ }, { status: 503 })
  sample.next({ path: /rubrics/ }, { status: 503 })
  await expect(dispatch('offlineCycles/download', { cycle, processIds: ['8'] })).rejects.toBeDefined()
  await restart(true)
  const again = await open('8')
  expect(again.commentOf(id).text).toBe('Ainda aqui.')
  expect(getters['offlineCycles/pending']).toHaveLength(1)
  await sendOfflineFeedbacks()
  expect(comments()).toEqual(['Ainda aqui.'])
  expect(getters['offlineCycles/pending']).toEqual([])
})

test('what waits when its cycle is downloaded anew is on the server and on the phone', async () => {
  await download('8')
  const page = await open('8')
  const [{ id }, { id: other }] = page.sections.flatMap(({ criteria }) => criteria)
  sample.next({ method: 'PUT', path: /rates/ }, { delay: 300 })
  page.setRate(id, 2)
  commit('setOnline', false)
  page.setRate(other, 3)
  await dispatch('ratedChanges/restore')
  commit('setOnline', true)
  await download('8', '15')
  await restart(false)
  const again = await open('8')
  expect([again.rateOf(id), again.rateOf(other)]).toEqual([2, 3])
  expect(rates().slice(0, 2)).toEqual([2, 3])
})

test('what the server refuses stays on the phone, and the next user finds nothing of it', async () => {
  await download('8')
  const page = await open('8')
  const [{ id }] = page.sections[0].criteria
  sample.next({ method: 'PUT', path: /rates/ }, { status: 422 })
  page.setRate(id, 1)
  await vi.waitFor(() => expect(getters.getAlerts).toHaveLength(1))
  expect(page.rateOf(id)).toBe(1)
  close()

  await dispatch('endSession')
  await signIn('camila.rezende')
  expect(getters['offlineCycles/copy'].statuses).toEqual([])
  await sendOfflineFeedbacks()
  expect(rates()).not.toContain(1)
  await dispatch('endSession')
  await signIn('mentora')
  await sendOfflineFeedbacks()
  expect(rates()).toContain(1)
})

test('what is removed after the app was closed goes from the server, too', async () => {
  await download('8')
  const page = await open('8')
  sample.next({ method: 'POST', path: /comments$/ }, { lose: true })
  page.setComment(page.sections[0].criteria[0].id, 'Chegou sem resposta.')
  await expect(page.saveAll()).rejects.toBeDefined()
  expect(comments()).toEqual(['Chegou sem resposta.'])
  await restart(false)
  await (await open('8')).redo()
  await dispatch('ratedChanges/restore')
  commit('setOnline', true)
  await sendOfflineFeedbacks()
  expect(comments().join('')).toBe('')
})

test('whoever signs out right after an answer is not told that something was lost', async () => {
  await download('8')
  const page = await open('8')
  page.setRate(page.sections[0].criteria[0].id, 1)
  await vi.waitFor(() => expect(Object.values(getters['ratedChanges/getChanges'])[0].mustSync).toBe(false))
  close()
  await dispatch('endSession')
  expect(getters.getAlerts).toEqual([])
})

test('where the storage is full, the text stays in its field and the user is told', async () => {
  await download('8')
  commit('setOnline', false)
  const page = await open('8')
  const [{ id }] = page.sections[0].criteria
  const set = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('full')
  })
  page.setComment(id, 'Sem espaço.')
  await Promise.all([dispatch('ratedChanges/restore'), dispatch('ratedChanges/restore')])
  set.mockRestore()
  expect(getters.getAlerts.map(({ html }) => html)).toEqual([expect.stringContaining('Remova fotos')])
  expect(page.commentOf(id).text).toBe('Sem espaço.')
  await dispatch('ratedChanges/restore')
  await restart(false)
  expect((await open('8')).commentOf(id).text).toBe('Sem espaço.')
})

test('a feedback does not end on the phone while one of its texts found no room there', async () => {
  await download('8')
  commit('setOnline', false)
  const page = await open('8')
  const { vm } = mount(Object.assign({}, FinishStageMixin, { render: () => null }))
  vm.ownSaves.add({ flush: page.saveAll, drop() {}, follow() {} })
  page.setStageComment('Um texto longo.')
  const setItem = Storage.prototype.setItem
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (
    this: Storage,
    key,
    value,
  ) {
    if (value.includes('Um texto longo.')) throw new Error('full')
    setItem.call(this, key, value)
  })
  expect(await vm.finishStage(page.stage)).toBe(false)
  expect(page.isReadOnly).toBe(false)
  full.mockRestore()
  expect(await vm.finishStage(page.stage)).toBe(true)
  await restart(false)
  expect((await open('8')).commentOf().text).toBe('Um texto longo.')
})

test('the copy stands in for a line that is as good as dead, until the server has answered', async () => {
  await download('8')
  for (const rate of sample.world.rates.where('stageId', stage().id)) {
    sample.world.rates.update(rate, { value: 4 })
  }
  sample.next({ path: /comments$/ }, { delay: 8000 })
  const page = await open('8')
  const [{ id }] = page.sections[0].criteria
  expect(page.rateOf(id)).toBeNull()
  page.setComment(id, 'Enquanto isso.')
  await vi.waitFor(() => expect(page.rateOf(id)).toBe(4), 8000)
  expect(page.commentOf(id).text).toBe('Enquanto isso.')
})

test('an end that found no server is sent when the app is shown again, or while it stays open', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  await download('8')
  opened.push(mount(OfflineSync))
  await flushPromises()
  for (const rate of sample.world.rates.where('stageId', stage().id)) {
    sample.world.rates.update(rate, { value: 4 })
  }
  await dispatch('offlineCycles/finish', '8')
  const end = () => getters['offlineCycles/copy'].statuses[0].syncFinishedAt
  const show = () => document.dispatchEvent(new Event('visibilitychange'))
  const minute = () => vi.advanceTimersByTime(60_000)
  for (const resume of [show, minute]) {
    const former = end()
    sample.next({ path: /finish_stage/ }, { status: 503 })
    resume()
    await vi.waitFor(() => expect(end()).not.toBe(former))
    expect(stage().step).toBe('rating')
  }
  minute()
  await vi.waitFor(() => expect(stage().step).toBe('finished'))
  // Nobody has asked for it.
  expect([getters.getCycleSyncingList, getters.getAlerts]).toEqual([[], []])
})

test.each([
  ['its end', { path: /finish_stage/ }, 403, 1],
  ['a part of it', { method: 'PUT', path: /rates/ }, 422, 40],
])(
  'a feedback that ended on the phone is open again where %s is refused, and its mentor reads of it',
  async (_, request, status, tries) => {
    await download('8')
    commit('setOnline', false)
    const page = await open('8')
    for (const { id } of page.sections.flatMap(({ criteria }) => criteria)) page.setRate(id, 2)
    await dispatch('ratedChanges/restore')
    await dispatch('offlineCycles/finish', '8')
    close()
    commit('setOnline', true)
    // What has failed goes along with the next one.
    for (let time = 0; time < tries; time++) sample.next(request, { status })
    await sendOfflineFeedbacks({ isExpected: false })
    expect(stage().step).toBe('rating')

    // The app was closed before she saw it, and by then the copy is gone or another one.
    await restart(true)
    await (status === 403 ? dispatch('offlineCycles/remove', '8') : download('8'))
    const sync = mount(OfflineSync)
    opened.push(sync)
    const content = expect.stringContaining('Adriana Lopes')
    await vi.waitFor(() => expect(getters.getDialogInfo).toMatchObject({ show: true, content }))
    commit('setDialogInfo', { ...getters.getDialogInfo, show: false })
    await vi.waitFor(() => expect(getters['offlineCycles/refused']).toEqual([]))
    expect((await open('8')).isReadOnly).toBe(false)
  },
)

test('whoever signs out without a connection is asked first, and told what stays on the phone', async () => {
  await download('8')
  commit('setOnline', false)
  const page = await open('8')
  page.setRate(page.sections[0].criteria[0].id, 1)
  close()
  await dispatch('signOut')
  const { content, action1 } = getters.getDialogInfo
  expect(content).toMatch(/feedbacks neste celular.*offline/)
  expect(getters.getUser.id).not.toBeNull()
  action1.callback!()
  await vi.waitFor(() => expect(getters.getUser.id).toBeNull())
  commit('setOnline', true)
  await signIn('mentora')
  await sendOfflineFeedbacks()
  expect(rates()).toContain(1)
})

test('what comes after the end on another device can be read apart from it, and goes when it is removed', async () => {
  await download('8')
  commit('setOnline', false)
  const page = await open('8')
  const [{ id }] = page.sections[0].criteria
  page.setRate(id, 1)
  page.setComment(id, 'No telefone.')
  await dispatch('ratedChanges/restore')
  for (const rate of sample.world.rates.where('stageId', stage().id)) {
    sample.world.rates.update(rate, { value: 4 })
  }
  sample.world.growthStages.update(stage(), { step: 'finished', finishedAt: new Date() })
  close()

  commit('setOnline', true)
  await sendOfflineFeedbacks()
  await vi.waitFor(() => expect(getters['offlineCycles/pending']).toEqual([]))
  // Nothing is refused twice.
  const asked = sample.requests.length
  await sendOfflineFeedbacks()
  expect(sample.requests.length).toBe(asked)
  const again = await open('8')
  expect([again.rateOf(id), again.hasUnsent]).toEqual([4, true])
  expect(again.commentOf(id).text).toMatch(/Não enviado.*No telefone/)
  // Whoever removes it reads it once more.
  const place = expect.stringMatching(/^Feedback de Adriana Lopes em “Observação em rede”: \S/)
  expect(getters['offlineCycles/textsOf'](['8'])).toMatchObject([{ place, text: 'No telefone.' }])
  await dispatch('offlineCycles/remove', '8')
  expect([again.commentOf(id).text, again.hasUnsent]).toEqual(['', false])
  expect(comments()).toEqual([])
})

test('a level that was chosen elsewhere since stays, and the mentor is told so', async () => {
  await download('8')
  commit('setOnline', false)
  const page = await open('8')
  page.setRate(page.sections[0].criteria[0].id, 1)
  await dispatch('ratedChanges/restore')
  close()
  const [rate] = sample.world.rates.where('stageId', stage().id)
  sample.world.rates.update(rate, { value: 4 })
  commit('setOnline', true)
  await sendOfflineFeedbacks()
  expect(rates()[0]).toBe(4)
  expect(getters.getAlerts.map(({ html }) => html)).toEqual([
    expect.stringContaining('alterada em outro dispositivo'),
  ])
})

test('loads that overtake each other bring back nothing that was undone', async () => {
  await download('8')
  commit('setOnline', false)
  const page = await open('8')
  const [{ id, choices }] = page.checklists
  page.tick(id, choices[0].id)
  await page.load()
  page.tick(id, choices[0].id)
  commit('setOnline', true)
  await dispatch('ratedChanges/flush')
  sample.next({ path: /answers$/ }, {})
  sample.next({ path: /answers$/ }, { delay: 300 })
  await Promise.all([page.load(), page.load()])
  expect(getters['offlineCycles/pending']).toEqual([])
})

test('a copy that opens late does not stand in the feedback of the next teacher', async () => {
  await download('8', '11')
  let breakOff = () => {}
  const until = new Promise<void>((resolve) => (breakOff = resolve))
  sample.next({ path: /feedbacks\/8\/rates/ }, { until, lose: true })
  const late = open('8')
  await vi.waitFor(() => expect(opened).toHaveLength(1))
  close()
  const page = await open('11')
  const rates = page.rates.map(({ id }) => id)
  breakOff()
  await late
  expect(page.rates.map(({ id }) => id)).toEqual(rates)
})

test('what another page of the browser has written is shown here', async () => {
  await download('8')
  await restart(false)
  const page = await open('8')
  const [{ id }] = page.sections[0].criteria
  const key = Object.keys(localStorage).find((name) => name.includes('cycle_item'))!
  const record = JSON.parse(localStorage.getItem(key)!)
  const { id: feedbackId } = page.stage
  record.commentsByFeedbackId[feedbackId] = [{ text: 'Da outra página.', criterionId: id, mustSync: true }]
  localStorage.setItem(key, JSON.stringify(record))
  await dispatch('ratedChanges/restore')
  expect(page.commentOf(id).text).toBe('Da outra página.')
})

test('what another page of the browser has sent is not sent again', async () => {
  await download('8')
  commit('setOnline', false)
  const page = await open('8')
  const [{ id }] = page.sections[0].criteria
  page.setRate(id, 1)
  await dispatch('ratedChanges/restore')
  const key = Object.keys(localStorage).find((name) => name.includes('cycle_item'))!
  localStorage.setItem(key, localStorage.getItem(key)!.replace('"mustSync":true', '"mustSync":false'))
  close()
  await flushPromises()
  commit('setOnline', true)
  await sendOfflineFeedbacks()
  expect(rates()).not.toContain(1)
})
