import type { Documents } from '../documents'
import { seed, signedIn, type World } from '../kit'
import { AURORA, HORIZONTE } from './institutions'

export interface Notification {
  institutionId: number
  type: string
  role: 'mentored' | 'mentor' | 'manager'
  payload: Record<string, string | number>
  read: boolean
  createdAt: Date
}

const HOUR = 60 * 60 * 1000

signedIn.post('firebase/token', ({ documents, user }) => ({ token: documents.issueToken(String(user.id)) }))

/** Puts a notification into an account's feed; an unread one counts. */
export function notify(
  { world, documents }: { world: World; documents: Documents },
  login: string,
  fields: Partial<Notification> = {},
) {
  const [user] = world.users.where('email', `${login}@escola.example`)
  if (!user) throw new Error(`There is no account "${login}".`)
  const { institutionId = HORIZONTE, ...rest } = fields
  const notification = { ...news[0], read: false, createdAt: new Date(), ...rest }
  const feed = `notification_center/user_${user.id}_institution_${institutionId}`
  const { totalUnread = 0 } = documents.get(feed) ?? {}
  documents.set(feed, { totalUnread: Number(totalUnread) + Number(!notification.read) })
  documents.add(`${feed}/notifications`, notification)
}

const process = { processId: 1, processName: 'Práticas de leitura' }
const otherProcess = { processId: 2, processName: 'Avaliação formativa' }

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
    payload: { ...process, profileName: 'Cecília Nogueira', profileThumbUrl: '/pictures/people/12.svg' },
  },
  {
    type: 'available_course_notification',
    role: 'mentored',
    payload: { courseId: 3, courseName: 'Matemática com jogos' },
  },
  { type: 'mentor_processes_review', role: 'mentor', payload: { totalWaiting: 3 } },
  { type: 'available_process_notification', role: 'mentored', payload: otherProcess },
  { type: 'self_reflection_reminder', role: 'mentored', payload: process },
  { type: 'manager_review', role: 'manager', payload: { ...process, totalWaiting: 5 } },
  { type: 'evidence_reminder', role: 'mentored', payload: process },
  { type: 'final_project_evaluated_notification', role: 'mentored', payload: otherProcess },
  {
    type: 'mentor_process_finished_notification',
    role: 'mentor',
    payload: { processId: 3, totalFinished: 8 },
  },
  { type: 'starting_soon_notification', role: 'mentored', payload: { processId: 2 } },
  { type: 'course_reminder', role: 'mentored', payload: process },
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
  { type: 'manager_finished_review', role: 'manager', payload: { processId: 3, totalFinished: 12 } },
  { type: 'leveling_reminder', role: 'mentored', payload: process },
  {
    type: 'final_evaluation_reminder',
    role: 'mentored',
    payload: { processId: 3, processName: 'Escrita criativa' },
  },
  {
    type: 'final_project_reminder',
    role: 'mentored',
    payload: { processId: 3, processName: 'Escrita criativa' },
  },
  { type: 'available_process_reminder', role: 'mentored', payload: process },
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
  fill('rede', news.slice(2, 5), 2)
  fill(
    'rede',
    [
      { type: 'manager_review', role: 'manager', payload: { processId: 21, totalWaiting: 2 } },
      {
        type: 'available_process_notification',
        role: 'mentored',
        payload: { processId: 22, processName: 'Acolhida de novos professores' },
      },
      { type: 'mentor_processes_review', role: 'mentor', payload: { totalWaiting: 6 } },
      { type: 'manager_finished_review', role: 'manager', payload: { processId: 20, totalFinished: 17 } },
    ],
    3,
    AURORA,
  )
})
