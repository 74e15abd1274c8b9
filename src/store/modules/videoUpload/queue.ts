import {
  canResume,
  convertUploadIdToUploadIndex,
  createUploadItem,
  extensionOf,
  isInProgress,
  isSamePlace,
  isSameUpload,
  isUnsent,
  isVideoFile,
  keptIdOf,
  needsFile,
  restoreUpload,
  type PhoneFile,
  type UploadQueueItem,
  type UploadRelationship,
} from '@/domain/uploads'
import { html } from '@/helpers/html'
import { sameId } from '@/helpers/ids'
import { path } from '@/helpers/path'
import { createTurns } from '@/helpers/turns'
import { backgroundUploader } from '@/platform/backgroundUploader'
import { persist } from '@/platform/connection'
import { crashReporter } from '@/platform/crashReporter'
import { isIos, isShell } from '@/platform/device'
import { keptUploads } from '@/platform/keptUploads'
import { apiClient, atInstitution, atRoot } from '@/services/clients'
import type { ApiResource, HttpResult } from '@/services/http'
import { ask, send } from '../../send'
import type { RootContext } from '../../typing'
import type { State } from '.'
import { createRun, endRun, hold, isHeld, runOf, setRun } from './runs'

export type Context = RootContext<State>

interface ChosenVideo {
  file: File | PhoneFile
  /** Where it goes: only into the user's portfolio without one. */
  relationship?: UploadRelationship | null
  title?: string
  description?: string
  /** The current one, unless an upload of another one is taken up again. */
  institutionId?: number | string | null
}

/** An alert names so many videos, and counts the others. */
const NAMES = 5

/** Says what went wrong, and with which of fifty videos. Only the newest alert is shown, so it tells of them all. */
export function tellOfUpload({ getters, dispatch }: Context, item: UploadQueueItem, text: string) {
  const institution = getters.getUploadInstitution(item)
  const name = html`<strong>${item.title}</strong>${institution && ` (${institution})`}`
  const told = getters.getAlerts.flatMap((alert) => (alert.html.startsWith(text) ? alert.html : [])).reverse()
  const beginning = told.length ? `${told.at(-1)},` : text
  const message =
    told.length < NAMES ? `${beginning} ${name}` : `${told[NAMES - 1]} e mais ${told.length - NAMES + 1}`
  void dispatch('newAlert', { context: 'error', html: message })
}

/** In the current institution: another one can have a place of that name. */
const isOnWayTo = (
  { getCurrentInstitution }: Context['getters'],
  { relationship, institutionId }: UploadQueueItem,
  place: Pick<UploadRelationship, 'type' | 'id' | 'data'>,
) => isSamePlace(relationship, place) && sameId(institutionId, getCurrentInstitution.id)

/**
 * Nobody holds an interrupted upload: the tab that goes on with it takes it. Where another one has done so, or has ended
 * it, its row goes.
 */
export async function takeInterrupted({ state, getters, commit }: Context, index: number): Promise<boolean> {
  const run = runOf(index)
  const keptId = keptIdOf(state.queue[index])
  const isMine = await hold(run, keptId)
  if (run.over.signal.aborted) return false
  const copy = keptUploads(getters.getUser.id)
    .get('new')
    .find(({ uploadId }) => sameId(uploadId, keptId))
  if (!isMine || !copy) {
    endRun(run)
    commit('removeUploadItem', index)
    return false
  }
  // Another tab may have gone on with it meanwhile.
  const { uploadId, status } = state.queue[index]
  commit('editUploadItem', { index, uploadItem: { ...copy, uploadId, status } })
  return true
}

/** Fifty chosen files leave room for whatever else the user asks of the server. */
const inSlotTurn = createTurns(2)

/** One restoration at a time, or two would take up the same upload. */
let restoring: Promise<unknown> = Promise.resolve()

