import { beforeEach, expect, test, vi } from 'vitest'
import { snakeKeys } from '@/helpers/stringHelpers'
import { rootStore } from '@/store'
import { sample, signIn } from '../../../testing/setup'

const { dispatch, getters } = rootStore
const held = () => getters['levelingForms/get']
const listed = (name: string) => getters['levelingForms/getAll'].find((form) => form.name === name)!
const include = 'leveling_form_rules,leveling_mods.questions.choices,leveling_mods.leveling_form_rules'
const read = (levelingId = held().id) => dispatch('levelingForms/fetch', { levelingId, params: { include } })
const names = () => held().$levelingMods.map(({ name, position }) => `${position} ${name}`)

beforeEach(async () => {
  await signIn('editora')
  await dispatch('levelingForms/fetchAll')
  await read(listed('Tecnologia na sala de aula').id)
})

/** What is held must be what a later look at the server shows. */
async function expectStored() {
  const copy = () => JSON.parse(JSON.stringify({ ...held(), updatedAt: undefined }))
  const before = copy()
  await read()
  expect(copy()).toEqual(before)
}

test('a new questionnaire goes unless a colleague has gone on with it', async () => {
  const { levelingForms, levelingMods } = sample.world
  const other = held().id
  await dispatch('levelingForms/create', { name: 'Novo nivelamento', description: '' })
  const created = { ...held() }
  await read(other)
  const fields = { levelingFormId: created.id, name: 'De um colega', description: '', position: 1 }
  const built = levelingMods.add(fields)
  await dispatch('levelingForms/discard', created)
  expect(levelingForms.where('name', 'Novo nivelamento')).toHaveLength(1)
  levelingMods.remove(built)
  await dispatch('levelingForms/discard', created)
  expect(levelingForms.where('name', 'Novo nivelamento')).toEqual([])
  expect(held().id).toBe(other)
})

test('a questionnaire is made from nothing, and removed', async () => {
  await dispatch('levelingForms/create', { name: 'Novo nivelamento', description: '' })
  const { id: levelingId } = held()
  const modData = { name: 'Escuta', description: '' }
  await dispatch('levelingForms/mods/create', { levelingFormId: levelingId, modData })
  const [{ id: levelingModId }] = held().$levelingMods
  const mod = { levelingId, levelingModId }
  await dispatch('levelingForms/questions/create', { ...mod, params: { text: '', kind: 'placement' } })
  const question = { ...mod, questionId: held().$levelingMods[0].$questions[0].id }
  await dispatch('levelingForms/questions/createChoice', { ...question, params: { text: '', percent: 100 } })
  await dispatch('levelingForms/questions/update', {
    ...question,
    params: { text: '<p>Por quê?</p>', explanation: '' },
  })
  const path = `leveling_forms/${levelingId}`
  const data = { name: 'Tudo', minPercentage: '0', maxPercentage: '100' }
  await dispatch('levelingFormRules/create', { path, ruleParent: held(), data })
  expect(sample.requests.at(-1)!.body).toEqual({
    data: { attributes: { name: 'Tudo', min_percentage: '0', max_percentage: '100' } },
  })
  expect(held()).toMatchObject({
    $levelingFormRules: [{ minPercentage: 0, maxPercentage: 100 }],
    $levelingMods: [{ $questions: [{ text: '<p>Por quê?</p>', $choices: [{ percent: 100 }] }] }],
  })
  expect(listed('Novo nivelamento').$levelingMods).toEqual([])
  await expectStored()

  await dispatch('levelingForms/delete', levelingId)
  expect(listed('Novo nivelamento')).toBeUndefined()
  await expect(read()).rejects.toMatchObject({ status: 404 })
})

