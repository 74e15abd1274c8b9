/*
 * Describes observation forms with their nested records, and answers the requests that read and
 * change them. Creating or replacing a form writes its own fields first and then walks down the
 * nested entries, from competencies to criteria to levels, with one generic function. Questions
 * and their choices have routes of their own. Each route that changes an existing form begins with
 * `findFree`, which refuses once a cycle uses it. Removal goes from the bottom up, so that no
 * record is left pointing to a removed one.
 */
import { toSnakeCase } from '../../src/helpers/stringHelpers'
import type { MemberCall } from '../access'
import {
  changesOf,
  members,
  moderators,
  Refusal,
  reply,
  textOf,
  type Resource,
  type Row,
  type World,
} from '../kit'
import type { Table } from '../tables'
import { byPosition, nextPosition, type Question } from './questions'

/** An observation form. */
interface Rubric extends Row {
  institutionId: number
  /**
   * Null until a scale is chosen: a new form may be stored without one.
   */
  scaleId: number | null
  name: string | null
  description: string | null
  /** Its criteria belong to no competencies. */
  byCriteria: boolean
  createdAt: Date
}

interface Competency extends Row {
  rubricId: number
  name: string
  description: string | null
  number: number
}

/** One of a form by criteria, or of a competency. */
interface Criterion extends Row {
  /**
   * Of this and `competencyId`, the code here fills one and sets the other to null. Listing and
   * removal search by each of them in turn and rely on that.
   */
  rubricId: number | null
  competencyId: number | null
  name: string
  description: string | null
  examples: string[]
  number: number
}

/** What one level of the scale looks like for a criterion. */
interface EvaluationScale extends Row {
  criterionId: number
  /**
   * The value of the level within its scale, not a position in a list.
   */
  level: number
  levelName: string
  descriptors: string[]
}

/**
 * Checklists and selection lists share one table. This parts them by kind, for the relations below
 * and for finding the next position.
 */
export const questionsOf = (world: World, { id }: Row, kind: Question['kind']) =>
  byPosition(world.questions.where('rubricId', id).filter((question) => question.kind === kind))

/**
 * `criteria` goes by `rubricId` and so holds just those directly on the form. Those of a
 * competency are reached through `competencies`.
 */
export const rubrics: Resource<Rubric> = {
  attributes: ['name', 'description', 'byCriteria', 'createdAt'],
  relations: {
    cycles: { many: 'cycles', by: 'rubricId' },
    scale: { one: 'scales', by: 'scaleId' },
    competencies: { many: 'competencies', by: 'rubricId' },
    criteria: { many: 'criteria', by: 'rubricId' },
    checklists: { many: 'questions', of: (row, { world }) => questionsOf(world, row, 'checklist') },
    selectionLists: { many: 'questions', of: (row, { world }) => questionsOf(world, row, 'multiple_choice') },
  },
}
export const competencies: Resource<Competency> = {
  attributes: ['name', 'description', 'number'],
  relations: { criteria: { many: 'criteria', by: 'competencyId' } },
}
/** Within its competency: "2.1". */
export const criterionNumber = (world: World, { number, competencyId }: Readonly<Criterion>) =>
  [world.competencies.find(competencyId)?.number, number].filter(Boolean).join('.')

/**
 * The full number is worked out on reading. Renumbering a competency from 2 to 3 turns "2.1" into
 * "3.1" without a change to its criteria.
 */
export const criteria: Resource<Criterion> = {
  attributes: ['name', 'description', 'examples', 'number'],
  hidden: { criteriaNumber: (criterion, { world }) => criterionNumber(world, criterion) },
  relations: { evaluationScales: { many: 'evaluationScales', by: 'criterionId' } },
}
export const evaluationScales: Resource<EvaluationScale> = {
  attributes: ['level', 'levelName', 'descriptors'],
}

/** What cycles observe with can't change under them. */
function findFree({ world, params, find }: MemberCall & { params: { rubric: string } }) {
  const rubric = find('rubrics', params.rubric)
  // One cycle is enough, whatever its state. Callers ask before they write, so a refusal leaves
  // the form untouched.
  if (world.cycles.where('rubricId', rubric.id).length) throw new Refusal(422, { code: 'in_use' })
  return rubric
}

members.get('rubrics/:rubric', ({ params, find }) => reply('rubrics', find('rubrics', params.rubric)))

moderators.get('rubrics', ({ world, institution }) =>
  reply('rubrics', world.rubrics.where('institutionId', institution.id)),
)

