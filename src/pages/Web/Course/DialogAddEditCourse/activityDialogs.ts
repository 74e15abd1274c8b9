import type { Component } from 'vue'
import { onDemand } from '@/components/onDemand'
import { questionForms, type QuestionKind } from '@/domain/courseQuestions'
import type { CardKind } from '@/domain/courses'
import { rootStore } from '@/store'
import QuestionSummary from './QuestionSummary.vue'

interface Editor {
  /** It is built on `ActivityDialog`, and gets what that gets, and the `choiceId` to begin with. */
  dialog: Component
  /** What the server calls it, where it isn't its kind: "question". */
  cardType?: string
  /** Makes what a new one needs besides its card. Where that fails, `failure` is told, and the card goes again. */
  begin?(place: { courseId: number; modId: number; cardId: number }): Promise<unknown>
  failure?: string
  /** What its panel shows in place of its texts: it gets `card`, `modId`, `isLocked`, and emits `edit` with a `choiceId`. */
  summary?: Component
}

const question = (kind: QuestionKind): Editor => ({
  dialog: onDemand(() => import('./DialogAddEditQuestion.vue')),
  cardType: 'question',
  begin: (place) => rootStore.dispatch('courses/questions/begin', { ...place, kind }),
  failure: questionForms[kind].failure,
  summary: QuestionSummary,
})

/** What edits each kind of activity. Only those in here can be created, or edited. */
export const activityDialogs: Partial<Record<CardKind, Editor>> = {
  video: { dialog: onDemand(() => import('./DialogAddEditVideo.vue')) },
  file: { dialog: onDemand(() => import('./DialogAddEditFile.vue')) },
  guidance: { dialog: onDemand(() => import('./DialogAddEditOrientation.vue')) },
  external_activity: { dialog: onDemand(() => import('./DialogAddEditLink.vue')) },
  audio: { dialog: onDemand(() => import('./DialogAddEditAudio.vue')) },
  embed: { dialog: onDemand(() => import('./DialogAddEditEmbed.vue')) },
  presentation: { dialog: onDemand(() => import('./DialogAddEditPresentation.vue')) },
  multiple_choice: question('multiple_choice'),
  open_question: question('open_question'),
  true_or_false: question('true_or_false'),
  checklist: question('checklist'),
  placement: question('placement'),
  ab_columns: question('ab_columns'),
  form: question('form'),
}
