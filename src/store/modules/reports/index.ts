import courses from './courses'
import criteria from './criteria'
import cycles from './cycles'
import activities from './general/activities'
import channels from './general/channels'
import channelsVideo from './general/channelsVideo'
import coursesInGeneral from './general/courses'
import usersInGeneral from './general/users'
import managers from './managers'
import mentors from './mentors'
import processes from './processes'
import selects from './selects'
import users from './users'

/** What those read who run an institution. */
export default {
  namespaced: true as const,
  belongsTo: 'institution' as const,
  modules: {
    courses,
    criteria,
    cycles,
    general: {
      namespaced: true as const,
      modules: { activities, channels, channelsVideo, courses: coursesInGeneral, users: usersInGeneral },
    },
    managers,
    mentors,
    processes,
    selects,
    users,
  },
}
