import type { Component } from 'vue'
import { onDemand } from '@/components/onDemand'
import type { CardKind } from '@/domain/courses'

/**
 * What stands below the texts of an activity; some are only read. It gets the `card`, `isSending` while its answers are
 * being sent, and `wasSent` once they were, until it emits `retry`. It emits `send` for its answers, and `end` when it was
 * played to its end. The heading of a question is its own.
 */
export const activityBodies: Partial<Record<CardKind, Component>> = {
  audio: onDemand(() => import('./AudioCard.vue')),
  embed: onDemand(() => import('./EmbedCard.vue')),
  external_activity: onDemand(() => import('./ExternalActivityCard.vue')),
  file: onDemand(() => import('./FileCard.vue')),
  video: onDemand(() => import('./VideoActivityCard.vue')),
}
