import type { Component } from 'vue'
import { onDemand } from '@/components/onDemand'
import type { CardKind } from '@/domain/courses'

const guidance = onDemand(() => import('./GuidanceCard.vue'))

/**
 * What each kind of activity looks like. It gets its `card`, `isSending` while its answers are being sent, and `wasSent`
 * once they were since it was opened. It emits `end` when it was played to its end, and `send` for its answers.
 */
export const activityBodies: Partial<Record<CardKind, Component>> & { other: Component } = {
  guidance,
  other: guidance,
}
