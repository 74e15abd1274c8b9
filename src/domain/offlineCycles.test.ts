import { expect, test } from 'vitest'
import { putChanges, putFeedback, summaryOf, waitingChanges, type OfflineCycle } from './offlineCycles'

const answer = (choiceId: number, more: object) => ({
  answerId: `${choiceId}-temporary`,
  choiceId,
  growthProcessId: 8,
  growthStageType: 'feedbacks',
  rubricQuestionType: 'checklist' as const,
  rubricQuestionId: 3,
  rubricId: 2,
  ...more,
})
const general = { id: null, author_id: '', text: '', updated_at: '', created_at: '' }
const waits = { mustSync: true, updatedAt: '2026-03-05T10:00:00.000Z' }

/** As phones have kept it since the first version. */
const record = {
  cycle: { id: '4' },
  growthProcesses: [
    { id: '8', attributes: {}, stages: [{ id: '20', type: 'feedbacks', attributes: { step: 'rating' } }] },
  ],
  ratesByFeedbackId: {
    20: [
      { id: '1', type: 'rates', attributes: { value: 3, ...waits }, relationships: {} },
      { id: '2', type: 'rates', attributes: { value: 1 }, relationships: {} },
    ],
  },
  commentsByFeedbackId: { 20: [{ text: 'Daqui', criterionId: '7', feedbackId: '20', ...waits }] },
  commentByStageId: { 20: general },
  answersByProcessId: {
    8: [
      answer(31, waits),
      answer(32, { answerId: '90', ...waits, deletedAt: waits.updatedAt }),
      answer(33, { answerId: '91', growthStageType: 'selfReflections' }),
    ],
  },
} as unknown as OfflineCycle

test('what waits in a record is found, and nothing else', () => {
  expect(waitingChanges(record)).toMatchObject([
    { kind: 'rate', rateId: '1', value: 3 },
    { kind: 'comment', criterionId: '7', commentId: null, value: 'Daqui' },
    { kind: 'answer', choiceId: 31, value: 31 },
    { kind: 'answer', choiceId: 32, value: null },
  ])
  expect(summaryOf(record)).toMatchObject({
    growthProcessIds: [8],
    stagesToFinish: [],
    mustSyncFeedbackRates: true,
    mustSyncGrowthProcessStageComment: false,
  })
})

test('a load takes the place of what is settled, and gives the rest its ids', () => {
  const there = {
    rates: [1, 2].map((id) => ({
      id: String(id),
      type: 'rates',
      attributes: { value: 4 },
      relationships: {},
    })),
    comments: [{ id: '50', text: 'De lá', criterionId: '7' }],
    comment: { ...general, id: '51', text: 'Geral' },
    answers: [answer(32, { answerId: '95' }), answer(34, { answerId: '96' })],
  }
  const next = putFeedback(record, '8', there)
  expect(next.ratesByFeedbackId[20].map(({ attributes }) => attributes.value)).toEqual([3, 4])
  expect(next.commentsByFeedbackId[20]).toMatchObject([{ id: '50', text: 'Daqui' }])
  expect(next.commentByStageId[20].text).toBe('Geral')
  expect(next.answersByProcessId[8].map(({ answerId }) => answerId).sort()).toEqual([
    '31-temporary',
    '95',
    '96',
  ])

  const settled = putChanges(
    next,
    waitingChanges(next).map((change) => ({ ...change, mustSync: false })),
  )
  expect(waitingChanges(settled)).toEqual([])
  expect(settled.answersByProcessId[8].map(({ choiceId }) => choiceId).sort()).toEqual([31, 34])
})

test('the answer to a change leaves alone what another page has made of it since', () => {
  const sent = waitingChanges(record).map((change) => ({ ...change, mustSync: false }))
  const since = waitingChanges(record).map((change) => ({ ...change, updatedAt: '2026-03-05T10:00:01.000Z' }))
  const changed = putChanges(record, since)
  expect(putChanges(changed, sent)).toEqual(changed)
})
