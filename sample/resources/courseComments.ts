/*
 * Serves the comments, replies and applause on course activities, with the same routes for a
 * course by itself and for one in a stage. Each route finds its card first: reading and deleting
 * need find, while writing and applauding go through the stricter findOpen. What is read passes
 * through shownTo, so comments that wait or were refused reach nobody but their authors. Replies
 * are comments with a parentId and go one level deep.
 */
import type { MemberCall } from '../access'
import { members, Refusal, reply, type Resource, type Row } from '../kit'
import { shownTo } from './commentApproval'
import { findCard, findLearnt, findSeen, isOpen } from './courses'
import { findStageCourse } from './courseStages'
import { describePerson } from './people'

export interface CourseComment extends Row {
  courseCardId: number
  /** What it answers. */
  parentId: number | null
  authorId: number
  text: string
  createdAt: Date
  /** Once somebody has decided whether the others may read it. */
  approved?: boolean
}

/**
 * One record holds all the applause of a user on a card, with times as the count.
 */
interface Applause extends Row {
  courseCardId: number
  userId: number
  times: number
}

export const courseComments: Resource<CourseComment> = {
  type: 'comments',
  attributes: ['text', 'createdAt'],
  relations: {
    author: { one: 'users', by: 'authorId' },
    comments: {
      many: 'courseComments',
      // Replies are filtered by themselves, so a visible comment may still have some that the
      // reader isn't shown.
      of: ({ id }, context) => shownTo(context, context.world.courseComments.where('parentId', id)),
    },
    approvalComments: {
      many: 'approvalComments',
      // The decision has no record of its own: the comment itself is listed here once approved is
      // set, to true or to false.
      of: (comment) => (comment.approved === undefined ? [] : [comment]),
    },
  },
}

export const applauses: Resource<Applause> = { attributes: ['times'] }

/** The people behind it. */
export const applauders: Resource<Applause> = {
  type: 'users',
  // Applause is sent as the user who gave it, so the id has to be the user's and not that of the
  // record.
  wireId: ({ userId }) => userId,
  attributes: [],
  computed: describePerson(({ userId }) => userId),
  hidden: { totalApplauses: ({ times }) => times },
  meta: { totalApplauses: ({ times }) => times },
}

const cardPath = 'courses/:course/course_cards/:card'

