import type { ProcessStatus } from './processes'
import type { RubricEntry } from './rubrics'

/** A way in which participants hand in their final project, with what they are told about it. */
export interface HandIn {
  question: string
  description: string
}

/** A file that goes with the final project. */
export interface Orientation {
  title?: string
  description?: string
  fileName?: string
  s3Url?: string
}

/** What a stage is set to. Each kind has keys of its own; the server keeps them as they are sent. */
export interface StageConfiguration {
  courseByLeveling?: boolean
  kind?: string
  showCommentsColor?: boolean
  hideFromMentored?: boolean
  /** Ways of handing in: true until they are described. */
  filesAnexed?: boolean | HandIn
  texts?: boolean | HandIn
  /** For participants. */
  mentoredOrientation?: Orientation
  /** The correction key, for managers. */
  gestorOrientation?: Orientation & { gestorOrientationText?: string }
}

export type StageOption =
  'courseByLeveling' | 'showCommentsColor' | 'hideFromMentored' | 'filesAnexed' | 'texts'

interface Kind {
  title: string
  icon: string
  /** Stands above the options. */
  text?: string
  /** What can be ticked, with its labels. At first nothing is. */
  options?: Partial<Record<StageOption, string>>
  /** What every stage of this kind has besides. */
  configuration?: StageConfiguration
}

/** What a cycle can consist of. */
export const stageKinds = {
  Leveling: { title: 'Nivelamento', icon: 'assignment' },
  CourseStage: {
    title: 'Cursos',
    icon: 'school',
    options: { courseByLeveling: 'Selecionar cursos por nota do nivelamento' },
  },
  Evidence: {
    title: 'Observação de Sala de Aula',
    icon: 'videocam',
    options: { showCommentsColor: 'Exibir cor dos comentários para o mentorado' },
    configuration: { kind: 'video' },
  },
  SelfReflection: { title: 'Autorreflexão', icon: 'format_list_bulleted' },
  Feedback: {
    title: 'Feedback',
    icon: 'record_voice_over',
    options: { hideFromMentored: 'Não exibir esta etapa para o mentorado' },
  },
  FinalEvaluation: { title: 'Avaliação Final', icon: 'assignment_turned_in' },
  FinalProject: {
    title: 'Projeto Final',
    icon: 'description',
    text: 'O gestor avaliará o material do professor em:',
    options: { filesAnexed: 'Arquivos anexados', texts: 'Textos' },
  },
} as const satisfies Record<string, Kind>

export type StageKind = keyof typeof stageKinds

/** The same with all that a kind may have. */
export const kindOf = (kind: StageKind): Kind & Pick<(typeof stageKinds)[StageKind], 'icon'> =>
  stageKinds[kind]

export interface Stage {
  /** Missing until it is saved. */
  id?: string
  kind: StageKind
  /** Its place in the cycle, from 1 on. */
  number: number
  active: boolean
  /** In days, as it was typed. A stage that is switched off has none. */
  duration: number | string | null
  configuration: StageConfiguration
}

export type CycleRole = 'mentored' | 'mentor' | 'manager'

export interface CycleAttributes {
  name: string | null
  description: string | null
  /** The days of each year on which it begins anew, see `recurrence.ts`. */
  executeAt: string[]
  /** How often it does; 0 is without end. */
  times: number
  /** Participants begin as many processes as they like. */
  freeToJoin: boolean
  mandatoryMentor: boolean
  /** It runs. In `meta` the same word counts processes. */
  initiated: boolean
  public: boolean
  /** The `t` of the link for visitors. */
  publicToken: string | null
  totalStages: number | null
  createdAt: string | null
  updatedAt: string | null
  /** Of the user's newest process in it, if there is one. */
  status?: ProcessStatus
  scheduledTo?: string | null
}

export interface CycleMeta {
  userRole?: CycleRole | null
  /** The groups that take part in each role. */
  groupsCount?: Partial<Record<CycleRole, number>>
  teamGroupCount?: number
  /** Processes, by how far they are. */
  available?: number
  initiated?: number
  finished?: number
  totalCount?: number
  /** Of the user's newest process, or of all on average; from 0 to 100. */
  percentualProgress?: number
  /** All processes together, from 0 to 1. */
  totalPercentualProgress?: number
  /** When the last of them ends. */
  finishOn?: string | null
  teachersCount?: number
  mentorsCount?: number
  /** What waits for the user in this cycle. */
  mentorData?: {
    totalActivitiesToCorrect?: number
    totalEvidences?: number
    totalFeedbacks?: number
    totalWaitingMentoring?: number
  }
  managerData?: { totalFinalProjects?: number }
}

/** One line of the list of those who make cycles. */
export interface CycleEntry extends CycleAttributes {
  id: string
  meta: CycleMeta
  /** 0 as long as nobody takes part. */
  teamGroupCount: number
  /** The observation form, as the last reading of the list brought it. */
  rubric?: ({ id: string } & Partial<Pick<RubricEntry, 'name' | 'description'>>) | null
}

/** The one that the wizard makes or changes. */
export interface Cycle extends Partial<CycleAttributes> {
  /** Null until it is saved. */
  id: number | null
  executeAt: string[]
  rubricId: string | null
  levelingFormId: number | string | null
  meta?: CycleMeta
  /** The stage of number 1 comes first. */
  stages: Stage[]
}

export const createCycle = (): Cycle => ({
  id: null,
  name: null,
  description: null,
  executeAt: [],
  rubricId: null,
  levelingFormId: null,
  stages: [],
})

export type Stages = readonly Stage[]

export const stageOf = (stages: Stages, kind: StageKind) => stages.find((stage) => stage.kind === kind)

export const isActive = (stages: Stages, kind: StageKind) => stageOf(stages, kind)?.active === true
