import { seed } from '../kit'
import { ratesOf } from './ratedStages'

interface Described {
  feedback: string
  reflection: string
}

/** What is said of a lesson, by the name of the criterion. */
const comments: Record<string, Partial<Described>> = {
  'Objetivos de aprendizagem': {
    feedback:
      '<p>O objetivo estava no quadro e você voltou a ele <strong>duas vezes</strong>. No fechamento, peça que alguém da turma o explique com as próprias palavras.</p>',
    reflection: '<p>Escrevi o objetivo, mas no fim faltou tempo para retomar com todos.</p>',
  },
  'Sequência das atividades': {
    feedback:
      '<p>A passagem do ditado para a escrita em duplas foi um salto grande para parte da turma. Um exemplo feito em conjunto ajudaria.</p>',
  },
  'Uso do tempo': {
    feedback:
      '<p>As transições são rápidas e a turma cuida da própria rotina. Vale contar aos colegas como você construiu isso.</p>',
    reflection: '<p>O aviso de cinco minutos funcionou muito bem.</p>',
  },
  'Participação de todos': {
    feedback:
      '<p>Quatro estudantes responderam quase tudo. Para a próxima aula:</p><ul><li>sortear quem começa;</li><li>dar um minuto para pensar antes das respostas.</li></ul>',
    reflection: '<p>Percebi no vídeo que chamo sempre os mesmos. Quero mudar isso.</p>',
  },
  'Perguntas que fazem pensar': {
    feedback: '<p>“Como você sabe?” foi a melhor pergunta da aula. Espere um pouco mais pela resposta.</p>',
  },
  'Devolutivas durante a aula': {
    reflection: '<p>Ainda corrijo mais do que oriento.</p>',
  },
  'Respeito nas interações': {
    feedback: '<p>Você chama cada um pelo nome e abaixa-se para ouvir. A turma faz o mesmo.</p>',
    reflection: '<p>Gosto do clima que criamos. A roda do começo da aula ajudou.</p>',
  },
  'Erro como parte da aprendizagem': {
    feedback:
      '<p>Quando a hipótese do grupo não se confirmou, a conversa terminou cedo. O que o erro mostrou?</p>',
  },
  'Escuta dos estudantes': {
    feedback: '<p>As ideias da turma mudaram o rumo do experimento. Foi o ponto alto da aula.</p>',
    reflection: '<p>Preciso anotar as perguntas para voltar a elas depois.</p>',
  },
}

const general: Described = {
  feedback:
    '<p>Uma aula bem preparada, em que a turma sabia o que estava fazendo e por quê. O próximo passo é ouvir quem ainda fala pouco.</p><p>Conversamos sobre isso na quinta-feira?</p>',
  reflection: '<p>Rever a aula em vídeo me fez notar coisas que no dia não percebi.</p>',
}

/** For the criteria in their order: a form of seven has every level of its scale. */
const feedbackLevels = [3, 2, 4, 3, 1, 3, 2]
const reflectionLevels = [2, 2, 3, 3, 2, 3, 1]

const HOUR = 60 * 60 * 1000

/** All that is finished has been filled in; what is open waits for its first rate. */
seed((world) => {
  for (const stage of world.growthStages.all) {
    const isFeedback = stage.type === 'feedbacks'
    if (stage.step !== 'finished' || !(isFeedback || stage.type === 'selfReflections')) continue
    const process = world.growthProcesses.get(stage.processId)
    const author = { authorId: isFeedback ? process.mentorId! : process.userId, stageId: stage.id }
    const told = isFeedback ? 'feedback' : 'reflection'
    const time = new Date(stage.finishedAt!.getTime() - HOUR)

    ratesOf(world, stage).forEach((rate, index) => {
      const levels = isFeedback ? feedbackLevels : reflectionLevels
      world.rates.update(rate, { value: levels[(index + process.id - 1) % levels.length] })
      const text = comments[world.criteria.get(rate.criterionId).name]?.[told]
      if (!text) return
      const { criterionId } = rate
      world.criterionComments.add({ ...author, criterionId, text, createdAt: time, updatedAt: time })
    })
    world.criterionComments.add({
      ...author,
      criterionId: null,
      text: general[told],
      createdAt: time,
      updatedAt: time,
    })

    const { rubricId } = world.cycles.get(process.cycleId)
    for (const { id, kind } of world.questions.where('rubricId', rubricId!)) {
      const choices = world.choices.where('questionId', id)
      // All but the last item of a checklist, and the second one of a list.
      for (const choice of kind === 'checklist' ? choices.slice(0, -1) : choices.slice(1, 2)) {
        world.rubricAnswers.add({
          growthProcessId: process.id,
          growthStageType: stage.type,
          choiceId: choice.id,
          rubricQuestionId: id,
          rubricQuestionType: kind,
          rubricId: rubricId!,
        })
      }
    }
  }
})
