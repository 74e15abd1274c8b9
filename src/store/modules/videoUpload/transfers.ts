import { isUnsent, needsFile, type UploadQueueItem } from '@/domain/uploads'
import { writeBytes } from '@/helpers/numbers'
import { createTurns } from '@/helpers/turns'
import { backgroundUploader } from '@/platform/backgroundUploader'
import { persist } from '@/platform/connection'
import { isShell } from '@/platform/device'
import { keptUploads } from '@/platform/keptUploads'
import type { StorageObject } from '@/platform/multipartUpload'
import { settings } from '@/platform/settings'
import { shell, type UploadOrder } from '@/platform/shell'
import { atInstitution } from '@/services/clients'
import type { HttpResult } from '@/services/http'
import { monitorFailedResponse } from '../../monitor'
import { takeInterrupted, tellOfUpload, type Context } from './queue'
import { runOf } from './runs'

/** Of the six connections that a browser opens to the storage, two stay free for pictures: each file takes two. */
const inTransferTurn = createTurns(2)

const REPORT_PAUSE = 300
const SIGNER_PATIENCE = 30_000

/** Has the server sign a request to the storage. Its answer is the signature alone, as plain text. */
async function requestSignature(
  context: Context,
  { institutionId }: UploadQueueItem,
  text: string,
  time: string,
): Promise<string> {
  const controller = new AbortController()
  const timer = setTimeout(() => controller.abort(), SIGNER_PATIENCE)
  const query = new URLSearchParams({ to_sign: text, datetime: time })
  const token = `Bearer ${context.getters.getToken}`
  const headers = {
    'Content-Type': 'application/vnd.api+json',
    Accept: 'application/vnd.quenmar.v1',
    Authorization: token,
  }
  try {
    const address = `${atInstitution(institutionId!).baseUrl}/uploads/signer_url?${query}`
    const response = await fetch(address, { headers, signal: controller.signal })
    const signature = await response.text()
    // Something between us and the server may answer with a page of its own.
    if (response.ok && /^[0-9a-f]{64}$/.test(signature)) return signature
    const result = { ok: false, status: response.ok ? undefined : response.status }
    monitorFailedResponse(context)(result, token)
    throw result
  } catch (failure) {
    throw failure instanceof Error ? ({ ok: false } satisfies HttpResult) : failure
  } finally {
    clearTimeout(timer)
  }
}

/** Code that can't be loaded is an outage like any other. */
const load = <T>(module: Promise<T>) =>
  module.catch(() => {
    throw { ok: false } satisfies HttpResult
  })

/** Tells the queue of the bytes a few times a second, however often it hears of them. */
function createReporter({ dispatch }: Context, index: number, bytesTotal: number, signal: AbortSignal) {
  let last = { time: -Infinity, bytes: 0 }
  let speed: number | undefined
  return (bytesUploaded: number, hasRate = false) => {
    // Other clocks are set right in the middle.
    const time = performance.now()
    if (signal.aborted || time - last.time < REPORT_PAUSE) return
    if (hasRate && last.time > 0) {
      const latest = (1000 * Math.max(0, bytesUploaded - last.bytes)) / (time - last.time)
      speed = speed === undefined ? latest : 0.9 * speed + 0.1 * latest
    }
    last = { time, bytes: bytesUploaded }
    const transferRate = speed === undefined ? undefined : `${writeBytes(speed)}/s`
    const progress = bytesUploaded / (bytesTotal || 1)
    void dispatch('onUploadProgress', {
      uploadIndex: index,
      progress,
      bytesTotal,
      bytesUploaded,
      transferRate,
    })
  }
}

/** The other side no longer knows what it is asked for. */
export const isGone = (status?: number) => status === 404 || status === 410

type Send = (file: File, signal: AbortSignal, report: ReturnType<typeof createReporter>) => Promise<void>

/** What every file goes through that this page sends itself: its turn, the bad line, the end. */
async function transfer(context: Context, index: number, send: Send) {
  const { state, dispatch } = context
  const run = runOf(index)
  run.transfer?.abort()
  const { signal } = (run.transfer = new AbortController())
  try {
    await inTransferTurn(signal, async () => {
      await dispatch('onUploadStarted', { uploadIndex: index })
      const { fileFullPath } = state.queue[index]
      const file = run.file instanceof File ? run.file : await shell!.readFile(fileFullPath)
      const report = createReporter(context, index, file.size, signal)
      await persist(signal, () => send(file, signal, report))
    })
  } catch (failure) {
    if (signal.aborted) return
    if (isGone(Object(failure).status) && (await dispatch('renewUpload', index))) return
    tellOfUpload(context, state.queue[index], 'Não foi possível enviar o seu vídeo')
    return dispatch('onUploadError', { uploadIndex: index, details: failure })
  }
  await dispatch('onUploadComplete', index)
}

async function objectOf(
  context: Context,
  item: UploadQueueItem,
  signal: AbortSignal,
): Promise<StorageObject> {
  if (!settings.S3_URL) throw new Error('The setting S3_URL is missing.')
  const { objectAddress } = await load(import('@/platform/multipartUpload'))
  return {
    address: objectAddress(settings.S3_URL, settings.S3_BUCKET, item.outputFileName!),
    region: settings.S3_REGION,
    accessKey: settings.AWS_KEY,
    sign: (text, time) => requestSignature(context, item, text, time),
    signal,
  }
}