/** Takes up what the device keeps of the user's uploads, as far as it isn't here yet and no other tab works on it. */
async function takeUpKept({ state, getters, commit, dispatch }: Context) {
  const { id } = getters.getUser
  const { id: institutionId } = getters.getCurrentInstitution
  const kept = keptUploads(id)
  const copies = () => [...kept.get('transcoding'), ...kept.get('new')]
  state.queue.forEach((item, index) => {
    const isKept = () => kept.get('new').some(({ uploadId }) => sameId(uploadId, keptIdOf(item)))
    // Another tab has ended it.
    if (needsFile(item) && !isKept()) commit('removeUploadItem', index)
  })
  for (const found of copies()) {
    const { uploadId } = found
    const run = createRun()
    if (convertUploadIdToUploadIndex(state.queue, uploadId!) >= 0) continue
    const isFree = needsFile(restoreUpload(found)) ? !(await isHeld(uploadId)) : await hold(run, uploadId)
    if (!isFree) continue
    // The tab that had it may have finished it just now.
    const copy = copies().find((copy) => copy.uploadId === uploadId)
    if (!copy || getters.getUser.id !== id) {
      endRun(run)
      continue
    }
    const index = state.queue.length
    setRun(index, run)
    // Older copies name no institution.
    commit('setUploadsFromLocalStorage', [{ ...copy, institutionId: copy.institutionId ?? institutionId }])
    if (copy.status === 'transcoding') void dispatch('startCheckingTranscodingProgress', index)
    else if (copy.hasArrived) void dispatch('onUploadComplete', index)
    // A phone still has the file. What its uploader has taken already goes on there.
    else if (state.queue[index].uploadId === null) void dispatch('resumeUpload', index)
  }
}

