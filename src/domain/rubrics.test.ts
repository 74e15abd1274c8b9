/*
 * Checks the editing of an observation form against a server that also changes it: what a save
 * sends, how its answer is merged into content edited meanwhile, and how changes of others are
 * combined with those made here. Three states recur in the merging cases: what is held here, what
 * was sent, and what the server has stored. Smaller cases cover the scale's id, the fitting of
 * levels and the recording of answers.
 */
import { expect, test } from 'vitest'
import {
  fitLevels,
  followContent,
  hasCriteria,
  mergeAnswer,
  putCriterion,
  recordAnswer,
  scaleIdOf,
  writeRubric,
  type Competency,
  type Criterion,
  type RubricAnswer,
} from './rubrics'

const form = { id: '1', name: 'Aula', description: null, scale: { id: '9' }, byCriteria: true }
const removed = { _destroy: true }
const added = { temporaryId: 'new' }

/** "A1 B2- C+": names with their numbers; one is removed, one new. */
const read = (text: string): Criterion[] =>
  text
    .split(' ')
    .filter(Boolean)
    .map((word) => {
      // A word is one letter, at most one digit and at most one mark. Any other word gives null
      // and fails here at once.
      const [, name, number, mark] = /^(\w)(\d?)([-+]?)$/.exec(word)!
      // The id depends on the digit, not on the mark: "B2+" is a stored criterion with a change,
      // "D+" one that has no id yet.
      return {
        name,
        ...(number && { id: name, number: Number(number) }),
        ...(mark === '-' && removed),
        ...(mark === '+' && { temporaryId: name }),
      }
    })
/**
 * Stays undefined when no list was sent, which differs from an empty text.
 */
const places = (items: { id?: string; name?: string; number?: number }[] | undefined) =>
  items?.map(({ id, name, number }) => `${id ?? name}${number}`).join(' ')

// Only criteria that are marked or whose number shifts are sent. Without B, C moves from 3 to 2,
// while A keeps 1 and is left out. A removed one takes the number of those kept before it: 0 for
// A, 1 for B. Those without a number follow the highest, in the order of the list: D3, E4.
test.each([
  ['A1 B2 C3', undefined],
  ['A1- B2 C3', 'A0 B1 C2'],
  ['A1 B2- C3', 'B1 C2'],
  ['C3 A1 B2+', 'B2'],
  ['D+ A2 E+ B1', 'D3 E4'],
])('a save of the criteria %s sends %s', (criteria, sent) => {
  const { attributes } = writeRubric(form, { criteria: read(criteria), competencies: [] }).data
  expect(places('criteria_attributes' in attributes ? attributes.criteria_attributes : undefined)).toBe(sent)
})

test('a competency sends the criteria of its own that have changed', () => {
  const evaluationScales = [
    { id: '5', level: 1, levelName: 'Sim', descriptors: ['a'] },
    { id: '6', level: 2, levelName: 'Sempre', descriptors: [] },
  ]
  const competencies: Competency[] = [
    { id: '1', name: 'Um', number: 1, criteria: read('A1') },
    { id: '2', name: 'Dois', number: 2, wasCriteriaChanged: true, criteria: read('A1 B2') },
  ]
  // The state as it was read. The changed criterion carries it as `read`, and the save holds only
  // what differs from it.
  const before = { ...competencies[1].criteria![1], examples: [], evaluationScales }
  const changed = [{ ...evaluationScales[0], descriptors: ['a', 'b'] }, evaluationScales[1]]
  competencies[1].criteria![1] = {
    ...before,
    ...added,
    read: before,
    examples: ['b'],
    evaluationScales: changed,
  }
  const content = { competencies, criteria: [] }
  const { attributes } = writeRubric({ ...form, byCriteria: false }, content).data
  // The first competency isn't marked as changed and is left out, as is the untouched A of the
  // second. Of B only the examples and the descriptors of level 5 go out; its name, its number and
  // level 6 are the same as before.
  expect('competencies_attributes' in attributes && attributes.competencies_attributes).toEqual([
    {
      id: '2',
      criteria_attributes: [
        { id: 'B', examples: ['b'], evaluation_scales_attributes: [{ id: '5', descriptors: ['a', 'b'] }] },
      ],
    },
  ])
})

// The id is found in both shapes, but a save sends only the flat one. In JSON an undefined
// `scale_id` drops out, while null is kept as a value.
test.each([
  [{ id: '7' }, '7', '7'],
  [{ data: { id: '7', type: 'scales' } }, '7', undefined],
  [{ data: null }, undefined, undefined],
  [{}, undefined, undefined],
  [null, undefined, null],
])('the scale %j has the id %s, and a save sends %s', (scale, id, sent) => {
  expect(scaleIdOf({ scale })).toBe(id)
  expect(writeRubric({ ...form, scale }, { criteria: [], competencies: [] }).data.attributes.scale_id).toBe(
    sent,
  )
})

