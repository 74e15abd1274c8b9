import { md5, sha256 } from 'hash-wasm'
import { isOutage, type HttpResult } from '@/services/http'
import { watchStandstill } from './connection'

/** One object of the storage, and the way to it. */
export interface StorageObject {
  address: string
  region: string
  accessKey: string
  /** Signs a text; the time stands in it, too. Rejects as requests do. */
  sign(text: string, time: string): Promise<string>
  signal: AbortSignal
}

export interface MultipartJob extends StorageObject {
  file: Blob
  /** What the storage called an upload of this file that was begun before. */
  uploadId?: string
  onBegin(uploadId: string): void
  onProgress(bytesSent: number): void
}

interface Part {
  number: number
  tag: string
  size: number
}

interface Sending {
  /** The element that the answer consists of: a page of something between us and the storage has none. */
  expects?: string
  /** Browsers read it from the disk as they send it, and leave its type to the headers. */
  body?: Blob
  headers?: Record<string, string>
  onProgress?(bytesSent: number): void
}

/** The least that the storage takes. */
const LEAST_PART = 5 * 1024 * 1024
/** As many as one answer lists. */
const MOST_PARTS = 1000
const PARTS_AT_ONCE = 2
/** What the storage calls a refusal, though the line or its own trouble brought it about. */
const passing = 'BadDigest IncompleteBody InternalError InvalidPart OperationAborted RequestTimeout SlowDown'

/** How far the storage's clock is ahead of the device's. */
let lead = 0

/** The address of an object, written as signatures need it. */
export const objectAddress = (root: string, ...names: string[]) =>
  [root, ...names.join('/').split('/').map(encode)].join('/')

/**
 * Sends what the storage doesn't have yet, and has it put the parts together. Where the line fails this rejects as a
 * request does; called again with the same `uploadId`, it goes on.
 */
export async function uploadInParts(job: MultipartJob): Promise<void> {
  const { file } = job
  const size = Math.max(LEAST_PART, Math.ceil(file.size / MOST_PARTS))
  const slices = Array.from({ length: Math.ceil(file.size / size) || 1 }, (_, index) =>
    file.slice(index * size, (index + 1) * size),
  )
  const isWhole = ({ number, size }: Part) => slices[number - 1]?.size === size

  let { uploadId } = job
  let parts = uploadId && (await listParts(job, uploadId))
  if (!uploadId || !parts) {
    // The answer to the last request may have been lost.
    if (uploadId && (await isComplete(job))) return
    const headers = { 'Content-Type': file.type || 'application/octet-stream' }
    uploadId = read(
      await ask(job, 'POST', { uploads: '' }, { headers, expects: 'InitiateMultipartUploadResult' }),
      'UploadId',
    )!
    job.onBegin(uploadId)
    parts = []
  }

  const sent = new Map(parts.filter(isWhole).map(({ number, size }) => [number, size]))
  const missing = slices.map((_, index) => index + 1).filter((number) => !sent.has(number))
  const report = () => job.onProgress([...sent.values()].reduce((sum, part) => sum + part, 0))
  report()
  let failure: unknown
  async function sendNext() {
    while (missing.length && !failure) {
      const number = missing.shift()!
      const onProgress = (bytes: number) => {
        sent.set(number, bytes)
        report()
      }
      await sendPart(job, uploadId!, number, slices[number - 1], onProgress).catch((reason) => {
        failure ??= reason
      })
    }
  }
  await Promise.all(Array.from({ length: PARTS_AT_ONCE }, sendNext))
  if (failure) throw failure

  const arrived = (await listParts(job, uploadId))?.filter(isWhole)
  if (!arrived) throw { ok: false, status: 404 } satisfies HttpResult
  if (arrived.length < slices.length) throw { ok: false } satisfies HttpResult
  const list = arrived.map(
    ({ number, tag }) => `<Part><PartNumber>${number}</PartNumber><ETag>${tag}</ETag></Part>`,
  )
  const body = new Blob([`<CompleteMultipartUpload>${list.join('')}</CompleteMultipartUpload>`])
  const headers = { 'Content-Type': 'application/xml' }
  const answer = ask(job, 'POST', { uploadId }, { body, headers, expects: 'CompleteMultipartUploadResult' })
  await answer.catch((failure: HttpResult) => {
    // An earlier request may have completed it just now. Whoever asks again will see.
    throw failure.status === 404 ? ({ ok: false } satisfies HttpResult) : failure
  })
}

/** Has the storage forget what it got of a file. */
export async function dropParts(object: StorageObject, uploadId: string): Promise<void> {
  await ask(object, 'DELETE', { uploadId })
}

/** Nothing when the storage no longer knows the upload. */
async function listParts(object: StorageObject, uploadId: string): Promise<Part[] | undefined> {
  try {
    const text = await ask(object, 'GET', { uploadId }, { expects: 'ListPartsResult' })
    return [...text.matchAll(/<Part>.*?<\/Part>/gs)]
      .map(([part]) => ({
        number: Number(read(part, 'PartNumber')),
        tag: read(part, 'ETag')!,
        size: Number(read(part, 'Size')),
      }))
      .sort((one, other) => one.number - other.number)
  } catch (failure) {
    if ((failure as HttpResult).status !== 404) throw failure
  }
}

