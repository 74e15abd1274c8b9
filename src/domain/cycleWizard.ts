import { changesSince } from '@/helpers/changes'
import { sameId } from '@/helpers/ids'
import type { ListedCourse } from './courses'
import {
  isActive,
  kindOf,
  stageKinds,
  stageOf,
  type Cycle,
  type CycleRole,
  type HandIn,
  type Orientation,
  type Stage,
  type StageConfiguration,
  type StageKind,
  type StageOption,
  type Stages,
} from './cycles'
import { eachField, eachItem, isSame, keepMine, settle, type Late, type Rule } from './late'
import { coverage, isComplete, type Leveling } from './levelings'

// Step 1: the stages, when they are held, and the name.

/** What step 1 edits. The switches hold back what stands below them, and forget nothing until it is saved. */
export interface CycleForm {
  name: string
  description: string
  freeToJoin: boolean
  recurrenceActive: boolean
  executeAt: string[]
  /** It ends after so many `times`. */
  endRecurrenceActive: boolean
  times: number | string
  noMentorsActive: boolean
  stages: Stage[]
}

function createStage(kind: StageKind, number: number): Stage {
  const { options = {}, configuration } = kindOf(kind)
  const unticked = Object.fromEntries(Object.keys(options).map((key) => [key, false]))
  return { kind, number, active: true, duration: '', configuration: { ...configuration, ...unticked } }
}

const isKnown = (kind: string): kind is StageKind => kind in stageKinds

/** A cycle as step 1 shows it. A new one has every stage that its institution offers. */
export function openForm(cycle: Cycle, offered?: readonly string[] | null): CycleForm {
  const { id, name, description, freeToJoin, executeAt, times, mandatoryMentor } = cycle
  const kinds = (offered ?? []).filter(isKnown)
  const form = {
    name: name ?? '',
    description: description ?? '',
    freeToJoin: freeToJoin === true,
    recurrenceActive: executeAt.length > 0,
    executeAt: [...executeAt],
    endRecurrenceActive: Number(times) > 0,
    times: times ?? 0,
    noMentorsActive: mandatoryMentor === false,
    stages:
      id === null
        ? kinds.map((kind, index) => createStage(kind, index + 1))
        : cycle.stages.map((stage) => ({ ...stage })),
  }
  return form.noMentorsActive ? switchMentors(form, true) : form
}

const isSet = (value: unknown) =>
  typeof value === 'object' && value !== null ? Object.keys(value).length > 0 : Boolean(value)

/** It is ticked, or step 2 has described it since. */
export const hasOption = ({ configuration }: Pick<Stage, 'configuration'>, option: StageOption) =>
  isSet(configuration[option])

const hasLevelingBefore = (stages: Stages, { number }: Stage) =>
  stages.some((stage) => stage.kind === 'Leveling' && stage.active && stage.number < number)

/** Courses are chosen by the result of a leveling that came before. */
export const mayHaveOption = (stages: Stages, stage: Stage, option: StageOption) =>
  stage.active && (option !== 'courseByLeveling' || hasLevelingBefore(stages, stage))

const change = (stages: Stages, kind: StageKind, changes: (stage: Stage) => Partial<Stage>): Stage[] =>
  stages.map((stage) => (stage.kind === kind ? { ...stage, ...changes(stage) } : stage))

/** Ticks an option or takes it back. What `saved` tells of a way of handing in comes back with its tick. */
export function setOption(
  stages: Stages,
  kind: StageKind,
  option: StageOption,
  isOn: boolean,
  saved: Stages = [],
): Stage[] {
  const former = stageOf(saved, kind)?.configuration[option]
  const value = isOn && typeof former === 'object' ? former : isOn
  return change(stages, kind, ({ configuration }) => ({
    configuration: { ...configuration, [option]: value },
  }))
}

/**
 * A stage that is switched off loses its duration, and with the leveling goes what depends on it. What `saved` tells of both
 * comes back with the stage.
 */
