import { expect, test } from 'vitest'
import {
  createCycle,
  stageOf,
  type Cycle,
  type CycleRole,
  type Stage,
  type StageConfiguration,
  type StageKind,
} from './cycles'
import {
  areCoursesByLeveling,
  draftAttributes,
  draftChanges,
  followForm,
  followRules,
  formFaults,
  isMadeFrom,
  isProjectLost,
  isUnsaved,
  listSteps,
  mayHaveOption,
  mayLeaveGroups,
  openForm,
  openRules,
  rulesFaults,
  setOption,
  setOrientation,
  stageNotice,
  switchMentors,
  switchStage,
  takeUpSave,
  withoutFile,
  writeForm,
  type CycleForm,
} from './cycleWizard'

const all = 'Leveling,CourseStage,Evidence,SelfReflection,Feedback,FinalEvaluation,FinalProject'.split(',')

/** "Feedback 7, Leveling": a new form in which these stages are on, with their days. */
function form(stages: string, more: Partial<CycleForm> = {}): CycleForm {
  const [kinds, days] = [0, 1].map((part) => stages.split(', ').map((text) => text.split(' ')[part] ?? ''))
  const fresh = openForm(createCycle(), kinds)
  const timed = fresh.stages.map((stage, index) => ({ ...stage, duration: days[index] }))
  return { ...fresh, name: 'Horta', stages: timed, ...more }
}

const described = { question: 'Livro', description: '<p>Em PDF</p>' }

test('a new cycle has all that its institution offers; what it offers otherwise is left out', () => {
  const { stages } = openForm(createCycle(), [...all.slice(1), 'Unknown'])
  expect(stages.map(({ number, kind }) => `${number} ${kind}`)).toEqual(
    all.slice(1).map((kind, index) => `${index + 1} ${kind}`),
  )
  expect(stages[1]).toMatchObject({
    active: true,
    configuration: { kind: 'video', showCommentsColor: false },
  })
  expect(openForm(createCycle(), null).stages).toEqual([])
})

test('a cycle is known by what was sent, as long as nobody has gone on with it', () => {
  const draft = writeForm(form('Evidence 7, Feedback ', { name: 'Horta ', executeAt: ['--03-15'] }))
  const made: Cycle = {
    ...createCycle(),
    ...{ id: 7, name: 'Horta', description: null, times: 0, freeToJoin: false, mandatoryMentor: true },
    stages: draft.stages.map((stage) => ({ ...stage, id: `${stage.number}` })),
  }
  const [first, second] = made.stages
  expect(isMadeFrom(draft, made)).toBe(true)
  for (const change of [
    { name: 'Horta 2' },
    { description: 'Na escola' },
    { executeAt: ['--03-15'] },
    { rubricId: '2' },
    { initiated: true },
    { meta: { teamGroupCount: 1 } },
    { stages: [first] },
    { stages: [first, { ...second, duration: 7 }] },
    { stages: [first, { ...second, configuration: { hideFromMentored: true } }] },
  ]) {
    expect(isMadeFrom(draft, { ...made, ...change }), JSON.stringify(change)).toBe(false)
  }
})

test('an option changes its own key alone, and what was described comes back with its tick', () => {
  const { stages } = form('Evidence 7, FinalProject 7')
  const saved = setOption(stages, 'FinalProject', 'texts', true).map((stage) => ({
    ...stage,
    configuration: { ...stage.configuration, filesAnexed: described },
  }))
  const shown = (stages: Stage[], kind: StageKind) => stageOf(stages, kind)!.configuration
  const unticked = setOption(saved, 'FinalProject', 'filesAnexed', false, saved)
  expect(shown(unticked, 'FinalProject')).toEqual({ filesAnexed: false, texts: true })
  const ticked = setOption(unticked, 'FinalProject', 'filesAnexed', true, saved)
  expect(shown(ticked, 'FinalProject')).toEqual({ filesAnexed: described, texts: true })
  expect(shown(setOption(unticked, 'FinalProject', 'filesAnexed', true, unticked), 'FinalProject')).toEqual({
    filesAnexed: true,
    texts: true,
  })
  expect(shown(setOption(stages, 'Evidence', 'showCommentsColor', true), 'Evidence').kind).toBe('video')
})

test('a stage that goes takes its duration along, and the leveling what depends on it', () => {
  let { stages } = form('Leveling 5, CourseStage 30')
  stages = setOption(stages, 'CourseStage', 'courseByLeveling', true)
  expect(mayHaveOption(stages, stages[1], 'courseByLeveling')).toBe(true)
  expect(areCoursesByLeveling(stages)).toBe(true)
  const off = switchStage(stages, 'Leveling', false)
  expect(switchStage(off, 'Leveling', true, stages)).toEqual(stages)
  stages = switchStage(off, 'Leveling', true)
  expect(stages).toMatchObject([
    { active: true, duration: null },
    { active: true, duration: '30', configuration: { courseByLeveling: false } },
  ])
  expect(areCoursesByLeveling(stages)).toBe(false)
  const late = form('CourseStage 30, Leveling 5').stages
  expect(mayHaveOption(late, late[0], 'courseByLeveling')).toBe(false)
})

