/*
 * Keeps questionnaires: forms made of competencies, these made of questions with choices, and
 * rules that turn a percentage into a named result. Handlers that edit walk down the path from the
 * form, checking at each step that the row belongs to its parent, and the walk begins by refusing
 * forms that a cycle uses. Changes that can disturb the order of questions, or where a choice
 * leads, end by mending the skips between them. Removal goes from the children up to the parent.
 * At the end, the seed fills the world with the sample questionnaires.
 */
import { intervalFaults } from '../../src/domain/levelings'
import { reorder } from '../../src/helpers/positions'
import type { MemberCall } from '../access'
import {
  changesOf,
  isMaker,
  members,
  moderators,
  Refusal,
  reply,
  seed,
  textOf,
  type Resource,
  type Row,
  type World,
} from '../kit'
import { roleOf } from './cycles'
import { HORIZONTE } from './institutions'
import { questionnaires } from './questionnaires'
import { byPosition, choices, nextPosition, type Choice, type Question } from './questions'

/**
 * Name and description may both be null, as a form can be created before either is filled in. A
 * competency, by contrast, needs a name.
 */
interface LevelingForm extends Row {
  institutionId: number
  name: string | null
  description: string | null
}

/** A competency. */
export interface LevelingMod extends Row {
  levelingFormId: number
  name: string
  description: string
  position: number
}

/** A result of a questionnaire, or of one of its competencies. */
interface LevelingFormRule extends Row {
  /**
   * A rule has one owner, a form or a competency, and only the key of that owner is set. Lookups
   * for siblings rely on this.
   */
  levelingFormId?: number
  levelingModId?: number
  name: string
  /**
   * Both bounds are stored as numbers. The handlers compare them with the other rules of the same
   * owner only, so a form and its competencies can have intervals that overlap.
   */
  minPercentage: number
  maxPercentage: number
  position: number
}

/**
 * Any row with an id will do as the parent. The result is sorted by position, which handlers rely
 * on for reordering and for finding out which question comes later.
 */
export const modsOf = (world: World, { id }: Row) =>
  byPosition(world.levelingMods.where('levelingFormId', id))
export const questionsOf = (world: World, { id }: Row) =>
  byPosition(world.questions.where('levelingModId', id))
const choicesOf = (world: World, { id }: Row) => byPosition(world.choices.where('questionId', id))

/**
 * Competencies are read through modsOf so that they come in order; the other two relations are
 * plain lookups by key.
 */
export const levelingForms: Resource<LevelingForm> = {
  attributes: ['name', 'description'],
  relations: {
    levelingMods: { many: 'levelingMods', of: (form, { world }) => modsOf(world, form) },
    levelingFormRules: { many: 'levelingFormRules', by: 'levelingFormId' },
    cycles: { many: 'cycles', by: 'levelingFormId' },
  },
}

export const levelingMods: Resource<LevelingMod> = {
  attributes: ['name', 'description', 'position'],
  relations: {
    questions: { many: 'questions', of: (mod, { world }) => questionsOf(world, mod) },
    levelingFormRules: { many: 'levelingFormRules', by: 'levelingModId' },
  },
}

export const levelingFormRules: Resource<LevelingFormRule> = {
  attributes: ['name', 'minPercentage', 'maxPercentage', 'position'],
}

// What a choice scores is for those who make questionnaires. Others learn it of each question, once its stage is over.
choices.computed = {
  // Undefined stands for a value that isn't told. Only questions of a competency are secret: a
  // question without levelingModId shows its percentages to everyone who can read it.
  percent: ({ questionId, percent }, context) => {
    const isSecret = context.world.questions.get(questionId).levelingModId !== undefined
    return isSecret && !isMaker(context) ? undefined : percent
  },
  /** What is said of an answer is for whoever has given it. */
  explanation: ({ explanation }, { isAhead }) => (isAhead ? undefined : explanation),
}

/** What a path leads through. */
interface Place extends Pick<MemberCall, 'world' | 'find'> {
  /**
   * The form is in every path, the rest only in the deeper ones. The functions below that assert a
   * parameter with an exclamation mark must therefore be called only from handlers whose path has
   * it.
   */
  params: { form: string; mod?: string; question?: string; choice?: string }
}

/**
 * Finds the form without asking whether it is in use, which suits reading and also the steps that
 * follow a check already made.
 */
const findForm = ({ params, find }: Place) => find('levelingForms', params.form)

/** What cycles use can't change under them. */
function openForm(place: Place) {
  // A single cycle with this form is enough to refuse the change. Editing handlers get here
  // directly or through the functions below, so a new one should start from one of them too.
  const form = findForm(place)
  if (place.world.cycles.where('levelingFormId', form.id).length) throw new Refusal(422, { code: 'in_use' })
  return form
}