// Only the list that `byCriteria` points to counts. A removed competency takes its criteria with
// it, even those not marked themselves.
test.each([
  [{ byCriteria: true, criteria: [{}] }, true],
  [{ byCriteria: true, criteria: [removed] }, false],
  [{ byCriteria: false, competencies: [], criteria: [{}] }, false],
  [{ byCriteria: false, competencies: [{}, { criteria: [removed] }] }, false],
  [{ byCriteria: false, competencies: [{ ...removed, criteria: [{}] }] }, false],
  [{ byCriteria: false, competencies: [{}, { criteria: [removed, {}] }] }, true],
])('%j has criteria: %s', (structure, result) => {
  expect(hasCriteria(structure)).toBe(result)
})

const wrap = (criteria: Criterion[]) => ({ criteria, competencies: [] })

test('an answer brings ids to what was changed meanwhile, and replaces all else', () => {
  const level = { level: 1, levelName: 'Sim' }
  const sent: Criterion[] = [
    { id: '1', name: 'Um', number: 1 },
    { id: '2', name: 'Dois', number: 2, _destroy: true },
    { name: 'Três', temporaryId: 't3', openedTab: true, evaluationScales: [level] },
    { name: 'Quatro', temporaryId: 't4' },
  ]
  // Since the save was sent, the third criterion was renamed, the fourth removed and a fifth
  // added.
  const held = [
    sent[0],
    sent[1],
    { ...sent[2], name: 'Três, mudado' },
    { ...sent[3], _destroy: true },
    { name: 'Cinco', temporaryId: 't5' },
  ]
  const answered: Criterion[] = [
    { id: '1', name: 'UM', number: 1 },
    { id: '8', name: 'Três', number: 2, evaluationScales: [{ ...level, id: '80' }] },
    { id: '9', name: 'Quatro', number: 3 },
  ]
  // The unchanged first one takes the answer's name, and the second is gone because its removal
  // was sent. The third and fourth get their ids but keep the later edits, so that the next save
  // can rename 8 and remove 9 instead of creating them again. The fifth was never sent and stays
  // as it is.
  const { criteria } = mergeAnswer(wrap(answered), wrap(sent), wrap(held))
  expect(criteria).toEqual([
    { id: '1', name: 'UM', number: 1 },
    {
      id: '8',
      name: 'Três, mudado',
      number: 2,
      temporaryId: 't3',
      key: 't3',
      openedTab: true,
      evaluationScales: [{ ...level, id: '80' }],
      read: answered[1],
    },
    { id: '9', name: 'Quatro', number: 3, temporaryId: 't4', key: 't4', _destroy: true, read: answered[2] },
    { name: 'Cinco', temporaryId: 't5' },
  ])

  // A dialog that was opened before the answer hands back what it knew.
  const late = { ...sent[2], name: 'Três, de novo' }
  // This copy knows only its temporary id. It has to replace the held criterion without losing the
  // ids that the answer brought, or a further save would add a second one.
  const after = putCriterion(criteria, late)
  expect(after).toHaveLength(4)
  expect(after[1]).toMatchObject({ id: '8', name: late.name, number: 2, evaluationScales: [{ id: '80' }] })
})

test('what was changed here is laid over what others have made of a form since', () => {
  // Changed here are 2 and 4, which have a temporary id, as well as the removed 5 and the new one.
  // 1 and 3 are as they were read.
  const held: Criterion[] = [
    { id: '1', name: 'Um', number: 1, openedTab: true },
    { id: '2', name: 'Dois, mudado aqui', number: 2, temporaryId: 't2' },
    { id: '3', name: 'Três', number: 3 },
    { id: '4', name: 'Quatro, mudado aqui', number: 4, temporaryId: 't4' },
    { id: '5', name: 'Cinco', number: 5, _destroy: true },
    { name: 'Novo', temporaryId: 't6' },
  ]
  const stored: Criterion[] = [
    { id: '1', name: 'Um, de outra pessoa', number: 2 },
    { id: '2', name: 'Dois', number: 1 },
    { id: '5', name: 'Cinco', number: 3 },
    { id: '7', name: 'Novo', number: 4 },
  ]
  // The third argument is what a save without an answer had sent; here it equals what is held.
  const follow = (isDoubtful: boolean) =>
    followContent(wrap(held), wrap(stored), isDoubtful ? wrap(held) : undefined).criteria
  const certain = follow(false)
  // The order is that of the stored form. 3 was untouched here and goes with its removal there,
  // whereas 4 was changed here and comes back without its id, as a new one. Both called "Novo"
  // stay, since nothing shows that they are the same.
  expect(certain).toMatchObject([
    { id: '1', name: 'Um, de outra pessoa', number: 2, openedTab: true },
    { id: '2', name: 'Dois, mudado aqui', number: 1 },
    { id: '5', _destroy: true },
    { id: '7', name: 'Novo' },
    { id: undefined, name: 'Quatro, mudado aqui' },
    { name: 'Novo', temporaryId: 't6' },
  ])
  // After a save whose answer was lost, that is the one that was made here.
  expect(follow(true).map(({ id }) => id)).toEqual(['1', '2', '5', '7', undefined])
})