/** Who may not list what there is gets 403 for what isn't there. */
async function isComplete(object: StorageObject): Promise<boolean> {
  try {
    await ask(object, 'HEAD')
    return true
  } catch (failure) {
    if (isOutage(failure as HttpResult)) throw failure
    return false
  }
}

/** A part is in memory only while its digest is worked out. */
async function sendPart(
  object: StorageObject,
  uploadId: string,
  number: number,
  slice: Blob,
  onProgress: (bytesSent: number) => void,
) {
  const digest = await md5(new Uint8Array(await slice.arrayBuffer()))
  const bytes = digest.replace(/../g, (byte) => String.fromCharCode(parseInt(byte, 16)))
  const headers = { 'Content-MD5': btoa(bytes) }
  await ask(object, 'PUT', { partNumber: String(number), uploadId }, { body: slice, headers, onProgress })
  onProgress(slice.size)
}

/** One request to the storage, signed anew for each try. Resolves with its answer. */
async function ask(
  object: StorageObject,
  method: string,
  query: Record<string, string> = {},
  sending: Sending = {},
): Promise<string> {
  for (let tries = 1; ; tries++) {
    const { url, headers } = await signRequest(object, method, query, sending.headers)
    const { status, text } = await send(method, url, { ...sending, headers }, object.signal)
    // It may begin to answer before it is done: then the error comes after all.
    const code = text.includes('<Error>') ? read(text, 'Code') : undefined
    const isForeign = sending.expects && !text.includes(`<${sending.expects}`)
    if (status < 300 && !code && !isForeign) return text
    const time = code === 'RequestTimeTooSkewed' && Date.parse(read(text, 'ServerTime') ?? '')
    if (time && tries === 1) lead = time - Date.now()
    else if (code ? passing.split(' ').includes(code) : status < 300) throw { ok: false } satisfies HttpResult
    else
      throw { ok: false, status: code === 'NoSuchUpload' ? 404 : Math.max(status, 400) } satisfies HttpResult
  }
}

/** Version 4 of the storage's signatures. The digest in the headers answers for the body. */
async function signRequest(
  { address, region, accessKey, sign }: StorageObject,
  method: string,
  query: Record<string, string>,
  own: Record<string, string> = {},
) {
  const time = new Date(Date.now() + lead).toISOString().replace(/[-:]|\.\d+/g, '')
  const { host, pathname, href } = new URL(address, location.href)
  const pairs = Object.entries(query).map(([name, value]) => `${encode(name)}=${encode(value)}`)
  const search = pairs.sort().join('&')
  const headers = { ...own, 'x-amz-content-sha256': 'UNSIGNED-PAYLOAD', 'x-amz-date': time }
  const signed = Object.entries({ host, ...headers })
    .map(([name, value]) => [name.toLowerCase(), value])
    .sort(([one], [other]) => (one < other ? -1 : 1))
  const names = signed.map(([name]) => name).join(';')
  const lines = signed.map((header) => header.join(':'))
  const request = [method, pathname, search, ...lines, '', names, 'UNSIGNED-PAYLOAD'].join('\n')
  const scope = `${time.slice(0, 8)}/${region}/s3/aws4_request`
  const signature = await sign(['AWS4-HMAC-SHA256', time, scope, await sha256(request)].join('\n'), time)
  const credential = `Credential=${accessKey}/${scope}, SignedHeaders=${names}, Signature=${signature}`
  return {
    url: search ? `${href}?${search}` : href,
    headers: { ...headers, Authorization: `AWS4-HMAC-SHA256 ${credential}` },
  }
}

/** Unlike `fetch`, this tells how much has been sent. */
function send(method: string, url: string, { body, headers = {}, onProgress }: Sending, signal: AbortSignal) {
  return new Promise<{ status: number; text: string }>((resolve, reject) => {
    const request = new XMLHttpRequest()
    const abort = () => request.abort()
    const standstill = watchStandstill(abort)
    request.open(method, url)
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
    request.upload.onprogress = ({ loaded }) => {
      standstill.moved()
      onProgress?.(loaded)
    }
    request.onprogress = standstill.moved
    request.onload = () => resolve({ status: request.status, text: request.responseText })
    request.onerror = request.onabort = () => reject({ ok: false } satisfies HttpResult)
    request.onloadend = () => {
      standstill.end()
      signal.removeEventListener('abort', abort)
    }
    signal.addEventListener('abort', abort)
    request.send(body)
    if (signal.aborted) abort()
  })
}

/** The first element of this name, as it was written. */
const read = (document: string, name: string) => new RegExp(`<${name}>([^<]*)`).exec(document)?.[1]

/** Stricter than `encodeURIComponent`: signatures count every character. */
function encode(text: string): string {
  return encodeURIComponent(text).replace(
    /[!'()*]/g,
    (sign) => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`,
  )
}
