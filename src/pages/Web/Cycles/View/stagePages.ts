import type { Component } from 'vue'
import { onDemand } from '@/components/onDemand'
import type { StageType } from '@/domain/processes'

/** What each type of stage looks like at the desk. */
export const stagePages: Record<StageType, Component> = {
  levelings: onDemand(() => import('./Stages/Leveling/index.vue')),
  courseStages: onDemand(() => import('./Stages/Courses/index.vue')),
  evidences: onDemand(() => import('./Stages/Evidences/index.vue')),
  selfReflections: onDemand(() => import('./Stages/SelfReflection/index.vue')),
  feedbacks: onDemand(() => import('./Stages/Feedback/index.vue')),
  finalEvaluations: onDemand(() => import('./Stages/FinalEvaluation/index.vue')),
  finalProjects: onDemand(() => import('./Stages/FinalProject/index.vue')),
}
