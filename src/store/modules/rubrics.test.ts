import { beforeEach, expect, test, vi } from 'vitest'
import type { Criterion, RubricFields } from '@/domain/rubrics'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../testing/setup'

const { getters, commit, dispatch } = rootStore
const rubric = () => getters['rubrics/getRubric']
const competencies = () => getters['rubrics/getCompetencies']
const criteria = () => getters['rubrics/getCriteria']
const names = (items: readonly { name: string | null }[]) => items.map(({ name }) => name)
const entryOf = (name: string) => getters['rubrics/getRubrics'].find((entry) => entry.name === name)!

async function open(name: string) {
  commit('rubrics/cleanRubricState')
  await dispatch('rubrics/requestRubric', entryOf(name).id)
}

/** A save whose answer takes a while, and what is done in the meantime. */
async function saveDuring(change: () => void, form: RubricFields = rubric()) {
  sample.next({ path: /rubrics/ }, { delay: 50 })
  const saved = dispatch(form.id ? 'rubrics/updateRubric' : 'rubrics/addRubric', form)
  change()
  await saved
}

beforeEach(async () => {
  await signIn('editora')
  commit('rubrics/cleanRubricState')
  await dispatch('rubrics/requestRubrics', { sort: 'name' })
})

test('the list tells which forms can be used and who uses them', () => {
  const rows = getters['rubrics/getRubrics'].map(({ name, withoutCriteria, cycles }) => [
    name,
    withoutCriteria,
    cycles!.data!.length,
  ])
  expect(rows).toEqual([
    ['Aula compartilhada', false, 1],
    ['Avaliação para a aprendizagem', true, 0],
    ['Clima e participação', false, 6],
    ['Gestão da aula', false, 2],
    ['Leitura em voz alta', false, 0],
    ['Rotina da educação infantil', false, 1],
    ['Visita de estudo', true, 0],
  ])
})

test('a form comes with all that it consists of, and takes the place of another one', async () => {
  await open('Gestão da aula')
  expect(competencies().map(({ criteria }) => criteria!.length)).toEqual([2, 3, 2])
  expect(criteria()).toHaveLength(7)
  expect(criteria()[0].evaluationScales).toHaveLength(4)
  expect(rubric()).toMatchObject({
    scale: { type: 'scales', attributes: { name: 'Prática em sala de aula' } },
    checklists: [{ text: 'Antes da aula', $choices: [{}, {}, {}] }, { text: 'Durante a aula' }],
    selectionLists: [{ text: 'Organização da turma' }, { text: 'Momento observado' }],
  })
  await dispatch('rubrics/requestRubric', entryOf('Visita de estudo').id)
  expect(rubric()).toMatchObject({
    scale: null,
    checklists: [],
    selectionLists: [],
    criteria: [],
    competencies: [],
  })
})

test('what changes while a save runs stays, and nothing is made twice', async () => {
  await open('Leitura em voz alta')
  const levels = [{ level: 1, levelName: 'Conduz sozinha', descriptors: ['a'] }]
  const added: Criterion = { name: 'Critério novo', temporaryId: 'k1', evaluationScales: levels }
  commit('rubrics/pushCompetencies', { name: 'Competência nova', temporaryId: 'c1' })
  commit('rubrics/pushCriteriaInCompetency', { ...added, competencyId: 'c1' })
  const [first] = competencies()
  await saveDuring(() => {
    commit('rubrics/pushCompetencies', { name: 'Competência mudada', temporaryId: 'c1' })
    commit('rubrics/pushCompetencies', { name: 'Mais uma', temporaryId: 'c2' })
    commit('rubrics/deleteCriterion', { criterion: first.criteria![0], competency: first })
  })
  expect(names(competencies())).toEqual([
    'Antes da leitura',
    'Depois da leitura',
    'Competência mudada',
    'Mais uma',
  ])
  const { id, criteria: inside } = competencies()[2]
  expect([id, inside![0].id]).toEqual([expect.any(String), expect.any(String)])

  // The dialogs of both were opened before the answer.
  commit('rubrics/pushCriteriaInCompetency', { ...added, name: 'Critério mudado', competencyId: 'c1' })
  commit('rubrics/pushCriteriaInCompetency', { name: 'Outro', temporaryId: 'k2', competencyId: 'c1' })
  await dispatch('rubrics/updateRubric', rubric())
  const shown = () =>
    competencies().map(({ name, criteria = [] }) => [name, ...names(criteria.filter((one) => !one._destroy))])
  const expected = [
    ['Antes da leitura', 'Antecipação da história'],
    ['Depois da leitura', 'Conversa sobre o texto'],
    ['Competência mudada', 'Critério mudado', 'Outro'],
    ['Mais uma'],
  ]
  expect(shown()).toEqual(expected)
  await open('Leitura em voz alta')
  expect(shown()).toEqual(expected)
  expect(competencies()[2].criteria![0].evaluationScales).toEqual([{ ...levels[0], id: expect.any(String) }])
})