function orderOf({ uploadId, signedPost, fileFullPath, fileType }: UploadQueueItem): UploadOrder {
  return {
    id: String(uploadId),
    url: signedPost!.url,
    bucket: settings.S3_BUCKET,
    filePath: fileFullPath,
    fileField: 'file',
    parameters: { ContentType: fileType, ...signedPost!.fields },
    notificationTitle: 'Enviando vídeo...',
  }
}

export const transfers = {
  /** Sends the file of an entry that has its place: what the other side has already isn't sent again. */
  async initializeUploadClient({ state, dispatch }: Context, index: number): Promise<void> {
    const { provider } = state.queue[index]
    if (provider === 'vimeo') return dispatch('initializeTusClient', index)
    return dispatch(isShell ? 'initializeNativeUpload' : 'initializeMultipartUpload', index)
  },

  async initializeMultipartUpload(context: Context, index: number): Promise<void> {
    const { state, getters, commit } = context
    const kept = keptUploads(getters.getUser.id)
    await transfer(context, index, async (file, signal, report) => {
      const { uploadInParts } = await load(import('@/platform/multipartUpload'))
      const item = state.queue[index]
      await uploadInParts({
        ...(await objectOf(context, item, signal)),
        file,
        uploadId: item.partsUploadId,
        onBegin(partsUploadId) {
          if (signal.aborted) return
          commit('editUploadItem', { index, uploadItem: { partsUploadId } })
          kept.update('new', item.uploadId, { partsUploadId })
        },
        onProgress: (bytes) => report(bytes, true),
      })
    })
  },

  async initializeTusClient(context: Context, index: number): Promise<void> {
    await transfer(context, index, async (file, signal, onProgress) => {
      const { uploadToHost } = await load(import('@/platform/tusUpload'))
      const { vimeoUploadLink, outputFileName } = context.state.queue[index]
      await uploadToHost({ file, address: vimeoUploadLink!, name: outputFileName!, signal, onProgress })
    })
  },

  /** The phone sends it by itself, also while the app sleeps. */
  initializeNativeUpload(context: Context, index: number): void {
    const { state, dispatch } = context
    try {
      backgroundUploader!.start(orderOf(state.queue[index]))
      void dispatch('onUploadStarted', { uploadIndex: index })
    } catch (failure) {
      tellOfUpload(context, state.queue[index], 'Não foi possível iniciar o upload.')
      void dispatch('onUploadError', { uploadIndex: index, details: failure })
    }
  },

  /** The place of a file is no longer known: once it gets another one, and begins anew. False where it can't. */
  async renewUpload({ state, getters, commit, dispatch }: Context, index: number): Promise<boolean> {
    const run = runOf(index)
    const { uploadId, fileFullPath } = state.queue[index]
    if (run.isRenewed || !(run.file || fileFullPath)) return false
    run.isRenewed = true
    run.isRegistering = false
    keptUploads(getters.getUser.id).remove('new', uploadId)
    const fresh = { uploadId: null, partsUploadId: undefined, hasArrived: false, progress: 0 }
    commit('editUploadItem', { index, uploadItem: { ...fresh, status: 'waiting' } })
    void dispatch('createUpload', index)
    return true
  },

  /** Has the storage forget what it got of a cancelled file; nobody waits for that. */
  async dropSentParts(context: Context, item: UploadQueueItem): Promise<void> {
    try {
      const { dropParts } = await import('@/platform/multipartUpload')
      await dropParts(await objectOf(context, item, new AbortController().signal), item.partsUploadId!)
    } catch {
      // It forgets them by itself after some days.
    }
  },

  async pauseUpload(context: Context, index: number): Promise<boolean> {
    const { state, commit } = context
    const item = state.queue[index]
    if (!item) return false
    const run = runOf(index)
    try {
      if (isShell && item.provider === 'aws') await backgroundUploader!.pause(item.awsUploadId!)
      else run.transfer?.abort()
    } catch {
      tellOfUpload(context, item, 'Não foi possível pausar o envio.')
      return false
    }
    // Meanwhile its end may have come, or that of the session.
    if (run.over.signal.aborted || !isUnsent(state.queue[index])) return false
    commit('editUploadItem', { index, uploadItem: { status: 'paused' } })
    return true
  },

  /** False where there is nothing to go on with: `needsFile` tells when the user has to choose the file again. */
  async resumeUpload(context: Context, index: number): Promise<boolean> {
    const { state, commit, dispatch } = context
    const item = state.queue[index]
    if (!item || (!runOf(index).file && !item.fileFullPath)) return false
    commit('editUploadItem', { index, uploadItem: { status: 'resuming' } })
    if (needsFile(item) && !(await takeInterrupted(context, index))) return false
    if (item.uploadId === null) void dispatch('createUpload', index)
    else if (!isShell || item.provider !== 'aws') void dispatch('initializeUploadClient', index)
    else {
      try {
        await backgroundUploader!.resume({ ...orderOf(item), awsUploadId: item.awsUploadId! })
      } catch (failure) {
        await dispatch('onUploadError', { uploadIndex: index, details: failure })
      }
    }
    return true
  },
}
