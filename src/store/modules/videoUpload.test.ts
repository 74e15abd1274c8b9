import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { UploadRelationship } from '@/domain/uploads'
import { tokenCookie } from '@/platform/cookies'
import { settings } from '@/platform/settings'
import { rootStore } from '@/store'
import { openSession } from '../../../sample/resources/signIn'
import { sample, signIn } from '../../../testing/setup'
import { attachActions } from './videoUpload/attachVideos'

const { commit, dispatch, getters } = rootStore
const { media, next } = sample
const MB = 1024 * 1024

const evidence: UploadRelationship = { id: 7, type: 'evidence', action: 'evidence/saveVideos' }
const course: UploadRelationship = {
  id: 3,
  type: 'course',
  action: 'courses/cards/saveVideo',
  hasOne: true,
  data: { modId: 9 },
}
const attach = vi.fn()

const fileOf = (name: string, size = 1000) => new File([new Uint8Array(size)], name, { type: 'video/mp4' })
const large = () => fileOf('aula.mp4', 11 * MB)
const statuses = () => getters.getVideoUploadQueue.map(({ status }) => status)
const texts = () => getters.getAlerts.map(({ html }) => html)
const sentVideos = () => sample.world.videos.all.filter(({ uploadId }) => uploadId)
const sentParts = () => media.requests.filter(({ path }) => path.includes('partNumber'))
const becomes = (...expected: string[]) => vi.waitFor(() => expect(statuses()).toEqual(expected), 20_000)
/** The page is closed and opened again. */
async function restart() {
  commit('resetUploadQueue')
  await dispatch('recoverUploadsFromLocalStorage')
}

let line: ReturnType<typeof setInterval>

beforeEach(async () => {
  localStorage.clear()
  media.transcodingTime = 0
  attach.mockReset().mockResolvedValue({ ok: true })
  for (const name of [evidence.action, course.action]) {
    attachActions[name] = (_, attachment) => attach(attachment)
  }
  // Whatever waits for the line tries again soon.
  line = setInterval(() => window.dispatchEvent(new Event('online')), 50)
  await signIn('rede')
  await dispatch('changeInstitution', { institutionId: 1 })
  await dispatch('cleanAlerts')
})

afterEach(() => {
  clearInterval(line)
  commit('resetUploadQueue')
})

test('a file arrives once and in its place, wherever the line fails', async () => {
  next({ path: /uploads$/ }, { drop: true })
  next({ path: /signer_url$/ }, { status: 500 })
  media.next({ path: /partNumber=2/ }, { drop: true })
  next({ method: 'POST', path: /videos$/ }, { lose: true })
  next({ path: /videos\/\d+$/ }, { status: 503 })
  attach.mockRejectedValueOnce({ ok: false, problem: 'NETWORK_ERROR' })
  await dispatch('startUploadProcess', { file: large(), relationship: evidence, title: 'Aula' })
  await becomes('finished')

  const [video] = sentVideos()
  expect(sentVideos()).toHaveLength(1)
  expect(video).toMatchObject({ title: 'Aula', institutionId: 1 })
  expect(sentParts()).toHaveLength(4)
  expect(attach).toHaveBeenLastCalledWith({
    relationshipId: 7,
    newRelationship: [{ id: video.id }],
    data: undefined,
    institutionId: 1,
  })
  expect(texts()).toEqual(['Seu upload foi concluído com sucesso.'])
  await restart()
  expect(statuses()).toEqual([])
})

test('the video host takes what goes to a course, and goes on where the line broke', async () => {
  media.next({ method: 'PATCH', path: /tus/ }, { drop: true })
  await dispatch('startUploadProcess', { file: fileOf('aula.mp4', MB), relationship: course })
  await becomes('finished')
  const [video] = sentVideos()
  expect(attach).toHaveBeenCalledWith({
    relationshipId: 3,
    newRelationship: { id: video.id },
    data: { modId: 9 },
    institutionId: 1,
  })
})

test('a place that is no longer known is replaced once', async () => {
  media.next({ method: 'HEAD', path: /tus/ }, { status: 404 })
  media.next({ method: 'HEAD', path: /tus/ }, { status: 404 })
  await dispatch('startUploadProcess', { file: fileOf('aula.mp4'), relationship: course })
  await becomes('error')
  expect(sample.world.uploads.all).toHaveLength(2)
  expect(texts()).toEqual(['Não foi possível enviar o seu vídeo <strong>aula.mp4</strong>'])
})