test('without mentors there is no feedback, until somebody switches it on again', () => {
  const without = switchMentors(form('SelfReflection 7, Feedback 7'), true)
  expect(without.stages.map(({ active }) => active)).toEqual([true, false])
  expect(switchMentors(without, false)).toMatchObject({ noMentorsActive: false, stages: without.stages })
})

const ready = 'Etapa configurada'
const open = 'Escolha as opções da etapa e defina as datas.'
const needsLeveling = 'Para habilitar esta etapa é necessário ativar a etapa de Nivelamento'

test.each([
  ['Feedback 7', true, ready],
  ['Feedback', false, open],
  ['Feedback 0', false, open],
  ['Feedback -5', false, open],
  // The card wants less than the step allows.
  ['Feedback 1000', true, open],
  ['FinalProject 7', false, open],
  ['FinalEvaluation 7', false, needsLeveling],
  ['FinalEvaluation 7, Leveling 5', true, needsLeveling],
])('of "%s" the step says %s, and the first card "%s"', (text, isReady, notice) => {
  const { stages } = form(text)
  expect(formFaults(form(text)).stages).toBe(!isReady)
  expect(stageNotice(stages, stages[0])).toEqual({ isReady: notice === ready, text: notice })
})

test.each<[string, Partial<CycleForm>, string]>([
  ['a name of one letter', { name: ' a ' }, 'name'],
  ['no date', { recurrenceActive: true }, 'executeAt'],
  [
    'no number of times',
    { recurrenceActive: true, executeAt: ['--01-02'], endRecurrenceActive: true },
    'times',
  ],
  ['a switch that holds both back', { recurrenceActive: false, endRecurrenceActive: true }, ''],
  ['no stage at all', { stages: switchStage(form('Feedback 7').stages, 'Feedback', false) }, 'stages'],
])('%s is told at its place', (_, more, expected) => {
  const faults = Object.entries(formFaults(form('Feedback 7', more))).filter(([, isFault]) => isFault)
  expect(faults.map(([place]) => place).join()).toBe(expected)
})

test('a save leaves out what is switched off, and the form does so once it went through', () => {
  const configuration: StageConfiguration = { filesAnexed: described, texts: false }
  const typed = form('Feedback 7, FinalProject 7', {
    executeAt: ['--01-02'],
    endRecurrenceActive: true,
    times: '3',
  })
  typed.stages[1].configuration = configuration
  const changed = { ...typed, stages: switchStage(typed.stages, 'FinalProject', false) }
  const sent = writeForm(changed)
  expect(draftAttributes(sent)).toEqual({
    name: 'Horta',
    description: '',
    times: 0,
    free_to_join: false,
    execute_at: [],
    mandatory_mentor: true,
    stages_attributes: [
      { number: 1, kind: 'Feedback', active: true, duration: 7, configuration: { hideFromMentored: false } },
      {
        number: 2,
        kind: 'FinalProject',
        active: false,
        duration: null,
        configuration: { filesAnexed: false, texts: false },
      },
    ],
  })
  expect(stageOf(changed.stages, 'FinalProject')!.configuration).toBe(configuration)

  const stored = sent.stages.map((stage) => ({ ...stage, id: `${stage.number}0` })).reverse()
  const later = takeUpSave({ ...changed, description: 'Digitado depois' }, sent, stored)
  expect(later).toMatchObject({ executeAt: [], times: 0, description: 'Digitado depois' })
  expect(draftAttributes(writeForm(later)).stages_attributes).toMatchObject([{ id: '10' }, { id: '20' }])
  expect(isUnsaved(writeForm(later), sent)).toBe(true)
  expect(isUnsaved(writeForm({ ...later, description: '' }), sent)).toBe(false)
})

test('a cycle that was only opened is not unsaved', () => {
  const [stage] = form('Feedback 7').stages
  const cycle = { ...createCycle(), id: 1, name: 'Horta', times: 3, executeAt: ['--01-02'], stages: [stage] }
  const saved = writeForm(openForm(cycle))
  const opened = openForm(cycle)
  expect(isUnsaved(writeForm(opened), saved)).toBe(false)
  opened.stages[0].duration = '8'
  expect(isUnsaved(writeForm(opened), saved)).toBe(true)
  expect(cycle.stages[0].duration).toBe('7')
})