moderators.post('rubrics', (call) => {
  const { world, institution, attributes } = call
  // The sent fields are spread last and win over the defaults. `readRubric` runs before `add`, so
  // if it throws, no rubric is stored.
  const rubric = world.rubrics.add({
    institutionId: institution.id,
    name: null,
    description: null,
    byCriteria: false,
    createdAt: new Date(),
    scaleId: null,
    ...readRubric(call),
  })
  writeContent(world, rubric, attributes)
  return reply('rubrics', rubric)
})

// Nested records that aren't mentioned stay as they are: one goes only if its entry carries
// `_destroy`.
moderators.put('rubrics/:rubric', (call) => {
  const { world, attributes } = call
  const rubric = findFree(call)
  world.rubrics.update(rubric, readRubric(call))
  writeContent(world, rubric, attributes)
  return reply('rubrics', rubric)
})

moderators.delete('rubrics/:rubric', (call) => {
  const { world } = call
  const rubric = findFree(call)
  for (const competency of world.competencies.where('rubricId', rubric.id))
    removeCompetency(world, competency)
  // Only the criteria directly on the form are left here, as `removeCompetency` has taken the
  // others.
  for (const criterion of world.criteria.where('rubricId', rubric.id)) removeCriterion(world, criterion)
  for (const question of world.questions.where('rubricId', rubric.id)) removeQuestion(world, question)
  world.rubrics.remove(rubric)
})

type Attributes = Record<string, unknown>

function readRubric({ attributes, find }: MemberCall): Partial<Rubric> {
  const changes = changesOf<Rubric>(attributes, 'name', 'description', 'byCriteria', 'scaleId')
  // The id comes from the scale that was found, not from the request. Null skips the lookup and so
  // can take the scale off a form.
  if (changes.scaleId) changes.scaleId = find('scales', changes.scaleId).id
  return changes
}

/**
 * The outer names arrive in camel case, while the entries inside keep snake case, such as
 * `criteria_attributes`. `writeNested` bridges the two.
 */
function writeContent(world: World, { id }: Row, { competenciesAttributes, criteriaAttributes }: Attributes) {
  writeCriteria(world, { rubricId: id, competencyId: null }, criteriaAttributes)
  writeNested(world.competencies, { rubricId: id }, competenciesAttributes, readItem, {
    remove: (competency) => removeCompetency(world, competency),
    writeBelow: (competency, entry) =>
      writeCriteria(world, { rubricId: null, competencyId: competency.id }, entry.criteria_attributes),
  })
}

/**
 * Fills in all fields, sent or not. For a known record `writeNested` drops those that weren't
 * sent, so the fallbacks for name and description only reach new ones.
 */
const readItem = ({ name, description, number }: Attributes) => ({
  name: String(name ?? ''),
  description: typeof description === 'string' ? description : null,
  number: Number(number),
})

const readTexts = (texts: unknown) => (Array.isArray(texts) ? texts.map(String) : [])

/**
 * Serves both kinds of owner. The levels are written once the criterion has its row, because they
 * need its id.
 */
function writeCriteria(world: World, owner: Pick<Criterion, 'rubricId' | 'competencyId'>, entries: unknown) {
  const read = (entry: Attributes) => ({ ...readItem(entry), examples: readTexts(entry.examples) })
  writeNested(world.criteria, owner, entries, read, {
    remove: (criterion) => removeCriterion(world, criterion),
    writeBelow: ({ id }, { evaluation_scales_attributes: levels }) =>
      writeNested(world.evaluationScales, { criterionId: id }, levels, (entry) => ({
        level: Number(entry.level),
        levelName: String(entry.level_name),
        descriptors: readTexts(entry.descriptors),
      })),
  })
}

/** All that lessons are observed by, in the order of the form. */
export function criteriaOf(world: World, { id }: Row): Readonly<Criterion>[] {
  const inOrder = <T extends { number: number }>(rows: T[]) =>
    rows.sort((one, other) => one.number - other.number)
  // Direct criteria come first, then those of each competency. Competency 1 with two criteria and
  // competency 2 with one give 1.1, 1.2, 2.1.
  return [
    ...inOrder(world.criteria.where('rubricId', id)),
    ...inOrder(world.competencies.where('rubricId', id)).flatMap((competency) =>
      inOrder(world.criteria.where('competencyId', competency.id)),
    ),
  ]
}

