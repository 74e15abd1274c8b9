/*
 * Checks what becomes of a notification: it is worded by its kind and role, kept as it came, or
 * refused with false when its kind needs a payload that isn't there.
 */
import { describe, expect, test } from 'vitest'
import { formatNotification, type NotificationRecord } from './notifications'

/**
 * By default the type is one that has no wording; fields come last and replace any default.
 */
const record = (fields: Partial<NotificationRecord>): NotificationRecord => ({
  id: 'n1',
  read: false,
  createdAt: new Date(),
  type: 'unknown',
  ...fields,
})

describe('a notification', () => {
  // One payload serves all rows, so it holds more than each kind needs. The names with "<", ">"
  // and "&" show that values are escaped in the text while the markup around them stays.
  const payload = {
    processId: 7,
    processName: 'Ciclo 1',
    profileName: 'Ana',
    courseId: 3,
    courseName: 'Matemática <1>',
    channelName: 'Química',
    channelSlug: 'quimica',
    videoId: 12,
    videoName: 'Ácidos & bases',
    totalWaiting: 2,
  }

  // The course row has no role and is still worded, because its kind addresses everybody.
  test.each([
    // type, role, icon, text, route
    [
      'available_video_notification',
      'manager',
      'school',
      'Um novo vídeo <strong>Ácidos &amp; bases</strong> foi adicionado no canal <strong>Química</strong>. Que tal dar o play?',
      '/channels/quimica?videoId=12',
    ],
    [
      'available_course_notification',
      undefined,
      'school',
      'O curso <strong>Matemática &lt;1&gt;</strong> foi adicionado em sua conta, acesse o conteúdo.',
      '/courses/3',
    ],
    [
      'evidence_reminder',
      'mentored',
      'donut_large',
      'Você iniciou há 15 dias a etapa de Obeservação em Sala de Aula do processo de formação <strong>Ciclo 1</strong>. Ainda não foi concluída.',
      '/cycle/7',
    ],
    [
      'feedback_finished_notification',
      'mentored',
      'donut_large',
      'O seu mentor <strong>Ana</strong> concluiu a mentoria do processo de formação <strong>Ciclo 1</strong>. Você já pode acessar o seu Feedback 😉.',
      '/cycle/7/feedbacks',
    ],
    [
      'manager_review',
      'manager',
      'donut_large',
      '<strong>2</strong> usuários aguardando sua avaliação 😉. No fechamento dessas duas semanas, identificamos que você possui avaliações a serem feitas.',
      '/cycle/7',
    ],
  ])('of the kind %s for a %s says what happened and leads there', (type, role, icon, text, route) => {
    const notification = record({ type, role, payload })
    expect(formatNotification(notification)).toEqual({ ...notification, icon, text, route })
  })

  // A reminder meant for the mentored is left alone for a mentor. "constructor" would be found on
  // any plain object by a mere lookup, so it shows that only the table's own keys count.
  test.each([
    ['of an unknown kind', record({ text: 'Olá', icon: 'chat', route: '/courses' })],
    ['for another role', record({ type: 'leveling_reminder', role: 'mentor', payload })],
    ['named like something that every object has', record({ type: 'constructor' })],
  ])('%s keeps what it brings along', (_, notification) => {
    expect(formatNotification(notification)).toEqual(notification)
  })

  // The first kind has no name in its text, but its route needs processId, and that is enough to
  // refuse it.
  test.each([
    ['that needs its payload', 'starting_soon_notification', 'mentored', false],
    ['that needs none', 'manager_unfinished_review', 'manager', true],
  ])('%s is formatted without one: %s, %s, %s', (_, type, role, isFormatted) => {
    expect(Boolean(formatNotification(record({ type, role })))).toBe(isFormatted)
  })

  test('that is missing is skipped', () => {
    expect(formatNotification(undefined)).toBe(false)
  })
})
