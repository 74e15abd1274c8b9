import institutions from './statistics/institutions'
import processes from './statistics/processes'
import users from './statistics/users'

/** What those read who look after all institutions. */
export default {
  namespaced: true as const,
  belongsTo: 'institution' as const,
  modules: {
    statistics: { namespaced: true as const, modules: { institutions, processes, users } },
  },
}