test('competencies, questions and choices keep the order that they were given', async () => {
  const levelingFormId = held().id
  const change = { levelingFormId, modData: { name: 'Ética', description: '' } }
  await dispatch('levelingForms/mods/create', change)
  const [first, second, third] = held().$levelingMods
  await dispatch('levelingForms/mods/reorder', { levelingFormId, sortedIds: [third.id, first.id, second.id] })
  expect(names()).toEqual(['1 Ética', '2 Planejamento com recursos digitais', '3 Segurança e privacidade'])
  // Something between the page and the server can't find it.
  sample.next({ method: 'PUT', path: /leveling_mods/ }, { status: 404 })
  await dispatch('levelingForms/mods/update', {
    levelingFormId,
    modData: { id: first.id, name: 'Planejar', description: 'Antes da aula' },
  })
  expect(held().$levelingMods[1].$questions).toHaveLength(2)
  await dispatch('levelingForms/mods/delete', { levelingFormId, modId: third.id })
  expect(names()).toEqual(['1 Planejar', '2 Segurança e privacidade'])

  const mod = { levelingId: levelingFormId, levelingModId: first.id }
  const questionIds = first.$questions.map(({ id }) => id).reverse()
  await dispatch('levelingForms/questions/reorderQuestions', {
    ...mod,
    params: { sorted_ids_array: questionIds },
  })
  const question = () => held().$levelingMods[0].$questions[1]
  const choiceIds = question()
    .$choices.map(({ id }) => id)
    .reverse()
  const place = { ...mod, questionId: question().id }
  await dispatch('levelingForms/questions/reorderChoices', {
    ...place,
    params: { sorted_ids_array: choiceIds },
  })
  // Every field goes along, the position too.
  const [choice] = question().$choices
  const params = snakeKeys({ ...choice, text: 'Uso o livro.' })
  await dispatch('levelingForms/questions/updateChoice', { ...place, choiceId: choice.id, params })
  await dispatch('levelingForms/questions/deleteChoice', { ...place, choiceId: choiceIds[1] })
  expect(question().$choices.map(({ id }) => id)).toEqual([choiceIds[0], choiceIds[2]])
  expect(held().$levelingMods[0].$questions.map(({ id }) => id)).toEqual(questionIds)
  await expectStored()
  await dispatch('levelingForms/questions/delete', { ...mod, questionId: questionIds[0] })
  await expectStored()
})

test('an answer leads ahead, until that question no longer comes later', async () => {
  const [mod] = held().$levelingMods
  const [first, second] = mod.$questions
  const place = { levelingId: held().id, levelingModId: mod.id }
  const [choice] = first.$choices
  const params = snakeKeys({ ...choice, questionOverrideId: second.id })
  await dispatch('levelingForms/questions/updateChoice', {
    ...place,
    questionId: first.id,
    choiceId: choice.id,
    params,
  })
  await expectStored()
  const target = () =>
    held().$levelingMods[0].$questions.find(({ id }) => id === first.id)!.$choices[0].questionOverrideId
  expect(target()).toBe(second.id)
  const order = { sorted_ids_array: [second.id, first.id] }
  await dispatch('levelingForms/questions/reorderQuestions', { ...place, params: order })
  expect(target()).toBeNull()
  await expectStored()
})

test('results belong to the questionnaire or to one competency', async () => {
  const owner = { path: `leveling_forms/${held().id}`, ruleParent: { ...held() } }
  const [first, second, last] = held().$levelingFormRules
  const overlap = { ...first, maxPercentage: 40 }
  await expect(
    dispatch('levelingFormRules/update', { ...owner, levelingFormRule: first, data: overlap }),
  ).rejects.toMatchObject({ status: 422 })
  await dispatch('levelingFormRules/delete', { ...owner, ruleId: last.id })
  const data = { ...second, name: 'Uso constante', maxPercentage: 100 }
  await dispatch('levelingForms/rules/update', { ...owner, levelingFormRule: second, data })
  expect(held().$levelingFormRules).toEqual([first, data])

  const [, mod] = held().$levelingMods
  const below = { path: `${owner.path}/leveling_mods/${mod.id}`, ruleParent: mod }
  // The competency is another object by the time of the answer.
  sample.next({ method: 'POST', path: /rules$/ }, { delay: 50 })
  const rule = { name: 'Cuidar', minPercentage: 0, maxPercentage: 100 }
  const creation = dispatch('levelingFormRules/create', { ...below, data: rule })
  await read()
  await creation
  expect(held().$levelingMods[1].$levelingFormRules).toMatchObject([rule])
  expect(held().$levelingFormRules).toHaveLength(2)
  await expectStored()
})

test('a list that was asked for before a questionnaire was made has it all the same', async () => {
  sample.next({ method: 'GET', path: /leveling_forms$/ }, { delay: 300, body: { data: [] } })
  const reading = dispatch('levelingForms/fetchAll')
  await dispatch('levelingForms/create', { name: 'Novo nivelamento', description: '' })
  await reading
  expect(listed('Novo nivelamento').id).toBe(held().id)
})