test('what was changed here is laid over what others have made of a cycle since', () => {
  const read = form('Evidence 7, Feedback 7, FinalProject 7')
  const [evidence, feedback, project] = read.stages
  const option = { ...project.configuration, courseByLeveling: true }
  const edited = {
    ...read,
    name: 'Minha horta',
    stages: [{ ...evidence, duration: '9' }, feedback, { ...project, configuration: option }],
  }
  const texts = { ...project.configuration, texts: described }
  const stored = {
    ...read,
    description: 'De um colega',
    stages: [evidence, { ...feedback, duration: '3' }, { ...project, configuration: texts }],
  }
  const followed = followForm({ was: read, mine: edited }, stored)
  expect(followed).toMatchObject({ name: 'Minha horta', description: 'De um colega' })
  expect(followed.stages.map(({ duration }) => duration)).toEqual(['9', '3', '7'])
  expect(followed.stages[2].configuration).toEqual({ ...option, texts: described })
  // Where there are no mentors any more, nobody gives feedback.
  const without = followForm({ was: read, mine: edited }, { ...stored, noMentorsActive: true })
  expect(stageOf(without.stages, 'Feedback')).toMatchObject({ active: false })

  const rules = { rubricId: '1', levelingFormId: null, finalProject: { texts: true, filesAnexed: true } }
  const emptied = { ...rules, finalProject: { filesAnexed: true } }
  const others = { ...rules, rubricId: '2', finalProject: { texts: true, filesAnexed: described } }
  expect(followRules({ was: rules, mine: emptied }, others)).toEqual({
    ...others,
    finalProject: { texts: undefined, filesAnexed: described },
  })
})

test('dates, titles and statements are joined one by one, and switches stay on for what was added', () => {
  const read = form('FinalProject 7', { executeAt: ['--01-01', '--02-02'], recurrenceActive: true })
  const dated = (...executeAt: string[]) => ({ ...read, executeAt, recurrenceActive: executeAt.length > 0 })
  const follow = (mine: CycleForm, theirs: CycleForm) => followForm({ was: read, mine }, theirs)
  const added = dated('--01-01', '--02-02', '--03-03')
  expect(follow(added, dated('--02-02', '--04-04')).executeAt).toEqual(['--02-02', '--03-03', '--04-04'])
  expect(follow(added, dated())).toMatchObject({ executeAt: ['--03-03'], recurrenceActive: true })
  expect(follow(read, dated())).toMatchObject({ executeAt: [], recurrenceActive: false })

  const rules = (texts?: StageConfiguration['texts']) => ({
    ...openRules(createCycle()),
    finalProject: texts === undefined ? {} : { texts },
  })
  const titled = rules({ question: 'Livro', description: '' })
  const stated = rules({ question: 'Outro', description: '<p>Em PDF</p>' })
  expect(followRules({ was: rules(true), mine: titled }, stated)).toEqual(rules(described))
  // The stage has been switched off.
  const off = { ...createCycle(), stages: form('Feedback 7').stages }
  expect(isProjectLost(off, followRules({ was: rules(true), mine: titled }, rules()))).toBe(true)
  expect(isProjectLost(off, followRules({ was: rules(true), mine: rules(true) }, rules()))).toBe(false)
  // The cycle has been started: what it has isn't lost.
  const [project] = form('FinalProject 7').stages
  const running = {
    ...createCycle(),
    initiated: true,
    stages: [{ ...project, configuration: { texts: true } }],
  }
  expect(isProjectLost(running, titled)).toBe(true)
  expect(isProjectLost(running, rules(true))).toBe(false)
})

test('after a failed save only what was changed here is in doubt', () => {
  const was = form('Feedback 7', { description: 'a' })
  const tried = [{ ...was, name: 'Minha horta' }]
  const theirs = { ...was, name: 'Minha horta', description: 'De um colega' }
  expect(followForm({ was, mine: was, tried }, theirs)).toEqual({ ...theirs, name: was.name })
})

test('of a cycle that was just read, only what differs is sent', () => {
  const stages = form('Evidence 7, Feedback 7').stages.map((stage) => ({ ...stage, id: `${stage.number}0` }))
  const cycle: Cycle = { ...createCycle(), id: 1, name: 'Horta', mandatoryMentor: true, stages }
  const edited = openForm(cycle)
  expect(draftChanges(writeForm(edited), cycle)).toEqual({})
  const typed = { ...edited, description: 'Na escola', stages: switchStage(edited.stages, 'Feedback', false) }
  expect(draftChanges(writeForm(typed), cycle)).toEqual({
    description: 'Na escola',
    stages_attributes: [{ id: '20', active: false, duration: null }],
  })
})

const file = (name: string) => ({ title: name, fileName: name, s3Url: `/${name}` })
const text = (text: string) => ({ gestorOrientationText: text })

