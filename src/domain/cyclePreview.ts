import type { Stage, StageKind } from './cycles'
import type { Leveling, Question } from './levelings'

const questionnaire = 'Veja o formulário de nivelamento usado nesta etapa.'

/** What can be seen of a stage before anybody works on it. */
export const previewTexts: Record<StageKind, string> = {
  Leveling: questionnaire,
  CourseStage: 'Visualize as atividades e gabaritos da etapa de cursos.',
  Evidence: 'Não existe pré-visualização da etapa de observação.',
  SelfReflection: 'Visualize o formulário de observação usado na autorreflexão.',
  Feedback: 'Visualize o formulário de observação usado no feedback.',
  FinalEvaluation: questionnaire,
  FinalProject: 'Veja os detalhes do projeto final.',
}

type Previewed = Pick<Stage, 'kind' | 'active'>

/** The one to look at after another one. A classroom observation has nothing to show. */
export function nextPreview<S extends Previewed>(stages: readonly S[], kind: StageKind): S | undefined {
  const place = stages.findIndex((stage) => stage.kind === kind)
  return place < 0
    ? undefined
    : stages.slice(place + 1).find((stage) => stage.active && stage.kind !== 'Evidence')
}

/** All questions of a questionnaire, one after the other. */
export const questionsOf = ({ $levelingMods }: Leveling): Question[] =>
  $levelingMods.flatMap(({ $questions }) => $questions)