/**
 * The second argument ties the competency to the form of the path, so the id of a competency from
 * another form doesn't match.
 */
const openMod = (place: Place) =>
  place.world.levelingMods.get(place.params.mod!, { levelingFormId: openForm(place).id })

const openQuestion = (place: Place) =>
  place.world.questions.get(place.params.question!, { levelingModId: openMod(place).id })

/**
 * One call checks the whole path: the form isn't in use, the competency is in the form, the
 * question in the competency and the choice in the question.
 */
const openChoice = (place: Place) =>
  place.world.choices.get(place.params.choice!, { questionId: openQuestion(place).id })

/** The rows of a request that puts them in order, with their new positions. */
const putInOrder = <R extends Row & { position: number }>(
  rows: readonly R[],
  { sortedIdsArray }: Record<string, unknown>,
) => reorder(rows, sortedIdsArray as number[])

/** An answer leads to a question that comes later, or nowhere. */
function mendSkips(place: Place) {
  // Questions are lined up across all competencies, since a choice may lead into a later one. Take
  // the order 11, 12, 21 and a choice of 12 that leads to 21: index 2 is after 1, so it stays.
  // Once the competency of 21 moves to the front, the order is 21, 11, 12, and index 0 is no
  // longer after 2, so the skip is cleared.
  const { world } = place
  const order = modsOf(world, findForm(place)).flatMap((mod) => questionsOf(world, mod).map(({ id }) => id))
  order.forEach((questionId, index) => {
    for (const choice of world.choices.where('questionId', questionId)) {
      const { questionOverrideId: target } = choice
      // A target that was removed has index -1 and is cleared by the same comparison. So is a
      // question that leads to itself.
      if (target && order.indexOf(target) <= index) world.choices.update(choice, { questionOverrideId: null })
    }
  })
}

/**
 * Each path extends the one before, so a deeper path carries all the parameters that the open
 * functions need.
 */
const formPath = 'leveling_forms/:form'
const modsPath = `${formPath}/leveling_mods` as const
const modPath = `${modsPath}/:mod` as const
const questionsPath = `${modPath}/questions` as const
const questionPath = `${questionsPath}/:question` as const
const choicesPath = `${questionPath}/choices` as const
const choicePath = `${choicesPath}/:choice` as const

moderators.get('leveling_forms', ({ world, institution }) =>
  reply('levelingForms', world.levelingForms.where('institutionId', institution.id)),
)

members.get(formPath, (call) => {
  const { world, user } = call
  const form = findForm(call)
  // One cycle with this form is enough, if the user's role in it is neither missing nor that of
  // somebody mentored.
  const isLeader = world.cycles
    .where('levelingFormId', form.id)
    .some((cycle) => ![null, 'mentored'].includes(roleOf(world, cycle, user)))
  // The flag has to be on the call before the reply is made: the explanation of a choice is left
  // out wherever it is set.
  call.isAhead = !isLeader && !isMaker(call)
  return reply('levelingForms', form)
})

moderators.post('leveling_forms', ({ world, institution, attributes }) => {
  const fields = changesOf<LevelingForm>(attributes, 'name', 'description')
  // The nulls come first, so whatever the request brings replaces them.
  const form = { institutionId: institution.id, name: null, description: null, ...fields }
  return reply('levelingForms', world.levelingForms.add(form))
})

moderators.put(formPath, (call) => {
  const changes = changesOf<LevelingForm>(call.attributes, 'name', 'description')
  return reply('levelingForms', call.world.levelingForms.update(openForm(call), changes))
})

moderators.delete(formPath, (call) => {
  const { world } = call
  const form = openForm(call)
  // Competencies go with their questions and choices, then the results of the form itself, and the
  // form last, because the lookups need the id of their parent.
  for (const mod of modsOf(world, form)) removeMod(world, mod)
  for (const rule of world.levelingFormRules.where('levelingFormId', form.id)) removeRule(world, rule)
  world.levelingForms.remove(form)
})

/**
 * When changing, the known row lies under the attributes, so a field that isn't sent keeps its
 * value. When creating there is nothing beneath, and a missing name is refused.
 */
function readMod(attributes: Record<string, unknown>, known?: LevelingMod) {
  const { name, description } = { ...known, ...attributes }
  if (!textOf(name)) throw new Refusal(422, { code: 'blank', attribute: 'name' })
  return { name: textOf(name), description: textOf(description) }
}

function removeMod(world: World, mod: Row) {
  for (const question of questionsOf(world, mod)) removeQuestion(world, question)
  for (const rule of world.levelingFormRules.where('levelingModId', mod.id))
    world.levelingFormRules.remove(rule)
  world.levelingMods.remove(mod)
}