export function switchStage(stages: Stages, kind: StageKind, isOn: boolean, saved: Stages = []): Stage[] {
  const switched = change(stages, kind, ({ duration }) => ({
    active: isOn,
    duration: isOn ? duration || (stageOf(saved, kind)?.duration ?? null) : null,
  }))
  if (kind !== 'Leveling') return switched
  const courses = stageOf(isOn ? saved : [], 'CourseStage')
  const isByLeveling = courses !== undefined && hasOption(courses, 'courseByLeveling')
  return setOption(switched, 'CourseStage', 'courseByLeveling', isByLeveling)
}

/** Without mentors nobody gives feedback. That stage stays off when mentors come back. */
export const switchMentors = (form: CycleForm, isWithout: boolean): CycleForm => ({
  ...form,
  noMentorsActive: isWithout,
  stages: isWithout ? switchStage(form.stages, 'Feedback', false) : form.stages,
})

// Others may change a cycle meanwhile. What was typed here wins, in its own field.

/** Title and statement each by itself, once it is described. */
const followHandIn: Rule<boolean | HandIn | undefined> = (change, theirs) => {
  const { was, mine, tried = [] } = change
  if (!mine || typeof theirs !== 'object') return keepMine(change)
  const fieldsOf = (handIn?: boolean | HandIn): HandIn =>
    typeof handIn === 'object' ? handIn : { question: '', description: '' }
  const fields = { was: fieldsOf(was), mine: fieldsOf(mine), tried: tried.map(fieldsOf) }
  return { value: settle(fields, theirs, eachField<HandIn>({}, keepMine)).value }
}

/** A new file has its own description, and that of a file that is gone goes with it. */
const followOrientation: Rule<CorrectionKey | undefined> = ({ was = {}, mine = {}, tried = [] }, theirs) => {
  const change = { was, mine, tried: tried.map((one = {}) => one) }
  const { value } = settle(change, theirs ?? {}, eachField<CorrectionKey>({}, keepMine))
  const { gestorOrientationText, ...described } = value
  const isOwnFile = [mine, ...change.tried].some(({ fileName }) => fileName !== was.fileName)
  const file = isOwnFile ? mine : described
  return { value: fillOrientation({ ...(file.fileName ? file : withoutFile), gestorOrientationText }) }
}

const followConfiguration = eachField<StageConfiguration>(
  {
    filesAnexed: followHandIn,
    texts: followHandIn,
    mentoredOrientation: followOrientation,
    gestorOrientation: followOrientation,
  },
  keepMine,
)

const followFields = eachField<CycleForm>(
  {
    executeAt: eachItem((date) => date, keepMine),
    stages: eachItem(({ kind }) => kind, eachField<Stage>({ configuration: followConfiguration }, keepMine)),
  },
  keepMine,
)

/** What others have made of a cycle by now, with all that was changed here laid over it. */
export function followForm(change: Late<CycleForm>, theirs: CycleForm): CycleForm {
  const { mine } = change
  const form = { ...settle(change, theirs, followFields).value }
  // What was added here needs its switch, though somebody else has taken away all that stood below it.
  form.recurrenceActive ||= mine.recurrenceActive && form.executeAt.length > 0
  form.endRecurrenceActive ||= mine.endRecurrenceActive && Number(form.times) > 0
  return form.noMentorsActive ? switchMentors(form, true) : form
}

const hasWayOfHandingIn = ({ filesAnexed, texts }: StageConfiguration) => isSet(filesAnexed) || isSet(texts)

/** Step 1 can be left with it. */
export function isStageReady(stages: Stages, { kind, active, duration, configuration }: Stage): boolean {
  if (!active) return true
  if (kind === 'FinalEvaluation' && !isActive(stages, 'Leveling')) return false
  if (kind === 'FinalProject' && !hasWayOfHandingIn(configuration)) return false
  return Number(duration) >= 1
}

const MAX_DURATION = 999