test('an answer changes no other form than its own', async () => {
  await open('Leitura em voz alta')
  const form = { ...rubric(), name: 'Leitura' }
  await saveDuring(() => commit('rubrics/cleanRubricState'), form)
  expect(rubric().id).toBeNull()
  expect(entryOf('Leitura').withoutCriteria).toBe(false)

  await saveDuring(
    () => {
      commit('rubrics/cleanRubricState')
      commit('rubrics/pushCriteriaInRubric', { name: 'De outro formulário', temporaryId: 'k1' })
    },
    { id: null, name: 'Primeiro', description: null, byCriteria: true },
  )
  expect(getters['rubrics/getRubrics'][0].name).toBe('Primeiro')
  expect([rubric().id, names(criteria())]).toEqual([null, ['De outro formulário']])

  sample.next({ path: /checklists$/ }, { delay: 50 })
  const created = dispatch('rubrics/checklists/create', {
    rubricId: entryOf('Leitura').id,
    params: { text: 'A' },
  })
  await open('Visita de estudo')
  await created
  expect(rubric().checklists).toEqual([])

  sample.next({ path: /rubrics\/\d+$/ }, { delay: 50 })
  const late = dispatch('rubrics/requestRubric', entryOf('Leitura').id)
  commit('rubrics/cleanRubricState')
  await late
  expect(rubric().id).toBeNull()
})

test('a new form takes its questions, and keeps them when it is saved', async () => {
  await dispatch('rubrics/addRubric', { ...rubric(), byCriteria: true })
  const rubricId = rubric().id!
  for (const list of ['checklists', 'selectionLists'] as const) {
    await dispatch(`rubrics/${list}/create`, { rubricId, params: { text: 'Lista' } })
    const questionId = rubric()[list][0].id
    const create = (text: string) =>
      dispatch('rubrics/choices/create', { rubricId, questionId, params: { text } })
    await create('Um')
    await create('Dois')
    const [one, two] = rubric()[list][0].$choices!
    await dispatch('rubrics/choices/update', {
      rubricId,
      questionId,
      choiceId: one.id,
      params: { text: 'Três' },
    })
    await dispatch('rubrics/choices/delete', { rubricId, questionId, choiceId: two.id })
  }
  const [[checklist], [selectionList]] = [rubric().checklists, rubric().selectionLists]
  const params = { text: 'Outro título' }
  await dispatch('rubrics/checklists/update', { rubricId, checklistId: checklist.id, params })
  await dispatch('rubrics/updateRubric', { ...rubric(), name: 'Com listas' })
  const expected = {
    checklists: [{ text: 'Outro título', $choices: [{ text: 'Três' }] }],
    selectionLists: [{ text: 'Lista', $choices: [{ text: 'Três' }] }],
  }
  expect(rubric()).toMatchObject(expected)
  await open('Com listas')
  expect(rubric()).toMatchObject(expected)

  await dispatch('rubrics/selectionLists/delete', { rubricId, selectionListId: selectionList.id })
  expect(rubric().selectionLists).toEqual([])
  await dispatch('rubrics/deleteRubric', String(rubricId))
  expect(entryOf('Com listas')).toBeUndefined()
})

