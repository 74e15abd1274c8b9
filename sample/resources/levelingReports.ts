/*
 * Answers leaders' requests for figures about the questionnaire of a cycle, with one set of paths
 * for each of two stage types. A handler takes its rows from the readers in stageRows, turns a row
 * into a score and a rule through one shared function, and sums these up or lists them per person.
 * Loading the module also adds columns to the shared stageRows resource, which the list of users
 * then replies with. The world is only read here, but the list of users rewrites the query of its
 * call.
 */
import { average, countEach } from '../figures'
import { leaders, reply, type World } from '../kit'
import { modsOf, questionsOf } from './levelings'
import { searchPeople } from './reports'
import { progressThrough, resultOf } from './stageQuestions'
import {
  countStates,
  findReported,
  personOf,
  readRows,
  rowsOfPerson,
  short,
  stageRows,
  stateOf,
  timeOf,
  type CycleCall,
  type StageRow,
} from './stageRows'

// The questionnaire of a cycle, at its beginning and at its end

/** There is one as soon as the stage is over. Without a single answer nothing was reached. */
function reached(world: World, { stage }: StageRow) {
  // Both conditions count: answers in a stage that isn't finished give no result yet, and a
  // finished stage without answers gives null instead of a score of 0, which would pull averages
  // down.
  const isAnswered = stage.step === 'finished' && world.stageAnswers.where('stageId', stage.id).length > 0
  return isAnswered ? resultOf(world, stage) : { score: null, ruleId: null }
}

const percentOf = (world: World, row: StageRow) => short(reached(world, row).score)

// This changes the object that stageRows already holds, so the columns exist only once this module
// has been loaded. The satisfies clause checks the three functions against the type of that
// object.
Object.assign(stageRows.hidden, {
  competencyFinished: ({ stage }, { world }) => progressThrough(world, stage).competencies,
  answerCount: ({ stage }, { world }) => progressThrough(world, stage).answers,
  percent: (row, { world }) => percentOf(world, row),
} satisfies typeof stageRows.hidden)

/**
 * The keys are written in snake case by hand. The recurrency comes from the same hidden column
 * that the resource uses, so both agree. Without a result, or with a rule that isn't found,
 * level_name is null.
 */
function describe(row: StageRow, call: CycleCall) {
  const { world } = call
  const { answers, competencies } = progressThrough(world, row.stage)
  return {
    growth_process_id: row.id,
    recurrency: stageRows.hidden.recurrency(row, call),
    competency_finished: competencies,
    answer_count: answers,
    percent: percentOf(world, row),
    level_name: world.levelingFormRules.find(reached(world, row).ruleId)?.name ?? null,
  }
}

/** What the questionnaire of a cycle asks. */
function formOf(call: CycleCall) {
  // A cycle may have no questionnaire. Both lists are then empty, so the headers count 0
  // competencies and 0 questions instead of failing.
  const { world } = call
  const form = world.levelingForms.find(findReported(call).levelingFormId)
  const mods = form ? modsOf(world, form) : []
  return { form, mods, questions: mods.flatMap((mod) => questionsOf(world, mod)) }
}

// The first name of a pair picks the rows, the second one is the segment of the path. They differ
// for the final evaluations, so they can't be swapped.
for (const [type, name] of [
  ['levelings', 'levelings'],
  ['finalEvaluations', 'final_evaluations'],
] as const) {
  const base = `reports/cycles/:cycle/growth_processes/${name}` as const

  leaders.get(`${base}/header`, (call) => {
    const { mods, questions } = formOf(call)
    // Rows without a result drop out through the empty list, while a score of 0 stays, as ??
    // replaces only null and undefined. Scores of 80, null and 0 leave two values to average, not
    // three.
    const scores = readRows(call, type).flatMap((row) => reached(call.world, row).score ?? [])
    return { meta: { competencies: mods.length, questions: questions.length, avg: short(average(scores)) } }
  })

  leaders.get(`${base}/header_avg_duration`, (call) => {
    const times = readRows(call, type).flatMap((row) => timeOf(call.world, row) ?? [])
    return { meta: { avg_duration: average(times) } }
  })

  leaders.get(`${base}/status_count`, (call) => {
    // Only notStarted needs another spelling; the other counts keep their keys.
    const { notStarted, ...counts } = countStates(readRows(call, type))
    return { meta: { ...counts, not_started: notStarted } }
  })

  leaders.get(`${base}/levels_data`, (call) => {
    const { world } = call
    const rules = world.levelingFormRules.where('levelingFormId', formOf(call).form?.id)
    // One entry for each row with a score, so its length is the number of people with a result. A
    // score without a rule would become the text "null": part of the total, but of no level, and
    // the percentages would then add up to less than 100.
    const results = readRows(call, type).flatMap((row) => {
      const { score, ruleId } = reached(world, row)
      return score === null ? [] : String(ruleId)
    })
    const counts = countEach(results)
    const levels = rules.map(({ id, name }) => {
      // Ids become text as object keys, which is how they match the entries above. A level that
      // nobody reached has no key and counts 0.
      const count = counts[id] ?? 0
      // The condition avoids dividing by zero when nobody has a result. With 3 of 8 people in a
      // level, short is given 37.5.
      const percent = results.length ? short((100 * count) / results.length) : 0
      return { leveling_ruleable_id: id, name, count, percent }
    })
    return { meta: { levels, total_users: results.length } }
  })

  leaders.get(`${base}/users`, (call) => {
    const { query } = call
    const { mods, questions } = formOf(call)
    const rows = readRows(call, type)
    searchPeople(query, 'user.')
    // The step filter arrives under the name of another table and is moved to plain step, in the
    // query object that belongs to the call. The old name goes even when its value is empty; an
    // empty value sets no new filter.
    const steps = query.get('filter[growth_stages.step][in]')
    query.delete('filter[growth_stages.step][in]')
    if (steps) query.set('filter[step][in]', steps)
    return reply('stageRows', rows, {
      attributes: (row) => personOf(row, call),
      rowMeta: (row) => ({ ...describe(row, call), status: stateOf(row) }),
      meta: { totalCompetencies: mods.length, totalQuestions: questions.length },
    })
  })

  /** Of a person, the process of the path among them. */
  leaders.get(`reports/cycles/:cycle/growth_processes/:process/${name}/recurrencies`, (call) => {
    const { world, params } = call
    // The process has to belong to the cycle of the path. It serves only to tell whose rows are
    // wanted.
    const { userId } = world.growthProcesses.get(params.process, { cycleId: findReported(call).id })
    return rowsOfPerson(call, type, userId).map((row) => {
      // Inside this callback name is the person's and hides the path segment of the loop.
      const { name, thumbUrl } = personOf(row, call)
      const figures = { name, thumb_url: thumbUrl, stage_status: stateOf(row), ...describe(row, call) }
      // Every key gets a leading underscore here, the ones from describe too: percent goes out as
      // _percent.
      return Object.fromEntries(Object.entries(figures).map(([key, value]) => [`_${key}`, value]))
    })
  })
}
