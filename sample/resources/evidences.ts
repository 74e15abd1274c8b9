/*
 * Serves the stage of a process in which videos of lessons are gathered and commented on. Comments
 * hang on the link between stage and video, so a video in two observations has separate comments
 * in each. The routes that change something first go through finders that build on one another,
 * from the stage to the video and on to the comment, or from the stage to the attachment; what was
 * sent is checked after that. Loading the module also extends `growthStages` and `isComplete`,
 * which come from the processes.
 */
import { kindsToWrite, type CommentKind } from '../../src/domain/evidenceComments'
import type { MemberCall } from '../access'
import { members, Refusal, reply, textOf, type Resource, type Row, type World } from '../kit'
import type { Read } from '../resource'
import type { RowOf } from '../tables'
import { readFileName } from './uploads'
import { findOwnStage, findStage, growthStages, isComplete } from './processes'
import { criteriaOf } from './rubrics'
import { findOwnVideo, videos } from './videos'

/** A video in a classroom observation. Outside it goes by the id of the video, which can be in several. */
interface EvidenceVideo extends Row {
  stageId: number
  videoId: number
}

interface Comment extends Row {
  /**
   * The id of the link, not of the video that is known outside.
   */
  evidenceVideoId: number
  authorId: number
  /** Markup. */
  text: string
  /** In milliseconds from the start of the video. */
  commentedAt: number
  kind: CommentKind
  criterionIds: number[]
}

interface Attachment extends Row {
  stageId: number
  title: string
  description: string
  /** What the storage calls the file. */
  fileName: string
}

/**
 * Lets a link answer with the fields of its video: it fetches the video by `videoId` and hands it
 * to the given reader with the same context.
 */
const ofVideo =
  (read: Read<RowOf<'videos'>, unknown>): Read<EvidenceVideo, unknown> =>
  ({ videoId }, context) =>
    read(context.world.videos.get(videoId), context)

export const evidenceVideos: Resource<EvidenceVideo> = {
  type: 'videos',
  // A link with id 8 to video 31 goes out as 31. That is why the routes below compare with
  // `videoId`.
  wireId: ({ videoId }) => videoId,
  attributes: [],
  computed: {
    title: ofVideo(({ title }) => title),
    description: ofVideo(({ description }) => description),
    createdAt: ofVideo(({ createdAt }) => createdAt),
    url: ofVideo(videos.computed!.url),
    thumbUrl: ofVideo(videos.computed!.thumbUrl),
  },
  relations: {
    /** Private ones are their author's alone. */
    comments: {
      many: 'evidenceComments',
      // Without a user the comparison fails for each private comment, so none is shown.
      of: (video, { world, user }) =>
        commentsOf(world, video).filter(({ kind, authorId }) => kind !== 'private' || authorId === user?.id),
    },
  },
}

export const evidenceComments: Resource<Comment> = {
  type: 'comments',
  attributes: ['text', 'commentedAt', 'kind', 'authorId'],
  relations: {
    author: { one: 'users', by: 'authorId' },
    criteria: {
      many: 'criteria',
      // A criterion that no longer exists is left out instead of failing the answer.
      of: ({ criterionIds }, { world }) => criterionIds.flatMap((id) => world.criteria.find(id) ?? []),
    },
  },
}

export const evidenceAttachments: Resource<Attachment> = {
  type: 'attachments',
  attributes: ['title', 'description', 'fileName'],
  computed: { s3Url: ({ fileName }) => `/${fileName}` },
}

// The spread keeps the relations that the stages already have.
growthStages.relations = {
  ...growthStages.relations,
  media: {
    many: 'evidenceAttachments',
    of: ({ id, type }, { world }) =>
      type === 'evidences' ? world.evidenceAttachments.where('stageId', id) : undefined,
  },
}

/**
 * Includes private comments. Removal and the check for completeness rely on that; whoever shows
 * comments has to filter them, as the relation above does.
 */
const commentsOf = (world: World, { id }: Row) => world.evidenceComments.where('evidenceVideoId', id)

