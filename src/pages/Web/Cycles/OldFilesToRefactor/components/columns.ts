import { column, nameOf } from '@/components/cycles/ProcessesTable/columns'
import { nameOfRecord } from '@/domain/people'
import { olderState } from '@/domain/processes'

/** What the tables tell of a process. Below each other, their last columns are in line. */
export const processColumns = [
  { ...column('profile', ''), headerStyle: 'width: 64px' },
  column('name', 'Professor', nameOf, true),
  column('mentor', 'Mentor', ({ mentor }) => nameOfRecord(mentor) || 'sem nome'),
  { ...column('status', 'Status', olderState), headerStyle: 'width: 176px' },
  {
    ...column('progress', 'Progresso', ({ meta }) => meta.percentualProgress ?? 0),
    headerStyle: 'width: 20%',
  },
  { ...column('menu', ''), headerStyle: 'width: 72px' },
]