moderators.post(modsPath, (call) => {
  const { world, attributes } = call
  const form = openForm(call)
  // The new competency goes to the end. Since readMod returns only name and description, a request
  // can't choose the position.
  const position = nextPosition(modsOf(world, form))
  const mod = { levelingFormId: form.id, position, ...readMod(attributes) }
  return reply('levelingMods', world.levelingMods.add(mod))
})

moderators.put(modPath, (call) => {
  const mod = openMod(call)
  return reply('levelingMods', call.world.levelingMods.update(mod, readMod(call.attributes, mod)))
})

moderators.delete(modPath, (call) => {
  const { world } = call
  removeMod(world, openMod(call))
  // The competency is gone by now, so only the form is looked up again. The remaining ones go
  // through reorder without any wished order, and their positions are saved.
  for (const mod of reorder(modsOf(world, findForm(call)), [])) world.levelingMods.update(mod, mod)
  // Choices elsewhere may have led to questions that went with the competency. This has to come
  // after the removal, or those questions would still be found.
  mendSkips(call)
})

moderators.put(`${modsPath}/reorder`, (call) => {
  const { world, attributes } = call
  // What putInOrder returns has both the id and the new position, so it serves as the row to
  // update and as the change.
  for (const mod of putInOrder(modsOf(world, openForm(call)), attributes)) world.levelingMods.update(mod, mod)
  // Moving a competency moves all its questions, which can turn a skip ahead into one that leads
  // back.
  mendSkips(call)
})

function removeQuestion(world: World, question: Row) {
  // The choices are looked up by their question, so they go before it.
  for (const choice of choicesOf(world, question)) world.choices.remove(choice)
  world.questions.remove(question)
}

moderators.post(questionsPath, (call) => {
  const { world, attributes } = call
  const mod = openMod(call)
  const fields = changesOf<Question>(attributes, 'text', 'explanation')
  const position = nextPosition(questionsOf(world, mod))
  // The defaults stand before the fields of the request: without a text the question starts empty.
  // Kind and competency can't be set by the request, as only text and explanation are taken from
  // it.
  return reply(
    'questions',
    world.questions.add({ levelingModId: mod.id, kind: 'placement', text: '', position, ...fields }),
  )
})

moderators.put(questionPath, (call) => {
  const changes = changesOf<Question>(call.attributes, 'text', 'explanation')
  return reply('questions', call.world.questions.update(openQuestion(call), changes))
})

moderators.delete(questionPath, (call) => {
  removeQuestion(call.world, openQuestion(call))
  // Choices of earlier questions that led to the removed one now lead nowhere.
  mendSkips(call)
})

moderators.put(`${questionsPath}/reorder`, (call) => {
  const { world, attributes } = call
  for (const question of putInOrder(questionsOf(world, openMod(call)), attributes))
    world.questions.update(question, question)
  mendSkips(call)
})

/**
 * Unlike for questions, a request may set the position itself, and also the question that a choice
 * leads to. That target is taken as it comes, which is why the handlers that use this call
 * mendSkips afterwards.
 */
const readChoice = (attributes: Record<string, unknown>) =>
  changesOf<Choice>(attributes, 'text', 'explanation', 'percent', 'questionOverrideId', 'position')

moderators.post(choicesPath, (call) => {
  const { world, attributes } = call
  const question = openQuestion(call)
  const position = nextPosition(choicesOf(world, question))
  const fields = { questionId: question.id, text: '', position, ...readChoice(attributes) }
  // The choice must be in the world before mendSkips runs, as it goes through the stored choices.
  // A target that is the same question or an earlier one is then cleared.
  const choice = world.choices.add(fields)
  mendSkips(call)
  return reply('choices', choice)
})

moderators.put(
  choicePath,
  (call) => {
    const choice = call.world.choices.update(openChoice(call), readChoice(call.attributes))
    mendSkips(call)
    return reply('choices', choice)
  },
  { takesRecords: true },
)

// Neither removing choices nor putting them in order moves a question, so no skip needs mending
// here or in the next handler.
moderators.delete(choicePath, (call) => {
  call.world.choices.remove(openChoice(call))
})

moderators.put(`${choicesPath}/reorder`, (call) => {
  const { world, attributes } = call
  for (const choice of putInOrder(choicesOf(world, openQuestion(call)), attributes))
    world.choices.update(choice, choice)
})

/** A cycle that has asked the questionnaire before can have courses for it. */
function removeRule(world: World, rule: Row) {
  // Sets of courses refer to the rule by id. They go first, so that none of them is left with a
  // rule that no longer exists.
  for (const set of world.cycleCourses.where('levelingFormRuleId', rule.id)) world.cycleCourses.remove(set)
  world.levelingFormRules.remove(rule)
}