test('what fails leaves everything as it was, and the caller hears of it', async () => {
  await open('Gestão da aula')
  commit('rubrics/pushCompetencies', { ...competencies()[0], name: 'Mudada', temporaryId: 'c1' })
  const before = JSON.stringify([rubric(), getters['rubrics/getRubrics']])
  const rubricId = rubric().id!
  const [{ id: checklistId }] = rubric().checklists
  const refused = [
    dispatch('rubrics/updateRubric', rubric()),
    dispatch('rubrics/deleteRubric', String(rubricId)),
    dispatch('rubrics/checklists/create', { rubricId, params: { text: 'Nova' } }),
    dispatch('rubrics/checklists/delete', { rubricId, checklistId }),
  ]
  await Promise.all(refused.map((request) => expect(request).rejects.toMatchObject({ status: 422 })))
  expect(JSON.stringify([rubric(), getters['rubrics/getRubrics']])).toBe(before)
  expect(getters['rubrics/isSaving']).toBe(true)
  await vi.waitFor(() => expect(getters['rubrics/isSaving']).toBe(false))
})

test('a save whose answer was lost, or that somebody has overtaken, goes through the next time', async () => {
  await open('Clima e participação')
  const { cycles } = sample.world
  for (const cycle of cycles.where('rubricId', Number(rubric().id))) cycles.update(cycle, { rubricId: null })
  const [first, second, third] = criteria()
  const stored = () =>
    names(sample.world.criteria.where('rubricId', Number(rubric().id)) as unknown as Criterion[])
  commit('rubrics/deleteCriterion', { criterion: first })
  commit('rubrics/pushCriteriaInRubric', { temporaryId: 'new', name: 'Escuta', evaluationScales: [] })
  sample.next({ method: 'PUT', path: /rubrics/ }, { lose: true })
  await expect(dispatch('rubrics/updateRubric', rubric())).rejects.toMatchObject({ ok: false })
  await dispatch('rubrics/followRubric', String(rubric().id))
  await dispatch('rubrics/updateRubric', rubric())
  expect(stored().filter((name) => name === 'Escuta')).toHaveLength(1)
  expect(stored()).not.toContain(first.name)

  // Another editor removes two, one of which is being changed here.
  for (const { id } of [second, third].filter(Boolean)) sample.world.criteria.remove({ id: Number(id) })
  commit('rubrics/pushCriteriaInRubric', { ...second, temporaryId: 'changed', name: 'Escuta atenta' })
  await expect(dispatch('rubrics/updateRubric', rubric())).rejects.toMatchObject({ status: 404 })
  await dispatch('rubrics/updateRubric', rubric())
  expect(stored()).toContain('Escuta atenta')
  expect(names(criteria())).toEqual(stored())
})

test('of a criterion only what was changed here goes', async () => {
  await open('Leitura em voz alta')
  const [competency] = competencies()
  const [criterion] = competency.criteria!
  const [first, ...others] = criterion.evaluationScales!
  const evaluationScales = [{ ...first, descriptors: ['Meu texto'] }, ...others]
  commit('rubrics/pushCriteriaInCompetency', {
    ...criterion,
    evaluationScales,
    temporaryId: 'k1',
    competencyId: competency.id!,
  })
  // A colleague writes what another level looks like, and an example, after the form was read last.
  const { criteria: stored, evaluationScales: levels } = sample.world
  levels.update(levels.get(Number(others[0].id)), { descriptors: ['Outro texto'] })
  stored.update(stored.get(Number(criterion.id)), { examples: ['Outro exemplo'] })
  await dispatch('rubrics/updateRubric', { id: rubric().id, name: 'Leitura' })
  expect(competencies()[0].criteria![0]).toMatchObject({
    name: criterion.name,
    examples: ['Outro exemplo'],
    evaluationScales: [{ descriptors: ['Meu texto'] }, { descriptors: ['Outro texto'] }, ...others.slice(1)],
  })
})

test('a question that was made without an answer shows by itself, and is made once', async () => {
  await open('Leitura em voz alta')
  const rubricId = rubric().id!
  const lose = () => sample.next({ method: 'POST', path: /rubrics/ }, { lose: true })
  const create = () => dispatch('rubrics/checklists/create', { rubricId, params: { text: 'Antes' } })
  const made = () => rubric().checklists.filter(({ text }) => text === 'Antes')
  lose()
  await expect(create()).rejects.toMatchObject({ ok: false })
  await vi.waitFor(() => expect(made()).toHaveLength(1))
  await create()
  expect(made()).toHaveLength(1)

  const params = { text: 'Livro' }
  const add = () => dispatch('rubrics/choices/create', { rubricId, questionId: made()[0].id, params })
  lose()
  await expect(add()).rejects.toMatchObject({ ok: false })
  await add()
  await open('Leitura em voz alta')
  expect(made()[0].$choices).toMatchObject([params])
})

