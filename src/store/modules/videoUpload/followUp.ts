/*
 * Takes an upload from the arrival of its last byte to a video that can be watched.
 * onUploadComplete registers the file with the server and moves the device's copy from 'new' to
 * 'transcoding'; startCheckingTranscodingProgress then asks for the video, attaches it to its
 * place and hands over to finishUploadProcess. The steps call each other through dispatch with the
 * position in the queue, and share the queue entry, the copy on the device and the run, whose
 * signal ends the loops.
 */
import type { VideoRecord } from '@/domain/videos'
import { html } from '@/helpers/html'
import { path } from '@/helpers/path'
import { pause, persist } from '@/platform/connection'
import { keptUploads } from '@/platform/keptUploads'
import { apiClient, atInstitution, atRoot } from '@/services/clients'
import { reportFault } from '@/services/failures'
import type { ApiResource, HttpResult } from '@/services/http'
import { send } from '../../send'
import { tellOfUpload, type Context } from './queue'
import { endRun, runOf } from './runs'
import { isGone } from './transfers'

/** The last one gives up. Outages don't count. */
const REFUSALS = 4
/**
 * Also the wait after an answer that holds no video yet; such an answer doesn't count as a
 * refusal.
 */
const REGISTRATION_PAUSE = 5000
const CHECK_PAUSE = 10_000

/** Texts that were changed while the server made a video of the file. */
async function sendTexts(context: Context, index: number, signal: AbortSignal) {
  const { state, getters, commit } = context
  const { uploadId, hasUnsentTexts } = state.queue[index]
  if (!hasUnsentTexts) return
  try {
    // The entry is read again inside the callback: while this waits, editUploadDetails may have
    // sent newer texts itself and lowered the flag.
    await persist(signal, async () => {
      const { videoId, hasUnsentTexts, title, description } = state.queue[index]
      const data = { type: 'videos', attributes: { title, description } }
      const options = { ...atRoot, inBackground: true }
      if (hasUnsentTexts) await send(apiClient.put(path`videos/${videoId!}`, { data }, options))
    })
  } catch (refusal) {
    // Passed on so that the checking loop, which looks at the same signal, returns without an
    // alert.
    if (signal.aborted) throw refusal
    tellOfUpload(context, state.queue[index], 'Algo deu errado ao salvar os detalhes do vídeo.')
  }
  // Reached after a refusal too, so the user is told once and not at every check.
  commit('editUploadItem', { index, uploadItem: { hasUnsentTexts: false } })
  keptUploads(getters.getUser.id).update('transcoding', uploadId, { hasUnsentTexts: false })
}