test.each([course, evidence])(
  'a file that is gone from the disk ends its upload, until it is chosen again: %j',
  async (relationship) => {
    const file = fileOf('aula.mp4')
    vi.spyOn(Blob.prototype, 'arrayBuffer').mockRejectedValueOnce(new Error('It could not be read.'))
    await dispatch('startUploadProcess', { file, relationship })
    await becomes('error')
    expect(texts()).toEqual(['Não foi possível enviar o seu vídeo <strong>aula.mp4</strong>'])
    await dispatch('startUploadProcess', { file, relationship })
    await becomes('canceled', 'finished')
  },
)

test('after the page was closed the same file goes on, and another one begins anew', async () => {
  media.next({ path: /partNumber=3/ }, { delay: 60_000 })
  await dispatch('startUploadProcess', { file: large(), relationship: evidence })
  await vi.waitFor(() => expect(sentParts().map(({ isDone }) => isDone)).toEqual([true, true, undefined]))
  await restart()
  expect(statuses()).toEqual(['interrupted'])
  expect(await dispatch('resumeUpload', 0)).toBe(false)

  await dispatch('startUploadProcess', { file: fileOf('outra.mp4'), relationship: evidence })
  await dispatch('startUploadProcess', { file: large(), relationship: evidence })
  await dispatch('startUploadProcess', { file: large(), relationship: evidence })
  await becomes('finished', 'finished')
  expect(
    sentParts()
      .map(({ path }) => /partNumber=(\d)/.exec(path)![1])
      .sort(),
  ).toEqual([...'11233'])
  expect(sentVideos()).toHaveLength(2)
})

test('what has arrived before the page was closed needs no file', async () => {
  next({ method: 'POST', path: /videos$/ }, { delay: 60_000 })
  await dispatch('startUploadProcess', { file: fileOf('aula.mp4') })
  await vi.waitFor(() => expect(sample.requests.at(-1)!.path).toMatch(/videos$/))
  await restart()
  await becomes('finished')
  expect(sentVideos()).toHaveLength(1)
})

test('an upload stays in its institution, and with its user', async () => {
  media.next({ method: 'POST', path: /uploadId/ }, { delay: 1000 })
  await dispatch('startUploadProcess', { file: fileOf('aula.mp4'), relationship: evidence })
  await dispatch('changeInstitution', { institutionId: 2 })
  await becomes('finished')
  expect(sentVideos()).toMatchObject([{ institutionId: 1 }])
  expect(attach).toHaveBeenCalledWith(expect.objectContaining({ institutionId: 1 }))
  expect(texts()).toEqual(['Seu upload para <strong>Escola Horizonte</strong> foi concluído com sucesso.'])

  media.next({ method: 'PUT', path: /partNumber/ }, { delay: 500 })
  await dispatch('startUploadProcess', { file: fileOf('outra.mp4') })
  await vi.waitFor(() => expect(sentParts()).toHaveLength(2))
  await dispatch('logoutUser')
  await signIn('professor')
  await dispatch('recoverUploadsFromLocalStorage')
  expect(statuses()).toEqual([])
  await signIn('rede')
  await dispatch('recoverUploadsFromLocalStorage')
  expect(statuses()).toEqual(['interrupted'])
  expect(sentVideos()).toHaveLength(1)
})

test('two of many files are sent at a time, and none comes back once all are cancelled', async () => {
  media.next({ method: 'PUT', path: /partNumber/ }, { delay: 60_000 })
  media.next({ method: 'PUT', path: /partNumber/ }, { delay: 60_000 })
  const files = Array.from({ length: 12 }, (_, index) => fileOf(`aula ${index}.mp4`))
  await Promise.all(files.map((file) => dispatch('startUploadProcess', { file })))
  for (const name of ['notas.<b>', 'plano.pdf', 'outro.pdf']) {
    await expect(dispatch('startUploadProcess', { file: fileOf(name) })).rejects.toBeInstanceOf(File)
  }
  expect(texts()[0]).toBe(
    'O formato <strong>.&lt;b&gt;</strong> não é suportado. O formato <strong>.pdf</strong> não é suportado.',
  )
  await vi.waitFor(() => expect(sample.world.uploads.all).toHaveLength(12))
  await vi.waitFor(() => expect(sentParts()).toHaveLength(2))
  expect(getters.howManyUploadsInProgress).toBe(12)

  await dispatch('pauseUpload', 0)
  await vi.waitFor(() => expect(statuses()[2]).not.toBe('waiting'))
  await dispatch('resumeUpload', 0)
  await dispatch('cancelUploadItem', 0)
  await dispatch('cancelAllUploadItems')
  expect(new Set(statuses().filter((status) => status !== 'finished' && status !== 'transcoding'))).toEqual(
    new Set(['canceled']),
  )
  const left = statuses().filter((status) => status === 'transcoding').length
  await restart()
  expect(statuses()).toHaveLength(left)
})

