import { beforeEach, expect, test } from 'vitest'
import { rootStore } from '@/store'
import { sample, sendFile, signIn } from '../../../testing/setup'

const { commit, dispatch, getters } = rootStore

/** Opens a process, and resolves with the id of its final project. */
async function open(login: string, processId: number): Promise<string> {
  commit('resetGrowthProcess')
  await signIn(login)
  await dispatch('requestGrowthProcess', processId)
  return getters.getGrowthStages.find(({ type }) => type === 'finalProjects')!.id
}

const titles = () => getters['finalProject/getAttachments'].map(({ title }) => title)
const file = async (title: string, name = 'plano final.pdf') => ({
  title,
  description: '',
  file_name: await sendFile(name),
})

beforeEach(() => commit('resetGrowthProcess'))

test('a participant writes an answer and hands in files', async () => {
  const finalProjectId = await open('professor', 9)
  sample.world.projectAnswers.remove({ id: 1 })
  await dispatch('finalProject/answer/fetch', finalProjectId)
  expect(getters['finalProject/getAnswer']).toBe('')
  await dispatch('finalProject/answer/create', { finalProjectId, params: { text: '<p>Um</p>' } })
  await dispatch('finalProject/answer/update', { finalProjectId, params: { text: '<p>Dois</p>' } })
  expect(getters['finalProject/getAnswer']).toBe('<p>Dois</p>')

  await dispatch('finalProject/attachments/fetchAll', finalProjectId)
  for (const title of ['Livro', 'Rascunho', 'Capa']) {
    await dispatch('finalProject/attachments/create', { finalProjectId, params: await file(title) })
  }
  const [{ id, s3Url }, { id: attachmentId }] = getters['finalProject/getAttachments']
  expect(s3Url).toMatch(/files\/.*\/plano%20final\.pdf$/)
  await dispatch('finalProject/attachments/delete', { finalProjectId, attachmentId })
  const changed = await file('Livro da turma', 'livro.pdf')
  await dispatch('finalProject/attachments/update', { finalProjectId, attachmentId: id, params: changed })
  expect(titles()).toEqual(['Livro da turma', 'Capa'])
  expect(getters['finalProject/getAttachments'][0].s3Url).toMatch(/livro\.pdf$/)
  await dispatch('finalProject/attachments/fetchAll', finalProjectId)
  expect(titles()).toEqual(['Livro da turma', 'Capa'])
})

test('a file whose answer was lost is handed in once, and one removed elsewhere goes', async () => {
  const finalProjectId = await open('professor', 9)
  await dispatch('finalProject/attachments/fetchAll', finalProjectId)
  const before = titles()
  const params = await file('Livro')
  sample.next({ method: 'POST', path: /attachments$/ }, { lose: true })
  await expect(dispatch('finalProject/attachments/create', { finalProjectId, params })).rejects.toBeTruthy()
  const renamed = { ...params, title: 'Livro da turma' }
  await dispatch('finalProject/attachments/create', { finalProjectId, params: renamed })
  expect(titles()).toEqual([...before, 'Livro da turma'])
  await dispatch('finalProject/attachments/create', { finalProjectId, params: await file('Capa') })
  expect(titles()).toEqual([...before, 'Livro da turma', 'Capa'])

  const { id: attachmentId } = getters['finalProject/getAttachments'].at(-1)!
  sample.world.projectAttachments.remove(sample.world.projectAttachments.get(attachmentId))
  await dispatch('finalProject/attachments/delete', { finalProjectId, attachmentId })
  expect(titles()).toEqual([...before, 'Livro da turma'])

  // Once the stage is over, the page around has to follow.
  const refusals = getters.getProcessRefusals
  const [stage] = sample.world.growthStages.where('id', sample.world.projectAttachments.all.at(-1)!.stageId)
  sample.world.growthStages.update(stage, { step: 'finished' })
  const { id } = getters['finalProject/getAttachments'].at(-1)!
  await expect(
    dispatch('finalProject/attachments/delete', { finalProjectId, attachmentId: id }),
  ).rejects.toMatchObject({ status: 403 })
  expect(getters.getProcessRefusals).toBe(refusals + 1)
})

test('the grade and its key are the manager’s until the end', async () => {
  const key = () =>
    [...getters.getGrowthStages, ...getters.getCycleStages].filter(
      ({ attributes }) => attributes.configuration.gestorOrientation,
    )
  let finalProjectId = await open('gestora', 10)
  expect(key()).toHaveLength(2)
  await dispatch('finalProject/rate/fetch', finalProjectId)
  expect(getters['finalProject/getRate']).toBeUndefined()
  await expect(dispatch('finishStage')).rejects.toMatchObject({ status: 422 })
  const grade = { text: 'Muito bom', value: 85 }
  await dispatch('finalProject/rate/create', { finalProjectId, params: grade })
  expect(getters['finalProject/getRate']).toMatchObject(grade)

  finalProjectId = await open('aline.cardoso', 10)
  expect(key()).toEqual([])
  await dispatch('finalProject/rate/fetch', finalProjectId)
  expect(getters['finalProject/getRate']).toBeUndefined()
  await expect(
    dispatch('finalProject/answer/update', { finalProjectId, params: { text: 'Mais tarde' } }),
  ).rejects.toMatchObject({ status: 403 })

  const [stage] = sample.world.growthStages.where('step', 'evaluating')
  sample.world.growthStages.update(stage, { step: 'finished' })
  await dispatch('finalProject/rate/fetch', finalProjectId)
  expect(getters['finalProject/getRate']).toMatchObject(grade)
})

test('what comes late for a process that was left fills no other one', async () => {
  const finalProjectId = await open('gestora', 10)
  await dispatch('finalProject/answer/fetch', finalProjectId)
  const late = [
    dispatch('finalProject/attachments/fetchAll', finalProjectId),
    dispatch('finalProject/rate/create', { finalProjectId, params: { text: 'Bom', value: 70 } }),
  ]
  await dispatch('requestGrowthProcess', 9)
  await Promise.all(late)
  expect(getters['finalProject/getAnswer']).toBeUndefined()
  expect(titles()).toEqual([])
  expect(getters['finalProject/getRate']).toBeUndefined()
})

test('what is being read takes back nothing that is written meanwhile', async () => {
  const finalProjectId = await open('professor', 9)
  await dispatch('finalProject/attachments/fetchAll', finalProjectId)
  const before = titles()
  let answer = () => {}
  sample.next({ method: 'GET', path: /attachments$/ }, { until: new Promise<void>((end) => (answer = end)) })
  const reading = dispatch('finalProject/attachments/fetchAll', finalProjectId)
  await expect.poll(() => sample.requests.at(-1)).toMatchObject({ method: 'GET' })
  await dispatch('finalProject/attachments/create', { finalProjectId, params: await file('Capa nova') })
  answer()
  await reading
  expect(titles()).toEqual([...before, 'Capa nova'])
})
