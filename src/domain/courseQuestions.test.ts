/*
 * Checks the rules for the answers of a question: what is wrong with one, how its value reads,
 * what keeps it from being removed, and which edits go to the server. Stored answers and edits
 * stay apart; `editChoices` lays one over the other, and `choicesToSend` compares the result with
 * what is stored. The lists come from `questionForms` itself, so a changed limit there shows up
 * here.
 */
import { expect, test } from 'vitest'
import type { CourseChoice } from './courses'
import {
  choiceFaults,
  choicesOf,
  choicesToSend,
  editChoices,
  listsInSummary,
  pickRight,
  questionForms,
  shownPercent,
  whatHolds,
  type ChoiceEdits,
  type QuestionKind,
} from './courseQuestions'

const choice = (id: number, text: string, fields: Partial<CourseChoice> = {}): CourseChoice => ({
  id,
  text,
  position: id,
  percent: 0,
  ...fields,
})
const [statements] = questionForms.true_or_false.lists
const [options] = questionForms.placement.lists
const [themes, items] = questionForms.ab_columns.lists
const [formThemes] = questionForms.form.lists

// Every answer is judged beside a second one with the text "Outra". A list without a minimum takes
// a single letter, themes of a form may repeat, and their explanation isn't judged because that
// list gives no feedback.
test.each([
  [statements, choice(1, 'Sim'), {}],
  [statements, choice(1, ' '), { text: 'Preencha a resposta.' }],
  [statements, choice(1, 'Si'), { text: 'A resposta deve possuir três ou mais caracteres.' }],
  [options, choice(1, 'A'), {}],
  [options, choice(1, 'Outra'), { text: 'Suas alternativas não podem ter respostas iguais.' }],
  [formThemes, choice(1, 'Outra', { explanation: 'x' }), {}],
  [
    statements,
    choice(1, 'Sim', { explanation: 'Oi', explanationWrongAnswer: 'Não' }),
    { explanation: 'A justificativa deve conter pelo menos 3 caracteres.' },
  ],
  [items, choice(1, 'Sim', { aColumnId: 7 }), {}],
  [items, choice(1, 'Sim'), { aColumnId: 'Escolha o número da coluna A relacionada' }],
])('case %#: what is amiss with an answer', (list, edited, faults) => {
  expect(choiceFaults(list, edited, [edited, choice(2, 'Outra')])).toEqual(faults)
})

// Shares are parts of the sum: 50 and 100 make 150, hence 33 and 67. With a sum of zero there is
// nothing to divide by and the text is empty. Scores stand as they are.
test.each([
  [statements, [50, 100], [33, 67]],
  [statements, [0, 0], ['', '']],
  [items, [100, 50, 50], [50, 25, 25]],
  [options, [40, 100], [40, 100]],
])('case %#: values read as scores or as shares', (list, percents, shown) => {
  const choices = percents.map((percent, id) => choice(id, 'Sim', { percent }))
  expect(choices.map((each) => shownPercent(list, each, choices))).toEqual(shown)
})

test('one right answer stays, and one without a text is none', () => {
  const right = { percent: 100 }
  // Asks about removing answer 1, so only the others are judged. Two with the text "B" spoil each
  // other, but a copy of the removed "A" is fine.
  const canRemove = (...choices: CourseChoice[]) => !whatHolds('multiple_choice', 1, choices)
  expect(canRemove(choice(1, 'A', right), choice(2, 'B'))).toBe(false)
  expect(canRemove(choice(1, 'A', right), choice(2, '', right))).toBe(false)
  expect(canRemove(choice(1, 'A'), choice(2, 'B'))).toBe(false)
  expect(canRemove(choice(1, 'A'), choice(2, 'B', right), choice(3, 'B'))).toBe(false)
  expect(canRemove(choice(1, 'A'), choice(2, 'A', right))).toBe(true)
})

const theme = choice(1, 'Planta')
const item = (id: number, aColumnId: number) => choice(id, `Item ${id}`, { bColumn: true, aColumnId })

// Answer 1 is the one to be removed. What is left is counted within its own list, so a remaining
// criterion doesn't make up for the last theme of a form. A theme is held by its items only if
// another theme is left; otherwise "last" comes first.
test.each<[QuestionKind, string | undefined, CourseChoice[]]>([
  ['placement', 'last', [choice(1, 'A')]],
  ['true_or_false', 'last', [choice(1, 'A'), choice(2, ' ')]],
  ['true_or_false', undefined, [choice(1, 'A'), choice(2, 'B')]],
  ['form', 'last', [theme, choice(2, 'Clareza', { bColumn: true })]],
  ['ab_columns', 'last', [item(1, 2), choice(2, 'Planta')]],
  ['ab_columns', 'theme', [theme, choice(2, 'Bicho'), item(3, 1)]],
  ['ab_columns', undefined, [theme, choice(2, 'Bicho'), item(3, 2)]],
])('case %#: in a published %s an answer is held by: %s', (kind, hold, choices) => {
  expect(whatHolds(kind, 1, choices, true)).toBe(hold)
  // Without the lock these kinds hold nothing; only multiple choice has a rule that applies before
  // publishing.
  expect(whatHolds(kind, 1, choices)).toBeUndefined()
})

