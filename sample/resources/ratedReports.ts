import { NOT_APPLICABLE } from '../../src/domain/scales'
import { average, countEach, dayOf, groupBy } from '../figures'
import { leaders, reply, type World } from '../kit'
import { splitList } from '../resource'
import { byPosition } from './questions'
import { figuresOf } from './ratedStages'
import { processesIn, searchPeople } from './reports'
import { criteriaOf, criterionNumber, questionsOf } from './rubrics'
import {
  countStates,
  findReported,
  personOf,
  readRows,
  rowsOfPerson,
  stageRows,
  startOfStage,
  stateOf,
  timeOf,
  type CycleCall,
  type StageRow,
} from './stageRows'

// What the people of a cycle say of themselves, and what their mentors say

const isFinished = ({ stage }: StageRow) => stage.step === 'finished'

/** From 0 to 1, once the stage is over. Where nothing was applicable there is none. */
export const scoreOf = (world: World, row: StageRow) =>
  isFinished(row) ? figuresOf(world, row.stage).ratesByLevel || null : null

stageRows.hidden.score = (row, { world }) => scoreOf(world, row)

/** The thirds of the scale, as reports colour them. */
const bands = { avgLower: [0, 0.33], avgMedium: [0.33, 0.66], avgUpper: [0.66, 1] } as const

function formOf(call: CycleCall) {
  const rubric = call.world.rubrics.find(findReported(call).rubricId)
  return { rubric, levels: call.world.scales.find(rubric?.scaleId)?.levels ?? [] }
}

function describe(row: StageRow, world: World) {
  const { stage } = row
  return {
    time: timeOf(world, row),
    initiated_at: startOfStage(world, row),
    finished_at: stage.finishedAt,
    status: stateOf(row),
    score: scoreOf(world, row),
  }
}

for (const [type, name] of [
  ['feedbacks', 'feedbacks'],
  ['selfReflections', 'self_reflections'],
] as const) {
  const base = `reports/cycles/:cycle/growth_processes/${name}` as const

  /** The criteria of the form, each with the levels that it was given. */
  function replyCriteria(
    call: CycleCall,
    figures: (values: readonly number[], form: ReturnType<typeof formOf>, highest: number) => object,
  ) {
    const { world } = call
    const form = formOf(call)
    const highest = Math.max(...form.levels.map(({ value }) => value))
    const rates = readRows(call, type)
      .filter(isFinished)
      .flatMap(({ stage }) => world.rates.where('stageId', stage.id))
    const ratesOf = groupBy(rates, ({ criterionId }) => criterionId)
    return reply('criteria', form.rubric ? criteriaOf(world, form.rubric) : [], {
      rowMeta: (criterion) => {
        const values = (ratesOf.get(criterion.id) ?? []).flatMap(({ value }) => value ?? [])
        const shares = values.filter((value) => value !== NOT_APPLICABLE).map((value) => value / highest)
        return {
          criteriaNumber: criterionNumber(world, criterion),
          criteriaAvg: average(shares) ?? 0,
          ...figures(values, form, highest),
        }
      },
    })
  }

  leaders.get(`${base}/criteria`, (call) =>
    replyCriteria(call, (values, _, highest) => {
      const count = ([above, to]: readonly [number, number]) =>
        values.filter((value) => value / highest > above && value / highest <= to).length
      return Object.fromEntries(Object.entries(bands).map(([band, ends]) => [band, count(ends)]))
    }),
  )

  leaders.get(`${base}/criteria_by_level`, (call) =>
    replyCriteria(call, (values, { levels }) => ({
      ratesCount: levels.map(({ name, value }) => ({
        name,
        position: value,
        value: values.filter((one) => one === value).length,
      })),
    })),
  )

  for (const [list, kind] of [
    ['selection_lists', 'multiple_choice'],
    ['checklists', 'checklist'],
  ] as const) {
    leaders.get(`${base}/${list}`, (call) => {
      const { world } = call
      const { rubric } = formOf(call)
      const answers = readRows(call, type)
        .filter(isFinished)
        .flatMap(({ id }) => world.rubricAnswers.where('growthProcessId', id))
        .filter(({ growthStageType }) => growthStageType === type)
      const counts = countEach(answers.map(({ choiceId }) => String(choiceId)))
      return reply('questions', rubric ? questionsOf(world, rubric, kind) : [], {
        rowMeta: ({ id }) => ({
          choiceCount: byPosition(world.choices.where('questionId', id)).map((choice) => ({
            text: choice.text,
            value: counts[choice.id] ?? 0,
          })),
        }),
      })
    })
  }

  leaders.get(`${base}/stage_status`, (call) => {
    const { total, started, finished } = countStates(readRows(call, type))
    return { meta: { total, started, finished } }
  })

  leaders.get(`${base}/stats`, (call) => {
    const { world } = call
    const rows = readRows(call, type)
    return {
      meta: {
        /** People, however often they take part. */
        total: new Set(rows.map(({ process }) => process.userId)).size,
        finished: countStates(rows).finished,
        time_average: average(rows.flatMap((row) => timeOf(world, row) ?? [])),
        score_average: average(rows.flatMap((row) => scoreOf(world, row) ?? [])),
      },
    }
  })

  leaders.get(`${base}/users`, (call) => {
    const rows = readRows(call, type)
    searchPeople(call.query, 'user.')
    return reply('stageRows', rows, {
      attributes: (row, { world }) => ({
        user_id: row.process.userId,
        user_thumb_url: personOf(row, call).thumbUrl,
        ...describe(row, world),
      }),
      rowMeta: (row, context) => ({
        user_name: personOf(row, context).name,
        recurrency: stageRows.hidden.recurrency(row, context),
        team_group_id: row.process.teamGroupId,
        growth_process_id: row.id,
      }),
    })
  })

  leaders.get(`${base}/users/:user/team_groups/:group/recurrencies`, (call) => {
    const { world, params } = call
    const own = rowsOfPerson(call, type, Number(params.user)).filter(
      ({ process }) => String(process.teamGroupId) === params.group,
    )
    return {
      meta: own.map((row) => {
        const { name, thumbUrl } = personOf(row, call)
        return {
          name,
          thumb_url: thumbUrl,
          recurrency: stageRows.hidden.recurrency(row, call),
          growth_process_id: row.id,
          ...describe(row, world),
        }
      }),
    }
  })

  leaders.get(`${base}/developments`, (call) => {
    const { world, query } = call
    const people = splitList(query.get('filter[users.id][in]')).map(Number)
    const rated = readRows(call, type)
      .filter(({ process }) => !people.length || people.includes(process.userId))
      .flatMap((row) => {
        const score = scoreOf(world, row)
        return score === null ? [] : { score, month: dayOf(row.stage.finishedAt!).slice(0, 7) }
      })
    const months = [...groupBy(rated, ({ month }) => month)].sort(([one], [other]) => (one < other ? -1 : 1))
    return {
      meta: months.map(([month, some]) => ({ month, average: average(some.map(({ score }) => score)) })),
    }
  })

  leaders.get(`${base}/user_selection`, (call) => {
    const { world, query } = call
    const processes = processesIn(world, findReported(call))
    const people = [...new Set(processes.map(({ userId }) => userId))].flatMap(
      (id) => world.users.find(id) ?? [],
    )
    query.set('filter[name][like]', query.get('name_fragment') ?? '%')
    query.set('sort', 'name')
    return reply('users', people, { only: ['name'] })
  })
}
