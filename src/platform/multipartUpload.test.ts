/*
 * Sends a file of three parts to a sample storage that drops, refuses or spoils chosen requests,
 * and compares what arrived with what was sent. Each test gets a fresh job, which keeps the
 * upload's id between tries, so that a later try goes on where the earlier one ended. The
 * storage's record of requests shows what was sent twice.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { sign } from '../../sample/media'
import { sample } from '../../testing/setup'
import { persist } from './connection'
import { objectAddress, uploadInParts, type MultipartJob } from './multipartUpload'
import { settings } from './settings'

const MB = 1024 * 1024
/**
 * With parts of 5 MB, these 11 MB are cut into 5, 5 and 1.
 */
const bytes = Uint8Array.from({ length: 11 * MB }, (_, index) => (index >> 12) ^ index)
const { media } = sample

let name: string
let job: MultipartJob

beforeEach(() => {
  // Brackets and quotes pass through `encodeURIComponent` as they are; in the address they have to
  // become %28, %29 and %27.
  name = media.reserve("Aula 1ª (à tarde) + 'rima'.mp4", bytes.length, false).name
  job = {
    file: new Blob([bytes]),
    address: objectAddress(settings.S3_URL, settings.S3_BUCKET, name),
    region: settings.S3_REGION,
    accessKey: settings.AWS_KEY,
    sign: async (text, time) => sign(text, time),
    signal: new AbortController().signal,
    // Without this a second try would begin another upload and send all parts again.
    onBegin: (uploadId) => (job.uploadId = uploadId),
    onProgress: vi.fn(),
  }
})

const upload = () => persist(job.signal, () => uploadInParts(job))
const hash = (content: Uint8Array) => createHash('md5').update(content).digest('hex')
const arrived = () => hash(readFileSync(media.arrived(name)!.file))
/**
 * An empty array adds nothing in `flatMap`, so requests other than PUT fall out.
 */
const sentParts = () =>
  media.requests.flatMap(({ method, path }) =>
    method === 'PUT' ? Number(/partNumber=(\d+)/.exec(path)![1]) : [],
  )

/** The line is back as soon as it fails. */
function reconnect() {
  const timer = setInterval(() => window.dispatchEvent(new Event('online')), 20)
  return () => clearInterval(timer)
}

// Each row has the request to spoil, how, and the parts sent in all. A dropped part 2 goes out
// twice. Where only the answer to part 1 is lost, the storage lists that part, and it isn't sent
// again.
test.each([
  ['the second part', { method: 'PUT', path: /partNumber=2/ }, { drop: true }, [1, 2, 3, 2]],
  ['the answer to a part', { method: 'PUT', path: /partNumber=1/ }, { lose: true }, [1, 2, 3]],
  ['a busy storage', { method: 'PUT', path: /partNumber=3/ }, { status: 503 }, [1, 2, 3, 3]],
  ['the completion', { method: 'POST', path: /uploadId/ }, { drop: true }, [1, 2, 3]],
  ['the answer to the completion', { method: 'POST', path: /uploadId/ }, { lose: true }, [1, 2, 3]],
  [
    'an error after a good beginning',
    { method: 'POST', path: /uploadId/ },
    { status: 200, body: ' <Error><Code>InternalError</Code></Error>' },
    [1, 2, 3],
  ],
  [
    'the upload, which an earlier request completes',
    { method: 'POST', path: /uploadId/ },
    { status: 200, body: '<Error><Code>NoSuchUpload</Code></Error>' },
    [1, 2, 3],
  ],
])('a file arrives whole, and nothing twice, after the loss of %s', async (_, match, answer, parts) => {
  media.next(match, answer)
  const stop = reconnect()
  await upload()
  stop()
  expect(arrived()).toBe(hash(bytes))
  // Two parts are under way at once, so their order isn't fixed.
  expect(sentParts().sort()).toEqual(parts.sort())
  expect(job.onProgress).toHaveBeenLastCalledWith(bytes.length)
})

test('a device with a wrong clock takes the time from the storage', async () => {
  const { now } = Date
  // The real `now` was taken out beforehand: called through `Date`, the mock would call itself.
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => now() + 20 * 60 * 1000)
  await upload()
  clock.mockRestore()
  expect(arrived()).toBe(hash(bytes))
})

test('a file that has arrived is replaced by no other one', async () => {
  await upload()
  // Without an id the job begins a new upload to the same address.
  Object.assign(job, { file: new Blob(['other']), uploadId: undefined })
  await expect(upload()).rejects.toMatchObject({ status: 403 })
  expect(arrived()).toBe(hash(bytes))
})

test('what the storage refuses is not tried again', async () => {
  job.accessKey = 'UNKNOWN'
  await expect(upload()).rejects.toMatchObject({ status: 403 })
  // One entry means that neither the request nor the whole upload was repeated.
  expect(media.requests).toHaveLength(1)
})
