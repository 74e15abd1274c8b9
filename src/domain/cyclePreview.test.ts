import { expect, test } from 'vitest'
import { nextPreview } from './cyclePreview'
import type { StageKind } from './cycles'

const stages = (['Leveling', 'Evidence', 'Feedback', 'FinalEvaluation'] as const).map((kind) => ({
  kind,
  active: kind !== 'Feedback',
}))

test.each<[StageKind, StageKind | undefined]>([
  ['Leveling', 'FinalEvaluation'],
  ['FinalEvaluation', undefined],
  ['CourseStage', undefined],
])('after %s there is %s to look at', (kind, next) => {
  expect(nextPreview(stages, kind)?.kind).toBe(next)
})
