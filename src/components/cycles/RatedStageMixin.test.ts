import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import type { RatedStageType } from '@/domain/ratedStage'
import { dropSaves, settleSaves } from '@/helpers/autosave'
import { rootStore } from '@/store'
import { advance } from '../../../sample/resources/processes'
import { sample, signIn } from '../../../testing/setup'
import RatedStageMixin from './RatedStageMixin'

const { commit, dispatch, getters } = rootStore
const Page = defineComponent({ mixins: [RatedStageMixin], render: () => null })
let leave = () => {}

async function open(processId: number, stageType: RatedStageType = 'feedbacks') {
  await dispatch('requestGrowthProcess', processId)
  const wrapper = mount(Page, { props: { stageType } })
  leave = () => wrapper.unmount()
  await wrapper.vm.load()
  return wrapper.vm
}

const alerts = () => getters.getAlerts.map(({ html }) => html)

test('a finished feedback is read in the order of its form', async () => {
  await signIn('professor')
  const page = await open(1)
  const rates = page.sections.map(({ criteria }) =>
    criteria.map(({ number, id }) => [number, page.rateOf(id)]),
  )
  expect(rates).toEqual([
    [
      ['1.1', 3],
      ['1.2', 2],
    ],
    [
      ['2.1', 4],
      ['2.2', 3],
      ['2.3', 1],
    ],
    [
      ['3.1', 3],
      ['3.2', 2],
    ],
  ])
  expect(page.checklists.map(({ choices }) => choices.map(({ isTicked }) => isTicked))).toEqual([
    [true, true, false],
    [true, false],
  ])
  expect(page.selectionLists.map(({ chosen, choices }) => chosen === choices[1].id)).toEqual([true, true])
  expect(page.commentOf()).toEqual({
    text: expect.stringContaining('Uma aula bem preparada'),
    state: expect.stringMatching(/^Salvo em \d\d\/\d\d\/\d{4} às \d\d:\d\d$/),
  })
  expect(page.distribution.map(({ percentage }) => percentage)).toEqual(['14.3', '28.6', '42.9', '14.3'])
  expect([page.isReadOnly, page.isAllRated, page.figures.ratesByLevel.toFixed(3)]).toEqual([
    true,
    true,
    '0.643',
  ])
})

test('whoever has to wait asks for nothing', async () => {
  await signIn('adriana.lopes')
  const page = await open(8)
  expect([page.isWaiting, page.isAllRated]).toEqual([true, false])
  expect(sample.requests.filter(({ path }) => /feedbacks|rubrics|answers/.test(path))).toEqual([])
})