test('of a criterion that both have changed, each text stays', () => {
  const read: Criterion = {
    id: '1',
    name: 'Escuta',
    description: 'a',
    number: 1,
    examples: ['a', 'b'],
    evaluationScales: [
      { id: '5', level: 1, levelName: 'Sim', descriptors: ['a'] },
      { id: '6', level: 2, levelName: 'Sempre', descriptors: ['a'] },
    ],
  }
  const change = (name: string, examples: string[], [one, two]: string[][]): Criterion => ({
    ...read,
    name,
    examples,
    evaluationScales: [
      { ...read.evaluationScales![0], descriptors: one },
      { ...read.evaluationScales![1], descriptors: two },
    ],
  })
  const held = { ...change('Escuta', ['A', 'b'], [['a', 'mine'], ['a']]), ...added, read }
  const stored = change('Fala', ['a', 'b', 'c'], [['a', 'theirs'], ['b']])
  const { criteria } = followContent(wrap([held]), wrap([stored]))
  // The name changed only there, so "Fala" wins. Of the examples "A" comes from here and "c" from
  // there. The first level keeps the additions of both, and the second takes "b", as it wasn't
  // touched here.
  const both = change('Fala', ['A', 'b', 'c'], [['a', 'mine', 'theirs'], ['b']])
  expect(criteria).toMatchObject([{ ...both, read: stored }])

  // What was sent without an answer, and typed back since, is no colleague's.
  const tried = { ...held, name: 'Fala' }
  // "Escuta" equals what was read and would pass for unchanged. The attempt shows that the stored
  // "Fala" came from here, so the name typed last stays.
  expect(followContent(wrap([held]), wrap([stored]), wrap([tried])).criteria[0].name).toBe('Escuta')
})

test('new criteria take the levels of the scale that somebody else has chosen', () => {
  const describe = (text: string) =>
    text.split(' ').map((word) => {
      const [levelName, level, ...descriptors] = word.split(':')
      return { level: Number(level), levelName, descriptors }
    })
  const levels = [
    { name: 'Sim', value: 1 },
    { name: 'Sempre', value: 2 },
  ]
  const fit = (text: string) => fitLevels(describe(text), levels)
  // Levels 1 and 2 keep their descriptors under the names of the scale. Those of -1 and 3, which
  // the scale lacks, move to level 2 in the order in which they were described: n, b, c.
  expect(fit('N:-1:n A:1:a B:2:b C:3:c')).toEqual(describe('Sim:1:a Sempre:2:n:b:c'))
  // A description that fits already keeps its own order, though the scale lists "Sim" first.
  expect(fit('Sempre:2 Sim:1:a')).toEqual(describe('Sempre:2 Sim:1:a'))
})

// Only a multiple choice answer to the same question in the same stage replaces the held one,
// which leaves two. A checklist, another question or another stage adds a third.
test.each([
  ['checklist', 1, 'feedbacks', 3],
  ['multiple_choice', 1, 'feedbacks', 2],
  ['multiple_choice', 2, 'feedbacks', 3],
  ['multiple_choice', 1, 'selfReflections', 3],
] as const)(
  'a new answer to %s %i in %s makes %i',
  (rubricQuestionType, question, growthStageType, count) => {
    const answer = (answerId: string, rubricQuestionId: number): RubricAnswer => ({
      answerId,
      choiceId: 1,
      growthProcessId: 1,
      growthStageType: 'feedbacks',
      rubricQuestionType,
      rubricQuestionId,
      rubricId: 1,
    })
    const held = [answer('1', 1), answer('2', 7)]
    const answers = recordAnswer(held, { ...answer('3', question), growthStageType })
    expect(answers).toHaveLength(count)
    // The count alone would also hold if the new answer had been dropped or put in twice.
    expect(answers.filter(({ answerId }) => answerId === '3')).toHaveLength(1)
  },
)
