import { createCycle, type CycleRole, type StageConfiguration, type StageKind } from '../../src/domain/cycles'
import { openForm } from '../../src/domain/cycleWizard'
import { seed, type World } from '../kit'
import type { Cycle } from './cycles'
import { changeGroups } from './groups'
import { HORIZONTE } from './institutions'

interface Described extends Partial<Cycle> {
  name: string
  description: string
  /** The active ones. */
  stages: StageKind[]
  configurations?: Partial<Record<StageKind, StageConfiguration>>
  rubric?: string
  leveling?: string
  groups?: Partial<Record<CycleRole, string[]>>
}

/** In days. */
const durations: Record<StageKind, number> = {
  Leveling: 5,
  CourseStage: 30,
  Evidence: 20,
  SelfReflection: 7,
  Feedback: 7,
  FinalEvaluation: 5,
  FinalProject: 15,
}

const allTeams = ['Turma da manhã', 'Turma da tarde', 'Turma da noite']
const mentor = ['Mentoria']
const manager = ['Coordenação']
const CLIMATE = 'Clima e participação'
const LITERACY = 'Práticas de alfabetização'

const lessonPlan = {
  fileName: 'pictures/activities/lesson-plan.pdf',
  s3Url: '/pictures/activities/lesson-plan.pdf',
}

/** In every state that the screens show. */
const all: Described[] = [
  {
    name: 'Alfabetização em rede',
    description:
      'Para professoras dos anos iniciais de todas as unidades. Cada uma começa pelo que já sabe, grava suas aulas e conversa sobre elas com a mentora.',
    stages: ['Leveling', 'Evidence', 'SelfReflection', 'Feedback', 'FinalEvaluation'],
    initiated: true,
    public: true,
    freeToJoin: true,
    rubric: 'Gestão da aula',
    leveling: LITERACY,
    groups: { mentored: allTeams, mentor },
  },
  {
    name: 'Acolhida dos novos professores',
    description: 'O primeiro mês de quem acaba de chegar à escola.',
    stages: ['SelfReflection', 'Feedback'],
    initiated: true,
    rubric: 'Rotina da educação infantil',
    groups: { mentored: ['Turma única'], mentor },
  },
  {
    name: 'Observação em rede',
    description: 'A mentora assiste a uma aula e conversa sobre ela no mesmo dia.',
    stages: ['Feedback'],
    initiated: true,
    rubric: 'Gestão da aula',
    groups: { mentored: allTeams, mentor },
  },
  {
    name: 'Escrita criativa',
    description: 'Da primeira ideia ao livro da turma, com todas as etapas de uma formação.',
    stages: [
      'Leveling',
      'CourseStage',
      'Evidence',
      'SelfReflection',
      'Feedback',
      'FinalEvaluation',
      'FinalProject',
    ],
    configurations: {
      Evidence: { showCommentsColor: true },
      Feedback: { hideFromMentored: true },
      FinalProject: {
        filesAnexed: {
          question: 'O livro da turma',
          description:
            '<p>Envie o livro em PDF, com os textos e os desenhos <strong>de todas as crianças</strong>.</p>',
        },
        texts: {
          question: 'O que a turma aprendeu',
          description: '<p>Conte em até uma página como os textos mudaram da primeira versão à última.</p>',
        },
        mentoredOrientation: {
          title: 'Modelo de planejamento',
          description: 'Uma sequência de seis aulas para adaptar à sua turma.',
          ...lessonPlan,
        },
        gestorOrientation: {
          gestorOrientationText: '<p>Observe se há marcas de revisão e se cada criança aparece no livro.</p>',
          title: 'Critérios de correção',
          description: 'Com exemplos comentados.',
          ...lessonPlan,
        },
      },
    },
    initiated: true,
    rubric: CLIMATE,
    leveling: LITERACY,
    groups: { mentored: allTeams, mentor, manager },
  },
  {
    name: 'Laboratório de ciências',
    description: 'Experimentos simples, gravados em vídeo e comentados.',
    stages: ['Evidence', 'Feedback'],
    initiated: true,
    rubric: CLIMATE,
    groups: { mentored: allTeams, mentor },
  },
  {
    name: 'Clube de leitura',
    description: '',
    stages: ['FinalProject'],
    configurations: {
      FinalProject: { filesAnexed: { question: 'Diário de leitura', description: '' }, texts: true },
    },
  },
  {
    name: 'Horta na escola',
    description: 'Plantar, medir e escrever sobre o que cresce.',
    stages: ['Evidence', 'Feedback'],
    rubric: CLIMATE,
    groups: { mentored: ['Turma da tarde'], mentor },
  },
  {
    name: 'Matemática com jogos',
    description: 'Interrompida no recesso de julho.',
    stages: ['Feedback'],
    rubric: CLIMATE,
    groups: { mentored: ['Turma da tarde'], mentor },
  },
  {
    name: 'Inclusão na prática',
    description: 'Planejar a mesma aula para todos os estudantes.',
    stages: ['SelfReflection'],
    initiated: true,
    rubric: CLIMATE,
    groups: { mentored: allTeams, mentor },
  },
  {
    name: 'Planejamento do semestre',
    description: 'Duas vezes por ano, cada professor olha para o que planejou e para o que fez.',
    stages: ['SelfReflection'],
    initiated: true,
    mandatoryMentor: false,
    executeAt: ['--03-15', '--12-01'],
    times: 3,
    rubric: CLIMATE,
    groups: { mentored: ['Turma da noite'], manager },
  },
]

const DAY = 24 * 60 * 60 * 1000

export function addCycle(world: World, described: Described, createdAt: Date, institutionId = HORIZONTE) {
  const { stages, configurations = {}, rubric, leveling, groups = {}, ...fields } = described
  const cycle = world.cycles.add({
    institutionId,
    executeAt: [],
    times: 0,
    freeToJoin: false,
    mandatoryMentor: true,
    initiated: false,
    public: false,
    rubricId: world.rubrics.where('name', rubric ?? '')[0]?.id ?? null,
    levelingFormId: world.levelingForms.where('name', leveling ?? '')[0]?.id ?? null,
    createdAt,
    updatedAt: createdAt,
    ...fields,
  })
  const offered = world.institutions.get(institutionId).stages
  for (const { kind, number, configuration } of openForm(createCycle(), offered).stages) {
    const active = stages.includes(kind)
    world.cycleStages.add({
      cycleId: cycle.id,
      kind,
      number,
      active,
      duration: active ? durations[kind] : null,
      configuration: { ...configuration, ...configurations[kind] },
    })
  }
  for (const [role, names] of Object.entries(groups) as [CycleRole, string[]][]) {
    const decisions = names.map((name) => ({ group: world.groups.where('name', name)[0], isIn: true }))
    changeGroups(world, { cycleId: cycle.id }, role, decisions)
  }
  return cycle
}

seed((world) => {
  // They are older than all that people have done in them.
  for (const [index, described] of all.entries())
    addCycle(world, described, new Date(Date.now() - (260 + (all.length - index) * 9) * DAY))
})
