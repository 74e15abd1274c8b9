// @vitest-environment jsdom
import { expect, test } from 'vitest'
import {
  coverage,
  createLeveling,
  intervalFaults,
  isComplete,
  isUntouched,
  laterQuestions,
  letterOf,
  nameFault,
  ruleAt,
  targetOf,
  type Choice,
  type Leveling,
  type LevelingRule,
} from './levelings'

/** "0-49 50-100": results, named by their intervals. */
const rules = (text: string) =>
  text
    .split(' ')
    .filter(Boolean)
    .map((name, index) => {
      // The dash parts the two bounds, so a negative one can't be written this way.
      const [minPercentage, maxPercentage] = name.split('-').map(Number)
      // Ids count from 1, so a draft can claim to be one of these rules by its id.
      return { id: index + 1, name, minPercentage, maxPercentage } as LevelingRule
    })

/** "2,0 1?": a competency whose questions have two choices and none, and one with a choice without a text. */
function leveling(text: string, results = '0-100'): Leveling {
  // Counts on across competencies: "1,1 - 1" has the questions 1, 2 and 3, the last in the third
  // competency.
  let id = 0
  // A "-" leaves a competency without questions, while "0" is a question without choices. For "1?"
  // parseInt still reads 1, and the blank text is what makes that choice incomplete.
  const $levelingMods = text
    .split(' ')
    .filter(Boolean)
    .map((questions) => ({
      $questions: questions
        .split(',')
        .filter((count) => count !== '-')
        .map((count) => ({
          id: ++id,
          text: `<p>Pergunta <b>${id}</b></p>`,
          $choices: Array(parseInt(count)).fill({ text: count.endsWith('?') ? ' ' : 'Sim' }),
        })),
    }))
  return { ...createLeveling(), $levelingMods, $levelingFormRules: rules(results) } as unknown as Leveling
}

// The first row is complete although no result names a score above 49: coverage plays no part
// here.
test.each([
  ['3,2 1', '0-49', true],
  ['3', '', false],
  ['', '0-100', false],
  ['3 -', '0-100', false],
  ['3,0 1', '0-100', false],
  ['3,1? 1', '0-100', false],
])('choices "%s" and results "%s" are complete: %s', (mods, results, result) => {
  expect(isComplete(leveling(mods, results))).toBe(result)
})

test.each([
  ['a new one', {}, true],
  ['one with a name', { name: 'Leitura' }, false],
  ['one with a competency', leveling('-', ''), false],
  ['one with a result', leveling('', '0-10'), false],
])('%s is untouched: %s', (_, changes, result) => {
  // The null name and the name left out of the second argument both count as empty. Changes are
  // spread last, so a whole leveling can replace the new one.
  expect(isUntouched({ ...createLeveling(), name: null, ...changes }, { description: '' })).toBe(result)
})

// Both ends count, and the sum starts at -1: 0-40 and 60-100 give -1 + 41 + 41 = 81. An overlap
// counts twice, so 0-50 and 50-100 give 101.
test.each([
  ['', 0],
  ['0-100', 100],
  ['0-49 50-100', 100],
  ['0-40 60-100', 81],
  ['0-50 50-100', 101],
])('the results "%s" cover %i', (text, result) => {
  expect(coverage(rules(text))).toBe(result)
})

// 69.9 is cut to 69 and stays in the lower interval; 65 lies in both, and the first rule wins.
test.each([
  ['0-69 70-100', 69.9, 69],
  ['0-69 60-100', 65, 69],
  ['50-79', 80, undefined],
])('with %s, %d is in the interval up to %s', (text, score, end) => {
  expect(ruleAt(rules(text), score)?.maxPercentage).toBe(end)
})

const minimum = 'O valor mínimo deve está entre 0 e 99%'
const maximum = 'O valor máximo deve estar entre 1 e 100%'
const missing = 'Os valores do intervalo são obrigatórios.'
const order = 'Os valor final do intervalo deve ser maior.'
const taken = 'O intervalo definido está incluido em um intervalo existente.'

// Sharing one end is enough to be taken, as 50 is with 0-50. The text "1e1" is refused although
// Number reads it as 10, because digits alone are allowed. Faults of the single bounds come first:
// 100 to 100 is told about its minimum, not its order.
test.each([
  ['0', '100', '', []],
  ['51', '100', '0-50', []],
  ['41', '59', '0-40 60-100', []],
  ['50', '100', '0-50', [taken]],
  ['0', '10', '0-50', [taken]],
  ['10', '20', '0-50', [taken]],
  ['0', '100', '40-50', [taken]],
  ['100', '100', '', [minimum]],
  ['30', '30', '', [order]],
  ['30', '', '', [missing]],
  ['', '101', '', [maximum, missing]],
  ['12,5', '1e1', '', [minimum, maximum]],
  ['-1', '50', '', [minimum]],
])('from "%s" to "%s" beside "%s": %j', (minPercentage, maxPercentage, others, faults) => {
  expect(intervalFaults({ minPercentage, maxPercentage }, rules(others))).toEqual(faults)
})

// The draft keeps id 1, so its own 0-49 is passed over. Up to 40 it is free; up to 50 it meets
// 50-100.
test('a result is not measured against itself', () => {
  const beside = rules('0-49 50-100')
  expect(intervalFaults({ ...beside[0], maxPercentage: '40' }, beside)).toEqual([])
  expect(intervalFaults({ ...beside[0], maxPercentage: '50' }, beside)).toEqual([taken])
  const name = 'Início'
  const named = [{ ...beside[0], name }, beside[1]]
  expect(nameFault(named[0], named)).toBeUndefined()
  // Trimmed and in lower case, both names are "início".
  expect(nameFault({ ...beside[1], name: ' INÍCIO' }, named)).toBe('Já existe uma regra com o mesmo nome')
  expect(nameFault({ ...beside[1], name: ' ' }, named)).toBe('Nome é obrigatório')
})

test('an answer leads to a question that comes later, or nowhere', () => {
  const later = laterQuestions(leveling('1,1 - 1'), 1)
  // The empty second competency still takes its number, so the question after it is 3.1.
  expect(later.map(({ label }) => label)).toEqual(['1.2 - Pergunta 2', '3.1 - Pergunta 3'])
  const target = (questionOverrideId: number | null) => targetOf({ questionOverrideId } as Choice, later)?.id
  expect([3, 1, 9, null].map(target)).toEqual([3, undefined, undefined, undefined])
  expect(laterQuestions(leveling('1,1'), 2)).toEqual([])
  // An unknown question has nothing after it; without that check, the place -1 would make the list
  // start from the very first question.
  expect(laterQuestions(leveling('1,1'), 9)).toEqual([])
})

test('choices are lettered from A to Z', () => {
  expect([0, 1, 25, 26].map(letterOf)).toEqual(['A', 'B', 'Z', ''])
})
