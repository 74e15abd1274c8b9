import type { StageType } from './processes'

interface StageReport {
  type: StageType
  /** By it the server names the figures of the stage: "course_report", "course_stage". */
  name: string
  label: string
  /** Of the report's address; exports are asked for by it, too. */
  segment: string
  /** In the addresses of the mentors report, where mentors have a part in the stage. */
  mentors?: string
}

/** The stages of a cycle, in the order in which reports have them. */
export const stageReports: readonly StageReport[] = [
  { type: 'levelings', name: 'leveling', label: 'Nivelamento', segment: 'placement' },
  { type: 'courseStages', name: 'course', label: 'Cursos', segment: 'courses', mentors: 'courses' },
  { type: 'evidences', name: 'evidence', label: 'Evidência', segment: 'evidence', mentors: 'evidences' },
  { type: 'selfReflections', name: 'self_reflection', label: 'Autorreflexão', segment: 'self_reflection' },
  { type: 'feedbacks', name: 'feedback', label: 'Feedback', segment: 'feedback', mentors: 'feedbacks' },
  { type: 'finalProjects', name: 'final_project', label: 'Projeto Final', segment: 'final_project' },
  {
    type: 'finalEvaluations',
    name: 'final_evaluation',
    label: 'Avaliação Final',
    segment: 'final_evaluation',
  },
]