export const followUp = {
  /** All bytes have arrived: the server makes a video of them. Who hears so twice has it done once. */
  async onUploadComplete(context: Context, index: number): Promise<void> {
    const { state, getters, commit, dispatch } = context
    const item = state.queue[index]
    if (!item || item.videoId) return
    const run = runOf(index)
    const { signal } = run.over
    // videoId is set only once the server has answered; until then isRegistering keeps a second
    // call out.
    if (run.isRegistering || signal.aborted) return
    run.isRegistering = true
    const kept = keptUploads(getters.getUser.id)
    // From here on nobody has to choose the file again, whatever becomes of the page.
    kept.update('new', item.uploadId, { hasArrived: true })
    // Set here because onUploadProgress ignores anything from 100 percent up.
    const figures = { progress: 100, bytesUploaded: item.bytesTotal, transferRate: undefined }
    commit('editUploadItem', { index, uploadItem: { ...figures, status: 'uploading', hasArrived: true } })

    let video: ApiResource | undefined
    for (let refusals = 0; !video;) {
      try {
        const { data } = await persist(signal, () => dispatch('notifyFinishedUpload', index))
        video = data?.data as ApiResource | undefined
        if (!video) await pause(REGISTRATION_PAUSE, signal)
      } catch (failure) {
        if (signal.aborted) return
        const { status } = failure as HttpResult
        if (isGone(status) && (await dispatch('renewUpload', index))) return
        // The fourth refusal ends it, after three pauses of 5 seconds. Lowering isRegistering lets
        // a later call try again.
        if (++refusals === REFUSALS) {
          run.isRegistering = false
          tellOfUpload(context, state.queue[index], 'Não foi possível verificar se o upload foi concluído.')
          return dispatch('onUploadError', { uploadIndex: index, details: failure })
        }
        await pause(REGISTRATION_PAUSE, signal).catch(() => {})
      }
    }

    // Read afresh, since the user may have edited the texts during the request. If 'A' was sent
    // and the title is 'B' by now, the server's 'A' differs and 'B' is marked as unsent. An
    // attribute missing from the answer counts as equal.
    const { title, description } = state.queue[index]
    const known: Record<string, unknown> = { title, description, ...video.attributes }
    const hasUnsentTexts = known.title !== title || known.description !== description
    const uploadItem = { status: 'transcoding', videoId: Number(video.id), hasUnsentTexts } as const
    commit('editUploadItem', { index, uploadItem })
    // Added before the other is removed, so a page closed in between leaves two copies rather than
    // none. The commit comes first because the copy needs videoId and the new status.
    kept.add('transcoding', state.queue[index])
    kept.remove('new', item.uploadId)
    await dispatch('startCheckingTranscodingProgress', index)
  },

  notifyFinishedUpload({ state }: Context, index: number): Promise<HttpResult> {
    const { uploadId, title, description, institutionId } = state.queue[index]
    const data = { type: 'videos', attributes: { upload_id: uploadId, title, description } }
    return send(apiClient.post('videos', { data }, { ...atInstitution(institutionId!), inBackground: true }))
  },

  /** Asks until the video can be watched, and puts it where it belongs. */
  async startCheckingTranscodingProgress(context: Context, index: number): Promise<void> {
    const { state, dispatch } = context
    const run = runOf(index)
    const { signal } = run.over
    if (run.isFollowed) return
    run.isFollowed = true
    for (let refusals = 0; !signal.aborted;) {
      // Tells the catch below whether the check or the attaching failed.
      let isAvailable = false
      try {
        // Before the check, as the loop ends once the video is available.
        await sendTexts(context, index, signal)
        const video = await persist(signal, () => dispatch('checkTranscodingProgress', index))
        isAvailable = video.available === true
        if (isAvailable) {
          // Read after the check: redirectUploads may have given the place another id meanwhile.
          const { relationship, institutionId } = state.queue[index]
          const attachment = { relationship: relationship!, videos: [{ id: video.id }], institutionId }
          if (relationship) await persist(signal, () => dispatch('attachVideos', attachment))
          return dispatch('finishUploadProcess', { uploadIndex: index })
        }
      } catch (failure) {
        if (signal.aborted) return
        // Both kinds of failure share this count: after three failed checks, one failed attachment
        // ends the upload as turned away.
        if (++refusals === REFUSALS) {
          reportFault(failure)
          if (isAvailable) return dispatch('finishUploadProcess', { uploadIndex: index, isTurnedAway: true })
          tellOfUpload(context, state.queue[index], 'Não foi possível verificar o status do transcoding.')
          return dispatch('onUploadError', { uploadIndex: index, details: failure })
        }
      }
      await pause(CHECK_PAUSE, signal).catch(() => {})
    }
  },

  checkTranscodingProgress({ state, dispatch }: Context, index: number): Promise<VideoRecord> {
    const { videoId, institutionId } = state.queue[index]
    return dispatch('fetchVideo', { id: videoId!, institutionId })
  },

  /** The video is in the portfolio, though its place may have turned it away. */
  finishUploadProcess(
    context: Context,
    { uploadIndex: index, isTurnedAway = false }: { uploadIndex: number; isTurnedAway?: boolean },
  ): void {
    const { state, getters, commit, dispatch } = context
    const item = state.queue[index]
    const kept = keptUploads(getters.getUser.id)
    const outcome = { status: 'finished', isTurnedAway } as const
    commit('editUploadItem', { index, uploadItem: outcome })
    // The copy and the run stay, because cancelUploadItem removes the entry later and would return
    // early if the signal were aborted.
    if (isTurnedAway) {
      kept.update('transcoding', item.uploadId, outcome)
      return tellOfUpload(context, item, 'Erro ao adicionar vídeo.')
    }
    kept.remove('transcoding', item.uploadId)
    endRun(runOf(index))
    // It would hide that another one has failed.
    if (getters.getAlerts[0]?.context === 'error') return
    // Empty when the upload belongs to the current institution; the sentence then names no place.
    const institution = getters.getUploadInstitution(item)
    const place = institution && html` para <strong>${institution}</strong>`
    void dispatch('newAlert', { context: 'success', html: `Seu upload${place} foi concluído com sucesso.` })
  },
}
