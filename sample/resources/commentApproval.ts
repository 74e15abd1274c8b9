/*
 * Works out which comments on course activities others may read, and lets moderators and mentors
 * decide on them. The state rests on the comment's approved field, which is undefined until
 * somebody decides; whether a comment waits is computed from it, the card's settings and the
 * author's role. judgedBy turns the caller's role into a test on comments, findJudged applies that
 * test to a card, and decide writes the outcome.
 */
import type { MemberCall } from '../access'
import { check, members, Refusal, reply, type Resource, type Row, type World } from '../kit'
import type { Context } from '../resource'
import type { CourseComment } from './courseComments'
import { mentoredIn, moderates } from './courseGrading'
import { courseOf, findCard, openCards, type Course } from './courses'
import { findGraded } from './courseStages'
import { roleOf } from './cycles'

type Comment = Readonly<CourseComment>

/** What was decided about a comment. */
export const approvalComments: Resource<CourseComment> = { attributes: ['approved'] }

/** Nobody has said yet whether the others may read it. What moderators write needs no approval. */
function isWaiting(world: World, comment: Comment) {
  // Waiting is computed at each call, not stored. If the card's evaluable setting is turned off,
  // undecided comments stop waiting and shownTo lets everybody read them.
  const card = world.courseCards.get(comment.courseCardId)
  return (
    Boolean(card.hasComments.evaluable) &&
    comment.approved === undefined &&
    !moderates(world, courseOf(world, card), comment.authorId)
  )
}

/** Authors read their own, whatever became of them. */
export const shownTo = ({ world, user }: Context, comments: readonly Comment[]) =>
  comments.filter(
    (comment) => comment.authorId === user?.id || (comment.approved ?? !isWaiting(world, comment)),
  )

type Test = (comment: Comment) => boolean

/** On whose comments the user decides: a moderator on all, a mentor in a cycle on those of the mentored. */
function judgedBy(context: Context, course: Readonly<Course>): Test | undefined {
  const { world, user, cycle, learner } = context
  // The role that counts depends on the route: within a cycle the caller must be its mentor,
  // otherwise a moderator of the course. Learners get no test at all.
  if (learner || !(cycle ? roleOf(world, cycle, user, 'mentor') : moderates(world, course, user?.id)))
    return undefined
  return cycle ? isByMentored(context, course) : () => true
}

function isByMentored(context: Context, course: Readonly<Course>): Test {
  // The people are looked up once, so the test that is returned costs one lookup in the set per
  // comment.
  const people = mentoredIn(context, course)
  return ({ authorId }) => people.has(authorId)
}

/** How many comments wait for the user. */
export function countToApprove(
  context: Context,
  course: Readonly<Course>,
  cards: readonly Row[] = openCards(context.world, course),
): number | undefined {
  const { world } = context
  const isJudged = judgedBy(context, course)
  // Undefined means that the user has no say here, while 0 means that nothing is waiting; callers
  // must keep the two apart.
  return (
    isJudged &&
    cards
      .flatMap(({ id }) => world.courseComments.where('courseCardId', id))
      .filter((comment) => isJudged(comment) && isWaiting(world, comment)).length
  )
}

type Params = { course: string; card: string; cycle?: string }

/** The comments of an activity on which the caller decides. */
function findJudged(call: MemberCall & { params: Params }) {
  const { world, params } = call
  const course = findGraded(call, params)
  const card = findCard(world, course, params.card)
  const isJudged = judgedBy(call, course)
  if (!isJudged) throw new Refusal(403)
  const comments = world.courseComments.where('courseCardId', card.id).filter(isJudged)
  // Refused comments are in neither list. With one undecided, one approved and one refused comment
  // on an evaluable card, waiting and approved hold one each.
  return {
    waiting: comments.filter((comment) => isWaiting(world, comment)),
    approved: comments.filter(({ approved }) => approved),
  }
}

function decide({ world, attributes: { approved } }: MemberCall, comments: readonly Comment[]) {
  // Checked before the loop, so that a value that isn't a boolean changes no comment, and is
  // refused even when the list is empty.
  check(typeof approved === 'boolean', 'approved')
  for (const comment of comments) world.courseComments.update(comment, { approved })
}

const cardPath = 'courses/:course/course_cards/:card'

// In each pair the first path is for reading the lists and counts, the second for deciding on
// everything that waits at once.
for (const [lists, all] of [
  ['courses/:course/grader/course_cards/:card/participants', cardPath],
  [`cycles/:cycle/mentor/${cardPath}/approval`, `cycles/:cycle/mentor/${cardPath}`],
] as const) {
  members.get(`${lists}/comments`, (call) => {
    const { waiting, approved } = findJudged(call)
    return reply('courseComments', [...waiting, ...approved], { include: ['author'] })
  })

  members.get(`${lists}/stats`, (call) => {
    const { waiting, approved } = findJudged(call)
    return { meta: { waiting: waiting.length, finished: approved.length } }
  })

  // Takes the waiting ones alone, so a decision made earlier isn't overwritten.
  members.post(`${all}/approval_comments`, (call) => decide(call, findJudged(call).waiting))
}

/** Moderators and mentors alike. */
members.post(`${cardPath}/comments/:comment/approval_comments`, (call) => {
  const { world, params, find } = call
  const course = find('courses', params.course)
  const { id: courseCardId } = findCard(world, course, params.card)
  const comment = world.courseComments.get(params.comment, { courseCardId })
  // This path names no cycle, so judgedBy gives a test to moderators but not to mentors; for
  // everybody else the test falls back to the people they mentor in the course.
  const isJudged = judgedBy(call, course) ?? isByMentored(call, course)
  if (!isJudged(comment)) throw new Refusal(403)
  // A comment is decided once. One that never needed approval, such as a moderator's, is refused
  // here as well.
  if (!isWaiting(world, comment)) throw new Refusal(422, { code: 'taken' })
  decide(call, [comment])
})