test.each([
  [
    'the slot',
    () => next({ path: /uploads$/ }, { status: 422 }),
    'error',
    'error',
    'Não foi possível solicitar o upload.',
  ],
  [
    'the storage',
    () => media.next({ path: /uploads=/ }, { status: 403 }),
    'error',
    'error',
    'Não foi possível enviar o seu vídeo',
  ],
  [
    'the registration',
    () => [1, 2, 3, 4].forEach(() => next({ method: 'POST', path: /videos$/ }, { status: 422 })),
    'error',
    // All of it has arrived: the server is asked again.
    'finished',
    'Não foi possível verificar se o upload foi concluído.',
  ],
  [
    'the follow-up',
    () => [1, 2, 3, 4].forEach(() => next({ path: /videos\/\d+$/ }, { status: 403 })),
    'error',
    'error',
    'Não foi possível verificar o status do transcoding.',
  ],
  [
    'the place',
    () => attach.mockRejectedValue({ ok: false, status: 422 }),
    'finished',
    'finished',
    'Erro ao adicionar vídeo.',
  ],
])(
  'a refusal of %s is told, with the title, and stays until it is read',
  async (_, refuse, status, restored, text) => {
    refuse()
    await dispatch('startUploadProcess', { file: fileOf('aula.mp4'), relationship: evidence, title: 'A & B' })
    await becomes(status)
    expect(texts()).toEqual([`${text} <strong>A &amp; B</strong>`])
    await restart()
    await becomes(restored)
    if (restored === 'finished') await dispatch('clearFinishedUploadItems')
    else await dispatch('cancelUploadItem', 0)
    await restart()
    expect(statuses()).toEqual([])
  },
)

test('all that fail at the same time are named, and no success hides them', async () => {
  next({ path: /uploads$/ }, { status: 422 })
  next({ path: /uploads$/ }, { status: 422 })
  const files = ['um.mp4', 'dois.mp4', 'tres.mp4'].map((name) => fileOf(name))
  await Promise.all(files.map((file) => dispatch('startUploadProcess', { file })))
  const failed = () =>
    texts()[0]
      ?.match(/\w+\.mp4/g)
      ?.sort()
  await vi.waitFor(() => expect(failed()).toEqual(['dois.mp4', 'um.mp4']))
  await vi.waitFor(() => expect(sample.world.uploads.all).toHaveLength(1))
  await dispatch('finishUploadProcess', { uploadIndex: 2 })
  expect(failed()).toHaveLength(2)

  const others = Array.from({ length: 8 }, (_, index) => fileOf(`aula${index}.mp4`))
  others.forEach(() => next({ path: /uploads$/ }, { status: 422 }))
  await Promise.all(others.map((file) => dispatch('startUploadProcess', { file })))
  await vi.waitFor(() => expect(texts()[0]).toMatch(/<\/strong> e mais 5$/))
  expect(failed()).toHaveLength(5)
})

test('a file that the server still works on is not sent again', async () => {
  media.transcodingTime = 60_000
  await dispatch('startUploadProcess', { file: fileOf('aula.mp4') })
  await becomes('transcoding')
  await dispatch('startUploadProcess', { file: fileOf('aula.mp4'), title: 'Frações' })
  expect(statuses()).toEqual(['transcoding'])
  await vi.waitFor(() => expect(sentVideos()).toMatchObject([{ title: 'Frações' }]), 20_000)
})

test('texts that are written meanwhile reach the video', async () => {
  next({ method: 'POST', path: /videos$/ }, { delay: 300 })
  await dispatch('startUploadProcess', { file: fileOf('aula.mp4') })
  await vi.waitFor(() => expect(sample.requests.at(-1)!.path).toMatch(/videos$/))
  const newUploadItem = { title: 'Frações', description: 'Com pizza' }
  await dispatch('editUploadDetails', { uploadIndex: 0, newUploadItem })
  await becomes('finished')
  expect(sentVideos()).toMatchObject([newUploadItem])
})

