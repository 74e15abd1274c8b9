import type { Component } from 'vue'
import { onDemand } from '@/components/onDemand'
import type { CardKind } from '@/domain/courses'

const choices = onDemand(() => import('./ChoicesQuestionCard.vue'))

/**
 * What stands below the texts of an activity; some are only read. It gets the `card`, `isSending` while its answers are
 * being sent, and `wasSent` once they were, until it emits `retry`. It emits `send` for its answers, and `end` when it was
 * played to its end. The heading of a question is its own.
 */
export const activityBodies: Partial<Record<CardKind, Component>> = {
  ab_columns: onDemand(() => import('./ColumnsQuestionCard.vue')),
  audio: onDemand(() => import('./AudioCard.vue')),
  checklist: choices,
  embed: onDemand(() => import('./EmbedCard.vue')),
  external_activity: onDemand(() => import('./ExternalActivityCard.vue')),
  file: onDemand(() => import('./FileCard.vue')),
  form: onDemand(() => import('./FormQuestionCard.vue')),
  multiple_choice: choices,
  open_question: onDemand(() => import('./OpenQuestionCard.vue')),
  placement: choices,
  true_or_false: choices,
  video: onDemand(() => import('./VideoActivityCard.vue')),
}