/** Both kinds of owner look after their results alike. */
for (const ownerPath of [formPath, modPath] as const) {
  // The path decides whose results these are. The object returned has a single key, which serves
  // as the condition for finding a rule and is also spread into a new one. Getting it includes the
  // check that no cycle uses the form.
  const openOwner = (place: Place) =>
    place.params.mod ? { levelingModId: openMod(place).id } : { levelingFormId: openForm(place).id }

  const rulesOf = (world: World, { levelingFormId, levelingModId }: ReturnType<typeof openOwner>) =>
    levelingModId
      ? world.levelingFormRules.where('levelingModId', levelingModId)
      : world.levelingFormRules.where('levelingFormId', levelingFormId)

  moderators.post(`${ownerPath}/leveling_form_rules`, (call) => {
    const { world, attributes } = call
    const owner = openOwner(call)
    // The siblings are used twice: for the next position, and as the intervals that the new one is
    // checked against.
    const rules = rulesOf(world, owner)
    const rule = { ...owner, position: nextPosition(rules), ...readRule(attributes, rules) }
    return reply('levelingFormRules', world.levelingFormRules.add(rule))
  })

  moderators.put(
    `${ownerPath}/leveling_form_rules/:rule`,
    (call) => {
      const { world, params, attributes } = call
      const owner = openOwner(call)
      const rule = world.levelingFormRules.get(params.rule, owner)
      // The rule itself is left out, or its old interval would be compared with its new one:
      // widening 0 to 40 into 0 to 50 would meet its own 0 to 40.
      const others = rulesOf(world, owner).filter(({ id }) => id !== rule.id)
      // The stored rule lies under the attributes, so a request that sends only a name is still
      // checked with both of its old bounds.
      return reply(
        'levelingFormRules',
        world.levelingFormRules.update(rule, readRule({ ...rule, ...attributes }, others)),
      )
    },
    { takesRecords: true },
  )

  moderators.delete(`${ownerPath}/leveling_form_rules/:rule`, (call) => {
    const { world, params } = call
    removeRule(world, world.levelingFormRules.get(params.rule, openOwner(call)))
  })
}

/** Percentages come as they were typed. */
function readRule(attributes: Record<string, unknown>, others: readonly LevelingFormRule[]) {
  const name = textOf(attributes.name)
  if (!name) throw new Refusal(422, { code: 'blank', attribute: 'name' })
  // The check takes text, so numbers from a stored rule and typed text are brought to the same
  // form. A missing bound becomes empty text instead of "undefined".
  const minPercentage = String(attributes.minPercentage ?? '')
  const maxPercentage = String(attributes.maxPercentage ?? '')
  if (intervalFaults({ minPercentage, maxPercentage }, others).length)
    throw new Refusal(422, { code: 'invalid', attribute: 'min_percentage' })
  // Bounds turn into numbers only after the check has found no fault: "12.5" is stored as 12.5.
  return { name, minPercentage: Number(minPercentage), maxPercentage: Number(maxPercentage) }
}

seed((world) => {
  // Positions count from 1 in the order of the list, and the owner passed in has the key of either
  // a form or a competency.
  const addRules = (owner: Partial<LevelingFormRule>, rules: [string, number, number][]) =>
    rules.forEach(([name, minPercentage, maxPercentage], index) =>
      world.levelingFormRules.add({ ...owner, name, minPercentage, maxPercentage, position: index + 1 }),
    )

  for (const { name, description, results, competencies } of questionnaires) {
    const { id: levelingFormId } = world.levelingForms.add({ institutionId: HORIZONTE, name, description })
    addRules({ levelingFormId }, results)
    // Not every competency has results of its own; the empty default then adds no rules.
    competencies.forEach(({ name, description, results = [], questions }, index) => {
      const mod = { levelingFormId, name, description, position: index + 1 }
      const { id: levelingModId } = world.levelingMods.add(mod)
      addRules({ levelingModId }, results)
      // This index hides the one of the competency, so positions start again at 1 within each
      // parent. The same happens for the answers below.
      questions.forEach(({ text, explanation, answers }, index) => {
        const { id: questionId } = world.questions.add({
          levelingModId,
          kind: 'placement',
          text: `<p>${text}</p>`,
          explanation: explanation && `<p>${explanation}</p>`,
          position: index + 1,
        })
        answers.forEach(([text, percent, explanation], index) =>
          world.choices.add({ questionId, text, percent, explanation, position: index + 1 }),
        )
      })
    })
  }

  // Whoever keeps no record of the reading has nothing to say about its use.
  const find = (start: string) => world.questions.all.find(({ text }) => text.startsWith(`<p>${start}`))!
  // The third choice by position is meant. Putting the answers of that question in another order
  // in the sample data would silently move the skip to a different one.
  const [, , never] = choicesOf(world, find('Como você registra'))
  // The skip is written straight to the world without mendSkips, so the target has to be a
  // question that comes later in the questionnaire.
  world.choices.update(never, { questionOverrideId: find('Com que frequência').id })
})
