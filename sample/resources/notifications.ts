import { userOf } from '../access'
import type { Documents } from '../documents'
import { seed, signedIn, type Row, type World } from '../kit'
import { AURORA, HORIZONTE } from './institutions'
import { idOf } from './people'

export interface Notification {
  institutionId: number
  type: string
  role: 'mentored' | 'mentor' | 'manager'
  payload: Record<string, string | number>
  read: boolean
  createdAt: Date
}

const HOUR = 60 * 60 * 1000

signedIn.post('firebase/token', ({ documents, world, user, token }) => ({
  token: documents.issueToken(String(user.id), () => userOf(world, token) !== undefined),
}))

/** Puts a notification into an account's feed. */
export function notify(
  { world, documents }: { world: World; documents: Documents },
  login: string,
  fields?: Partial<Notification>,
) {
  tell(documents, { id: idOf(world, login) }, fields)
}

/** An unread notification counts. */
export function tell(documents: Documents, { id }: Row, fields: Partial<Notification> = {}) {
  const { institutionId = HORIZONTE, ...rest } = fields
  const notification = { ...news[0], read: false, createdAt: new Date(), ...rest }
  const feed = `notification_center/user_${id}_institution_${institutionId}`
  const { totalUnread = 0 } = documents.get(feed) ?? {}
  documents.set(feed, { totalUnread: Number(totalUnread) + Number(!notification.read) })
  documents.add(`${feed}/notifications`, notification)
}

const literacy = { processId: 1, processName: 'Alfabetização em rede' }
const nextLiteracy = { ...literacy, processId: 2 }
const laboratory = { processId: 4, processName: 'Laboratório de ciências' }
const welcome = { processId: 6, processName: 'Acolhida dos novos professores' }
const writing = { processId: 9, processName: 'Escrita criativa' }
const nextWriting = { ...writing, processId: 71 }

/** From the newest to the oldest. */
const news: Pick<Notification, 'type' | 'role' | 'payload'>[] = [
  {
    type: 'available_video_notification',
    role: 'mentored',
    payload: {
      videoName: 'Rodas de conversa com os pequenos',
      videoId: 4,
      channelName: 'Sala de aula viva',
      channelSlug: 'sala-de-aula-viva',
    },
  },
  {
    type: 'feedback_finished_notification',
    role: 'mentored',
    payload: { ...literacy, profileName: 'Cecília Nogueira', profileThumbUrl: '/pictures/people/12.svg' },
  },
  {
    type: 'available_course_notification',
    role: 'mentored',
    payload: { courseId: 3, courseName: 'Matemática com jogos' },
  },
  { type: 'mentor_processes_review', role: 'mentor', payload: { totalWaiting: 3 } },
  { type: 'available_process_notification', role: 'mentored', payload: nextLiteracy },
  { type: 'self_reflection_reminder', role: 'mentored', payload: welcome },
  { type: 'manager_review', role: 'manager', payload: { processId: 10, totalWaiting: 1 } },
  { type: 'evidence_reminder', role: 'mentored', payload: laboratory },
  { type: 'final_project_evaluated_notification', role: 'mentored', payload: writing },
  {
    type: 'mentor_process_finished_notification',
    role: 'mentor',
    payload: { processId: 7, totalFinished: 8 },
  },
  { type: 'starting_soon_notification', role: 'mentored', payload: { processId: 2 } },
  { type: 'course_reminder', role: 'mentored', payload: nextWriting },
  {
    type: 'available_video_notification',
    role: 'mentored',
    payload: {
      videoName: 'Como planejar uma sequência didática',
      videoId: 2,
      channelName: 'Planejamento',
      channelSlug: 'planejamento',
    },
  },
  { type: 'manager_finished_review', role: 'manager', payload: { processId: 10, totalFinished: 12 } },
  { type: 'leveling_reminder', role: 'mentored', payload: nextLiteracy },
  {
    type: 'final_evaluation_reminder',
    role: 'mentored',
    payload: literacy,
  },
  {
    type: 'final_project_reminder',
    role: 'mentored',
    payload: writing,
  },
  { type: 'available_process_reminder', role: 'mentored', payload: laboratory },
  { type: 'mentor_no_process_finished_notification', role: 'mentor', payload: {} },
  { type: 'manager_unfinished_review', role: 'manager', payload: {} },
]

seed((world, documents) => {
  const fill = (login: string, list: typeof news, unread: number, institutionId = HORIZONTE) =>
    list.forEach((item, index) => {
      // Close together at first, then days apart.
      const age = (0.3 + index * 2 + index ** 2 / 2) * HOUR
      const createdAt = new Date(Date.now() - age)
      notify({ world, documents }, login, { ...item, read: index >= unread, createdAt, institutionId })
    })

  fill('professor', news, 12)
  fill(
    'mentora',
    news.filter(({ role }) => role === 'mentor'),
    1,
  )
  const about = (...types: string[]) => types.map((type) => news.find((item) => item.type === type)!)
  fill(
    'rede',
    news.filter(({ type }) => /^available_(video|course)/.test(type)),
    2,
  )
  fill(
    'rede',
    about(
      'available_course_notification',
      'mentor_processes_review',
      'manager_unfinished_review',
      'mentor_no_process_finished_notification',
    ),
    3,
    AURORA,
  )
})
