import { expect, test } from 'vitest'
import { rootStore } from '@/store'
import type { ApiResource } from '@/services/http'
import { sample, signIn } from '../../../testing/setup'

const { dispatch, getters } = rootStore

const stageIn = (process: number, type: string) =>
  String(sample.world.growthStages.where('processId', process).find((stage) => stage.type === type)!.number)

test.each([
  ['mentora', 8, 'feedbacks', 'feedback'],
  ['professor', 6, 'selfReflections', 'reflection'],
] as const)('%s fills in the form of process %i', async (login, process, type, module) => {
  await signIn(login)
  await dispatch('requestGrowthProcess', process)
  const id = stageIn(process, type)
  const stage = { feedbackId: id, reflectionId: id, stageId: id }
  await dispatch(`${module}/fetchRates`, id)
  const rates = () => getters[`${module}/getRates`]
  const [first, { id: rateId, relationships }, ...others] = rates()
  expect(new Set(rates().map(({ attributes }) => attributes.value))).toEqual(new Set([null]))
  for (const newValue of [2, null]) {
    await dispatch(`${module}/updateRate`, { ...stage, rateId, newValue })
    expect(rates()[1]).toMatchObject({ id: rateId, attributes: { value: newValue } })
  }
  expect([rates()[0], ...rates().slice(2)]).toEqual([first, ...others])

  const criterionId = relationships.criterion.data.id
  await dispatch(`${module}/createComment`, { ...stage, criterionId, text: '<p>Sim</p>' })
  const comments = () => getters[`${module}/getComments`]
  const [{ id: commentId }] = comments()
  expect(comments()).toEqual([expect.objectContaining({ criterionId, text: '<p>Sim</p>' })])
  const second = dispatch(`${module}/createComment`, { ...stage, criterionId, text: '<p>Não</p>' })
  await expect(second).rejects.toMatchObject({
    data: { errors: [{ code: 'taken' }], meta: { comment_id: Number(commentId) } },
  })
  await dispatch(`${module}/updateComment`, { ...stage, commentId, newText: '<p>Talvez</p>' })
  expect(comments()[0]).toMatchObject({ text: '<p>Talvez</p>', updated_at: expect.any(String) })
  await dispatch(`${module}/deleteComment`, { ...stage, commentId })
  expect(comments()).toEqual([])

  await dispatch(`${module}/fetchStageComment`, id)
  expect(getters[`${module}/getStageComment`]).toMatchObject({ id: null, text: '' })
  await dispatch(`${module}/createStageComment`, { ...stage, text: '<p>Tudo</p>' })
  await dispatch(`${module}/updateStageComment`, { ...stage, newText: '<p>Tudo bem</p>' })
  expect(getters[`${module}/getStageComment`]).toMatchObject({ text: '<p>Tudo bem</p>' })

  await expect(dispatch('finishStage', process)).rejects.toMatchObject({ status: 422 })
})

/** Whether somebody gets the rates, the file, and may write something. */
test.each([
  ['professor', 6, 'selfReflections', '200 200 200'],
  ['mentora', 6, 'selfReflections', '403 403 403'],
  ['mentora', 8, 'feedbacks', '200 200 200'],
  ['admin', 8, 'feedbacks', '200 200 200'],
  ['adriana.lopes', 8, 'feedbacks', '403 403 403'],
  ['professor', 8, 'feedbacks', '403 403 403'],
  ['professor', 1, 'feedbacks', '200 200 403'],
  ['mentora', 1, 'selfReflections', '200 200 403'],
] as const)('%s in process %i, %s: %s', async (login, process, type, expected) => {
  await signIn(login)
  const stageId = stageIn(process, type)
  const stageType = type === 'feedbacks' ? 'feedbacks' : 'self_reflections'
  const module = type === 'feedbacks' ? 'feedback' : 'reflection'
  const ends = await Promise.allSettled([
    dispatch(`${module}/fetchRates`, stageId),
    dispatch('feedbackSelfReflection/createResultPdf', { stageId, stageType, printRateAverage: true }),
    dispatch(`${module}/createStageComment`, { feedbackId: stageId, stageId, text: 'Olá' }),
  ])
  expect(
    ends.map((end) => (end.status === 'fulfilled' ? end.value.status : end.reason.status)).join(' '),
  ).toBe(expected)
})

test('the result is a file once its job is done, and goes to the participant', async () => {
  await signIn('mentora')
  const wish = { stageId: stageIn(1, 'feedbacks'), stageType: 'feedbacks' }
  const ask = (printRateAverage: boolean) =>
    dispatch('feedbackSelfReflection/createResultPdf', { ...wish, printRateAverage })
  const files = await Promise.all([ask(true), ask(false)])
  const [withRate, without] = files.map(({ data }) => (data.data as ApiResource).attributes!)
  const states = []
  for (let i = 0; i < 3; i++) {
    await dispatch('serverJobs/fetch', withRate.job_id as number)
    states.push(getters['serverJobs/get'].attributes!.status)
  }
  expect(states).toEqual(['working', 'working', 'complete'])
  const read = async ({ file_name }: Record<string, unknown>) => (await fetch(file_name as string)).text()
  expect(await read(withRate)).toContain('64.3%')
  expect(await read(without)).not.toContain('64.3%')

  await dispatch('feedback/sendResultEmail', { stageId: wish.stageId, format: 'pdf', printRateAverage: true })
  expect(sample.mails.map(({ to }) => to)).toEqual(['professor@escola.example'])
})