test('a new name leaves everything below it alone, a competency added meanwhile too', async () => {
  const { id } = held()
  const [mod] = held().$levelingMods
  const data = { name: 'Ouvir', minPercentage: 0, maxPercentage: 100 }
  const path = `leveling_forms/${id}/leveling_mods/${mod.id}`
  await dispatch('levelingFormRules/create', { path, ruleParent: mod, data })

  const attributes = { name: 'Telas', description: 'Sempre' }
  const relationships = { leveling_mods: { data: [] }, leveling_form_rules: { data: [] } }
  const body = { data: { id: String(id), type: 'leveling_forms', attributes, relationships } }
  sample.next({ method: 'PUT', path: /leveling_forms/ }, { delay: 100, body })
  const renaming = dispatch('levelingForms/update', { id, ...attributes })
  await dispatch('levelingForms/mods/create', {
    levelingFormId: id,
    modData: { name: 'Vídeo', description: '' },
  })
  await renaming
  expect(getters['levelingForms/isSaving']).toBe(true)
  expect(held()).toMatchObject({ ...attributes, $levelingFormRules: { length: 3 } })
  expect(names()).toEqual(['1 Planejamento com recursos digitais', '2 Segurança e privacidade', '3 Vídeo'])
  expect(held().$levelingMods[0]).toMatchObject({ $questions: { length: 2 }, $levelingFormRules: [data] })
  expect(listed('Telas').id).toBe(id)
  await vi.waitFor(() => expect(getters['levelingForms/isSaving']).toBe(false))
})

test('answers that come when another questionnaire is open change the list alone', async () => {
  const { id } = held()
  sample.next({ method: 'PUT', path: /leveling_forms/ }, { delay: 100 })
  sample.next({ method: 'POST', path: /leveling_mods/ }, { delay: 100 })
  const writes = [
    dispatch('levelingForms/update', { id, name: 'Telas', description: '' }),
    dispatch('levelingForms/mods/create', {
      levelingFormId: id,
      modData: { name: 'Vídeo', description: '' },
    }),
  ]
  await read(listed('Avaliação formativa').id)
  const before = JSON.stringify(held())
  await Promise.all(writes)
  expect(JSON.stringify(held())).toBe(before)
  expect(listed('Telas').id).toBe(id)
})

test('what was made without an answer shows by itself, and is taken up by the next try', async () => {
  const { id } = held()
  const [mod] = held().$levelingMods
  const place = { levelingId: id, levelingModId: mod.id }
  const questionId = mod.$questions[0].id
  const rule = { name: 'Tudo', minPercentage: '0', maxPercentage: '100' }
  const owner = { path: `leveling_forms/${id}/leveling_mods/${mod.id}`, ruleParent: mod }
  const open = () => held().$levelingMods.find((one) => one.id === mod.id)!
  const question = () => open().$questions.find((one) => one.id === questionId)!
  const creations: [create: () => Promise<unknown>, count: () => number][] = [
    [
      () =>
        dispatch('levelingForms/mods/create', {
          levelingFormId: id,
          modData: { name: 'Ética', description: '' },
        }),
      () => held().$levelingMods.length,
    ],
    [
      () => dispatch('levelingForms/questions/create', { ...place, params: { text: '', kind: 'placement' } }),
      () => open().$questions.length,
    ],
    [
      () =>
        dispatch('levelingForms/questions/createChoice', {
          ...place,
          questionId,
          params: { text: '', percent: 100 },
        }),
      () => question().$choices.length,
    ],
    [
      () => dispatch('levelingFormRules/create', { ...owner, data: rule }),
      () => open().$levelingFormRules.length,
    ],
  ]
  for (const [create, count] of creations) {
    const before = count()
    sample.next({ method: 'POST', path: /leveling_forms/ }, { lose: true })
    await expect(create()).rejects.toMatchObject({ ok: false })
    await vi.waitFor(() => expect(count()).toBe(before + 1))
    await create()
    expect(count()).toBe(before + 1)
    await expectStored()
  }

  const fields = { name: 'Novo nivelamento', description: '' }
  sample.next({ method: 'POST', path: /leveling_forms$/ }, { lose: true })
  await expect(dispatch('levelingForms/create', fields)).rejects.toMatchObject({ ok: false })
  await dispatch('levelingForms/create', fields)
  expect(getters['levelingForms/getAll'].filter(({ name }) => name === fields.name)).toEqual([held()])
})