describe('in an open feedback', () => {
  let page: Awaited<ReturnType<typeof open>>
  let first: string
  let second: string

  beforeEach(async () => {
    await signIn('mentora')
    commit('setAlerts', [])
    page = await open(8)
    ;[first, second] = page.sections[0].criteria.map(({ id }) => id)
  })
  afterEach(() => {
    leave()
    dropSaves()
  })

  const stageId = () => sample.world.growthStages.where('processId', 8)[0].id
  /** What the server has, by criterion. */
  const texts = () =>
    Object.fromEntries(
      sample.world.criterionComments
        .where('stageId', stageId())
        .map(({ criterionId, text }) => [criterionId ?? 'all', text]),
    )
  const levels = () =>
    sample.world.rates
      .where('stageId', stageId())
      .filter(({ value }) => value !== null)
      .map(({ criterionId, value }) => [String(criterionId), value])
  const answers = () => sample.world.rubricAnswers.where('growthProcessId', 8).map(({ choiceId }) => choiceId)

  test('texts typed one right after the other arrive, and no answer touches what is typed since', async () => {
    page.setComment(first, 'Um')
    page.setComment(second, 'Dois')
    page.setStageComment('Tudo')
    const saved = page.saveAll()
    await vi.waitFor(() => expect(texts()).toHaveProperty(first))
    page.setComment(first, 'Um e meio')
    await saved
    expect(page.commentOf(first)).toEqual({ text: 'Um e meio', state: 'Salvando comentário...' })
    expect(page.commentOf(second).state).toMatch(/^Salvo em /)
    // Without another word it goes by itself.
    await vi.waitFor(() => expect(texts()).toEqual({ [first]: 'Um e meio', [second]: 'Dois', all: 'Tudo' }))
  })

  test('a text that is written on two devices at once has the words of both', async () => {
    page.setComment(first, '<p>Foi claro.</p>')
    await page.saveAll()
    const [comment] = sample.world.criterionComments.where('stageId', stageId())
    sample.world.criterionComments.update(comment, { text: '<p>Foi claro.</p><p>E breve.</p>' })
    page.setComment(first, '<p>Foi claro.</p><p>E alegre.</p>')
    // Whoever goes on at once hasn't seen the other words.
    await expect(page.saveAll()).rejects.toThrow('outro dispositivo')
    await page.saveAll()
    expect(texts()[first]).toBe('<p>Foi claro.</p><p>E alegre.</p><p>E breve.</p>')
    expect(page.commentOf(first).text).toBe(texts()[first])
  })

  test('a level that was refused goes back, and no other', async () => {
    sample.next({ method: 'PUT', path: /rates/ }, { status: 500 })
    page.setRate(first, 3)
    await vi.waitFor(() => expect(page.rateOf(first)).toBeNull())
    page.setRate(second, 2)
    await page.saveAll()
    expect(levels()).toEqual([[second, 2]])
    expect(alerts()).toEqual([expect.stringMatching(/^Erro ao salvar avaliação\./)])

    // The last click counts, whatever became of the one before.
    const asked = sample.requests.length
    sample.next({ method: 'PUT', path: /rates/ }, { status: 500, delay: 200 })
    page.setRate(second, 1)
    await vi.waitFor(() => expect(sample.requests.length).toBe(asked + 1))
    page.setRate(second, 3)
    await vi.waitFor(() => expect(levels()).toEqual([[second, 3]]))
    expect([page.rateOf(second), alerts().length]).toEqual([3, 1])
  })

  test('a text that failed stays, and goes when the line is back', async () => {
    sample.next({ method: 'POST', path: /comments$/ }, { drop: true })
    page.setComment(first, 'Quase')
    await expect(page.saveAll()).rejects.toMatchObject({ ok: false })
    expect(page.commentOf(first)).toEqual({ text: 'Quase', state: 'Ainda não salvo' })
    expect(alerts()).toEqual([expect.stringMatching(/^Ocorreu um erro ao salvar comentário\./)])
    await settleSaves()
    expect(texts()).toEqual({ [first]: 'Quase' })
  })

  test('what arrived without an answer is there once', async () => {
    sample.next({ method: 'POST', path: /comments$/ }, { lose: true })
    page.setComment(first, 'Uma vez')
    await expect(page.saveAll()).rejects.toMatchObject({ ok: false })
    page.setComment(first, 'Uma vez só')
    await page.saveAll()
    expect(texts()).toEqual({ [first]: 'Uma vez só' })
    expect(sample.world.criterionComments.where('stageId', stageId())).toHaveLength(1)

    const [{ id, choices }] = page.checklists
    const click = async () => {
      page.tick(id, choices[0].id)
      await page.saveAll().catch(() => {})
      return [page.checklists[0].choices[0].isTicked, answers().length]
    }
    sample.next({ method: 'POST', path: /answers$/ }, { lose: true })
    expect(await click()).toEqual([false, 1])
    expect(await click()).toEqual([true, 1])
    expect(await click()).toEqual([false, 0])
  })

  test('nothing is finished with another level than the one on screen', async () => {
    page.setRate(first, 2)
    await page.saveAll()
    sample.next({ method: 'PUT', path: /rates/ }, { lose: true })
    page.setRate(first, 4)
    await expect(page.saveAll()).rejects.toMatchObject({ ok: false })
    expect([page.rateOf(first), levels()]).toEqual([2, [[first, 4]]])
    // Nobody has to press again to learn what the server has.
    await vi.waitFor(() => expect(page.rateOf(first)).toBe(4))
    await page.saveAll()
    expect(levels()).toEqual([[first, 4]])
    expect(alerts()).toHaveLength(1)
  })

  test('a selection list has one answer, the last one', async () => {
    const [{ id, choices }] = page.selectionLists
    for (const choice of choices) page.choose(id, choice.id)
    await page.saveAll()
    expect([page.selectionLists[0].chosen, ...answers()]).toEqual([choices.at(-1)!.id, choices.at(-1)!.id])
  })

  test('an answer that is older than a change brings nothing back', async () => {
    let answer = () => {}
    const until = new Promise<void>((resolve) => (answer = resolve))
    sample.next({ method: 'GET', path: /rates$/ }, { until })
    sample.next({ method: 'GET', path: /comments$/ }, { until })
    const asked = sample.requests.length
    const loading = page.load()
    await vi.waitFor(() => expect(sample.requests.length).toBe(asked + 5))
    page.setRate(first, 4)
    page.setComment(first, 'Novo')
    await page.saveAll()
    answer()
    await loading
    expect([page.rateOf(first), page.commentOf(first).text]).toEqual([4, 'Novo'])
    await page.load()
    expect([page.rateOf(first), page.commentOf(first).text]).toEqual([4, 'Novo'])
  })

  test('what was typed arrives after the page was left, and in no other process', async () => {
    sample.next({ method: 'POST', path: /comments$/ }, { delay: 300 })
    page.setComment(first, 'Para Adriana')
    leave()
    commit('resetGrowthProcess')
    const other = await open(7)
    await vi.waitFor(() => expect(texts()).toEqual({ [first]: 'Para Adriana' }))
    await settleSaves()
    const shown = other.sections.flatMap(({ criteria }) => criteria.map(({ id }) => other.commentOf(id).text))
    expect(shown.join()).not.toContain('Adriana')
    expect(getters['feedback/getComments'].map(({ text }) => text)).not.toContain('Para Adriana')
  })

  test.each([
    ['signs out', () => dispatch('logoutUser')],
    ['goes to another institution', () => dispatch('changeInstitution', { institutionId: 2 })],
  ])('whoever %s leaves nothing behind', async (_, go) => {
    commit('setInstitutionList', {
      ...getters.getInstitutionList,
      2: { ...getters.getInstitutionList[1], id: '2' },
    })
    page.setComment(first, 'Até logo')
    page.setRate(first, 2)
    await go()
    expect([texts(), levels()]).toEqual([{ [first]: 'Até logo' }, [[first, 2]]])
    expect([getters['ratedChanges/getChanges'], alerts()]).toEqual([{}, []])
  })

  test('beginning anew empties all, also what was on its way', async () => {
    const [[checklist], [list]] = [page.checklists, page.selectionLists]
    page.setRate(first, 2)
    page.setStageComment('Tudo')
    page.tick(checklist.id, checklist.choices[1].id)
    page.choose(list.id, list.choices[0].id)
    await page.saveAll()
    sample.next({ method: 'POST', path: /comments$/ }, { delay: 200 })
    page.setComment(first, 'A caminho')
    void page.saveAll()
    page.setComment(second, 'Ainda aqui')

    await page.redo()
    expect([texts(), levels(), answers()]).toEqual([{ all: '' }, [], []])
    expect([page.commentOf(first), page.commentOf().text, page.rateOf(first)]).toEqual([
      { text: '', state: '' },
      '',
      null,
    ])
    expect(alerts()).toEqual([])
  })

  test('a stage that was finished on another device takes nothing more', async () => {
    for (const { id } of page.sections.flatMap(({ criteria }) => criteria)) page.setRate(id, 3)
    await page.saveAll()
    advance(sample.world, sample.world.growthProcesses.get(8))
    page.setRate(first, 1)
    page.setComment(first, 'Tarde demais')
    await vi.waitFor(() => expect(page.isReadOnly).toBe(true))
    expect([page.rateOf(first), page.unsentTexts.length]).toEqual([3, 1])
    expect(page.commentOf(first).text).toMatch(/Não enviado:.*Tarde demais/)
    // It stays until its writer removes it.
    await page.load()
    expect(page.commentOf(first).text).toMatch(/Tarde demais/)
    page.removeUnsent()
    expect([page.commentOf(first).text, page.unsentTexts]).toEqual(['', []])
    // Its result can still be had.
    await page.saveAll()
  })

  test('in a process that was interrupted nothing can be changed, and what was being written stays in sight', async () => {
    page.setRate(first, 2)
    await page.saveAll()
    const { growthProcesses } = sample.world
    growthProcesses.update(growthProcesses.get(8), { status: 'interrupted' })
    sample.next({ method: 'POST', path: /comments$/ }, { status: 403 })
    page.setComment(first, 'Tarde demais')
    await page.saveAll().catch(() => {})
    await vi.waitFor(() => expect(page.isReadOnly).toBe(true))
    page.setRate(first, 4)
    expect(page.rateOf(first)).toBe(2)
    expect(page.commentOf(first).text).toMatch(/Não enviado:.*Tarde demais/)
    await dispatch('ratedChanges/drop', page.stageKey)
  })

  test('a text that is refused after its page was left waits there to be read, and is not sent again', async () => {
    for (const { id } of page.sections.flatMap(({ criteria }) => criteria)) page.setRate(id, 3)
    await page.saveAll()
    sample.next({ method: 'POST', path: /comments$/ }, { drop: true })
    page.setComment(first, 'Tarde demais')
    await page.saveAll().catch(() => {})
    leave()
    commit('resetGrowthProcess')
    advance(sample.world, sample.world.growthProcesses.get(8))
    await settleSaves()
    await vi.waitFor(() =>
      expect(alerts().join()).toMatch(/Uma etapa de “Observação em rede”.*O texto continua/),
    )
    const asked = sample.requests.length
    await settleSaves()
    expect(sample.requests.length).toBe(asked)
    expect((await open(8)).commentOf(first).text).toMatch(/Não enviado:.*Tarde demais/)
  })

  test('a text that was refused only for a while can be read in its stage, until it was sent after all', async () => {
    // Of the tests before.
    page.removeUnsent()
    const refuse = (method: string, path: RegExp) => sample.next({ method, path }, { status: 403 })
    refuse('POST', /comments$/)
    page.setComment(first, '<p>Escrito por último</p>')
    leave()
    commit('resetGrowthProcess')
    refuse('GET', /processes\/8$/)
    await vi.waitFor(() => expect(Object.keys(getters['unsentTexts/get'])).toHaveLength(1))
    commit('setDialogInfo', {})

    page = await open(8)
    const [{ criterion }] = page.sections[0].criteria
    expect(page.unsentTexts).toEqual([{ place: criterion.name, text: '<p>Escrito por último</p>' }])
    expect(page.commentOf(first).text).toBe('')
    for (const text of ['<p>Escrito por último</p>', '<p>Escrito melhor</p>']) {
      page.setComment(first, text)
      await page.saveAll()
      expect(page.unsentTexts).toEqual([])
    }
  })

  test('a text whose process was deleted meanwhile is shown to its writer, with any other one', async () => {
    sample.next({ method: 'POST', path: /comments$/ }, { drop: true })
    sample.next({ method: 'POST', path: /comments$/ }, { drop: true })
    page.setComment(first, '<p>Um</p>')
    page.setComment(second, '<p>Dois</p>')
    await page.saveAll().catch(() => {})
    leave()
    commit('resetGrowthProcess')
    sample.world.growthProcesses.remove(sample.world.growthProcesses.get(8))
    commit('openNewDialogInfo', { title: 'Excluir?' })
    await settleSaves()
    await vi.waitFor(() => expect(Object.keys(getters['unsentTexts/get'])).toHaveLength(2))
    // No question is taken away for it.
    expect(getters.getDialogInfo.title).toBe('Excluir?')
    commit('setDialogInfo', {})
    const content = expect.stringMatching(/Feedback de Adriana Lopes[^]*<p>Um<[^]*<p>Dois</)
    await vi.waitFor(() => expect(getters.getDialogInfo).toMatchObject({ show: true, content }))
    const asked = sample.requests.length
    await settleSaves()
    expect(sample.requests.length).toBe(asked)
    getters.getDialogInfo.action1.callback!()
    expect(getters['unsentTexts/get']).toEqual({})
  })

  test('what a second page of the same mentor did meanwhile is no obstacle', async () => {
    const [{ id, choices }] = page.checklists
    const [list] = page.selectionLists
    page.tick(id, choices[0].id)
    page.choose(list.id, list.choices[0].id)
    page.setComment(first, 'Antes')
    await page.saveAll()
    const { rubricAnswers, criterionComments } = sample.world
    for (const answer of rubricAnswers.where('growthProcessId', 8)) {
      const isTick = answer.choiceId === choices[0].id
      rubricAnswers.remove(answer)
      rubricAnswers.add({ ...answer, id: undefined, choiceId: answer.choiceId + (isTick ? 0 : 1) })
    }
    criterionComments.remove(criterionComments.where('stageId', stageId())[0])

    page.tick(id, choices[0].id)
    await page.saveAll()
    expect(answers()).toEqual([list.choices[1].id])
    await page.redo()
    expect([answers(), texts(), alerts()]).toEqual([[], {}, []])
  })

  test('what is on its way when somebody else signs in is not sent again', async () => {
    let answer = () => {}
    const until = new Promise<void>((resolve) => (answer = resolve))
    page.setComment(first, 'Da mentora')
    // The server has it already, and will refuse to make a second one.
    sample.next({ method: 'POST', path: /comments$/ }, { lose: true })
    await page.saveAll().catch(() => {})
    sample.next({ method: 'POST', path: /comments$/ }, { until })
    const saved = page.saveAll()
    await vi.waitFor(() => expect(sample.requests.at(-1)!.method).toBe('POST'))
    dropSaves()
    answer()
    await expect(saved).rejects.toMatchObject({ problem: 'CANCEL_ERROR' })
    expect(sample.requests.filter(({ method }) => method === 'PUT')).toEqual([])
  })
})
