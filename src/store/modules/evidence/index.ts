import type { EvidenceComment, EvidenceVideo } from '@/domain/evidenceComments'
import type { UploadQueueItem } from '@/domain/uploads'
import { sameId } from '@/helpers/ids'
import { latest } from '@/helpers/latest'
import { path } from '@/helpers/path'
import { plainText } from '@/helpers/plainText'
import { storageKey } from '@/helpers/storageKey'
import { apiClient, atInstitution } from '@/services/clients'
import type { ApiDocument, HttpResult } from '@/services/http'
import { normalizeDocument, type NormalizedIndex } from '@/services/jsonApi'
import { fetchInto } from '../../fetchInto'
import { ofProcess, writeToProcess } from '../../ofProcess'
import { ask, send } from '../../send'
import { createOnce, sendRemoval } from '../../sharedRecords'
import type { ModuleContext, RootGetters } from '../../typing'
import { attachActions, type Attachment } from '../videoUpload/attachVideos'
import { byMoment, readComment, readVideos } from './documents'

type Id = number | string

export interface EvidenceAttachment {
  id: string
  attributes: { title: string; description: string; s3Url?: string; fileName: string }
}

interface State {
  evidence: { attachments?: Record<string, EvidenceAttachment> }
  /** The oldest comes first. */
  videoList: EvidenceVideo[]
}

/** A comment as it is sent. */
interface CommentBody {
  text: string
  /** In milliseconds. */
  commentedAt: number
  criterionIds: readonly Id[]
  kind: string
}

interface CommentPlace {
  evidenceId: Id
  videoId: Id
}

interface AttachmentBody {
  title: string
  description: string
  file_name: string
}

/** What was said meanwhile may be missing in what is being read. */
const videos = latest()
const files = latest()

type Change = (comments: EvidenceComment[]) => EvidenceComment[]

/** The list stays the same, and whoever shows it goes on with the same video. */
function changeComments(state: State, videoId: Id, change: Change) {
  const video = state.videoList.find(({ id }) => sameId(id, videoId))
  if (video) video.comments = change(video.comments).sort(byMoment)
  videos.change()
}

const without = (id: Id) => (comments: EvidenceComment[]) =>
  comments.filter((comment) => !sameId(comment.id, id))

const mutations = {
  setEvidence: (state: State, index: NormalizedIndex) => void (state.evidence = index as State['evidence']),
  putAttachment({ evidence }: State, attachment: EvidenceAttachment) {
    evidence.attachments = { ...evidence.attachments, [attachment.id]: attachment }
    files.change()
  },
  removeAttachment({ evidence }: State, id: Id) {
    delete evidence.attachments?.[id]
    files.change()
  },

  setVideos(state: State, index: NormalizedIndex) {
    state.videoList = readVideos(index)
    videos.change()
  },
  removeVideos(state: State, ids: Id[]) {
    state.videoList = state.videoList.filter((video) => !ids.some((id) => sameId(id, video.id)))
    videos.change()
  },
  putVideoComment: (state: State, { videoId, comment }: { videoId: Id; comment: EvidenceComment }) =>
    changeComments(state, videoId, (comments) => [...without(comment.id)(comments), comment]),
  removeVideoComment: (state: State, { videoId, commentId }: { videoId: Id; commentId: Id }) =>
    changeComments(state, videoId, without(commentId)),
}

/** It is named, for types that are worked out would go round in a circle. */
type Answer = HttpResult & { data: ApiDocument }

type Context = ModuleContext<State, object, typeof mutations>

const include = 'comments.criteria,comments.author'

const commentsPath = ({ evidenceId, videoId }: CommentPlace) =>
  path`evidences/${evidenceId}/videos/${videoId}/comments`

const writeComment = ({ text, commentedAt, criterionIds, kind }: Partial<CommentBody>) => ({
  data: { attributes: { text, commented_at: commentedAt, criterion_ids: criterionIds, kind } },
})

async function takeComment(
  context: Context,
  { videoId }: CommentPlace,
  request: Promise<HttpResult>,
): Promise<Answer> {
  const result = await writeToProcess(context, ask(request))
  const index = normalizeDocument(result.data)
  const [record] = Object.values(index.comments ?? {})
  context.commit('putVideoComment', { videoId, comment: readComment(record, index) })
  return result
}

async function takeAttachment(context: Context, request: Promise<HttpResult>): Promise<Answer> {
  const result = await writeToProcess(context, ask(request))
  const [attachment] = Object.values(normalizeDocument(result.data).attachments ?? {})
  context.commit('putAttachment', attachment as unknown as EvidenceAttachment)
  return result
}

type NewComment = CommentPlace & { payload: CommentBody }

const updateComment = (
  context: Context,
  { payload, commentId, ...place }: CommentPlace & { payload: Partial<CommentBody>; commentId: Id },
): Promise<Answer> =>
  takeComment(
    context,
    place,
    apiClient.put(
      `${commentsPath(place)}${path`/${commentId}`}?include=criteria,author`,
      writeComment(payload),
    ),
  )

function createComment(context: Context, { payload, ...place }: NewComment): Promise<Answer> {
  const { state, rootGetters } = context
  const find = (list: EvidenceVideo[]) => list.find(({ id }) => sameId(id, place.videoId))?.comments ?? []
  return createOnce(context, {
    place: commentsPath(place),
    known: find(state.videoList),
    async read() {
      const { data } = await ask(apiClient.get(path`evidences/${place.evidenceId}/videos`, { include }))
      return find(readVideos(normalizeDocument(data)))
    },
    isMade: ({ attributes: { authorId, commentedAt, text } }) =>
      sameId(authorId, rootGetters.getUser.id) &&
      commentedAt === payload.commentedAt &&
      plainText(text) === plainText(payload.text),
    make: () =>
      takeComment(
        context,
        place,
        apiClient.post(`${commentsPath(place)}?include=criteria,author`, writeComment(payload)),
      ),
    takeOver: ({ id: commentId }) => updateComment(context, { ...place, commentId, payload }),
  })
}