/** Participants send videos, and mentors say something of each. */
isComplete.evidences = ({ id, step }, { world, user }) => {
  // Outside mentoring one video is enough. During mentoring the caller must have commented on
  // each: with three videos and remarks on two the stage isn't complete. A private remark counts.
  const videos = world.evidenceVideos.where('stageId', id)
  const isCommented = (video: Row) => commentsOf(world, video).some(({ authorId }) => authorId === user!.id)
  // The length is checked because `every` is true for an empty list.
  return videos.length > 0 && (step !== 'mentoring' || videos.every(isCommented))
}

const videosOf = (world: World, { id }: Row) =>
  reply('evidenceVideos', world.evidenceVideos.where('stageId', id), {
    include: ['comments.criteria', 'comments.author'],
  })

/**
 * The comments go first, as they would otherwise point to a link that is gone. The video itself
 * stays among its owner's videos.
 */
function removeVideo(world: World, video: Row) {
  for (const comment of commentsOf(world, video)) world.evidenceComments.remove(comment)
  world.evidenceVideos.remove(video)
}

members.get('evidences/:evidence', (call) =>
  reply('growthStages', findStage(call, 'evidences', call.params.evidence).stage),
)

members.get('evidences/:evidence/videos', (call) =>
  videosOf(call.world, findStage(call, 'evidences', call.params.evidence).stage),
)

/**
 * Ids may come as strings or numbers; "4" and 4 both become 4, so that strict comparisons work.
 */
const idsOf = (body: unknown) =>
  (body as { data: { id: number | string }[] }).data.map(({ id }) => Number(id))

/** Each once; the answer has all that the stage holds. What was on its way when the teacher was done still gets in. */
members.post('evidences/:evidence/relationships/videos', (call) => {
  const { world, params, body } = call
  const { stage, role } = findStage(call, 'evidences', params.evidence)
  // This checks the steps itself instead of using `findCollecting`, because videos are still
  // accepted during mentoring.
  if (role !== 'mentored' || !['collecting', 'mentoring'].includes(stage.step)) throw new Refusal(403)
  for (const id of idsOf(body)) {
    const { id: videoId } = findOwnVideo(call, id)
    // Read anew for each id, so that one sent twice in the same request is linked once.
    const held = world.evidenceVideos.where('stageId', stage.id)
    if (!held.some((video) => video.videoId === videoId)) {
      world.evidenceVideos.add({ stageId: stage.id, videoId })
    }
  }
  return videosOf(world, stage)
})

members.delete('evidences/:evidence/relationships/videos', (call) => {
  const { world, params, body } = call
  const { stage } = findCollecting(call, params.evidence)
  const ids = idsOf(body)
  for (const video of world.evidenceVideos.where('stageId', stage.id)) {
    // Ids that the stage doesn't hold are passed over without an error.
    if (ids.includes(video.videoId)) removeVideo(world, video)
  }
})

/** Only then participants add to it or take something away. */
function findCollecting(call: MemberCall, evidence: string) {
  const place = findOwnStage(call, 'evidences', evidence)
  if (place.role !== 'mentored') throw new Refusal(403)
  return place
}

/** A video on which the caller may comment now. */
function findCommented(call: MemberCall, { evidence, video }: { evidence: string; video: string }) {
  const place = findOwnStage(call, 'evidences', evidence)
  const held = call.world.evidenceVideos.where('stageId', place.stage.id)
  // The id in the path is a string and belongs to the video, so it is converted and looked for
  // among the links of this stage alone.
  const found = held.find(({ videoId }) => videoId === Number(video))
  if (!found) throw new Refusal(404)
  // `video` is the link here. The rest of the place goes along because `readComment` needs the
  // cycle and the role.
  return { ...place, video: found }
}

