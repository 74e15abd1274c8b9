import { atRoot } from '@/services/clients'
import type { Query } from '@/services/http'
import { meta, reportModule } from '../../../reportModule'

interface Evidences {
  by_step?: Partial<Record<string, number>>
  /** Of those that teachers are at. */
  with_media?: number
  /** Of those that mentors are at. */
  with_comments?: number
  /** In milliseconds, as the next one. */
  mentor_time_evidence_average?: number
  teacher_time_evidence_average?: number
}

const report = reportModule(
  () => ({
    meta: {} as { processes_by_status?: Partial<Record<string, number>>; stages?: { evidences?: Evidences } },
  }),
  (into) => ({
    fetchStats: into((params: Query = {}) => ['statistics/processes', params, atRoot], { meta }),
  }),
)

type State = ReturnType<typeof report.state>

const byStatus = ({ meta }: State) => meta.processes_by_status ?? {}
const evidences = ({ meta }: State) => meta.stages?.evidences ?? {}
const atStep = (state: State, step: string) => evidences(state).by_step?.[step] ?? 0

const getTotalNotInitiated = (state: State) => byStatus(state).available ?? 0
const getTotalEvidenceWithMedia = (state: State) => evidences(state).with_media ?? 0
const getTotalEvidenceWithComments = (state: State) => evidences(state).with_comments ?? 0

/** The server may also count later observations: no difference falls below nobody. */
const without = (all: number, some: number) => Math.max(0, all - some)

/** How far processes are, in some institutions or in all, and the observed lessons in them. */
export default {
  ...report,
  getters: {
    ...report.getters,
    getTotal: (state: State) =>
      Object.values(byStatus(state)).reduce<number>((sum, count = 0) => sum + count, 0),
    getTotalActive: (state: State) => getTotalNotInitiated(state) + (byStatus(state).initiated ?? 0),
    getTotalByStatus: byStatus,
    getTotalNotInitiated,
    getTotalEvidenceInitiated: (state: State) =>
      without(atStep(state, 'collecting'), getTotalEvidenceWithMedia(state)),
    getTotalEvidenceWithMedia,
    getTotalEvidenceFinishedByTeacher: (state: State) =>
      without(atStep(state, 'mentoring'), getTotalEvidenceWithComments(state)),
    getTotalEvidenceFinishedByMentor: (state: State) => atStep(state, 'finished'),
    getTotalEvidenceWithComments,
    getMentorTimeInEvidence: (state: State) => evidences(state).mentor_time_evidence_average ?? 0,
    getTeacherTimeInEvidence: (state: State) => evidences(state).teacher_time_evidence_average ?? 0,
  },
}