/** What its card says of a stage, which is stricter than the step; nothing while it is off. */
export function stageNotice(stages: Stages, stage: Stage): { isReady: boolean; text: string } | undefined {
  if (!stage.active) return undefined
  if (stage.kind === 'FinalEvaluation' && !hasLevelingBefore(stages, stage)) {
    return {
      isReady: false,
      text: 'Para habilitar esta etapa é necessário ativar a etapa de Nivelamento',
    }
  }
  return isStageReady(stages, stage) && Number(stage.duration) <= MAX_DURATION
    ? { isReady: true, text: 'Etapa configurada' }
    : { isReady: false, text: 'Escolha as opções da etapa e defina as datas.' }
}

/** The places that keep step 1 from being left. Of these the name alone keeps it from being saved. */
export function formFaults(form: CycleForm) {
  const { name, recurrenceActive, executeAt, endRecurrenceActive, times, stages } = form
  return {
    name: name.trim().length < 2,
    executeAt: recurrenceActive && !executeAt.length,
    times: recurrenceActive && endRecurrenceActive && !(Number(times) >= 1),
    stages: !stages.some(({ active }) => active) || !stages.every((stage) => isStageReady(stages, stage)),
  }
}

/** What of a form is saved: the payload of `addCycle`. */
export interface CycleDraft {
  name: string
  description: string
  times: number
  freeToJoin: boolean
  executeAt: string[]
  mandatory_mentor: boolean
  stages: Stage[]
}

const readCount = (text: unknown) => Number(text) || 0

export function writeForm(form: CycleForm): CycleDraft {
  const { name, description, freeToJoin, recurrenceActive, endRecurrenceActive } = form
  return {
    name,
    description,
    times: recurrenceActive && endRecurrenceActive ? readCount(form.times) : 0,
    freeToJoin,
    executeAt: recurrenceActive ? [...form.executeAt] : [],
    mandatory_mentor: !form.noMentorsActive,
    stages: form.stages.map((stage) => ({
      ...stage,
      duration: readCount(stage.duration) || null,
      configuration:
        stage.kind === 'FinalProject' && !stage.active
          ? { texts: false, filesAnexed: false }
          : stage.configuration,
    })),
  }
}

/** The same as the server takes it: the `data` of `updateCycle`. */
export const draftAttributes = ({ stages, freeToJoin, executeAt, ...rest }: CycleDraft) => ({
  ...rest,
  free_to_join: freeToJoin,
  execute_at: executeAt,
  stages_attributes: stages.map(({ id, number, kind, active, duration, configuration }) => ({
    ...(id === undefined ? { number } : { id }),
    kind,
    active,
    duration,
    configuration,
  })),
})

/** What a draft changes in a cycle that was just read. A stage's configuration goes as a whole. */
export function draftChanges(draft: CycleDraft, cycle: Cycle) {
  const { stages_attributes: before, ...stored } = draftAttributes(writeForm(openForm(cycle)))
  const { stages_attributes: after, ...sent } = draftAttributes(draft)
  const stages = after.flatMap((stage) => {
    const changes = changesSince(before.find(({ kind }) => kind === stage.kind) ?? {}, stage)
    return Object.keys(changes).length ? { ...('id' in stage && { id: stage.id }), ...changes } : []
  })
  return { ...changesSince(stored, sent), ...(stages.length && { stages_attributes: stages }) }
}

/** Stages with the ids that the server has given to those in their places. */
export const takeUpIds = (stages: Stages, stored: Stages): Stage[] =>
  stages.map((stage) => ({
    ...stage,
    id: stored.find(({ number }) => number === stage.number)?.id ?? stage.id,
  }))

/** Whether a cycle can have come of a draft: it holds what was sent, and nobody has gone on with it. */
export function isMadeFrom({ name, description, times, ...draft }: CycleDraft, cycle: Cycle): boolean {
  const { meta, stages } = cycle
  const isSame = (stage: Stage) => {
    const stored = stages.find(({ number }) => number === stage.number)
    return (
      stored?.kind === stage.kind &&
      stored.active === stage.active &&
      Number(stored.duration) === Number(stage.duration) &&
      Object.entries(stage.configuration).every(
        ([key, value]) => stored.configuration[key as StageOption] === value,
      )
    )
  }
  return (
    !cycle.initiated &&
    !meta?.teamGroupCount &&
    cycle.rubricId === null &&
    cycle.levelingFormId === null &&
    cycle.name?.trim() === name.trim() &&
    (cycle.description ?? '').trim() === description.trim() &&
    Number(cycle.times) === times &&
    cycle.freeToJoin === draft.freeToJoin &&
    cycle.mandatoryMentor === draft.mandatory_mentor &&
    String(cycle.executeAt) === String(draft.executeAt) &&
    stages.length === draft.stages.length &&
    draft.stages.every(isSame)
  )
}

