/*
 * Checks the rules by which stages and processes are shown, advanced, ended and summed up. Most
 * tests write their stages as a short string, which one helper turns into full stage objects in
 * list order. Those objects then go to the functions under test together with the viewer's role,
 * since the same stages can give a mentor and a participant different results. The test of
 * deadlines depends on the clock: it first counts from the present moment, then sets a fixed time
 * and must restore the real one.
 */
import { expect, test, vi } from 'vitest'
import { diffDaysFromToday, wholeDaysFromNow } from '@/helpers/dates'
import {
  courseEndText,
  cycleEndText,
  finishedAtOf,
  isStageFinished,
  mayEndStage,
  nextOpenStage,
  olderState,
  shortEndText,
  stageAfterFinish,
  stageEndText,
  stageToShow,
  summarize,
  turnOf,
  waitText,
  type GrowthStage,
  type ProcessStatus,
  type StageStep,
  type StageType,
} from './processes'

/** "evidences mentoring, feedbacks locked hidden": the stages of a process, in their order. */
const stages = (text: string): GrowthStage[] =>
  text.split(', ').map((entry, index) => {
    // A third word, whatever it is, hides the stage; without one, `hidden` is undefined and
    // becomes false. Type and step are only cast, so a misspelt one passes the compiler and has to
    // be avoided here.
    const [type, step, hidden] = entry.split(' ')
    // The two dates are set whatever the step is, and differ so that a test can tell which of them
    // was picked.
    const attributes = {
      step: step as StageStep,
      stageNumber: index + 1,
      finishOn: null,
      finishedAt: 'end',
      collectingFinishedAt: 'sent',
      configuration: { hideFromMentored: Boolean(hidden) },
    }
    // One id for all is enough, because the functions tested here find a stage by its type or by
    // the object itself.
    return { id: '5', type: type as StageType, attributes }
  })

// The step "rating" is the one whose turn depends on the type: the mentor's for feedbacks,
// otherwise the participant's. "mentoring" and "evaluating" count as done for the participant
// although the stage goes on.
test.each([
  ['levelings current', 'mentored', false],
  ['evidences collecting', 'mentored', false],
  ['evidences mentoring', 'mentor', true],
  ['selfReflections rating', 'mentored', false],
  ['feedbacks rating', 'mentor', false],
  ['finalProjects evaluating', 'manager', true],
  ['finalProjects locked', null, false],
  ['finalProjects finished', null, true],
])('%s: the turn of %s; done for the participant: %s', (text, role, isDone) => {
  const [stage] = stages(text)
  expect(turnOf(stage)).toBe(role)
  expect(isStageFinished(stage, true)).toBe(isDone)
  expect(isStageFinished(stage, false)).toBe(text.endsWith('finished'))
})

test('a participant has finished a stage when their part was sent', () => {
  for (const stage of stages('evidences mentoring, finalProjects evaluating')) {
    // Until the stage itself is finished, anybody but the participant gets an empty text.
    expect([finishedAtOf(stage, true), finishedAtOf(stage, false)]).toEqual(['sent', ''])
  }
  expect(finishedAtOf(stages('evidences finished')[0], true)).toBe('end')
})

const process =
  'levelings finished, evidences finished, selfReflections locked, feedbacks locked, finalProjects current'

// Hidden stages are dropped before the next two are looked at, so a participant goes from
// evidences past the hidden feedbacks to finalProjects, even though that is locked.
test.each([
  ['levelings', 'mentored', process, 'evidences'],
  // What waits for the other one is passed over, whatever state the next one is in.
  ['evidences', 'mentor', process, 'feedbacks'],
  ['evidences', 'mentored', process, 'selfReflections'],
  ['selfReflections', 'mentored', process, 'finalProjects'],
  ['selfReflections', 'mentored', 'selfReflections finished, feedbacks locked', undefined],
  [
    'evidences',
    'mentored',
    'evidences finished, feedbacks rating hidden, finalProjects locked',
    'finalProjects',
  ],
  ['finalProjects', 'manager', process, undefined],
] as const)('after %s a %s goes on', (type, role, text, next) => {
  expect(stageAfterFinish(stages(text), type, role)?.type).toBe(next)
})

// Only the first locked stage that the viewer may see can carry the text, and only while some
// stage is the mentor's turn. In the first row feedbacks is locked too, but evidences comes before
// it.
test.each([
  ['courseStages mentoring, evidences locked, feedbacks locked', true, ['evidences']],
  ['evidences mentoring, feedbacks locked hidden, finalProjects locked', true, ['finalProjects']],
  ['courseStages studying, evidences locked', true, []],
  ['courseStages mentoring, evidences locked', false, []],
] as const)('with %s, participant %s, what waits is %s', (text, isMentored, waiting) => {
  const all = stages(text)
  const isWaiting = ({ type }: GrowthStage) => waitText(all, type, isMentored)
  expect(all.filter(isWaiting).map(({ type }) => type)).toEqual(waiting)
})

test('the next open stage is none that is locked, or hidden from who takes part', () => {
  const text = 'levelings finished, evidences locked, feedbacks rating hidden, finalProjects answering'
  expect(nextOpenStage(stages(text), 'levelings', false)?.type).toBe('feedbacks')
  expect(nextOpenStage(stages(text), 'levelings', true)?.type).toBe('finalProjects')
  expect(nextOpenStage(stages(text), 'finalProjects', true)).toBeUndefined()
})

