import { column } from '@/components/ProcessesTable/columns'
import { olderState } from '@/domain/processes'

/** What the tables tell of a process. */
export const processColumns = [
  column('profile', ''),
  column('name', 'Professor', ({ mentored }) => mentored?.attributes.name, true),
  column('mentor', 'Mentor', ({ mentor }) => mentor?.attributes.name ?? 'sem nome'),
  column('status', 'Status', olderState),
  column('progress', 'Progresso', ({ meta }) => meta.percentualProgress ?? 0),
  column('menu', ''),
]
