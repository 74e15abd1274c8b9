/*
 * Turns a notification record into what the user sees: an icon, a text in markup and a route. The
 * record's type picks a template from a table, its role must fit the template's, and names in
 * braces are filled from its payload. A record without a fitting template keeps its own content,
 * so callers can get a notification without text or route. They get false when there is no record,
 * or no payload for a template that needs one.
 */
import { escapeHtml } from '@/helpers/html'

interface NotificationContent {
  /** A glyph's name. */
  icon?: string
  /** Markup. */
  text?: string
  /** A route of the app. */
  route?: string
}

/**
 * Content is optional here because it may come with the record or be filled in by
 * formatNotification.
 */
export interface NotificationRecord extends NotificationContent {
  id: string
  read: boolean
  createdAt: Date
  /**
   * The key into the table of kinds; one that isn't there is allowed.
   */
  type: string
  /**
   * Compared with the role of the kind. Without it, only kinds that address everybody are worded.
   */
  role?: string
  /** What the texts and routes speak of. */
  payload?: Record<string, string | number | null | undefined>
}

/**
 * All content is required, so a kind replaces icon, text and route together and never mixes its
 * own with the record's.
 */
interface Kind extends Required<NotificationContent> {
  /** Only for those whom it addresses in this role. */
  role?: 'mentored' | 'mentor' | 'manager'
}

/**
 * The stage is put in at once, whereas {processName} and {processId} have no dollar sign and stay
 * as they are until a payload fills them.
 */
const pendingStage = (stage: string): Kind => ({
  role: 'mentored',
  icon: 'donut_large',
  text: `Você iniciou há 15 dias a etapa de ${stage} do processo de formação <strong>{processName}</strong>. Ainda não foi concluída.`,
  route: '/cycle/{processId}',
})

/** What is said of each kind, with names from the payload in braces. */
const kinds: Record<string, Kind> = {
  available_video_notification: {
    icon: 'school',
    text: 'Um novo vídeo <strong>{videoName}</strong> foi adicionado no canal <strong>{channelName}</strong>. Que tal dar o play?',
    route: '/channels/{channelSlug}?videoId={videoId}',
  },
  available_course_notification: {
    icon: 'school',
    text: 'O curso <strong>{courseName}</strong> foi adicionado em sua conta, acesse o conteúdo.',
    route: '/courses/{courseId}',
  },

  available_process_notification: {
    role: 'mentored',
    icon: 'donut_large',
    text: 'Está disponível processo de formação <strong>{processName}</strong>, você já pode dar inicio a essa atividade.',
    route: '/cycle/{processId}',
  },
  starting_soon_notification: {
    role: 'mentored',
    icon: 'donut_large',
    text: 'Em breve estará disponível um novo processo de formação.',
    route: '/cycle/{processId}',
  },
  available_process_reminder: {
    role: 'mentored',
    icon: 'donut_large',
    text: 'O processo <strong>{processName}</strong> se iniciou há 15 dias, que tal começar?',
    route: '/cycle/{processId}/',
  },
  leveling_reminder: pendingStage('Nivelamento'),
  course_reminder: pendingStage('Cursos'),
  evidence_reminder: pendingStage('Obeservação em Sala de Aula'),
  self_reflection_reminder: pendingStage('Autorreflexão'),
  final_project_reminder: pendingStage('Projeto Final'),
  final_evaluation_reminder: pendingStage('Avaliação Final'),
  feedback_finished_notification: {
    role: 'mentored',
    icon: 'donut_large',
    text: 'O seu mentor <strong>{profileName}</strong> concluiu a mentoria do processo de formação <strong>{processName}</strong>. Você já pode acessar o seu Feedback 😉.',
    route: '/cycle/{processId}/feedbacks',
  },
  final_project_evaluated_notification: {
    role: 'mentored',
    icon: 'donut_large',
    text: 'O seu gestor concluiu o projeto final do processo de formação <strong>{processName}</strong>. Você já pode acessar 😉.',
    route: '/cycle/{processId}',
  },

  mentor_processes_review: {
    role: 'mentor',
    icon: 'donut_large',
    text: '<strong>{totalWaiting}</strong> usuários aguardando sua Mentoria 😉. No fechamento dessas duas semanas, identificamos que você possui mentorias a serem feitas.',
    route: '/processes/mentor',
  },
  mentor_process_finished_notification: {
    role: 'mentor',
    icon: 'donut_large',
    text: 'Parabéns, tivemos <strong>{totalFinished}</strong> usuários que finalizaram o processo de formação.  🤝',
    route: '/cycle/{processId}',
  },
  mentor_no_process_finished_notification: {
    role: 'mentor',
    icon: 'donut_large',
    text: 'Não indentificamos nenhuma formação nesse mês. Veja os relatórios 😟.',
    route: '/reports/formations',
  },

  manager_review: {
    role: 'manager',
    icon: 'donut_large',
    text: '<strong>{totalWaiting}</strong> usuários aguardando sua avaliação 😉. No fechamento dessas duas semanas, identificamos que você possui avaliações a serem feitas.',
    route: '/cycle/{processId}',
  },
  manager_finished_review: {
    role: 'manager',
    icon: 'donut_large',
    text: 'Parabéns, tivemos <strong>{totalFinished}</strong> usuários que finalizaram o processo de formação.',
    route: '/cycle/{processId}',
  },
  manager_unfinished_review: {
    role: 'manager',
    icon: 'donut_large',
    text: 'Não identificamos nenhuma formação nesse mês. Veja os relatórios 😟.',
    route: '/reports/formations',
  },
}

/**
 * The braces are matched but not captured, so the callbacks get the bare name as their second
 * argument. The global flag makes replace fill every place.
 */
const names = /\{(\w+)\}/g

/**
 * The notification with what the user sees of it, or false when that can't be said.
 * Kinds that aren't known here keep what they bring along.
 */
export function formatNotification<N extends NotificationRecord>(notification?: N): N | false {
  if (!notification) return false
  const { type, role, payload } = notification
  // A plain lookup would also find inherited members: the type "constructor" would yield a
  // function in place of a kind.
  const kind = Object.hasOwn(kinds, type) ? kinds[type] : undefined
  // A kind for another role is treated like an unknown one. The result is a shallow copy, as in
  // the worded case, so the record itself isn't changed.
  if (!kind || (kind.role && kind.role !== role)) return { ...notification }

  const { icon, text, route } = kind
  // Text and route are searched together, since a brace in either needs the payload. Only a
  // payload that is missing altogether leads to false: when it merely lacks a name, the route gets
  // an empty string there.
  if (!payload && `${text}${route}`.includes('{')) return false
  // The order matters: the record is spread first, so the kind's content replaces its own. Values
  // are escaped for markup in the text but encoded for a URL in the route, where a slash in a
  // value becomes %2F and can't open another segment.
  return {
    ...notification,
    icon,
    text: text.replace(names, (_, name) => escapeHtml(payload?.[name])),
    route: route.replace(names, (_, name) => encodeURIComponent(payload?.[name] ?? '')),
  }
}