/** The server has taken a form: its new stages have ids, and what was switched off is gone. What was typed since stays. */
export function takeUpSave(form: CycleForm, sent: CycleDraft, stored: Stages): CycleForm {
  const { recurrenceActive, endRecurrenceActive } = form
  const hasEnd = recurrenceActive && endRecurrenceActive
  return {
    ...form,
    executeAt: recurrenceActive ? form.executeAt : [],
    endRecurrenceActive: hasEnd,
    times: hasEnd ? form.times : 0,
    stages: takeUpIds(form.stages, stored).map((stage, index) => ({
      ...stage,
      configuration:
        stage.active || sent.stages[index].active ? stage.configuration : sent.stages[index].configuration,
    })),
  }
}

/** Whether what would be saved now differs from what was loaded or saved last. Ids come with a save, and count for nothing. */
export function isUnsaved<Content extends object>(now: Content, saved: Content): boolean {
  const write = (content: Content) =>
    JSON.stringify(content, (key, value) => (key === 'id' ? undefined : value))
  return write(now) !== write(saved)
}

// Step 2: what the stages work with.

const mentoringKinds = ['Evidence', 'SelfReflection', 'Feedback'] as const

/** Those of the active stages that rate with an observation form. */
export const mentoringStages = (stages: Stages) => mentoringKinds.filter((kind) => isActive(stages, kind))

/** Cycles can ask it: it is complete, and each score leads to one result. */
export const mayBeAsked = (leveling: Leveling) =>
  isComplete(leveling) && coverage(leveling.$levelingFormRules) === 100

/** What step 2 edits. */
interface RulesForm {
  rubricId: string | null
  levelingFormId: number | null
  /** Empty while that stage is off: then it isn't saved. */
  finalProject: StageConfiguration
}

export function openRules({ rubricId, levelingFormId, stages }: Cycle): RulesForm {
  const stage = stageOf(stages, 'FinalProject')
  return {
    rubricId,
    levelingFormId: levelingFormId === null ? null : Number(levelingFormId),
    finalProject: stage?.active ? { ...stage.configuration } : {},
  }
}

export const followRules = (change: Late<RulesForm>, theirs: RulesForm): RulesForm => ({
  ...settle(change, theirs, eachField<RulesForm>({ finalProject: followConfiguration }, keepMine)).value,
})

/** Something was written for a final project that the cycle no longer has, or no longer takes: it runs by now. */
export function isProjectLost(cycle: Cycle, { finalProject }: RulesForm): boolean {
  const stored = openRules(cycle).finalProject
  const isNew = ([key, value]: [string, unknown]) =>
    isSet(value) && !isSame(value, stored[key as StageOption])
  return (
    (cycle.initiated || !isActive(cycle.stages, 'FinalProject')) && Object.entries(finalProject).some(isNew)
  )
}

export const handIns = ['filesAnexed', 'texts'] as const

export const isDescribed = (handIn: boolean | HandIn | undefined) =>
  typeof handIn === 'object' && [handIn.question, handIn.description].every((text) => text?.trim())

/** The sections that keep step 2 from being left. Courses report for themselves. */
export const rulesFaults = (stages: Stages, { rubricId, levelingFormId, finalProject }: RulesForm) => ({
  leveling: isActive(stages, 'Leveling') && levelingFormId === null,
  mentoring: mentoringStages(stages).length > 0 && rubricId === null,
  finalProject:
    isActive(stages, 'FinalProject') &&
    (!hasWayOfHandingIn(finalProject) ||
      handIns.some((key) => isSet(finalProject[key]) && !isDescribed(finalProject[key]))),
})