export const queue = {
  /** Brings back what an earlier page left. Never rejects. */
  async recoverUploadsFromLocalStorage(context: Context): Promise<void> {
    restoring = restoring.then(() => takeUpKept(context)).catch((error) => crashReporter.notify(error))
    await restoring
  },

  /** Resolves with the entry of the queue. A file of a format that no video has is refused, and told of. */
  async startUploadProcess(
    { state, getters, commit, dispatch }: Context,
    { file, ...details }: ChosenVideo,
  ): Promise<UploadQueueItem> {
    if (!isVideoFile(file.name)) {
      const refusal = html`O formato <strong>.${extensionOf(file.name)}</strong> não é suportado.`
      // Only the newest alert is shown.
      const told = getters.getAlerts.find((alert) => alert.html.startsWith('O formato'))?.html ?? ''
      const message = told.includes(refusal) ? told : `${told} ${refusal}`.trim()
      void dispatch('newAlert', { context: 'warning', html: message })
      throw file
    }
    const { id } = getters.getCurrentInstitution
    const userId = getters.getUser.id
    await dispatch('recoverUploadsFromLocalStorage')
    if (getters.getUser.id !== userId) throw file

    const item = createUploadItem(file, { ...details, institutionId: details.institutionId ?? id })
    const isUnderway = (known: UploadQueueItem) =>
      (isInProgress(known) && known.status !== 'canceling') ||
      known.status === 'transcoding' ||
      (!isShell && known.status === 'interrupted')
    const known = state.queue.findIndex((other) => isUnderway(other) && isSameUpload(other, item))
    if (known >= 0) {
      const { title = '', description = '' } = details
      const texts = {
        ...(title && { title }),
        ...(description && { description }),
        ...((title || description) && { hasUnsentTexts: true }),
      }
      commit('editUploadItem', { index: known, uploadItem: texts })
      keptUploads(userId).update('new', keptIdOf(state.queue[known]), texts)
      runOf(known).file ??= file
      if (canResume(state.queue[known])) void dispatch('resumeUpload', known)
      return state.queue[known]
    }

    // It takes the place of the one that has failed.
    const failed = state.queue.findIndex((other) => other.status === 'error' && isSameUpload(other, item))
    if (failed >= 0) void dispatch('cancelUploadItem', failed)

    const index = state.queue.length
    runOf(index).file = file
    commit('saveNewUploadItem', item)
    void dispatch('createUpload', index)
    return state.queue[index]
  },

  /** Has the server make a place for the file, and sends it there. */
  async createUpload(context: Context, index: number): Promise<void> {
    const { state, getters, commit, dispatch } = context
    const run = runOf(index)
    const { signal } = run.over
    const { fileSize, fileName, provider, institutionId, localId } = state.queue[index]
    const kept = keptUploads(getters.getUser.id)
    const attributes = { file_size: fileSize, file_name: fileName, vimeo: provider === 'vimeo' }
    const options = { ...atInstitution(institutionId!), inBackground: true }
    const request = () => ask(apiClient.post('uploads', { data: { type: 'uploads', attributes } }, options))
    try {
      await hold(run, localId!)
      signal.throwIfAborted()
      kept.add('new', state.queue[index])
      const { data } = await inSlotTurn(signal, () => persist(signal, request))
      const { id, attributes: slot = {} } = data.data as ApiResource
      const uploadItem = {
        uploadId: Number(id),
        signedUrl: slot.signed_url,
        signedPost: data.meta?.presigned_post,
        outputFileName: provider === 'vimeo' ? fileName : slot.output_file_name,
        vimeoUploadLink: provider === 'vimeo' ? slot.vimeo_upload_link : null,
      } as Partial<UploadQueueItem>
      await hold(run, uploadItem.uploadId!)
      signal.throwIfAborted()
      commit('editUploadItem', { index, uploadItem })
      kept.add('new', state.queue[index])
      kept.remove('new', localId!)
    } catch (failure) {
      if (signal.aborted) return
      tellOfUpload(context, state.queue[index], 'Não foi possível solicitar o upload.')
      return dispatch('onUploadError', { uploadIndex: index, details: failure })
    }
    await dispatch('initializeUploadClient', index)
  },

  onUploadStarted({ state, commit }: Context, { uploadIndex: index }: { uploadIndex: number }): void {
    if (state.queue[index].status === 'waiting') {
      commit('editUploadItem', { index, uploadItem: { status: 'initiated' } })
    }
  },

  /** `progress` is a part of 1. */
  onUploadProgress(
    { state, getters, commit }: Context,
    {
      uploadIndex: index,
      progress,
      awsUploadId,
      ...figures
    }: { uploadIndex: number; progress: number } & Partial<
      Pick<UploadQueueItem, 'awsUploadId' | 'bytesTotal' | 'bytesUploaded' | 'transferRate'>
    >,
  ): void {
    const item = state.queue[index]
    // 0.29 * 100 is a little less than 29.
    const percent = Math.floor(progress * 100 + 1e-6)
    if (!item || !isUnsent(item) || percent >= 100) return
    const uploadItem: Partial<UploadQueueItem> = { ...figures, status: 'uploading', progress: percent }
    if (awsUploadId && !item.awsUploadId) {
      uploadItem.awsUploadId = awsUploadId
      keptUploads(getters.getUser.id).update('new', item.uploadId, { status: 'uploading', awsUploadId })
    }
    commit('editUploadItem', { index, uploadItem })
  },

  /** The upload has failed for good, and stays to tell so. Only a phone still has the file, and can send it again. */
  onUploadError(
    { state, getters, commit }: Context,
    { uploadIndex: index, details }: { uploadIndex: number; details?: unknown },
  ): void {
    const item = state.queue[index]
    // The phone reports as an error that it was stopped, too.
    if (!item || runOf(index).over.signal.aborted) return
    commit('editUploadItem', { index, uploadItem: { status: 'error' } })
    const secret = { signedUrl: undefined, signedPost: undefined, vimeoUploadLink: undefined }
    const reason = details instanceof Error ? String(details) : details
    crashReporter.notify(new Error(JSON.stringify({ uploadItem: { ...item, ...secret }, details: reason })))
    keptUploads(getters.getUser.id).update(item.videoId ? 'transcoding' : 'new', keptIdOf(item), {
      status: 'error',
    })
  },

  /** Forgets an upload here and on the device. */
  removeLocalUploadItem({ state, getters, commit }: Context, index: number): boolean {
    const item = state.queue[index]
    if (!item) return false
    const kept = keptUploads(getters.getUser.id)
    kept.remove('new', keptIdOf(item))
    kept.remove('transcoding', item.uploadId)
    endRun(runOf(index))
    commit('removeUploadItem', index)
    return true
  },

  /** At once; only the phone's uploader has to agree. */
  async cancelUploadItem(context: Context, index: number): Promise<boolean> {
    const { state, commit, dispatch } = context
    const item = state.queue[index]
    if (!item) return false
    const { signal } = runOf(index).over
    // It is gone already.
    if (signal.aborted) return true
    commit('editUploadItem', { index, uploadItem: { status: 'canceling', prevStatus: item.status } })
    if (needsFile(item) && !(await takeInterrupted(context, index))) return true
    const isWithPhone = backgroundUploader && item.provider === 'aws' && item.uploadId !== null
    if (isWithPhone && !item.hasArrived && !item.videoId) {
      try {
        await backgroundUploader!.remove(String((!isIos && item.awsUploadId) || item.uploadId))
      } catch (failure) {
        if (item.status === 'uploading' && !signal.aborted) {
          tellOfUpload(context, item, 'Não foi possível cancelar o upload')
          crashReporter.notify(new Error(JSON.stringify(failure)))
          // It may have arrived meanwhile.
          if (state.queue[index].status === 'canceling') {
            commit('editUploadItem', { index, uploadItem: { status: 'uploading' } })
          }
          throw failure
        }
      }
      // Another user's upload may stand there by now.
      if (signal.aborted) return true
    } else if (item.partsUploadId && !item.hasArrived) void dispatch('dropSentParts', item)
    return dispatch('removeLocalUploadItem', index)
  },

  /** What a place has turned away is remembered until then. */
  clearFinishedUploadItems({ state, commit, dispatch }: Context): void {
    state.queue.forEach((item, index) => item.isTurnedAway && void dispatch('cancelUploadItem', index))
    commit('clearFinishedUploadItems')
  },

  /** What a place had turned away at first stands there by now: it was added here, or on another device. */
  clearBelatedUploads(
    { state, getters, dispatch }: Context,
    { videoIds, ...place }: Pick<UploadRelationship, 'type' | 'id' | 'data'> & { videoIds: number[] },
  ): void {
    state.queue.forEach((item, index) => {
      const isBelated = item.status === 'finished' && item.isTurnedAway && videoIds.includes(item.videoId!)
      if (isBelated && isOnWayTo(getters, item, place)) void dispatch('cancelUploadItem', index)
    })
  },

  async cancelAllUploadItems({ state, dispatch }: Context): Promise<void> {
    const running = [...state.queue.keys()].filter((index) =>
      ['waiting', 'initiated', 'uploading'].includes(state.queue[index].status),
    )
    if (!running.length) {
      return dispatch('newAlert', { context: 'warning', html: 'Não há nenhum upload em andamento.' })
    }
    await Promise.allSettled(running.map((index) => dispatch('cancelUploadItem', index)))
  },

  /** Sends the file of an entry again, from the start and to the same place. */
  async startNewUploadWithSameFile({ state, dispatch }: Context, index: number): Promise<void> {
    const { fileName, fileSize, fileFullPath, fileType, ...details } = state.queue[index]
    const description = { name: fileName, size: fileSize, fullPath: fileFullPath, type: fileType }
    const { file = description } = runOf(index)
    const { title, relationship, institutionId } = details
    await dispatch('cancelUploadItem', index)
    await dispatch('startUploadProcess', {
      file,
      title,
      description: details.description,
      relationship,
      institutionId,
    })
  },

  /** Resolves with the server's answer. Texts of a video that isn't there yet are kept, and go along with it. */
  async editUploadDetails(
    { state, getters, commit, dispatch }: Context,
    {
      uploadIndex: index,
      newUploadItem,
    }: { uploadIndex: number; newUploadItem: Pick<UploadQueueItem, 'title' | 'description'> },
  ): Promise<HttpResult | undefined> {
    const { videoId } = state.queue[index]
    const { title, description } = newUploadItem
    const texts = { title, description }
    let result: HttpResult | undefined
    try {
      if (videoId) {
        const data = { type: 'videos', attributes: texts }
        result = await send(apiClient.put(path`videos/${videoId}`, { data }, atRoot))
      }
    } catch (failure) {
      void dispatch('tellFailure', {
        message: 'Algo deu errado ao salvar os detalhes do vídeo.',
        failure,
      })
      throw failure
    }
    // What waited to be sent is older.
    const known = videoId && { hasUnsentTexts: false }
    commit('editUploadItem', { index, uploadItem: { ...newUploadItem, ...known } })
    if (videoId) {
      commit('updateVideoDetailsFromList', { videoId, ...texts })
      commit('editMediaFromTimeline', { mediumId: videoId, ...texts })
    }
    keptUploads(getters.getUser.id).update(videoId ? 'transcoding' : 'new', keptIdOf(state.queue[index]), {
      ...texts,
      ...known,
    })
    void dispatch('newAlert', {
      context: 'success',
      html: 'Os detalhes do vídeo foram alterados com sucesso.',
    })
    return result
  },

  /** A place has another id by now: what is on its way there, here or kept by the device, finds it. */
  redirectUploads(
    { state, getters, commit }: Context,
    { from, to, ...place }: Pick<UploadRelationship, 'type' | 'data'> & Record<'from' | 'to', string>,
  ): void {
    const redirect = (item: UploadQueueItem) =>
      isOnWayTo(getters, item, { ...place, id: from }) ? { ...item.relationship!, id: to } : undefined
    state.queue.forEach((item, index) => {
      const relationship = redirect(item)
      if (relationship) commit('editUploadItem', { index, uploadItem: { relationship } })
    })
    const kept = keptUploads(getters.getUser.id)
    for (const stage of ['new', 'transcoding'] as const)
      for (const copy of kept.get(stage)) {
        const relationship = redirect(copy)
        if (relationship) kept.update(stage, copy.uploadId, { relationship })
      }
  },
}
