import { formatNotification, type NotificationRecord } from '../../src/domain/notifications'
import type { World } from '../kit'
import type { Services } from '../router'
import { tell } from './notifications'
import { comesByMail } from './preferences'
import { cycleOf, type GrowthProcess } from './processes'

/** What participants hear of, with the subject of its mail and what switches that off. */
const notices = {
  available_process_notification: {
    subject: 'Seu processo de formação está disponível',
    setting: 'stage_available',
  },
  feedback_finished_notification: {
    subject: 'Seu feedback está disponível',
    setting: 'feedback_available',
  },
  final_project_evaluated_notification: { subject: 'Seu projeto final foi avaliado', setting: undefined },
}

export type ProcessNotice = keyof typeof notices

/** Tells the participant of a process what has become of it. */
export function tellParticipant(
  { world, documents, sendMail, pageAddress }: Services & { world: World },
  process: Readonly<GrowthProcess>,
  type: ProcessNotice,
) {
  const { subject, setting } = notices[type]
  const user = world.users.get(process.userId)
  const mentor = world.users.find(process.mentorId)
  const { institutionId, name } = cycleOf(world, process)
  const payload = {
    processId: process.id,
    processName: name,
    ...(mentor && { profileName: mentor.name ?? '', profileThumbUrl: mentor.thumbUrl ?? '' }),
  }
  const notice = { type, role: 'mentored' as const, payload, read: false, createdAt: new Date() }
  tell(documents, user, { institutionId, ...notice })
  if (!user.email || (setting && !comesByMail(world, { id: institutionId }, user.id, setting))) return
  const { subdomainAlias } = world.institutions.get(institutionId)
  const content = formatNotification<NotificationRecord>({ id: '', ...notice })
  sendMail({ to: user.email, subject, link: pageAddress(subdomainAlias, (content && content.route) || '/') })
}

/** By mail alone: the app has no notification for it. */
export function tellOfInterruption(
  { world, sendMail, pageAddress }: Services & { world: World },
  process: Readonly<GrowthProcess>,
) {
  const { email } = world.users.get(process.userId)
  const { institutionId, name } = cycleOf(world, process)
  const { subdomainAlias } = world.institutions.get(institutionId)
  const link = pageAddress(subdomainAlias, `/cycle/${process.id}`)
  if (email) sendMail({ to: email, subject: `O processo de formação ${name} foi interrompido`, link })
}