/** Each result of the leveling leads to courses of its own. */
export function areCoursesByLeveling(stages: Stages): boolean {
  const stage = stageOf(stages, 'CourseStage')
  return Boolean(
    stage && hasOption(stage, 'courseByLeveling') && mayHaveOption(stages, stage, 'courseByLeveling'),
  )
}

/** Courses for all who take part in a cycle, or for one result of its questionnaire. */
export interface CourseSet {
  id: number
  $courses?: ListedCourse[]
  $cycle?: { id: number }
  $levelingFormRule?: { id: number }
}

/** Which one: `ruleId` is null for everybody. */
export interface CourseSetPlace {
  cycleId: number | string
  ruleId: number | null
}

/** It is there once it has had a course. */
export const findCourseSet = (sets: readonly CourseSet[], { cycleId, ruleId }: CourseSetPlace) =>
  sets.find((set) => sameId(set.$cycle?.id, cycleId) && (set.$levelingFormRule?.id ?? null) === ruleId)

export type OrientationKey = 'mentoredOrientation' | 'gestorOrientation'
type CorrectionKey = NonNullable<StageConfiguration['gestorOrientation']>

/** Lays fields over what goes with a final project. What is emptied goes, and in the end the whole entry. */
export function setOrientation(
  configuration: StageConfiguration,
  target: OrientationKey,
  fields: StageConfiguration['gestorOrientation'],
): StageConfiguration {
  const { [target]: former, ...others } = configuration
  const orientation = fillOrientation({ ...former, ...fields })
  return orientation ? { ...others, [target]: orientation } : others
}

function fillOrientation(fields: CorrectionKey): CorrectionKey | undefined {
  const filled = Object.entries(fields).filter(([, value]) => value)
  return filled.length ? Object.fromEntries(filled) : undefined
}

/** Takes the file away; the text of a correction key stays. */
export const withoutFile: Orientation = {
  title: undefined,
  description: undefined,
  fileName: undefined,
  s3Url: undefined,
}

// Steps 3 to 5: who takes part.

/** The answers of the server count, not the ticks: all of them may have been taken back. */
export const hasGroups = ({ meta }: Pick<Cycle, 'meta'>, role: CycleRole) =>
  (meta?.groupsCount?.[role] ?? 0) > 0

/**
 * The step of this role can be left, as far as one knows before it is saved. Mentors are needed unless the cycle does
 * without, managers by a final project alone.
 */
export function mayLeaveGroups(
  cycle: Pick<Cycle, 'meta' | 'stages' | 'mandatoryMentor'>,
  role: CycleRole,
  ticked: number,
): boolean {
  if (ticked > 0 || hasGroups(cycle, role)) return true
  const hasMentors = hasGroups(cycle, 'mentor') || cycle.mandatoryMentor === false
  if (role !== 'manager') return role === 'mentor' && hasMentors
  return hasGroups(cycle, 'mentored') && hasMentors && !isActive(cycle.stages, 'FinalProject')
}

// The wizard itself.

interface Step {
  number: number
  label: string
  /** Whose groups are chosen there. */
  role?: CycleRole
}

const steps: Step[] = [
  { number: 1, label: 'Crie seu processo de formação' },
  { number: 2, label: 'Defina as regras de funcionamento' },
  { number: 3, label: 'Associe os mentorados', role: 'mentored' },
  { number: 4, label: 'Associe os mentores', role: 'mentor' },
  { number: 5, label: 'Associe os gestores', role: 'manager' },
]

/** The steps of a cycle. One that runs keeps its stages and their rules, and every way between its groups is open. */
export function listSteps(current: number, { isRunning = false, isWithoutMentors = false } = {}) {
  return steps
    .filter(({ number, role }) => role !== 'mentor' || !isWithoutMentors || number === current)
    .map((step) => {
      const isLocked = isRunning && !step.role
      const isComplete = isRunning || step.number < current
      return {
        ...step,
        /** In place of the number. */
        icon: isLocked ? ('lock' as const) : isComplete ? ('check' as const) : undefined,
        isClickable: isComplete && !isLocked,
      }
    })
}
