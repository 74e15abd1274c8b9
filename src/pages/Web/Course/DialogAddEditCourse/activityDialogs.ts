import type { Component } from 'vue'
import { onDemand } from '@/components/onDemand'
import type { CardKind } from '@/domain/courses'

interface Editor {
  /** It is built on `ActivityDialog`, and gets what that gets, and the `choiceId` to begin with. */
  dialog: Component
  /** Makes what a new one needs besides its card. Where that fails, the card goes again. */
  begin?(place: { courseId: number; modId: number; cardId: number }): Promise<unknown>
}

/** What edits each kind of activity. Only those in here can be created, or edited. */
export const activityDialogs: Partial<Record<CardKind, Editor>> = {
  guidance: { dialog: onDemand(() => import('./DialogAddEditOrientation.vue')) },
}
