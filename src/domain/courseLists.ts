import type { ListedCourse } from './courses'

/** Which of their courses somebody looks at: those that they take, or those that they moderate. */
export type CourseTab = 'participant' | 'moderator'

const toGrade = ({ meta }: ListedCourse) => meta?.activitiesToCorrect ?? 0

/** What can be shown of a list, and what belongs to it. Whoever has no progress in a course hasn't begun it. */
const keeps = {
  Iniciados: ({ percentFinished }: ListedCourse) => percentFinished > 0 && percentFinished < 100,
  'Aguardando início': ({ percentFinished }: ListedCourse) => !percentFinished,
  Finalizados: ({ percentFinished }: ListedCourse) => percentFinished >= 100,
  'Aguardando moderação': (course: ListedCourse) => toGrade(course) > 0,
  'Moderações finalizadas': (course: ListedCourse) => toGrade(course) === 0,
}

export type CourseFilter = keyof typeof keeps

/** What the filter of a tab offers. */
export const courseFilters: Record<CourseTab, Record<string, CourseFilter[]>> = {
  participant: { 'Filtrar por': ['Iniciados', 'Aguardando início', 'Finalizados'] },
  moderator: { 'Filtrar por': ['Aguardando moderação', 'Moderações finalizadas'] },
}

/** A course without a role is one that everybody may take, or that is seen by whoever makes courses. */
export const coursesOf = (courses: readonly ListedCourse[], tab: CourseTab) =>
  courses.filter(({ userRole }) => (userRole === 'grader') === (tab === 'moderator'))

/** Those with a text in their name that one of the filters keeps, the newest first. */
export function findCourses(
  courses: readonly ListedCourse[],
  text: string,
  filters: readonly string[],
): ListedCourse[] {
  const wanted = text.trim().toLowerCase()
  return courses
    .filter(({ name }) => (name ?? '').toLowerCase().includes(wanted))
    .filter((course) => filters.some((filter) => keeps[filter as CourseFilter](course)))
    .sort((one, other) => other.id - one.id)
}

/** Then those that wait, and what is over. */
export const begunFirst = (courses: readonly ListedCourse[]) =>
  (['Iniciados', 'Aguardando início', 'Finalizados'] as const).flatMap((group) =>
    courses.filter(keeps[group]),
  )

export interface CourseSection {
  title?: string
  list: ListedCourse[]
  /** In little room. */
  isCompact?: boolean
}

/** The first courses of a tab: what somebody has begun, has before them, and has behind them, or what they moderate. */
export function courseSections(courses: readonly ListedCourse[], tab: CourseTab, drawn: number) {
  const sections: CourseSection[] =
    tab === 'moderator'
      ? [{ list: [...courses], isCompact: true }]
      : [
          { list: courses.filter(keeps.Iniciados) },
          { title: 'Aguardando início', list: courses.filter(keeps['Aguardando início']), isCompact: true },
          { title: 'Finalizados', list: courses.filter(keeps.Finalizados), isCompact: true },
        ]
  let room = drawn
  return sections
    .map((section) => {
      const list = section.list.slice(0, Math.max(room, 0))
      room -= list.length
      return { ...section, list }
    })
    .filter(({ list }) => list.length)
}

/** Nobody can open it yet. */
export const isIncomplete = ({ modCount, isComplete = Boolean(modCount) }: ListedCourse) => !isComplete

export const incompleteCourse = {
  context: 'error',
  html: 'A configuração deste curso não está completa.',
} as const

const count = (all: number, one: string, many: string) => `${all} ${all === 1 ? one : many}`

/** "1 módulo | 5 atividades" */
export const contentCounts = ({
  modCount = 0,
  cardCount = 0,
}: Pick<ListedCourse, 'modCount' | 'cardCount'>) =>
  `${count(modCount, 'módulo', 'módulos')} | ${count(cardCount, 'atividade', 'atividades')}`

export interface WaitingWork {
  icon: 'school' | 'forum'
  amount: string
  text: string
  event: 'openEvaluationByActivity' | 'openCommentsApproval'
}

/** What waits in a course for whoever moderates it. Activities are told of even where there are none. */
export function waitingWork({ meta }: ListedCourse): WaitingWork[] {
  const { activitiesToCorrect, commentsToApprove } = meta ?? {}
  const work: WaitingWork[] = []
  if (activitiesToCorrect !== undefined) {
    work.push({
      icon: 'school',
      amount: activitiesToCorrect
        ? count(activitiesToCorrect, 'atividade', 'atividades')
        : 'Nenhuma atividade',
      text: 'aguardando sua avaliação',
      event: 'openEvaluationByActivity',
    })
  }
  if (commentsToApprove) {
    work.push({
      icon: 'forum',
      amount: count(commentsToApprove, 'comentário', 'comentários'),
      text: 'aguardando sua aprovação',
      event: 'openCommentsApproval',
    })
  }
  return work
}

/** What learners do with a course. */
export function learnText({ percentFinished }: ListedCourse): string {
  if (percentFinished >= 100) return 'Rever'
  return percentFinished > 0 ? 'Continuar' : 'Iniciar'
}

/** Whoever moderates a course, or mentors its learner, has judged all there is. The share comes as a text at times. */
export const isAllGraded = ({ percentFinishedMentor }: ListedCourse) =>
  Math.trunc(Number(percentFinishedMentor)) === 100

/** A stage with nothing in it is done as well: nobody would get past it. */
export const areAllLearnt = (courses: readonly ListedCourse[]) =>
  courses.every(({ percentFinished }) => percentFinished >= 100)

/** How wide a card of a stage is, in twelfths of a row: the first ones make up for what is missing in the last row. */
export function columnsOf(index: number, all: number): number {
  const [leading, width, others] = [
    [0, 3, 3],
    [2, 6, 4],
    [2, 6, 3],
    [3, 4, 3],
  ][all % 4]
  return index < leading ? width : others
}
