import { expect, test } from 'vitest'
import { createUploadItem, type UploadQueueItem } from '@/domain/uploads'
import { rootStore } from '@/store'
import { sample, sendFile, signIn } from '../../../testing/setup'

const { commit, dispatch, getters } = rootStore

/** Resolves with the id of its observation. */
async function open(process: number) {
  commit('resetGrowthProcess')
  await dispatch('requestGrowthProcess', process)
  const { id } = getters.getGrowthStages.find(({ type }) => type === 'evidences')!
  return id
}

const videos = () => getters['evidence/getVideos']
const titles = () => videos().map(({ attributes }) => attributes.title)
const texts = (index: number) => videos()[index].comments.map(({ attributes }) => attributes.text)

const note = {
  text: '<p>Boa pergunta.</p>',
  commentedAt: 20_000,
  criterionIds: [],
  kind: 'positive',
} as const

test('the videos come from the oldest on, with what is said of them, by whom and on what', async () => {
  await signIn('mentora')
  const id = await open(5)
  await Promise.all([dispatch('evidence/fetchVideos', id), dispatch('evidence/fetchEvidence', id)])
  expect(titles()).toEqual(['Contação de histórias', 'Medidas com barbante', 'Horta da turma'])
  const [{ comments }] = videos()
  const moments = comments.map(({ attributes }) => attributes.commentedAt)
  expect(moments).toEqual([...moments].sort((one, other) => one - other))
  expect(comments.find(({ attributes }) => attributes.kind === 'negative')).toMatchObject({
    author: { attributes: { name: 'Cecília Nogueira' } },
    criteria: [
      { attributes: { name: 'Erro como parte da aprendizagem' } },
      { attributes: { name: 'Escuta dos estudantes' } },
    ],
  })
  const [file] = Object.values(getters['evidence/getEvidence'].attachments!)
  expect(file.attributes).toMatchObject({ s3Url: '/pictures/activities/lesson-plan.pdf' })
})

test('a comment takes its place in time, changes, and goes; a list asked for before then lacks nothing', async () => {
  await signIn('mentora')
  const evidenceId = await open(5)
  await dispatch('evidence/fetchVideos', evidenceId)
  const place = { evidenceId, videoId: videos()[1].id }
  const count = texts(1).length

  sample.next({ path: /videos\?/ }, { delay: 300 })
  const late = dispatch('evidence/fetchVideos', evidenceId)
  const { data } = await dispatch('evidence/createComment', { ...place, payload: note })
  const commentId = (data.data as { id: string }).id
  expect(texts(1).indexOf(note.text)).toBe(3)
  await late
  expect(texts(1)[3]).toBe(note.text)

  const payload = { ...note, text: '<p>Outra.</p>', commentedAt: 0 }
  await dispatch('evidence/updateComment', { ...place, commentId, payload })
  expect(texts(1)).toHaveLength(count + 1)
  expect(texts(1)[0]).toBe('<p>Outra.</p>')
  // Another page has deleted it.
  sample.world.evidenceComments.remove(sample.world.evidenceComments.get(Number(commentId)))
  await dispatch('evidence/deleteComment', { ...place, commentId })
  expect(texts(1)).toHaveLength(count)
})

test('videos that arrive for another process leave those of the open one alone', async () => {
  await signIn('professor')
  const evidenceId = await open(4)
  const other = await open(7)
  await dispatch('evidence/fetchVideos', other)
  const [video] = sample.world.videos.where('title', 'Frações com pizza')
  const attach = (relationshipId: string) =>
    dispatch('attachVideos', {
      relationship: { id: relationshipId, type: 'evidence', action: 'evidence/saveVideos' },
      videos: [{ id: video.id }],
    })
  await attach(evidenceId)
  expect(titles()).toEqual(['Sarau do 5º ano'])
  await open(4)
  expect(titles()).toEqual([])
  await dispatch('evidence/fetchVideos', evidenceId)
  expect(titles()).toEqual(['Frações com pizza'])
  await dispatch('evidence/deleteVideo', { evidenceId, videoIdArray: [video.id] })
  expect(titles()).toEqual([])
})

test('a comment that is saved late joins no video of another process', async () => {
  await signIn('professor')
  const evidenceId = await open(3)
  await dispatch('evidence/fetchVideos', evidenceId)
  const [{ id: videoId }] = videos()
  sample.next({ method: 'POST', path: /comments/ }, { delay: 500 })
  const late = dispatch('evidence/createComment', {
    evidenceId,
    videoId,
    payload: { ...note, kind: 'neutral' },
  })
  await dispatch('evidence/fetchVideos', await open(7))
  expect(videos()[0].id).toBe(videoId)
  await late
  expect(texts(0)).not.toContain(note.text)
})