test('an item whose theme was removed asks for another one', () => {
  // No stored answer has the id 9, so the third answer loses its theme, and its 150 is capped at
  // 100.
  const stored = [
    choice(1, 'Planta', { bColumn: false }),
    choice(2, 'Rosa', { bColumn: true, aColumnId: 1 }),
    choice(3, 'Gato', { bColumn: true, aColumnId: 9, percent: 150 }),
  ]
  const edited = editChoices('ab_columns', stored)
  expect(edited.map(({ aColumnId, percent }) => [aColumnId, percent])).toEqual([
    [null, 0],
    [1, 0],
    [null, 100],
  ])
  expect(choicesOf(themes, edited)).toHaveLength(1)
  // The item that still has its theme is in neither list, since it is to be shown with that theme.
  expect(listsInSummary('ab_columns', stored)).toEqual([
    { heading: 'Opções de resposta:', choices: [stored[0]] },
    { heading: 'Alternativas sem tema:', choices: [stored[2]] },
  ])
})

/**
 * The starting point of the cases below: the first answer is right, and the third has no text yet.
 */
const stored = [choice(1, 'A', { percent: 100 }), choice(2, 'B'), choice(3, '')]
const send = (edits: ChoiceEdits, kind: QuestionKind = 'multiple_choice', held = stored) =>
  choicesToSend(kind, held, edits).map(({ id, fields, isPicked }) => [id, fields, isPicked])

// Results follow the stored order, not that of the edits. An edit equal to what is stored leaves
// no fields, and the answer drops out. In the last case the picked answer has no text, so both
// changes of percent are held back, while the new text of another answer still goes.
test.each<[string, ChoiceEdits, unknown[]]>([
  ['what was changed', { 2: { text: 'C' }, 1: { text: 'A' } }, [[2, { text: 'C' }, false]]],
  [
    'all but an emptied text',
    { 1: { text: '', explanation: 'Muito bem' } },
    [[1, { explanation: 'Muito bem' }, false]],
  ],
  ['nothing of two that are equal', { 3: { text: 'B' } }, []],
  [
    'the new right answer, and the former one',
    pickRight(stored, 2),
    [
      [1, { percent: 0 }, false],
      [2, { percent: 100 }, true],
    ],
  ],
  [
    'no right answer without a text',
    { ...pickRight(stored, 3), 2: { text: 'C' } },
    [[2, { text: 'C' }, false]],
  ],
])('%s is sent', (_, edits, sent) => {
  expect(send(edits)).toEqual(sent)
})

test('an answer that takes the place of a removed one is sent as the right one', () => {
  // Answer 2 takes over the text of answer 1. That is no duplicate only because the last argument
  // names 1 as removed; otherwise the text would be a fault and the pick would be withheld.
  const edits = { ...pickRight(stored, 2), 2: { text: 'A', percent: 100 } }
  expect(choicesToSend('multiple_choice', stored, edits, 1)).toMatchObject([
    { id: 2, fields: { text: 'A', percent: 100 } },
  ])
})

test('a placement keeps its best answer until there is another one', () => {
  // At 50 no answer would be worth 100, so the change waits until another one gets there.
  expect(send({ 1: { percent: 50 } }, 'placement')).toEqual([])
  expect(send({ 1: { percent: 50 }, 2: { percent: 100 } }, 'placement')).toEqual([
    [1, { percent: 50 }, false],
    [2, { percent: 100 }, true],
  ])
})

test('a pick puts out the one that a colleague has made meanwhile, and an item keeps its theme', () => {
  // The pick was made when answer 1 was right. It is worked out again on what is stored now, so
  // answer 3 is put out, and answer 1, already at 0, isn't sent.
  const theirs = [choice(1, 'A'), choice(2, 'B'), choice(3, 'C', { percent: 100 })]
  expect(send(pickRight(stored, 2), 'multiple_choice', theirs)).toEqual([
    [2, { percent: 100 }, true],
    [3, { percent: 0 }, false],
  ])
  const columns = [choice(1, 'Planta'), choice(2, 'Rosa', { bColumn: true, aColumnId: 1 })]
  expect(send({ 2: { text: 'Lírio' } }, 'ab_columns', columns)).toEqual([
    [2, { text: 'Lírio', aColumnId: 1 }, false],
  ])
})