/** Records that come inside another one, with what was changed of them. One without an `id` is new, even when its like is there. */
function writeNested<R extends Row, Owner extends Partial<R>>(
  table: Table<R>,
  owner: Owner,
  entries: unknown,
  read: (entry: Attributes) => Omit<R, 'id' | keyof Owner>,
  { remove, writeBelow }: { remove?(row: R): void; writeBelow?(row: R, entry: Attributes): void } = {},
) {
  for (const entry of (entries ?? []) as Attributes[]) {
    // The owner is passed along with the id, so that an entry is looked up among the records of
    // this owner.
    const known = entry.id ? table.get(String(entry.id), owner) : undefined
    // An entry to be removed is never written, and nothing below it is read. Without an `id` it is
    // just skipped.
    if (entry._destroy) {
      if (known) remove?.(known)
      continue
    }
    const fields = read(entry) as unknown as Omit<R, 'id'>
    // For a known record with the entry `{ id: 7, name: 'X' }`, `read` also returns a description
    // of null, but only `name` stays. What counts is the key and not its value, so a description
    // sent as null does clear the old one.
    const sent = Object.entries(fields).filter(([name]) => toSnakeCase(name) in entry)
    const row = known
      ? table.update(known, Object.fromEntries(sent) as Partial<R>)
      : table.add({ ...owner, ...fields })
    // Comes last, as the records below need the id of a row that may just have been added.
    writeBelow?.(row, entry)
  }
}

function removeCompetency(world: World, competency: Row) {
  for (const criterion of world.criteria.where('competencyId', competency.id))
    removeCriterion(world, criterion)
  world.competencies.remove(competency)
}

function removeCriterion(world: World, criterion: Row) {
  for (const level of world.evaluationScales.where('criterionId', criterion.id))
    world.evaluationScales.remove(level)
  world.criteria.remove(criterion)
}

function removeQuestion(world: World, question: Row) {
  for (const choice of world.choices.where('questionId', question.id)) removeChoice(world, choice)
  world.questions.remove(question)
}

/**
 * Answers that chose it go first. Removing a question passes through here for each of its choices,
 * so it takes their answers along too.
 */
function removeChoice(world: World, choice: Row) {
  for (const answer of world.rubricAnswers.where('choiceId', choice.id)) world.rubricAnswers.remove(answer)
  world.choices.remove(choice)
}

/**
 * Refuses a text that `textOf` finds empty, and stores what `textOf` returns and not the raw
 * value.
 */
function readText({ text }: Attributes) {
  if (!textOf(text)) throw new Refusal(422, { code: 'blank', attribute: 'text' })
  return { text: textOf(text) }
}

// Each pair joins the name in the address to the kind in the table. `as const` keeps the kinds as
// literal types, which the table's field needs.
for (const [folder, kind] of [
  ['checklists', 'checklist'],
  ['selection_lists', 'multiple_choice'],
] as const) {
  moderators.post(`rubrics/:rubric/${folder}`, (call) => {
    const { world, attributes } = call
    const rubric = findFree(call)
    // Counted among questions of the same kind, so the two groups are ordered independently.
    const position = nextPosition(questionsOf(world, rubric, kind))
    return reply(
      'questions',
      world.questions.add({ rubricId: rubric.id, kind, position, ...readText(attributes) }),
    )
  })

  moderators.patch(`rubrics/:rubric/${folder}/:question`, (call) => {
    const { world, params, attributes } = call
    const { id } = findFree(call)
    // The kind is part of the lookup, which ties a question to the folder of its own kind.
    const question = world.questions.get(params.question, { rubricId: id, kind })
    return reply('questions', world.questions.update(question, readText(attributes)))
  })

  moderators.delete(`rubrics/:rubric/${folder}/:question`, (call) => {
    const { world, params } = call
    const { id } = findFree(call)
    removeQuestion(world, world.questions.get(params.question, { rubricId: id, kind }))
  })
}

export const choicesPath = 'rubrics/:rubric/questions/:question/choices'

moderators.post(choicesPath, (call) => {
  const { world, params, attributes } = call
  const rubric = findFree(call)
  // No kind is asked for here: choices of checklists and of selection lists share this path.
  const { id: questionId } = world.questions.get(params.question, { rubricId: rubric.id })
  const position = nextPosition(world.choices.where('questionId', questionId))
  return reply('choices', world.choices.add({ questionId, position, ...readText(attributes) }))
})

/**
 * Goes down from form to question to choice, each step bound to the id above it, so the ids in an
 * address have to belong together.
 */
export function findChoice(
  world: World,
  rubric: Row,
  { question, choice }: { question: string; choice: string },
) {
  const { id } = world.questions.get(question, { rubricId: rubric.id })
  return world.choices.get(choice, { questionId: id })
}

moderators.patch(`${choicesPath}/:choice`, (call) => {
  const { world, params, attributes } = call
  // `findFree` is evaluated first: for a form in use the refusal comes before any search for the
  // choice.
  const choice = findChoice(world, findFree(call), params)
  return reply('choices', world.choices.update(choice, readText(attributes)))
})

moderators.delete(`${choicesPath}/:choice`, (call) => {
  const { world, params } = call
  removeChoice(world, findChoice(world, findFree(call), params))
})