test('a change takes nothing else along', async () => {
  const { id, $levelingMods, $levelingFormRules } = held()
  const [mod] = $levelingMods
  const [rule] = $levelingFormRules
  const { levelingForms, levelingMods, levelingFormRules } = sample.world
  levelingForms.update(levelingForms.get(id), { name: 'Telas' })
  levelingMods.update(levelingMods.get(mod.id), { name: 'Planejar' })
  levelingFormRules.update(levelingFormRules.get(rule.id), { name: 'Pouco' })
  await dispatch('levelingForms/update', { id, description: 'Minha' })
  await dispatch('levelingForms/mods/update', {
    levelingFormId: id,
    modData: { id: mod.id, description: 'Minha' },
  })
  const data = { maxPercentage: String(rule.maxPercentage - 1) }
  const owner = { path: `leveling_forms/${id}`, ruleParent: held() }
  await dispatch('levelingFormRules/update', { ...owner, levelingFormRule: rule, data })
  expect(held()).toMatchObject({ name: 'Telas', description: 'Minha' })
  expect(held().$levelingMods[0]).toMatchObject({ name: 'Planejar', description: 'Minha' })
  expect(held().$levelingFormRules[0]).toMatchObject({ name: 'Pouco', maxPercentage: rule.maxPercentage - 1 })
})

test('what the server refuses changes nothing, and the caller hears of it', async () => {
  await dispatch('levelingForms/follow', listed('Práticas de alfabetização').id)
  const before = JSON.stringify([held(), getters['levelingForms/getAll']])
  const { id, $levelingMods, $levelingFormRules } = held()
  const [{ id: levelingModId, $questions }] = $levelingMods
  const question = { levelingId: id, levelingModId, questionId: $questions[0].id }
  const owner = { path: `leveling_forms/${id}`, ruleParent: held() }
  const writes = [
    dispatch('levelingForms/update', { id, name: 'Outro', description: '' }),
    dispatch('levelingForms/delete', id),
    dispatch('levelingForms/mods/delete', { levelingFormId: id, modId: levelingModId }),
    dispatch('levelingForms/questions/delete', question),
    dispatch('levelingForms/questions/deleteChoice', {
      ...question,
      choiceId: $questions[0].$choices[0].id,
    }),
    dispatch('levelingFormRules/delete', { ...owner, ruleId: $levelingFormRules[0].id }),
  ]
  const answers = await Promise.allSettled(writes)
  expect(answers.map((answer) => 'reason' in answer && answer.reason.status)).toEqual(Array(6).fill(422))
  expect(JSON.stringify([held(), getters['levelingForms/getAll']])).toBe(before)
})

test('what a colleague has deleted in the open questionnaire goes, and what is gone itself leaves the list', async () => {
  const { id, $levelingMods } = held()
  const [mod] = $levelingMods
  sample.world.levelingMods.remove(mod)
  const modData = { ...mod, name: 'Outro' }
  const change = () => dispatch('levelingForms/mods/update', { levelingFormId: id, modData })
  await expect(change()).rejects.toThrow('Este item foi excluído por outra pessoa.')
  expect(names()).toEqual(['2 Segurança e privacidade'])

  const [cycle] = sample.world.cycles.all
  sample.world.cycles.update(cycle, { levelingFormId: id })
  await expect(dispatch('levelingForms/update', { ...held(), name: 'Telas' })).rejects.toThrow(
    'já está sendo utilizado',
  )
  expect(held().$cycles).toHaveLength(1)

  sample.world.levelingForms.remove(held())
  await expect(change()).rejects.toMatchObject({ problem: 'CANCEL_ERROR' })
  expect(listed('Tecnologia na sala de aula')).toBeUndefined()
  await dispatch('levelingForms/delete', id)
})

test('everybody may read a questionnaire, and those who make cycles all of them', async () => {
  const { id } = held()
  await signIn('mentora')
  await expect(dispatch('levelingForms/fetchAll')).rejects.toMatchObject({ status: 403 })
  await read(id)
  expect(held().id).toBe(id)
})