test('an attachment with another file has the address of that one, and leads nowhere else', async () => {
  await signIn('professor')
  const evidenceId = await open(4)
  await dispatch('evidence/fetchEvidence', evidenceId)
  const files = () => Object.values(getters['evidence/getEvidence'].attachments ?? {})
  const params = { title: 'Plano', description: '', file_name: await sendFile('plano.pdf') }
  await dispatch('evidence/createAttachment', { evidenceId, params })
  const [{ id: attachmentId }] = files()
  const update = (changes: Partial<typeof params>) =>
    dispatch('evidence/updateAttachment', { evidenceId, attachmentId, params: { ...params, ...changes } })
  await update({ title: 'Plano de aula' })
  const changed = { file_name: await sendFile('plano final.pdf') }
  await update(changed)
  await expect(update({ file_name: '/foreign.example/plano.pdf' })).rejects.toMatchObject({ status: 422 })
  expect(files().map(({ attributes }) => attributes.s3Url)).toEqual([`/${changed.file_name}`])
  await dispatch('evidence/deleteAttachment', { evidenceId, attachmentId })
  expect(files()).toEqual([])
})

test('uploads count that are on their way to the open observation', async () => {
  await signIn('professor')
  const id = await open(4)
  const add = (status: UploadQueueItem['status'], to?: number | string) => {
    const relationship = to ? { id: to, type: 'evidence' as const, action: 'evidence/saveVideos' } : null
    const file = { name: 'aula.mp4', size: 1, type: 'video/mp4' }
    commit('saveNewUploadItem', { ...createUploadItem(file, { relationship }), status })
  }
  add('uploading')
  add('uploading', id)
  add('transcoding', id)
  add('paused', id)
  add('uploading', 1)
  expect(getters['evidence/totalUploads']).toBe(2)
  commit('resetUploadQueue')
})

test.each([
  ['professor', 3, 'a judgement', 422],
  ['mentora', 3, 'before their turn', 403],
  ['aline.cardoso', 5, 'after their turn', 403],
  ['admin', 5, 'without a part in it', 403],
])('%s is refused to comment in process %i: %s', async (login, process, _, status) => {
  await signIn(login)
  const evidenceId = await open(process)
  await dispatch('evidence/fetchVideos', evidenceId)
  const [{ id: videoId }] = videos()
  const comment = dispatch('evidence/createComment', { evidenceId, videoId, payload: note })
  await expect(comment).rejects.toHaveProperty('status', status)
})

test('what was made without an answer is made once, and nothing else is taken for it', async () => {
  await signIn('professor')
  const evidenceId = await open(3)
  await dispatch('evidence/fetchVideos', evidenceId)
  const place = { evidenceId, videoId: videos()[0].id }
  const count = texts(0).length
  const comment = (text: string) =>
    dispatch('evidence/createComment', { ...place, payload: { ...note, kind: 'neutral', text } })
  sample.next({ method: 'POST', path: /comments/ }, { lose: true })
  await expect(comment('<p>Um</p>')).rejects.toBeDefined()
  await comment('<p>Um</p>')
  sample.next({ method: 'POST', path: /comments/ }, { lose: true })
  await expect(comment('<p>Dois</p>')).rejects.toBeDefined()
  await comment('<p>Três</p>')
  await dispatch('evidence/fetchVideos', evidenceId)
  expect(texts(0)).toHaveLength(count + 3)

  const params = { title: 'Plano', description: '', file_name: await sendFile('plano.pdf') }
  const attach = () => dispatch('evidence/createAttachment', { evidenceId, params })
  sample.next({ method: 'POST', path: /attachments/ }, { lose: true })
  await expect(attach()).rejects.toBeDefined()
  await attach()
  expect(sample.world.evidenceAttachments.where('fileName', params.file_name)).toHaveLength(1)
})

test('a change of a comment takes back nothing that another device has changed', async () => {
  await signIn('mentora')
  const evidenceId = await open(5)
  await dispatch('evidence/fetchVideos', evidenceId)
  const place = { evidenceId, videoId: videos()[1].id }
  const { data } = await dispatch('evidence/createComment', { ...place, payload: note })
  const commentId = (data.data as { id: string }).id
  const { evidenceComments } = sample.world
  evidenceComments.update(evidenceComments.get(Number(commentId)), { text: '<p>Do telefone.</p>' })
  await dispatch('evidence/updateComment', { ...place, commentId, payload: { kind: 'neutral' } })
  expect(evidenceComments.get(Number(commentId))).toMatchObject({
    text: '<p>Do telefone.</p>',
    kind: 'neutral',
  })
})