test('what others do with the open form shows, and undoes nothing that is being changed here', async () => {
  await open('Leitura em voz alta')
  const id = String(rubric().id)
  const { competencies: stored, cycles, rubrics } = sample.world
  const shown = names(competencies())
  commit('rubrics/pushCompetencies', { ...competencies()[0], name: 'Mudada aqui', temporaryId: 'c1' })
  rubrics.update(rubrics.get(Number(id)), { description: 'De outra pessoa' })
  const [, second] = stored.where('rubricId', Number(id))
  stored.update(second, { name: 'Mudada por outra pessoa' })
  expect(await dispatch('rubrics/followRubric', id)).toBe(true)
  expect(rubric().description).toBe('De outra pessoa')
  expect([shown, names(competencies())]).toEqual([
    ['Antes da leitura', 'Depois da leitura'],
    ['Mudada aqui', 'Mudada por outra pessoa'],
  ])

  cycles.update(cycles.all[0], { rubricId: Number(id) })
  await expect(dispatch('rubrics/updateRubric', rubric())).rejects.toThrow('já está sendo utilizado')
  expect(rubric().cycles!.data).toHaveLength(1)
  expect(names(competencies())).toContain('Mudada aqui')

  rubrics.remove({ id: Number(id) })
  expect(await dispatch('rubrics/followRubric', id)).toBe(false)
  expect(entryOf('Leitura em voz alta')).toBeUndefined()
})

test('the answers of a process are ticked and taken back', async () => {
  await open('Gestão da aula')
  const rubricId = rubric().id!
  const params = { growth_process_id: 8, growth_stage_type: 'feedbacks' }
  const choose = ({ id: questionId, $choices }: { id: number; $choices?: { id: number }[] }, index: number) =>
    dispatch('rubrics/answers/create', { rubricId, questionId, choiceId: $choices![index].id, params })
  const [[checklist], [first, second]] = [rubric().checklists, rubric().selectionLists]
  await choose(checklist, 0)
  await choose(checklist, 1)
  await choose(first, 0)
  await choose(second, 0)
  await choose(first, 2)
  const held = getters['rubrics/getAnswers']
  expect(held.map(({ choiceId }) => choiceId)).toEqual(
    [checklist.$choices![0], checklist.$choices![1], first.$choices![2], second.$choices![0]].map(
      ({ id }) => id,
    ),
  )

  const [{ answerId, choiceId }] = held
  const place = { rubricId, questionId: checklist.id, choiceId }
  await dispatch('rubrics/answers/delete', { ...place, answerId: Number(answerId) })
  const ids = () => getters['rubrics/getAnswers'].map((answer) => answer.answerId).sort()
  const left = ids()
  expect(left).toHaveLength(3)
  commit('rubrics/setAnswers', [])
  await dispatch('rubrics/answers/fetch', 8)
  expect(ids()).toEqual(left)
})

test('a form that was made without an answer is taken up by the next try, with its content', async () => {
  const form = { ...rubric(), name: 'Roda', description: null, byCriteria: true }
  commit('rubrics/pushCriteriaInRubric', { temporaryId: 'a', name: 'Escuta' } as Criterion)
  sample.next({ method: 'POST', path: /rubrics$/ }, { lose: true })
  await expect(dispatch('rubrics/addRubric', form)).rejects.toMatchObject({ ok: false })
  await dispatch('rubrics/addRubric', { ...form, name: 'Roda de leitura' })
  const made = sample.world.rubrics.where('byCriteria', true).filter(({ name }) => name?.startsWith('Roda'))
  expect(names(made)).toEqual(['Roda de leitura'])
  expect(names(sample.world.criteria.where('rubricId', made[0].id))).toEqual(['Escuta'])
  expect(entryOf('Roda de leitura').id).toBe(String(made[0].id))
})
