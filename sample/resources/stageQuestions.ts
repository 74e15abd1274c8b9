/*
 * Leads a participant through the questionnaire of a stage, one question at a time, and scores it
 * once the stage is finished. No position is stored: wayThrough works out the path anew from the
 * saved answers, and reading, answering, progress and completion all build on it. An answer holds
 * just the choice, whose percent and override are looked up when needed. Loading the module also
 * has effects: it sets currentQuestionId and isComplete for the two questionnaire types, registers
 * their routes and seeds answers for finished stages.
 */
import { ruleAt } from '../../src/domain/levelings'
import type { GrowthStage } from './processes'
import { members, Refusal, reply, seed, type Resource, type Row, type World } from '../kit'
import { modsOf, questionsOf, type LevelingMod } from './levelings'
import { cycleOf, findOwnStage, findStage, growthStages, isComplete } from './processes'
import { byPosition, type Choice, type Question } from './questions'

/** What the participant has picked. */
interface StageAnswer extends Row {
  /**
   * Stage and question together identify an answer. The code that adds one here first makes sure
   * that the pair is still free, as answerTo returns just the first match.
   */
  stageId: number
  questionId: number
  /**
   * Score and next question are read from this choice at each request, so a later change to the
   * choice also changes results already reached.
   */
  choiceId: number
}

/** A question as one participant meets it. */
interface StageQuestion extends Question {
  /**
   * Undefined as long as the question is open; the answer relation goes by it.
   */
  answerId?: number
  /**
   * True for an answered question, and for all questions of a finished stage, even those passed
   * over.
   */
  finished: boolean
  /** What the answer has scored, once the stage is over. */
  percent: number | null
  /**
   * Neighbours come from the way walked, not from the plain order of the form, so a question
   * passed over is never one.
   */
  previousQuestionId: number | null
  nextQuestionId: number | null
}

interface StageMod extends LevelingMod {
  /**
   * A form's mods serve all stages of its cycle. The stage's id travels with the mod so that the
   * questions relation can find whose answers to show.
   */
  stageId: number
  score: number
}

interface LevelingResult extends Row {
  score: number
  /**
   * Null when no rule of the form fits the score.
   */
  ruleId: number | null
}

export const stageAnswers: Resource<StageAnswer> = { type: 'answers', attributes: ['choiceId'] }

/**
 * Expects rows made by meet: a bare question lacks the finished flag, the percent and both
 * neighbours.
 */
export const stageQuestions: Resource<StageQuestion> = {
  type: 'questions',
  attributes: ['text', 'explanation', 'kind', 'position', 'finished', 'percent'],
  relations: {
    choices: {
      many: 'choices',
      // The same order by position that answerAlong and the seed use, where a pick is an index
      // into it.
      of: ({ id }, { world }) => byPosition(world.choices.where('questionId', id)),
    },
    answer: { one: 'stageAnswers', by: 'answerId' },
  },
  meta: {
    previousQuestionId: ({ previousQuestionId }) => previousQuestionId,
    nextQuestionId: ({ nextQuestionId }) => nextQuestionId,
  },
}

export const stageMods: Resource<StageMod> = {
  type: 'leveling_mods',
  attributes: ['name', 'description', 'position', 'score'],
  relations: {
    questions: {
      many: 'stageQuestions',
      of: (mod, { world }) => {
        const stage = world.growthStages.get(mod.stageId)
        return questionsOf(world, mod).map((question) => meet(world, stage, question))
      },
    },
    levelingFormRules: { many: 'levelingFormRules', by: 'levelingModId' },
  },
}

export const levelingResults: Resource<LevelingResult> = {
  attributes: ['score'],
  relations: { levelingFormRule: { one: 'levelingFormRules', by: 'ruleId' } },
}

type Stage = Readonly<GrowthStage>

/**
 * Goes from the stage to its process, then to the cycle, which names the form. The result may be
 * undefined, and callers then work with no mods and no questions.
 */
function formOf(world: World, { processId }: Stage) {
  return world.levelingForms.find(cycleOf(world, world.growthProcesses.get(processId)).levelingFormId)
}

/**
 * All questions in reading order, mod by mod. An index in this list is what "before", "after" and
 * "the next one" refer to.
 */
const questionsIn = (world: World, stage: Stage) => {
  const form = formOf(world, stage)
  return form ? modsOf(world, form).flatMap((mod) => questionsOf(world, mod)) : []
}

/**
 * Looked up per stage, so the same question can have one answer in the first levelling and another
 * in the final evaluation.
 */