/** It speaks of criteria of the cycle's form; those that it had when there was another form can stay. What isn't sent stays, too. */
function readComment(
  { world, attributes: sent }: MemberCall,
  { cycle, role }: Pick<ReturnType<typeof findCommented>, 'cycle' | 'role'>,
  former?: Comment,
) {
  // What was sent lies over the former comment. If only a new text comes for a comment at 14000,
  // its moment, kind and criteria stay, but are checked again below.
  const attributes: MemberCall['attributes'] = { ...former, ...sent }
  const { kind, commentedAt } = attributes
  // Anything but a list counts as no criteria, so null clears them.
  const criterionIds = Array.isArray(attributes.criterionIds) ? attributes.criterionIds.map(Number) : []
  const text = textOf(attributes.text)
  if (!text) throw new Refusal(422, { code: 'blank', attribute: 'text' })
  if (!kindsToWrite(role).some(({ value }) => value === kind)) {
    throw new Refusal(422, { code: 'inclusion', attribute: 'kind' })
  }
  // A number in quotes is refused as well.
  if (!Number.isInteger(commentedAt))
    throw new Refusal(422, { code: 'not_an_integer', attribute: 'commented_at' })
  const rubric = world.rubrics.find(cycle.rubricId)
  // If the comment has criterion 3 and the form now offers 5 and 6, then 3 and 5 pass together,
  // but 4 is refused. Without a form only the former ones are left. An empty list passes in any
  // case.
  const offered = [
    ...(former?.criterionIds ?? []),
    ...(rubric ? criteriaOf(world, rubric).map(({ id }) => id) : []),
  ]
  if (!criterionIds.every((id) => offered.includes(id)))
    throw new Refusal(422, { code: 'inclusion', attribute: 'criterion_ids' })
  // Just these four fields are returned, so neither the author nor the link can be changed by what
  // is sent.
  return { text, kind: kind as CommentKind, commentedAt: Number(commentedAt), criterionIds }
}

const commentsPath = 'evidences/:evidence/videos/:video/comments'

members.post(commentsPath, (call) => {
  const { world, user, params } = call
  const place = findCommented(call, params)
  const comment = { evidenceVideoId: place.video.id, authorId: user.id, ...readComment(call, place) }
  return reply('evidenceComments', world.evidenceComments.add(comment))
})

function findOwnComment(call: MemberCall, params: { evidence: string; video: string; comment: string }) {
  const place = findCommented(call, params)
  // Looked up together with the link, so the comment has to belong to the video in the path.
  const comment = call.world.evidenceComments.get(params.comment, { evidenceVideoId: place.video.id })
  // Seeing a comment isn't enough to change it: mentor and participant each edit and delete their
  // own.
  if (comment.authorId !== call.user.id) throw new Refusal(403)
  return { ...place, comment }
}

members.put(`${commentsPath}/:comment`, (call) => {
  const { comment, ...place } = findOwnComment(call, call.params)
  // Passing the former comment is what lets missing fields and older criteria stay.
  const fields = readComment(call, place, comment)
  return reply('evidenceComments', call.world.evidenceComments.update(comment, fields))
})

members.delete(`${commentsPath}/:comment`, (call) =>
  call.world.evidenceComments.remove(findOwnComment(call, call.params).comment),
)

/**
 * Unlike in `readComment`, title and description come from the request alone. The former
 * attachment only lends its file name to `readFileName`.
 */
function readAttachment({ world, user, attributes }: MemberCall, former?: Attachment) {
  const [title, description] = [textOf(attributes.title), textOf(attributes.description)]
  if (!title) throw new Refusal(422, { code: 'blank', attribute: 'title' })
  return { title, description, fileName: readFileName(world, user, attributes.fileName, former?.fileName) }
}

const attachmentsPath = 'evidences/:evidence/attachments'

members.post(attachmentsPath, (call) => {
  // Settles who may write, and when, before the fields are read.
  const { stage } = findCollecting(call, call.params.evidence)
  const attachment = { stageId: stage.id, ...readAttachment(call) }
  return reply('evidenceAttachments', call.world.evidenceAttachments.add(attachment))
})

function findAttachment(
  call: MemberCall,
  { evidence, attachment }: { evidence: string; attachment: string },
) {
  // Goes through `findCollecting`, so changing and deleting are bound to the same conditions as
  // adding.
  const { stage } = findCollecting(call, evidence)
  return call.world.evidenceAttachments.get(attachment, { stageId: stage.id })
}

members.put(`${attachmentsPath}/:attachment`, (call) => {
  const attachment = findAttachment(call, call.params)
  const changes = readAttachment(call, attachment)
  return reply('evidenceAttachments', call.world.evidenceAttachments.update(attachment, changes))
})

members.delete(`${attachmentsPath}/:attachment`, (call) =>
  call.world.evidenceAttachments.remove(findAttachment(call, call.params)),
)
