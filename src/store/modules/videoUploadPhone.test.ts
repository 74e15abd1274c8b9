import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installPhone } from '../../../testing/phone'
import { sample } from '../../../testing/setup'
import type { UploadOrder } from '@/platform/shell'

// The app looks for the phone once, when it is loaded.
vi.resetModules()
vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Mozilla/5.0 (Linux; Android 14; Pixel 8) Mobile')
const phone = installPhone()
/**
 * Imported here and not at the top: static imports run before any other line, so the store would
 * load without the phone and its user agent.
 */
const { loadAreaModules, rootStore } = await import('@/store')
const { createBackgroundUploader } = await import('@/platform/backgroundUploader')
await loadAreaModules()
phone.happen('ready')
createBackgroundUploader()

const { commit, dispatch, getters } = rootStore
const file = { name: 'video.mov', size: null, fullPath: '/videos/1/video.mov', type: 'quicktime' }
const statuses = () => getters.getVideoUploadQueue.map(({ status }) => status)
const orders = () =>
  phone.asked.flatMap(([name, order]) => (name === 'startUpload' ? [order as UploadOrder] : []))
const signIn = (login: string) =>
  dispatch('loginUser', {
    payload: { identifier: `${login}@escola.example`, password: 'aprender123' },
    recaptchaToken: '',
  })

/** What the phone does while the app sleeps. */
async function send({ id, url, fileField, parameters }: UploadOrder) {
  // Entries keep their insertion order, so the file comes last. S3 ignores form fields that follow
  // the file.
  const lines = Object.entries({ ...parameters, [fileField]: 'bytes' }).map(([name, value]) => {
    const isFile = name === fileField
    return `--x\r\nContent-Disposition: form-data; name="${name}"${isFile ? '; filename="video.mov"' : ''}\r\n\r\n${value}\r\n`
  })
  const headers = { 'Content-Type': 'multipart/form-data; boundary=x' }
  expect((await fetch(url, { method: 'POST', headers, body: `${lines.join('')}--x--\r\n` })).ok).toBe(true)
  phone.happen('success', { id })
}

beforeEach(async () => {
  localStorage.clear()
  // Emptied in place, because `orders` reads this same array.
  phone.asked.length = 0
  sample.media.transcodingTime = 0
  await signIn('professor')
})

// Tests address their entry as index 0, which holds only if the queue starts empty.
afterEach(() => commit('resetUploadQueue'))

test('what the phone has sent after a sign-out waits for its owner', async () => {
  await dispatch('startUploadProcess', { file, title: 'Frações' })
  await dispatch('startUploadProcess', { file })
  await vi.waitFor(() => expect(orders()).toHaveLength(2))
  const [order] = orders()
  expect(order).toMatchObject({ filePath: file.fullPath, parameters: { ContentType: 'quicktime' } })
  phone.happen('progress', { id: order.id, progress: 29 })
  await dispatch('logoutUser')
  await send(order)

  await signIn('editora')
  await dispatch('recoverUploadsFromLocalStorage')
  expect(statuses()).toEqual([])
  await signIn('professor')
  await dispatch('recoverUploadsFromLocalStorage')
  // Only the first order was sent, so the second entry comes back as interrupted.
  await vi.waitFor(() => expect(statuses()).toEqual(['finished', 'interrupted']))
  expect(sample.world.videos.where('title', 'Frações')).toHaveLength(1)
})

test('a video that has no place yet when the app is closed gets one at the next start', async () => {
  sample.next({ path: /uploads$/ }, { status: 500 })
  const asked = () => sample.requests.filter(({ path }) => path.endsWith('uploads'))
  await dispatch('startUploadProcess', { file, title: 'Frações' })
  await vi.waitFor(() => expect(asked()).toHaveLength(1))
  await dispatch('logoutUser')
  await signIn('professor')
  await dispatch('recoverUploadsFromLocalStorage')
  await vi.waitFor(() => expect(orders()).toMatchObject([{ filePath: file.fullPath }]))
  // A second recovery must not add the entry again: a single status is expected below.
  await dispatch('recoverUploadsFromLocalStorage')
  await send(orders()[0])
  await dispatch('onUploadComplete', 0)
  await vi.waitFor(() => expect(statuses()).toEqual(['finished']))
  commit('resetUploadQueue')
  await dispatch('recoverUploadsFromLocalStorage')
  expect(statuses()).toEqual([])
})

test('a cancel that the phone refuses is told, and the upload goes on', async () => {
  await dispatch('startUploadProcess', { file })
  await vi.waitFor(() => expect(orders()).toHaveLength(1))
  // Progress comes in as a fraction. 0.29 * 100 gives 28.999999999999996 in floating point, so an
  // exact 29 also proves the rounding.
  await dispatch('onUploadProgress', { uploadIndex: 0, progress: 0.29, awsUploadId: 'a' })
  expect(getters.getVideoUploadQueue[0]).toMatchObject({ progress: 29, status: 'uploading' })
  const { backgroundUploader } = await import('@/platform/backgroundUploader')
  // Refuses once only; the second cancel below reaches the real method.
  vi.spyOn(backgroundUploader!, 'remove').mockRejectedValueOnce('busy')
  await expect(dispatch('cancelUploadItem', 0)).rejects.toBe('busy')
  expect(getters.getAlerts[0].html).toContain('Não foi possível cancelar o upload')
  expect(statuses()).toEqual(['uploading'])
  await dispatch('cancelUploadItem', 0)
  // The phone may report as an error that it was stopped.
  await dispatch('onUploadError', { uploadIndex: 0 })
  expect(statuses()).toEqual(['canceled'])
})