/** The same is said of a course by itself and in the stage of a process. */
for (const path of [cardPath, `course_stages/:stage/${cardPath}`] as const) {
  const find = (call: MemberCall & { params: { course: string; card: string; stage?: string } }) => {
    const { stage, course, card } = call.params
    // With a stage in the path the course is looked up through that stage, otherwise among those
    // that the caller may see.
    return findCard(
      call.world,
      stage ? findStageCourse(call, { stage, course }) : findSeen(call, course),
      card,
    )
  }

  /** Nobody talks about what isn't there yet, or is only looked through. */
  function findOpen(call: Parameters<typeof find>[0]) {
    const card = find(call)
    // Seeing a course is enough to read, but not to write: outside a stage the caller must also be
    // learning it.
    if (!call.params.stage) findLearnt(call, call.params.course)
    if (!isOpen(call.world, card)) throw new Refusal(403)
    return card
  }

  /** Those that the caller may read. */
  const commentsOn = (call: MemberCall, card: Row) =>
    shownTo(call, call.world.courseComments.where('courseCardId', card.id))

  members.get(`${path}/stats`, (call) => {
    const { world, user } = call
    const card = find(call)
    const all = world.applauses.where('courseCardId', card.id)
    // Two users with 2 and 3 times make 5 in all, and the first sees 2 as their own. The comments
    // counted include replies, but just those that the caller may read.
    return {
      meta: {
        all_applauses: all.reduce((sum, { times }) => sum + times, 0),
        my_applauses: all.find(({ userId }) => userId === user.id)?.times ?? 0,
        total_comments: commentsOn(call, card).length,
      },
    }
  })

  // Replies are left out at the top level; they come with their comment or from the route for
  // replies.
  members.get(`${path}/comments`, (call) =>
    reply(
      'courseComments',
      commentsOn(call, find(call)).filter(({ parentId }) => parentId === null),
    ),
  )

  function write(call: Parameters<typeof find>[0], parentId: number | null = null) {
    const { world, user, attributes } = call
    const { id: courseCardId, hasComments } = findOpen(call)
    // An object without any key means that the activity takes no comments.
    if (!Object.keys(hasComments).length) throw new Refusal(403)
    const { text } = attributes
    if (typeof text !== 'string' || !text) throw new Refusal(422, { code: 'blank', attribute: 'text' })
    // The approved field is left unset, which is what lets a comment wait for a decision on cards
    // that ask for one.
    const comment = { courseCardId, parentId, authorId: user.id, text, createdAt: new Date() }
    return reply('courseComments', world.courseComments.add(comment))
  }

  /** With all that answers it. */
  function remove(call: Parameters<typeof find>[0], id: string, parentId: number | null = null) {
    const { world, user } = call
    // The parent has to match too: the route for comments passes null, so a reply can't be deleted
    // through it.
    const comment = world.courseComments.get(id, { courseCardId: find(call).id, parentId })
    if (comment.authorId !== user.id) throw new Refusal(403)
    // Replies go along with their comment, whoever wrote them. The list is complete before the
    // first removal, and since a reply can't be answered, one level is enough.
    for (const one of [...world.courseComments.where('parentId', comment.id), comment])
      world.courseComments.remove(one)
  }

  function findParent(call: Parameters<typeof find>[0], id: string) {
    // Asking for a null parent keeps replies from being answered in turn.
    const comment = call.world.courseComments.get(id, { courseCardId: find(call).id, parentId: null })
    // A comment that is hidden from the caller gets 404 and not 403, so the answer doesn't tell
    // that it exists.
    if (!shownTo(call, [comment]).length) throw new Refusal(404)
    return comment.id
  }

  members.post(`${path}/comments`, (call) => write(call))
  members.delete(`${path}/comments/:comment`, (call) => remove(call, call.params.comment))
  members.get(`${path}/comments/:comment/replies`, (call) =>
    reply(
      'courseComments',
      shownTo(call, call.world.courseComments.where('parentId', findParent(call, call.params.comment))),
    ),
  )
  members.post(`${path}/comments/:comment/replies`, (call) =>
    write(call, findParent(call, call.params.comment)),
  )
  // The parent is looked up first, as an argument, so the reply is deleted only if the caller may
  // read the comment above it.
  members.delete(`${path}/comments/:comment/replies/:answer`, (call) =>
    remove(call, call.params.answer, findParent(call, call.params.comment)),
  )

  members.get(`${path}/my_comment_replies_counter`, (call) => {
    const { id } = find(call)
    // Counts the replies that the caller has written, not those received. Authors are shown all of
    // their own, so undecided and refused ones count too.
    const own = commentsOn(call, { id }).filter(({ authorId }) => authorId === call.user.id)
    const count = own.filter(({ parentId }) => parentId !== null).length
    return { data: { id: String(id), type: 'course_cards', meta: { comment_reply_count: count } } }
  })

  members.post(`${path}/applauses`, (call) => {
    const { world, user } = call
    const { id: courseCardId } = findOpen(call)
    // Applauding again raises the count on the same record: after three requests there is one
    // record with times at 3.
    const known = world.applauses.where('courseCardId', courseCardId).find(({ userId }) => userId === user.id)
    return reply(
      'applauses',
      known
        ? world.applauses.update(known, { times: known.times + 1 })
        : world.applauses.add({ courseCardId, userId: user.id, times: 1 }),
    )
  })

  members.get(`${path}/users`, (call) =>
    reply('applauders', call.world.applauses.where('courseCardId', find(call).id)),
  )
}

/** Those of the caller's own teams who have opened an activity. */
members.get('courses/:course/course_mods/:mod/course_cards/:card/fellow_group_viewers', (call) => {
  const { world, user, params } = call
  const card = findCard(world, findSeen(call, params.course), params.card)
  const teams = world.teamMembers.where('userId', user.id)
  // The set merges people who share several teams with the caller. It includes the caller, who is
  // a member of those teams; without a team it is empty, and so is the reply.
  const fellows = new Set(
    teams.flatMap(({ groupId }) => world.teamMembers.where('groupId', groupId)).map(({ userId }) => userId),
  )
  const views = world.recordViews.where('courseCardId', card.id).filter(({ userId }) => fellows.has(userId))
  return reply(
    'users',
    views.map(({ userId }) => world.users.get(userId)),
  )
})