const answerTo = (world: World, { id }: Stage, question: Row) =>
  world.stageAnswers.where('stageId', id).find(({ questionId }) => questionId === question.id)

/**
 * Undefined for an open question. The walk stops there, and scoring counts it as 0.
 */
const choiceOf = (world: World, stage: Stage, question: Row) =>
  world.choices.find(answerTo(world, stage, question)?.choiceId)

/** The questions that the answers have led to. It ends with the first open one. */
function wayThrough(world: World, stage: Stage) {
  const all = questionsIn(world, stage)
  const way: Readonly<Question>[] = []
  // Has no step of its own, as the body sets the next index. An override to a question that isn't
  // in the form gives -1 and ends the way. With five questions, where the second one's choice
  // leads to the fourth, the indexes visited are 0, 1, 3 and 4. Visited questions aren't
  // remembered, so overrides have to lead forward.
  for (let index = 0; index >= 0 && index < all.length;) {
    way.push(all[index])
    const choice = choiceOf(world, stage, all[index])
    // Comes after the push, so that the open question is itself the last of the way.
    if (!choice) break
    const { questionOverrideId: target } = choice
    index = target ? all.findIndex(({ id }) => id === target) : index + 1
  }
  return way
}

const isFinished = ({ step }: Stage) => step === 'finished'

/**
 * Place is taken among all questions, not on the way, so that one passed over gets neighbours,
 * too. With questions 1 to 5 and a way of 1, 2, 4, 5, question 3 has 2 before it and 4 after it.
 * The percent stays null until the stage is finished; from then on a question without an answer
 * shows 0.
 */
function meet(world: World, stage: Stage, question: Readonly<Question>): StageQuestion {
  const all = questionsIn(world, stage).map(({ id }) => id)
  const way = wayThrough(world, stage).map(({ id }) => id)
  const place = all.indexOf(question.id)
  const answer = answerTo(world, stage, question)
  return {
    ...question,
    answerId: answer?.id,
    finished: !!answer || isFinished(stage),
    percent: isFinished(stage) ? (choiceOf(world, stage, question)?.percent ?? 0) : null,
    previousQuestionId: way.filter((id) => all.indexOf(id) < place).at(-1) ?? null,
    nextQuestionId: way.find((id) => all.indexOf(id) > place) ?? null,
  }
}

/** Of all questions: one that was passed over has scored nothing. */
function scoreOf(world: World, stage: Stage, questions: readonly Row[]) {
  // Divides by all questions given, not by those answered: 100, 50, 100 and one passed over make
  // 250 / 4 = 62.5.
  const sum = questions.reduce((sum, question) => sum + (choiceOf(world, stage, question)?.percent ?? 0), 0)
  // Without questions the score is 0, where the division would give NaN.
  return questions.length ? sum / questions.length : 0
}

/** What a participant has reached in all, and what that is called. */
export function resultOf(world: World, stage: Stage) {
  const score = scoreOf(world, stage, questionsIn(world, stage))
  const rules = world.levelingFormRules.where('levelingFormId', formOf(world, stage)?.id)
  return { score, ruleId: ruleAt(rules, score)?.id ?? null }
}

/** How many questions a participant has answered, and how many competencies they are through with. */
export function progressThrough(world: World, stage: Stage) {
  const form = formOf(world, stage)
  const mods = form ? modsOf(world, form) : []
  // At most the last question of the way can be open, so this finds that one or nothing.
  const open = wayThrough(world, stage).find((question) => !answerTo(world, stage, question))
  // The index of the open question's mod equals the number of mods before it: open in the second
  // of three gives 1. With nothing open it is -1, and all three count.
  const index = mods.findIndex(({ id }) => id === open?.levelingModId)
  return {
    answers: world.stageAnswers.where('stageId', stage.id).length,
    competencies: index < 0 ? mods.length : index,
  }
}

growthStages.meta.currentQuestionId = (stage, { world }) => {
  // Undefined for stages without a questionnaire, as against null for one that has no questions.
  if (stage.type !== 'levelings' && stage.type !== 'finalEvaluations') return undefined
  const way = wayThrough(world, stage)
  // A finished stage is read from its first question. Before that it is the open one or, with all
  // answered, the last of the way.
  return (isFinished(stage) ? way[0] : way.at(-1))?.id ?? null
}