test('newer texts win over those that still wait for the line', async () => {
  next({ method: 'POST', path: /videos$/ }, { delay: 300 })
  next({ method: 'PUT', path: /videos/ }, { status: 503, delay: 300 })
  const edit = (title: string) =>
    dispatch('editUploadDetails', { uploadIndex: 0, newUploadItem: { title, description: '' } })
  await dispatch('startUploadProcess', { file: fileOf('aula.mp4') })
  await vi.waitFor(() => expect(sample.requests.at(-1)!.path).toMatch(/videos$/))
  await edit('Frações')
  await vi.waitFor(() => expect(sample.requests.at(-1)!.method).toBe('PUT'))
  await edit('Frações com pizza')
  await becomes('finished')
  expect(sentVideos()).toMatchObject([{ title: 'Frações com pizza' }])
})

test.each([
  ['the signer', { path: /signer_url$/ }],
  ['the server', { method: 'POST', path: /videos$/ }],
])('when another tab has signed the same user in anew, %s is asked again', async (_, match) => {
  const user = sample.world.users.get(getters.getUser.id!)
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  next(match, { status: 401 })
  await dispatch('startUploadProcess', { file: fileOf('aula.mp4') })
  const token = openSession(sample.world, user)
  tokenCookie.set(token)
  await becomes('finished')
  hidden.mockRestore()
  expect([getters.getToken, tokenCookie.get()]).toEqual([token, token])
})

test('a cancelled upload stays so, whatever is answered later', async () => {
  next({ method: 'POST', path: /videos$/ }, { delay: 300 })
  await dispatch('startUploadProcess', { file: fileOf('aula.mp4'), relationship: evidence })
  await vi.waitFor(() => expect(sample.requests.at(-1)!.path).toMatch(/videos$/))
  await dispatch('cancelUploadItem', 0)
  await vi.waitFor(() => expect(sentVideos()).toHaveLength(1))
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(statuses()).toEqual(['canceled'])
  expect(attach).not.toHaveBeenCalled()
})

test('what another tab sends is neither shown nor touched here, and what is interrupted is for the first that goes on', async () => {
  const held: { name: string }[] = []
  const request = (name: string, _: object, use: (lock: object | null) => unknown) =>
    Promise.resolve(use(held.some((lock) => lock.name === name) ? null : {}))
  const locks = { request, query: () => Promise.resolve({ held }) }
  Object.defineProperty(navigator, 'locks', { configurable: true, value: locks })
  onTestFinished(() => void Reflect.deleteProperty(navigator, 'locks'))
  media.next({ path: /partNumber/ }, { delay: 60_000 })
  await dispatch('startUploadProcess', { file: fileOf('aula.mp4') })
  await vi.waitFor(() => expect(sentParts()).toHaveLength(1))
  const { uploadId } = getters.getVideoUploadQueue[0]
  const lock = { name: `morvish_upload/${uploadId}` }

  held.push(lock)
  await restart()
  expect(statuses()).toEqual([])
  held.pop()
  for (const touch of [
    () => dispatch('cancelUploadItem', 0),
    () => dispatch('startUploadProcess', { file: fileOf('aula.mp4') }),
  ]) {
    await restart()
    expect(statuses()).toEqual(['interrupted'])
    held.push(lock)
    await touch()
    await becomes('canceled')
    held.pop()
  }
  await restart()
  await dispatch('startUploadProcess', { file: fileOf('aula.mp4') })
  await becomes('finished')
  expect(sentVideos()).toMatchObject([{ uploadId }])
})

test('what is on its way to a place follows it to its new address, in its own institution alone', async () => {
  const relationship: UploadRelationship = { id: 'planos', type: 'channel', action: 'saveChannelVideos' }
  const places = () =>
    getters.getVideoUploadQueue.map((item) => `${item.institutionId} ${item.relationship?.id}`).sort()
  media.transcodingTime = 60_000
  await dispatch('startUploadProcess', { file: fileOf('aula.mp4'), relationship })
  await dispatch('startUploadProcess', { file: fileOf('aula.mp4'), relationship, institutionId: 2 })
  await becomes('transcoding', 'transcoding')
  await dispatch('redirectUploads', { type: 'channel', from: 'planos', to: 'ideias' })
  expect(places()).toEqual(['1 ideias', '2 planos'])
  await restart()
  expect(places()).toEqual(['1 ideias', '2 planos'])
})

test('where no storage was set, an upload fails and says so', async () => {
  const { S3_URL } = settings
  Object.assign(settings, { S3_URL: '' })
  onTestFinished(() => void Object.assign(settings, { S3_URL }))
  await dispatch('startUploadProcess', { file: fileOf('aula.mp4') })
  await becomes('error')
  expect(texts()).toEqual([expect.stringContaining('Não foi possível enviar o seu vídeo')])
})
