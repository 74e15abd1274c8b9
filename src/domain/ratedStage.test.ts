/*
 * Checks how the rates of an observation form become chosen levels, shares and an average, who may
 * rate or must wait at each step, and which video notes each role reads. The rates of a case are
 * written as a short text, in which the place of a value gives the id of its criterion, counted
 * from 1.
 */
import { expect, test } from 'vitest'
import type { CommentKind, EvidenceComment, EvidenceVideo } from './evidenceComments'
import {
  annotationsByCriterion,
  areRated,
  chosenLevels,
  distributeRates,
  isAllRated,
  mayRate,
  mustWait,
  rateFigures,
} from './ratedStage'

/** "1 - 3": the levels of the criteria 1, 2, ...; a hyphen is one that isn't rated. */
const rate = (text: string) =>
  text
    .split(' ')
    .filter(Boolean)
    .map((value, index) => ({ criterionId: String(index + 1), value: value === '-' ? null : Number(value) }))

const levels = [-1, 1, 2, 3].map((value) => ({ name: `Nível ${value}`, value }))

// "1 1 3" averages 5 / 3, and over the highest level, 3, that makes 5 / 9. In "-1 2 -" the -1
// drops out of the average, which is 2, but still fills a third of the criteria. The empty text
// counts as complete because `every` holds for an empty list.
test.each([
  ['1 1 3', '0.0 66.7 0.0 33.3', 5 / 9, true],
  ['-1 2 -', '33.3 0.0 33.3 0.0', 2 / 3, false],
  ['-1 -1', '100.0 0.0 0.0 0.0', 0, true],
  ['- -', '0.0 0.0 0.0 0.0', 0, false],
  ['', '0.0 0.0 0.0 0.0', 0, true],
])('the levels "%s" spread as %s', (text, percentages, development, isComplete) => {
  const rates = rate(text)
  const criteria = rates.map(({ criterionId: id }) => ({ id }))
  const shares = distributeRates(levels, criteria, chosenLevels(rates))
  expect(shares.map(({ percentage }) => percentage).join(' ')).toBe(percentages)
  expect(rateFigures(rates, levels).ratesByLevel).toBeCloseTo(development)
  expect(isAllRated(rates)).toBe(isComplete)
})

test('a competency is rated once all its criteria are', () => {
  const chosen = chosenLevels(rate('1 -1 -'))
  expect(areRated([{ id: '1' }, { id: '2' }], chosen)).toBe(true)
  expect(areRated([{ id: '2' }, { id: '3' }], chosen)).toBe(false)
  // With no criteria `every` would be true, so it is the empty map that makes this false.
  expect(areRated([], chosenLevels([]))).toBe(false)
})

test.each([
  ['feedbacks', 'rating', 'mentored', 'waits'],
  ['feedbacks', 'rating', 'mentor', 'rates'],
  ['feedbacks', 'finished', 'mentored', 'reads'],
  ['selfReflections', 'rating', 'mentor', 'waits'],
  ['selfReflections', 'rating', 'mentored', 'rates'],
  ['selfReflections', 'rating', null, 'rates'],
  ['selfReflections', 'finished', 'mentored', 'reads'],
] as const)('%s, %s: the %s %s', (type, step, role, does) => {
  const stage = { type, attributes: { step } }
  // Waiting is asked first, since `mayRate` is false both for who waits and for who only reads.
  expect(mustWait(stage, role) ? 'waits' : mayRate(stage, role) ? 'rates' : 'reads').toBe(does)
})

test.each([
  ['feedbacks', 'mentor', 'm mp'],
  ['feedbacks', 'mentored', 'm'],
  ['selfReflections', 'mentor', 'p'],
  ['selfReflections', 'mentored', 'p pp'],
] as const)('in %s the %s reads the notes %s', (type, role, texts) => {
  const ids = { mentor: '7', mentored: '9' }
  const note = (text: string, role: keyof typeof ids, kind: CommentKind): EvidenceComment => ({
    id: text,
    attributes: { text, kind, authorId: ids[role], commentedAt: 0 },
    criteria: ['1', '2'].map((id) => ({ id, attributes: { name: '' } })),
  })
  // Notes keep the order of the videos, so "m" comes before "mp". The video without comments adds
  // nothing.
  const videos = [
    [note('m', 'mentor', 'negative'), note('p', 'mentored', 'neutral')],
    [note('mp', 'mentor', 'private'), note('pp', 'mentored', 'private')],
    [],
  ].map((comments) => ({ comments }) as unknown as EvidenceVideo)
  // The viewer's id is a number here, while the notes hold their author's as a text. Both have to
  // match.
  const found = annotationsByCriterion(videos, type, { id: Number(ids[role]), role })
  for (const id of ['1', '2']) {
    expect(
      found
        .get(id)!
        .map(({ comment }) => comment.id)
        .join(' '),
    ).toBe(texts)
  }
  expect(found.size).toBe(2)
})
