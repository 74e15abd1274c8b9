import { beforeEach, expect, test, vi } from 'vitest'
import { plainText } from '@/helpers/plainText'
import { rootStore } from '@/store'
import { sample, signIn } from '../../testing/setup'

const { commit, dispatch, getters } = rootStore
const stage = () => getters.getGrowthStages.find(({ meta }) => meta?.currentQuestionId)!
const question = () => getters['leveling/questions/get']
const read = (questionId: number | string) =>
  dispatch('leveling/questions/fetch', {
    levelingId: stage().id,
    questionId,
    params: { include: 'choices,answer' },
  })
const answer = (pick: number) =>
  dispatch('leveling/answers/create', {
    leveling: stage(),
    question: question(),
    choiceId: question().$choices[pick].id,
  })

async function open(login: string, process: number) {
  commit('resetGrowthProcess')
  await signIn(login)
  await dispatch('requestGrowthProcess', process)
}

beforeEach(() => open('professor', 2))

test('answers lead from question to question, and past what has nothing to do with them', async () => {
  await read(stage().meta!.currentQuestionId!)
  expect(question()).toMatchObject({
    finished: false,
    meta: { previousQuestionId: null, nextQuestionId: null },
  })
  expect(question()).not.toHaveProperty('$answer')

  const way = []
  // The third answer to the fourth question passes over the fifth.
  for (const pick of [0, 1, 0, 2, 0, 0]) {
    way.push(plainText(question().text).split(' ').slice(0, 3).join(' '))
    const { id } = question()
    await answer(pick)
    expect(question()).toMatchObject({
      id,
      finished: true,
      $answer: { choiceId: question().$choices[pick].id },
    })
    const { nextQuestionId } = question().meta
    if (!nextQuestionId) break
    await read(nextQuestionId)
    expect(question().meta.previousQuestionId).toBe(id)
  }
  expect(way).toEqual([
    'Uma criança escreve',
    'Que atividade ajuda',
    'Como você prepara',
    'Como você registra',
    'Com que frequência',
    'O que você',
  ])

  await dispatch('finishStage')
  expect(await dispatch('leveling/result/fetch', stage().id)).toMatchObject({
    score: 450 / 7,
    $levelingFormRule: { name: 'Percurso avançado' },
  })
  const mods = await dispatch('leveling/mods/fetchList', stage().id)
  expect(mods.map(({ name, score }) => [name, Math.round(score)])).toEqual([
    ['Consciência fonológica', 75],
    ['Leitura', 33],
    ['Produção de textos', 100],
  ])
  expect(mods[1].$questions.map(({ percent }) => percent)).toEqual([100, 0, 0])
  expect(mods[1].$levelingFormRules).toMatchObject([{ minPercentage: 0, maxPercentage: 49 }, {}])
})

test('an answer that found no way through is sent once more, another one is refused', async () => {
  await read(stage().meta!.currentQuestionId!)
  sample.next({ path: /answers$/ }, { status: 500 })
  await expect(answer(0)).rejects.toMatchObject({ status: 500 })
  expect(question()).toMatchObject({ finished: false })
  expect(question()).not.toHaveProperty('$answer')
  await answer(0)
  await answer(0)
  await expect(answer(1)).rejects.toMatchObject({ status: 422 })
  await expect(dispatch('finishStage')).rejects.toMatchObject({ status: 422 })
})

test('a question that is read anew while it is answered shows its answer', async () => {
  const { currentQuestionId } = stage().meta!
  await read(currentQuestionId!)
  const held = () => {
    let release!: () => void
    const until = new Promise<void>((resolve) => (release = resolve))
    return { until, release }
  }
  for (const [first, second] of [
    ['GET', 'POST'],
    ['POST', 'GET'],
  ]) {
    const answers = { GET: held(), POST: held() } as Record<string, ReturnType<typeof held>>
    for (const method of ['GET', 'POST'])
      sample.next({ method, path: /questions/ }, { until: answers[method].until })
    const asked = sample.requests.length
    const requests: Record<string, Promise<unknown>> = { GET: read(question().id) }
    await vi.waitFor(() => expect(sample.requests.length).toBe(asked + 1))
    requests.POST = answer(0)
    for (const method of [first, second]) {
      answers[method].release()
      await requests[method]
    }
    expect(question()).toMatchObject({
      finished: true,
      $answer: {},
      meta: { nextQuestionId: expect.anything() },
    })
    await read(question().meta.nextQuestionId!)
  }
})

test('whoever leaves the process leaves its question, also one that is still on its way', async () => {
  await read(stage().meta!.currentQuestionId!)
  const late = read(question().id)
  commit('resetGrowthProcess')
  await late
  expect(question()).toEqual({})
})

test('whoever looks on reads what was answered, and answers nothing', async () => {
  await read(stage().meta!.currentQuestionId!)
  await answer(0)
  const { id } = question()
  await open('mentora', 2)
  await read(id)
  expect(question()).toMatchObject({ finished: true, $answer: {} })
  await read(question().meta.nextQuestionId!)
  await expect(answer(0)).rejects.toMatchObject({ status: 403 })
  await expect(dispatch('leveling/result/fetch', stage().id)).rejects.toMatchObject({ status: 404 })
})