const attachmentsPath = (evidenceId: Id) => path`evidences/${evidenceId}/attachments`

interface NewAttachment {
  evidenceId: Id
  params: AttachmentBody
}

const updateAttachment = (
  context: Context,
  { evidenceId, attachmentId, params }: NewAttachment & { attachmentId: Id },
): Promise<Answer> =>
  takeAttachment(
    context,
    apiClient.put(attachmentsPath(evidenceId) + path`/${attachmentId}`, { data: { attributes: params } }),
  )

const createAttachment = (context: Context, { evidenceId, params }: NewAttachment): Promise<Answer> =>
  createOnce(context, {
    place: attachmentsPath(evidenceId),
    known: Object.values(context.state.evidence.attachments ?? {}),
    async read() {
      const { data } = await ask(apiClient.get(path`evidences/${evidenceId}`, { include: 'media' }))
      return Object.values((normalizeDocument(data) as State['evidence']).attachments ?? {})
    },
    // Each file that is sent has a name of its own.
    isMade: ({ attributes: { s3Url = '' } }) => storageKey(s3Url) === params.file_name,
    make: () =>
      takeAttachment(context, apiClient.post(attachmentsPath(evidenceId), { data: { attributes: params } })),
    takeOver: ({ id: attachmentId }) => updateAttachment(context, { evidenceId, attachmentId, params }),
  })

attachActions['evidence/saveVideos'] = (dispatch, attachment) => dispatch('evidence/saveVideos', attachment)

const evidenceOf = ({ getGrowthStages }: RootGetters) =>
  getGrowthStages.find(({ type }) => type === 'evidences')

/** The classroom observation of the open process: its videos, what is said of them, and its files. */
export default {
  namespaced: true as const,
  belongsTo: 'process' as const,

  state: (): State => ({ evidence: {}, videoList: [] }),

  getters: {
    getEvidence: (state: State) => state.evidence,
    getVideos: (state: State) => state.videoList,
    /** Those on their way to it, also if they stand still. */
    uploads: (_: State, __: object, ___: object, rootGetters: RootGetters): UploadQueueItem[] => {
      const id = evidenceOf(rootGetters)?.id
      return rootGetters.getVideoUploadQueue.filter(
        ({ relationship }) => relationship?.type === 'evidence' && sameId(relationship.id, id),
      )
    },
    totalUploads: (_: State, { uploads }: { uploads: UploadQueueItem[] }): number =>
      uploads.filter(({ status }) => ['waiting', 'initiated', 'uploading', 'transcoding'].includes(status))
        .length,
  },

  mutations,

  actions: {
    fetchEvidence: ofProcess(
      fetchInto(
        mutations,
        'setEvidence',
        (document) => normalizeDocument(document),
        (id: Id) => [path`evidences/${id}`, { include: 'media' }],
        files,
      ),
    ),

    fetchVideos: ofProcess(
      fetchInto(
        mutations,
        'setVideos',
        (document) => normalizeDocument(document),
        (id: Id) => [path`evidences/${id}/videos`, { include }],
        videos,
      ),
    ),

    /** Uploads may end when another process is open. */
    async saveVideos(
      { commit, rootGetters }: Context,
      { relationshipId, newRelationship, institutionId }: Attachment,
    ): Promise<HttpResult> {
      const data = [newRelationship].flat().map(({ id }) => ({ type: 'videos', id }))
      const address = path`evidences/${relationshipId}/relationships/videos`
      const result = await ask(apiClient.post(address, { data }, atInstitution(institutionId!)))
      if (sameId(evidenceOf(rootGetters)?.id, relationshipId)) {
        commit('setVideos', normalizeDocument(result.data))
      }
      return result
    },

    deleteVideo: ofProcess(
      async (
        context: Context,
        { evidenceId, videoIdArray }: { evidenceId: Id; videoIdArray: Id[] },
      ): Promise<HttpResult> => {
        const data = videoIdArray.map((id) => ({ id, type: 'videos' }))
        const address = path`evidences/${evidenceId}/relationships/videos`
        const request = send(apiClient.delete(address, undefined, { body: { data } }))
        const result = await writeToProcess(context, request)
        context.commit('removeVideos', videoIdArray)
        return result
      },
    ),

    createComment: ofProcess(createComment),
    updateComment: ofProcess(updateComment),

    deleteComment: ofProcess(
      async (
        context: Context,
        { commentId, ...place }: CommentPlace & { commentId: Id },
      ): Promise<HttpResult> => {
        const request = sendRemoval(apiClient.delete(commentsPath(place) + path`/${commentId}`))
        const result = await writeToProcess(context, request)
        context.commit('removeVideoComment', { videoId: place.videoId, commentId })
        return result
      },
    ),

    createAttachment: ofProcess(createAttachment),
    updateAttachment: ofProcess(updateAttachment),

    deleteAttachment: ofProcess(
      async (
        context: Context,
        { evidenceId, attachmentId }: { evidenceId: Id; attachmentId: Id },
      ): Promise<HttpResult> => {
        const address = attachmentsPath(evidenceId) + path`/${attachmentId}`
        const request = sendRemoval(
          apiClient.delete(address, undefined, { body: { data: { attributes: {} } } }),
        )
        const result = await writeToProcess(context, request)
        context.commit('removeAttachment', attachmentId)
        return result
      },
    ),
  },
}