test.each([
  ['a text stands beside the new file', { ...file('a'), ...text('new') }, file('b'), text('new')],
  ['a text outlasts the file', { ...file('a'), ...text('new') }, {}, text('new')],
  ['a new file stands beside the new text', file('c'), text('b'), file('c')],
  ['a title goes to the new file', { ...file('a'), title: 'new' }, file('b'), { title: 'new' }],
  ['a title goes with the file', { ...file('a'), title: 'new' }, undefined, undefined],
])('of a correction key that others have changed, %s', (_, edited, stored, changed) => {
  const rules = (gestorOrientation?: object) => ({
    ...openRules(createCycle()),
    finalProject: { gestorOrientation },
  })
  const { finalProject } = followRules({ was: rules(file('a')), mine: rules(edited) }, rules(stored))
  expect(finalProject.gestorOrientation).toEqual(changed && { ...stored, ...changed })
})

const key = { gestorOrientationText: '', title: 'Gabarito' }

test.each<[string, Partial<ReturnType<typeof openRules>>, string]>([
  ['Leveling', {}, 'leveling'],
  ['Leveling', { levelingFormId: 3 }, ''],
  ['SelfReflection', {}, 'mentoring'],
  ['Feedback', { rubricId: '2' }, ''],
  ['CourseStage, FinalEvaluation', {}, ''],
  ['FinalProject', { finalProject: { texts: false } }, 'finalProject'],
  ['FinalProject', { finalProject: { texts: true } }, 'finalProject'],
  ['FinalProject', { finalProject: { texts: { question: ' ', description: 'a' } } }, 'finalProject'],
  ['FinalProject', { finalProject: { texts: described, filesAnexed: false, gestorOrientation: key } }, ''],
])('the rules of "%s" with %o lack "%s"', (text, more, expected) => {
  const { stages } = form(text)
  const rules = { ...openRules({ ...createCycle(), stages }), ...more }
  const faults = Object.entries(rulesFaults(stages, rules)).filter(([, isFault]) => isFault)
  expect(faults.map(([place]) => place).join()).toBe(expected)
})

test('a correction key keeps its text without its file, and goes with the last of both', () => {
  const file = { title: 'Gabarito', description: '', fileName: 'a.pdf', s3Url: 'https://s3.example/a.pdf' }
  const text = { gestorOrientationText: '<p>Observe</p>' }
  const both = setOrientation(
    setOrientation({ texts: true }, 'gestorOrientation', text),
    'gestorOrientation',
    file,
  )
  expect(both.gestorOrientation).toEqual({
    ...text,
    title: file.title,
    fileName: file.fileName,
    s3Url: file.s3Url,
  })
  const left = setOrientation(both, 'gestorOrientation', withoutFile)
  expect(left.gestorOrientation).toEqual(text)
  expect(setOrientation(left, 'gestorOrientation', { gestorOrientationText: '' })).toEqual({ texts: true })
})

test.each<[CycleRole, number, Partial<Record<CycleRole, number>>, boolean, boolean]>([
  ['mentored', 0, {}, false, false],
  ['mentored', 1, {}, false, true],
  ['mentored', 0, { mentored: 2 }, false, true],
  ['mentor', 0, { mentored: 2 }, false, false],
  ['manager', 0, { mentored: 2, mentor: 1 }, false, true],
  ['manager', 0, { mentored: 2, mentor: 1 }, true, false],
  ['manager', 0, { mentored: 2 }, false, false],
])('the groups of %s with %i ticks and %o can be left', (role, ticked, groupsCount, hasProject, expected) => {
  const cycle: Cycle = { ...createCycle(), meta: { groupsCount } }
  cycle.stages = form(hasProject ? 'FinalProject' : 'Feedback').stages
  expect(mayLeaveGroups(cycle, role, ticked)).toBe(expected)
})

test('a cycle without mentors needs none of their groups', () => {
  const cycle: Cycle = { ...createCycle(), meta: { groupsCount: { mentored: 2 } }, mandatoryMentor: false }
  expect((['mentor', 'manager'] as const).map((role) => mayLeaveGroups(cycle, role, 0))).toEqual([true, true])
})

test.each([
  [3, {}, '1 check, 2 check, 3 -, 4 -, 5 -'],
  [5, { isWithoutMentors: true }, '1 check, 2 check, 3 check, 5 -'],
  [4, { isWithoutMentors: true }, '1 check, 2 check, 3 check, 4 -, 5 -'],
  [4, { isRunning: true }, '1 lock -, 2 lock -, 3 check, 4 check, 5 check'],
])('at step %i of a cycle %o there are %s', (current, cycle, expected) => {
  const show = ({ number, icon, isClickable }: ReturnType<typeof listSteps>[number]) =>
    [number, icon, !isClickable && '-'].filter(Boolean).join(' ')
  expect(listSteps(current, cycle).map(show).join(', ')).toBe(expected)
})