for (const [type, path] of [
  ['levelings', 'levelings/:stage'],
  ['finalEvaluations', 'final_evaluations/:stage'],
] as const) {
  // Questions passed over don't hold a stage up, since just the way is checked. An empty way
  // counts as complete.
  isComplete[type] = (stage, { world }) =>
    wayThrough(world, stage).every((question) => answerTo(world, stage, question))

  /** Those that lie ahead can't be read yet. */
  function findQuestion(world: World, stage: Stage, id: string) {
    // Once the stage is finished, questions that were passed over can be read as well.
    const open = isFinished(stage) ? questionsIn(world, stage) : wayThrough(world, stage)
    const question = open.find((question) => question.id === Number(id))
    // The step is checked separately, because even a locked stage has a way that begins with its
    // first question.
    if (!question || stage.step === 'locked') throw new Refusal(404)
    return question
  }

  members.get(`${path}/questions/:question`, (call) => {
    const { world, params } = call
    const { stage } = findStage(call, type, params.stage)
    return reply('stageQuestions', meet(world, stage, findQuestion(world, stage, params.question)))
  })

  members.post(`${path}/questions/:question/choices/:choice/answers`, (call) => {
    const { world, params } = call
    const { stage } = findOwnStage(call, type, params.stage)
    const question = findQuestion(world, stage, params.question)
    const choice = world.choices.get(params.choice, { questionId: question.id })
    // The same choice sent twice gets the stored answer back and adds no row; a different one is
    // refused with 422.
    const former = answerTo(world, stage, question)
    // Whoever didn't hear of it sends the same once more.
    if (former && former.choiceId !== choice.id)
      throw new Refusal(422, { code: 'taken', attribute: 'choice' })
    const fields = { stageId: stage.id, questionId: question.id, choiceId: choice.id }
    const answer = former ?? world.stageAnswers.add(fields)
    // Has to follow the add. Before it, the way still ends with this question and there would be
    // no next one.
    const { nextQuestionId } = meet(world, stage, question)
    return reply('stageAnswers', answer, { meta: { nextQuestionId } })
  })

  // Results and scores per mod answer 404 until the stage is finished.
  const findFinished = (call: Parameters<typeof findStage>[0], number: string) => {
    const { stage } = findStage(call, type, number)
    if (!isFinished(stage)) throw new Refusal(404)
    return stage
  }

  members.get(`${path}/leveling_result`, (call) => {
    const stage = findFinished(call, call.params.stage)
    return reply('levelingResults', { id: stage.id, ...resultOf(call.world, stage) })
  })

  members.get(`${path}/leveling_mods`, (call) => {
    const { world, params } = call
    const stage = findFinished(call, params.stage)
    const form = formOf(world, stage)
    const mods = form ? modsOf(world, form) : []
    return reply(
      'stageMods',
      mods.map((mod) => ({
        ...mod,
        stageId: stage.id,
        score: scoreOf(world, stage, questionsOf(world, mod)),
      })),
    )
  })
}

/** Answers a questionnaire from question to question, as far as `pick` knows an answer. */
export function answerAlong(
  world: World,
  stage: Stage,
  pick: (choices: readonly Readonly<Choice>[], index: number) => Row | undefined,
) {
  // Index counts the answers given in this call, not places in the form, so after a jump the two
  // differ.
  for (let index = 0; ; index++) {
    // Worked out again in each round, since the answer just added lengthens the way. The loop ends
    // when the last question already has an answer, when there are no questions, or when pick
    // returns nothing.
    const question = wayThrough(world, stage).at(-1)
    if (!question || answerTo(world, stage, question)) return
    const choice = pick(byPosition(world.choices.where('questionId', question.id)), index)
    if (!choice) return
    world.stageAnswers.add({ stageId: stage.id, questionId: question.id, choiceId: choice.id })
  }
}

/** Which answer was picked, from question to question. The fourth of the first time passes one over. */
const picked = { levelings: [0, 1, 1, 2, 1, 1], finalEvaluations: [0, 0, 0, 0, 1, 0, 0] }

seed((world) => {
  for (const type of ['levelings', 'finalEvaluations'] as const) {
    for (const stage of world.growthStages.where('type', type).filter(isFinished)) {
      for (const pick of picked[type]) {
        // Here nothing checks whether the question is still open, so the picks must be no more
        // than the questions on the way. One too many would answer the last question twice.
        const { id: questionId } = wayThrough(world, stage).at(-1)!
        const choice = byPosition(world.choices.where('questionId', questionId))[pick]
        world.stageAnswers.add({ stageId: stage.id, questionId, choiceId: choice.id })
      }
    }
  }
})
