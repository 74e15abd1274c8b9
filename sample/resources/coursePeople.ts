import type { CourseRole } from '../../src/domain/courses'
import type { MemberCall } from '../access'
import { moderators, Refusal } from '../kit'
import { countRoles } from './courses'
import { replyMarked, takeGroups } from './groups'

const courseRoles: CourseRole[] = ['participant', 'grader']

function findPlace({ params, find }: MemberCall & { params: { course: string; role: string } }) {
  const role = courseRoles.find((name) => name === params.role)
  if (!role) throw new Refusal(404)
  const course = find('courses', params.course)
  return { course, place: { courseId: course.id }, role }
}

moderators.get('courses/:course/:role/groups', (call) => {
  const { place, role } = findPlace(call)
  return replyMarked(call, place, role)
})

const invitationPath = 'courses/:course/:role/relationships/groups'

moderators.put(invitationPath, (call) => {
  const { course, place, role } = findPlace(call)
  takeGroups(call, place, role)
  return { meta: { role_count: countRoles(call.world, course) } }
})

/** Nobody is left in that role. */
moderators.delete(invitationPath, (call) => {
  const { course, role } = findPlace(call)
  const { invitedGroups } = call.world
  for (const row of invitedGroups.where('courseId', course.id))
    if (row.role === role) invitedGroups.remove(row)
  return { meta: { role_count: countRoles(call.world, course) } }
})
