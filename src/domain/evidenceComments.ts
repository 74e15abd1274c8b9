import { sameId } from '@/helpers/ids'
import { joinTexts } from '@/helpers/joinTexts'
import { pluralize } from '@/helpers/stringHelpers'
import type { CycleRole } from './cycles'
import { turnOf, type GrowthStage } from './processes'

interface KindInfo {
  label: string
  /** Of its text and of what plays its moment. */
  color: string
  /** Around the criteria that it speaks of. */
  tint: string
  /** In the short rows below a criterion. */
  rowColor: string
}

/** What can be said of a moment in a lesson, in the order in which it is offered. */
export const commentKinds = {
  positive: { label: 'Positivo', color: '#1a981f', tint: '#bae0bc', rowColor: 'var(--green-500)' },
  neutral: {
    label: 'Neutro',
    color: 'var(--secondary-300)',
    tint: 'var(--secondary-100)',
    rowColor: 'var(--secondary-300)',
  },
  observation: { label: 'Observação', color: '#e27d1f', tint: '#efb16a', rowColor: 'var(--yellow-800)' },
  negative: { label: 'Melhoria', color: '#d84e3b', tint: '#f3cac4', rowColor: 'var(--red-500)' },
  private: { label: 'Privado', color: '#7f7f7f', tint: '#eee', rowColor: 'var(--grey-500)' },
} as const satisfies Record<string, KindInfo>

export type CommentKind = keyof typeof commentKinds

/** A criterion of the observation form that a comment speaks of. */
interface TouchedCriterion {
  id: string
  attributes: { name: string }
}

export interface EvidenceComment {
  id: string
  attributes: {
    /** Markup. */
    text: string
    /** In milliseconds from the start of the video. */
    commentedAt: number
    kind: CommentKind
    authorId: number | string
  }
  author?: { id: string; attributes: { name: string; thumbUrl: string | null } }
  criteria: TouchedCriterion[]
}

/** A filmed lesson in a classroom observation. */
export interface EvidenceVideo {
  id: string
  attributes: {
    title: string
    description: string | null
    url: string
    thumbUrl: string | null
    createdAt: string
  }
  /** In the order of their moments. */
  comments: EvidenceComment[]
}

/** Who looks at the comments, and what they are in the process. */
export interface Viewer {
  id: number | string | null | undefined
  role?: CycleRole | null
}

/** Only mentors tell neutral comments from others: to everybody else they are the normal ones. */
export const kindLabel = (kind: CommentKind, role: Viewer['role']): string =>
  kind === 'neutral' && role !== 'mentor' ? 'Normal' : commentKinds[kind].label

/** What somebody can choose from: participants don't judge their own lessons. */
export const kindsToWrite = (role: Viewer['role']) =>
  (Object.keys(commentKinds) as CommentKind[])
    .filter((kind) => role === 'mentor' || kind === 'neutral' || kind === 'private')
    .map((value) => ({ value, label: kindLabel(value, role) }))

/** Participants see colours where their cycle says so. */
export const usesColors = (stage: GrowthStage | undefined, role: Viewer['role']): boolean =>
  role !== 'mentored' || stage?.attributes.configuration?.showCommentsColor === true

/** The kind as which a comment is drawn. */
export const shownKind = (kind: CommentKind, hasColors: boolean): CommentKind =>
  hasColors || kind === 'private' ? kind : 'neutral'

export const isOwnComment = ({ attributes }: Pick<EvidenceComment, 'attributes'>, { id }: Viewer) =>
  sameId(attributes.authorId, id)

/** The server has all of this text, as the user's own, though its answer may never have come. */
export const isSaid = (
  { comments }: Pick<EvidenceVideo, 'comments'>,
  viewer: Viewer,
  { draft, moment }: { draft: string; moment: number },
) =>
  comments.some((comment) => {
    const { text, commentedAt } = comment.attributes
    const hasAll = joinTexts(text, { before: [], now: draft }) === text
    return isOwnComment(comment, viewer) && commentedAt === moment && hasAll
  })

/** Whoever's turn it is comments, and changes what they have written. */
export const mayComment = (stage: GrowthStage | undefined, { role }: Viewer): boolean =>
  Boolean(stage && role) && turnOf(stage!) === role

const findStage = (stages: readonly GrowthStage[], type: GrowthStage['type']) =>
  stages.find((stage) => stage.type === type)

/**
 * The comments that somebody gets to see. Private ones are their author's alone. Participants first think about their
 * lessons themselves: they see what others say once the mentor and their own reflection are done.
 */
export function visibleComments(
  comments: readonly EvidenceComment[],
  viewer: Viewer,
  stages: readonly GrowthStage[],
): EvidenceComment[] {
  const reflection = findStage(stages, 'selfReflections')?.attributes.step ?? 'finished'
  const isEarly = reflection !== 'finished' || findStage(stages, 'evidences')?.attributes.step === 'mentoring'
  const seesOthers = viewer.role !== 'mentored' || !isEarly
  return comments.filter(
    (comment) => isOwnComment(comment, viewer) || (seesOthers && comment.attributes.kind !== 'private'),
  )
}

/** What the card of a video says of its comments. A mentor finds the one of which she hasn't said anything yet. */
export function countComments(comments: readonly EvidenceComment[], viewer: Viewer, mustComment: boolean) {
  const text = `${comments.length || 'Nenhum'} ${pluralize('comentário', comments.length)}`
  const isLeftOut = mustComment && !comments.some((comment) => isOwnComment(comment, viewer))
  return comments.length && isLeftOut ? `${text}, nenhum seu` : text
}

/** Each video has something that the user has said of it. */
export const areAllCommented = (videos: readonly Pick<EvidenceVideo, 'comments'>[], viewer: Viewer) =>
  videos.every(({ comments }) => comments.some((comment) => isOwnComment(comment, viewer)))
