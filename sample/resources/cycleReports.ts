import { turnOf } from '../../src/domain/processes'
import { stageReports } from '../../src/domain/stageReports'
import { countEach } from '../figures'
import { leaders } from '../kit'
import { standing } from './processes'
import { reachOf } from './reports'
import { findReported, readProcesses, rowsOf, typesIn, type StageRow } from './stageRows'

// How a cycle is getting on, from its first stage to its last

const isFinished = ({ stage }: StageRow) => stage.step === 'finished'

leaders.get('reports/cycles/:cycle/growth_processes', (call) => {
  const { world } = call
  const cycle = findReported(call)
  const processes = readProcesses(call, 'createdAt')
  const { not_initiated = 0, running = 0, finished = 0 } = countEach(processes.map(reachOf))
  const types = typesIn(world, cycle)
  const stages = stageReports
    .filter(({ type }) => types.includes(type))
    .map((report) => ({ ...report, rows: rowsOf(world, processes, report.type) }))

  /** What is done, and what waits for one of those who accompany it. */
  const workOf = (role: 'mentor' | 'manager', some: typeof stages) =>
    some.length
      ? Object.fromEntries(
          some.map(({ name, rows }) => [
            `${name}_stage`,
            {
              finished: rows.filter(isFinished).length,
              not_finished: rows.filter(({ stage }) => turnOf(standing(stage)) === role).length,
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
            // As in the mentors report, where nobody has what has no mentor.
            rows: rows.filter(({ process }) => process.mentorId !== null),
          })),
      ),
      manager_section: workOf(
        'manager',
        stages.filter(({ type }) => type === 'finalProjects'),
      ),
    },
  }
})
