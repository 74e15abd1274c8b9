import { expect, test } from 'vitest'
import {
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
      const [, name, number, mark] = /^(\w)(\d?)([-+]?)$/.exec(word)!
      return {
        name,
        ...(number && { id: name, number: Number(number) }),
        ...(mark === '-' && removed),
        ...(mark === '+' && { temporaryId: name }),
      }
    })
const places = (items: { name: string | null; number: number }[] | undefined) =>
  items?.map(({ name, number }) => `${name}${number}`).join(' ')

test.each([
  ['A1 B2 C3', undefined],
  ['A1- B2 C3', 'A0 B1 C2'],
  ['A1 B2- C3', 'A1 B1 C2'],
  ['C3 A1 B2+', 'A1 B2 C3'],
  ['D+ A2 E+ B1', 'B1 A2 D3 E4'],
])('a save of the criteria %s sends %s', (criteria, sent) => {
  const { attributes } = writeRubric(form, { criteria: read(criteria), competencies: [] }).data
  expect(places('criteria_attributes' in attributes ? attributes.criteria_attributes : undefined)).toBe(sent)
})

test('a competency sends its criteria when one of them has changed', () => {
  const evaluationScales = [{ id: '5', level: 1, levelName: 'Sim', descriptors: ['a'] }]
  const competencies: Competency[] = [
    { id: '1', name: 'Um', number: 1, criteria: read('A1') },
    { id: '2', name: 'Dois', number: 2, wasCriteriaChanged: true, criteria: read('A1 B2') },
  ]
  competencies[1].criteria![1] = { ...competencies[1].criteria![1], ...added, evaluationScales }
  const content = { competencies, criteria: [] }
  const { attributes } = writeRubric({ ...form, byCriteria: false }, content).data
  expect(attributes).toMatchObject({
    competencies_attributes: [
      { id: '1', number: 1 },
      {
        id: '2',
        criteria_attributes: [
          { id: 'A', number: 1 },
          { id: 'B', number: 2, evaluation_scales_attributes: [{ id: '5', level: 1, level_name: 'Sim' }] },
        ],
      },
    ],
  })
  expect(Object.values(attributes).flat()[4]).not.toHaveProperty('criteria_attributes')
})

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

test('an answer brings ids to what was changed meanwhile, and replaces all else', () => {
  const level = { level: 1, levelName: 'Sim' }
  const sent: Criterion[] = [
    { id: '1', name: 'Um', number: 1 },
    { id: '2', name: 'Dois', number: 2, _destroy: true },
    { name: 'Três', temporaryId: 't3', openedTab: true, evaluationScales: [level] },
    { name: 'Quatro', temporaryId: 't4' },
  ]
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
  const wrap = (criteria: Criterion[]) => ({ criteria, competencies: [] })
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
    },
    { id: '9', name: 'Quatro', number: 3, temporaryId: 't4', key: 't4', _destroy: true },
    { name: 'Cinco', temporaryId: 't5' },
  ])

  // A dialog that was opened before the answer hands back what it knew.
  const late = { ...sent[2], name: 'Três, de novo' }
  const after = putCriterion(criteria, late)
  expect(after).toHaveLength(4)
  expect(after[1]).toMatchObject({ id: '8', name: late.name, number: 2, evaluationScales: [{ id: '80' }] })
})

test('what was changed here is laid over what others have made of a form since', () => {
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
  const follow = (isDoubtful: boolean) =>
    followContent({ criteria: held, competencies: [] }, { criteria: stored, competencies: [] }, isDoubtful)
      .criteria
  const certain = follow(false)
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
    expect(answers.filter(({ answerId }) => answerId === '3')).toHaveLength(1)
  },
)
