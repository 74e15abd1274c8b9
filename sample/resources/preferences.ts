import { administrators, members, Refusal, reply, seed, type Resource, type Row, type World } from '../kit'
import { HORIZONTE } from './institutions'

/** A kind of notification. */
interface Setting extends Row {
  institutionId: number
  name: string
  description: string
  category: 'general' | 'mentored' | 'mentor' | 'manager'
}

/** Where a kind goes: for the whole institution, or for one user of it. */
interface Preference extends Row {
  settingId: number
  userId: number | null
  email: boolean
  push: boolean
}

export const notificationSettings: Resource<Setting> = { attributes: ['name', 'description', 'category'] }
export const notificationPreferences: Resource<Preference> = {
  type: 'notifications',
  attributes: ['email', 'push'],
  relations: { notificationSetting: { one: 'notificationSettings', by: 'settingId' } },
}

/** A user's own ones begin as those of the institution. */
function preferencesOf(world: World, institution: Row, userId: number | null) {
  return world.notificationSettings.where('institutionId', institution.id).flatMap((setting) => {
    const all = world.notificationPreferences.where('settingId', setting.id)
    const common = all.find((preference) => preference.userId === null)!
    const own = all.find((preference) => preference.userId === userId)
    return own ?? world.notificationPreferences.add({ ...common, id: undefined, userId })
  })
}

/** Whether both an institution and its user want mails of a kind. */
export const comesByMail = (world: World, institution: Row, userId: number, name: string) =>
  [null, userId].every((id) =>
    preferencesOf(world, institution, id).every(
      ({ settingId, email }) => email || world.notificationSettings.get(settingId).name !== name,
    ),
  )

function change(world: World, institution: Row, userId: number | null, id: string, attributes: object) {
  const preference = preferencesOf(world, institution, userId).find((each) => each.id === Number(id))
  if (!preference) throw new Refusal(404)
  const { email, push } = attributes as Preference
  return reply(
    'notificationPreferences',
    world.notificationPreferences.update(preference, { email: email === true, push: push === true }),
  )
}

members.get('notifications', ({ world, institution }) =>
  reply('notificationPreferences', preferencesOf(world, institution, null)),
)
administrators.put('notifications/:id', ({ world, institution, params, attributes }) =>
  change(world, institution, null, params.id, attributes),
)

members.get('users/:user/notifications', ({ world, institution, user, params }) => {
  if (user.id !== Number(params.user)) throw new Refusal(403)
  return reply('notificationPreferences', preferencesOf(world, institution, user.id))
})
members.put('users/:user/notifications/:id', ({ world, institution, user, params, attributes }) => {
  if (user.id !== Number(params.user)) throw new Refusal(403)
  return change(world, institution, user.id, params.id, attributes)
})

seed((world) => {
  const add = (
    category: Setting['category'],
    name: string,
    description: string,
    { email = true, push = true } = {},
  ) => {
    const { id } = world.notificationSettings.add({ institutionId: HORIZONTE, name, description, category })
    world.notificationPreferences.add({ settingId: id, userId: null, email, push })
  }
  add('general', 'new_channel_video', 'Um vídeo novo em um canal que você segue')
  add('general', 'new_course', 'Um curso novo para você', { email: false })
  add('general', 'weekly_summary', 'O resumo da semana', { email: false, push: false })
  add('mentored', 'feedback_available', 'Seu mentor enviou um feedback')
  add('mentored', 'stage_available', 'Uma etapa do seu processo ficou disponível', { push: false })
  add('mentor', 'video_to_review', 'Um mentorado enviou um vídeo para observação')
  add('mentor', 'feedback_late', 'Um feedback seu está atrasado')
  add('manager', 'final_project_to_review', 'Um projeto final espera sua avaliação')
})
