import { expect, test } from 'vitest'
import {
  areAllCommented,
  countComments,
  kindsToWrite,
  mayComment,
  shownKind,
  usesColors,
  visibleComments,
  type CommentKind,
  type EvidenceComment,
} from './evidenceComments'
import type { GrowthStage, StageStep, StageType } from './processes'

const stage = (type: StageType, step: StageStep, showCommentsColor?: boolean) =>
  ({ id: '1', type, attributes: { step, configuration: { showCommentsColor } } }) as GrowthStage

const write = (kind: CommentKind, authorId: number | string) =>
  ({ id: `${kind} ${authorId}`, attributes: { kind, authorId }, criteria: [] }) as unknown as EvidenceComment

const TEACHER = 1
const MENTOR = 2
const comments = [
  write('neutral', TEACHER),
  write('private', '1'),
  write('negative', MENTOR),
  write('private', MENTOR),
]
const [own, ownPrivate, foreign, foreignPrivate] = comments

test.each([
  [
    'the teacher, whom the mentor still comments',
    'mentored',
    TEACHER,
    'mentoring',
    undefined,
    [own, ownPrivate],
  ],
  ['the teacher, who still reflects', 'mentored', TEACHER, 'finished', 'rating', [own, ownPrivate]],
  ['the teacher after that', 'mentored', TEACHER, 'finished', 'finished', [own, ownPrivate, foreign]],
  [
    'the teacher without a reflection',
    'mentored',
    TEACHER,
    'finished',
    undefined,
    [own, ownPrivate, foreign],
  ],
  ['the mentor', 'mentor', MENTOR, 'mentoring', 'locked', [own, foreign, foreignPrivate]],
  ['a manager', 'manager', 3, 'mentoring', 'locked', [own, foreign]],
  ['an administrator', null, 3, 'finished', 'finished', [own, foreign]],
] as const)('%s sees their comments and those that are for them', (_, role, id, step, reflection, seen) => {
  const stages = [stage('evidences', step), ...(reflection ? [stage('selfReflections', reflection)] : [])]
  expect(visibleComments(comments, { id, role }, stages)).toEqual(seen)
})

test('whoever has their turn comments', () => {
  const turns = (['locked', 'collecting', 'mentoring', 'finished'] as const).map((step) =>
    (['mentored', 'mentor', 'manager', null] as const).filter((role) =>
      mayComment(stage('evidences', step), { id: 1, role }),
    ),
  )
  expect(turns).toEqual([[], ['mentored'], ['mentor'], []])
})

test('participants write normal and private comments, and see colours where their cycle says so', () => {
  expect(kindsToWrite('mentored').map(({ label }) => label)).toEqual(['Normal', 'Privado'])
  const offered = ['Positivo', 'Neutro', 'Observação', 'Melhoria', 'Privado']
  expect(kindsToWrite('mentor').map(({ label }) => label)).toEqual(offered)
  const shown = (colored: boolean, role: 'mentor' | 'mentored') => {
    const hasColors = usesColors(stage('evidences', 'finished', colored), role)
    return [shownKind('negative', hasColors), shownKind('private', hasColors)]
  }
  expect(shown(false, 'mentored')).toEqual(['neutral', 'private'])
  expect(shown(true, 'mentored')).toEqual(['negative', 'private'])
  expect(shown(false, 'mentor')).toEqual(['negative', 'private'])
})

test('somebody has commented all videos once each has a comment of theirs', () => {
  const [first, second] = [{ comments: [foreign] }, { comments: [own] }]
  expect(areAllCommented([first], { id: '2' })).toBe(true)
  expect(areAllCommented([first, second], { id: 2 })).toBe(false)
})

test.each([
  ['one without comments', [], true, 'Nenhum comentário'],
  ['one of which only the teacher has said something', [own], true, '1 comentário, nenhum seu'],
  ['one of which the mentor has, too', [own, foreign], true, '2 comentários'],
  ['any, once nothing is missing', [own], false, '1 comentário'],
])('the card of a lesson tells the mentor: %s', (_, said, mustComment, text) => {
  expect(countComments(said, { id: MENTOR, role: 'mentor' }, mustComment)).toBe(text)
})