// A finished process, or one without a current stage, opens with its first stage. Feedbacks is
// hidden from the participant, so the search goes back past the locked selfReflections to
// evidences. A type that isn't in the list, such as "nothing", is returned as it was asked for.
test.each([
  ['finished', null, '', true, 'levelings'],
  ['initiated', null, '', true, 'levelings'],
  ['initiated', 'final_projects', '', true, 'finalProjects'],
  ['initiated', 'final_projects', 'evidences', true, 'evidences'],
  ['initiated', 'final_projects', 'course', true, 'courseStages'],
  // The mentor sees what the participant doesn't.
  ['initiated', 'feedbacks', '', false, 'feedbacks'],
  ['initiated', 'feedbacks', '', true, 'evidences'],
  ['initiated', 'final_projects', 'feedbacks', true, 'evidences'],
  ['initiated', 'final_projects', 'nothing', true, 'nothing'],
] as const)(
  '%s, at %s, asked for "%s", participant %s: opens %s',
  (status, currentStage, asked, isMentored, type) => {
    const all = stages(
      'levelings finished, evidences finished, selfReflections locked, feedbacks rating hidden, finalProjects answering',
    )
    expect(stageToShow({ status, currentStage }, all, isMentored, asked)).toBe(type)
  },
)

test('deadlines are told in days of the calendar, on phones in spans of 24 hours', () => {
  const inDays = (days: number) => new Date(Date.now() + days * 24 * 60 * 60 * 1000)
  expect([0, -1, -3, 1, 10].map((days) => stageEndText(inDays(days)))).toEqual([
    'Esta etapa encerra hoje',
    'Esta etapa encerrou ontem',
    'Esta etapa encerrou há 3 dias',
    'Esta etapa encerrará em 1 dia',
    'Esta etapa encerrará em 10 dias',
  ])
  expect([-1, 0, 1].map((days) => courseEndText(inDays(days)))).toEqual([
    'Esta etapa encerrou ontem',
    'Esta etapa encerra hoje',
    'Esta etapa encerra em 1 dias',
  ])
  expect(cycleEndText('initiated', inDays(-1))).toBe('Ciclo encerrou há 1 dia')
  // A closed status goes before the deadline, so the five days left don't show.
  expect(cycleEndText('finished', inDays(5))).toBe('Ciclo finalizado')
  expect(cycleEndText('interrupted', inDays(5))).toBe('Ciclo interrompido')
  expect(cycleEndText('expired', inDays(5))).toBe('Ciclo expirado')
  // Seen from 20:00, the ends lie 22 hours back, 1 hour ahead and 12 hours ahead. By the calendar
  // that is -1, 0 and 1 days; in full spans of 24 hours each is 0.
  vi.setSystemTime('2026-03-05T20:00:00')
  const ends = ['2026-03-04T22:00:00', '2026-03-05T21:00:00', '2026-03-06T08:00:00']
  const [onDesk, onPhone] = [diffDaysFromToday, wholeDaysFromNow].map((count) =>
    ends.map((end) => shortEndText(end, count)),
  )
  // Comes before the expectations, so that one that fails can't leave the fixed time to later
  // tests.
  vi.useRealTimers()
  expect(onDesk).toEqual(['Encerrou há 1 dia', 'Encerra hoje', 'Encerrará em 1 dia'])
  expect(onPhone).toEqual(['Encerra hoje', 'Encerra hoje', 'Encerra hoje'])
  expect(shortEndText(null)).toBe('')
})

test.each([
  ['finished', true, 'Finalizado'],
  ['available', true, 'Não iniciado'],
  ['initiated', true, 'Aguardando mentor'],
  ['initiated', false, 'Em andamento'],
] as const)('%s, waiting for the mentor: %s, reads "%s"', (status, mentoring, text) => {
  // The first stage has no attributes, which must not throw; one stage that waits for the mentor
  // is enough.
  expect(olderState({ attributes: { status }, stages: [{}, { attributes: { mentoring } }] }).text).toBe(text)
})

test('a list of processes counts each status, and each mentor once', () => {
  const process = (status: ProcessStatus, percentualProgress: number, id?: string) => ({
    attributes: { status },
    meta: { percentualProgress },
    mentor: id ? { id } : null,
  })
  // Mentor 7 has two processes but only one finished. The process without a mentor still counts
  // for status and progress: (50 + 0 + 100 + 100) / 4 = 62.5.
  const processes = [
    process('initiated', 50, '7'),
    process('available', 0),
    process('finished', 100, '3'),
    process('finished', 100, '7'),
  ]
  const { counts, progress, mentors } = summarize(processes)
  expect(counts).toEqual({ initiated: 1, available: 1, finished: 2 })
  expect(progress).toBe(62.5)
  expect(mentors.map(({ id, finished }) => [id, finished])).toEqual([
    ['7', 1],
    ['3', 1],
  ])
  // An empty list must give 0, where dividing by its length would give NaN.
  expect(summarize([]).progress).toBe(0)
})

// The current stage matters only for the rated types: feedbacks can't be ended while
// self_reflections is current. A process that isn't initiated refuses even when it is the mentor's
// turn.
test.each<[string, ProcessStatus, string, boolean]>([
  ['evidences mentoring', 'initiated', 'evidences', true],
  ['evidences collecting', 'initiated', 'evidences', false],
  ['evidences mentoring', 'expired', '', false],
  ['evidences mentoring', 'interrupted', '', false],
  ['feedbacks rating', 'initiated', 'feedbacks', true],
  ['feedbacks rating', 'initiated', 'self_reflections', false],
])(
  'with %s in a process that is %s at "%s" its mentor may end the stage: %s',
  (text, status, current, may) => {
    const process = { attributes: { status }, meta: { userRole: 'mentor' as const, currentStage: current } }
    expect(mayEndStage(process, stages(text)[0])).toBe(may)
  },
)
