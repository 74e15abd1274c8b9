import type { NotificationPreference } from '@/domain/notificationPreferences'
import { latest } from '@/helpers/latest'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import type { HttpResult } from '@/services/http'
import { fetchInto } from '../fetchInto'
import { send } from '../send'
import type { RootContext } from '../typing'

interface State {
  institutionNotifications: NotificationPreference[]
  userNotifications: NotificationPreference[]
}

type Context = RootContext<State>

const mutations = {
  setInstitutionNotifications: (state: State, rows: NotificationPreference[]) =>
    void (state.institutionNotifications = rows),
  setUserNotifications: (state: State, rows: NotificationPreference[]) =>
    void (state.userNotifications = rows),
  clearNotifications: (state: State) =>
    void Object.assign(state, { institutionNotifications: [], userNotifications: [] }),
}

/** A list that is on its way while a row is saved is read again. */
const reads = { institution: latest(), user: latest() }

const query = { include: 'notification_setting' }

const fetchOfUser = fetchInto(
  mutations,
  'setUserNotifications',
  'notifications',
  (id: number) => [path`users/${id}/notifications`, query],
  reads.user,
)

/** The server knows the kind by the type of the document. */
const write = ({ $notificationSetting, push, email }: NotificationPreference) => ({
  data: { type: $notificationSetting.name, attributes: { push, email } },
})

/** Which notifications go out by e-mail and as push messages. */
export default {
  belongsTo: 'institution' as const,

  state: (): State => ({ institutionNotifications: [], userNotifications: [] }),

  getters: {
    getInstitutionNotifications: (state: State) => state.institutionNotifications,
    getUserNotifications: (state: State) => state.userNotifications,
  },

  mutations,

  actions: {
    fetchInstitutionNotifications: fetchInto(
      mutations,
      'setInstitutionNotifications',
      'notifications',
      () => ['notifications', query],
      reads.institution,
    ),

    updateInstitutionNotifications(_: Context, row: NotificationPreference): Promise<HttpResult> {
      const request = apiClient.put(path`notifications/${row.id}`, write(row))
      return send(request).finally(reads.institution.change)
    },

    fetchUserNotifications: (context: Context) => fetchOfUser(context, context.getters.getUser.id!),

    updateUserNotifications({ getters }: Context, row: NotificationPreference): Promise<HttpResult> {
      const request = apiClient.put(path`users/${getters.getUser.id!}/notifications/${row.id}`, write(row))
      return send(request).finally(reads.user.change)
    },
  },
}
