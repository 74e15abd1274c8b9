import { turnOf } from '../../src/domain/processes'
import { stageReports } from '../../src/domain/stageReports'
import { countEach, dayOf } from '../figures'
import { check, leaders, reply } from '../kit'
import { sheetOf } from '../sheet'
import { standing } from './processes'
import { processesIn, reachOf } from './reports'
import {
  findReported,
  isDoable,
  isMentors,
  personOf,
  readProcesses,
  rowsOf,
  short,
  stageRows,
  startOfStage,
  stateOf,
  typesIn,
  type CycleCall,
  type ReadRow,
  type StageRow,
} from './stageRows'

// How a cycle is getting on, from its first stage to its last

const isFinished = ({ stage }: StageRow) => stage.step === 'finished'

function stagesIn(call: CycleCall) {
  const types = typesIn(call.world, findReported(call))
  return stageReports.filter(({ type }) => types.includes(type))
}

leaders.get('reports/cycles/:cycle/growth_processes', (call) => {
  const { world } = call
  const cycle = findReported(call)
  const processes = readProcesses(call, 'createdAt')
  const { not_initiated = 0, running = 0, finished = 0 } = countEach(processes.map(reachOf))
  const stages = stagesIn(call).map((report) => ({ ...report, rows: rowsOf(world, processes, report.type) }))

  /** What is done, and what waits for one of those who accompany it. */
  const workOf = (role: 'mentor' | 'manager', some: typeof stages) =>
    some.length
      ? Object.fromEntries(
          some.map(({ name, rows }) => [
            `${name}_stage`,
            {
              finished: rows.filter(isFinished).length,
              not_finished: rows.filter((row) => isDoable(row) && turnOf(standing(row.stage)) === role)
                .length,
            },
          ]),
        )
      : undefined

  return {
    meta: {
      header_section: { total: processes.length, not_started: not_initiated, started: running, finished },
      overall_section: Object.fromEntries(
        stages.map(({ name, rows }) => {
          const done = rows.filter(isFinished).length
          return [`${name}_report`, { finished: done, not_finished: rows.length - done }]
        }),
      ),
      mentor_section: workOf(
        'mentor',
        stages
          .filter(({ mentors }) => mentors && cycle.mandatoryMentor)
          .map(({ rows, ...stage }) => ({
            ...stage,
            // As in the mentors report
            rows: rows.filter(isMentors),
          })),
      ),
      manager_section: workOf(
        'manager',
        stages.filter(({ type }) => type === 'finalProjects'),
      ),
    },
  }
})

/** What was reached, in percent. */
const percentOf: ReadRow<number | null> = (row, context) => {
  const { percent, score, scoreAvg } = stageRows.hidden
  const read = (value: ReadRow<unknown>) => value(row, context) as number | null
  switch (row.stage.type) {
    case 'levelings':
    case 'finalEvaluations':
      return read(percent)
    case 'selfReflections':
    case 'feedbacks': {
      const share = read(score)
      return share === null ? null : short(100 * share)
    }
    default:
      return read(scoreAvg)
  }
}

const columns = ['Etapa', 'Participante', 'Vez', 'Status', 'Início', 'Fim', 'Resultado (%)']

/** The rows of one stage, or of all, come by mail. */
leaders.post(
  'reports/cycles/:cycle/growth_processes/export_reports',
  (call) => {
    const { world, user, attributes, files, sendMail } = call
    const cycle = findReported(call)
    const stages = stagesIn(call).filter(({ segment }) => ['all', segment].includes(String(attributes.type)))
    check(stages.length, 'type', 'inclusion')
    const processes = processesIn(world, cycle)
    const day = (date: Date | null) => date && dayOf(date)
    const lines = stages.flatMap(({ type, label }) =>
      rowsOf(world, processes, type).map((row) => [
        label,
        personOf(row, call).name,
        stageRows.hidden.recurrency(row, call),
        stateOf(row),
        day(startOfStage(world, row)),
        day(row.stage.finishedAt),
        percentOf(row, call),
      ]),
    )
    sendMail({
      to: user.email!,
      subject: `Relatório de ${cycle.name}`,
      link: files.keep(`${cycle.name}.txt`, sheetOf([columns, ...lines])),
    })
    return reply('cycles', cycle, { status: 201, only: ['name'] })
  },
  { takesRecords: true },
)
