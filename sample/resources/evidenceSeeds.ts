/*
 * Fills the classroom observations of the sample with videos, comments at moments of these videos,
 * and attached plans. The tables at the top are keyed by process id; the seed at the end walks
 * through `lessons`, finds the evidences stage of each process, links the videos to it and hangs
 * the comments on these links. It looks up processes, stages, videos and criteria that must
 * already be in the world. Titles and names of criteria have to match theirs exactly, as a miss
 * throws.
 */
import type { CommentKind } from '../../src/domain/evidenceComments'
import { seed } from '../kit'

/**
 * The second counts from the start of the video. After the text come the names of the criteria, as
 * many as apply or none.
 */
type Said = [by: 'teacher' | 'mentor', second: number, kind: CommentKind, text: string, ...criteria: string[]]

/**
 * Several processes have a video with this title. Each time it stands for the one that belongs to
 * the participant of that process.
 */
const recital = 'Sarau do 5º ano'

/** What the observations hold, by the ids of their processes: the videos, and what is said of them. */
const lessons: Record<number, Record<string, Said[]>> = {
  1: {
    [recital]: [
      ['teacher', 4, 'neutral', 'A turma escolheu a ordem das apresentações.', 'Combinados de convivência'],
      [
        'mentor',
        6,
        'positive',
        'Você conta à turma <strong>para que</strong> serve o sarau, e todos sabem o que vem depois.',
        'Objetivos de aprendizagem',
        'Sequência das atividades',
      ],
      ['mentor', 14, 'observation', 'Três minutos até que todos se sentassem.', 'Uso do tempo'],
      ['mentor', 14, 'negative', 'Quem não leu só assistiu.', 'Participação de todos'],
      ['teacher', 20, 'private', 'Ensaiar mais com o Caio.'],
      ['mentor', 31, 'neutral', 'As crianças da frente se ajudam em voz baixa.', 'Combinados de convivência'],
      ['mentor', 38, 'private', 'Perguntar como ele formou os grupos.', 'Participação de todos'],
      [
        'mentor',
        45,
        'positive',
        '“Por que o poeta repete esse verso?” Uma pergunta que ninguém responde com uma palavra.',
        'Perguntas que fazem pensar',
      ],
    ],
  },
  3: {
    [recital]: [
      ['teacher', 12, 'neutral', 'Aqui percebi que o microfone intimidava.', 'Participação de todos'],
      ['teacher', 33, 'private', 'Pedir outra caixa de som.'],
    ],
  },
  5: {
    'Contação de histórias': [
      ['teacher', 3, 'neutral', 'Comecei sem mostrar as figuras, de propósito.'],
      ['mentor', 8, 'positive', 'Cada criança é chamada pelo nome.', 'Respeito nas interações'],
      ['mentor', 19, 'neutral', 'A história para quando alguém pergunta.', 'Escuta dos estudantes'],
      ['teacher', 24, 'private', 'Da próxima vez, com menos pressa.'],
      ['mentor', 30, 'observation', 'Quem senta atrás não vê o livro.'],
      [
        'mentor',
        41,
        'negative',
        'O Davi troca o fim da história e é corrigido na hora. <em>O que ele estava pensando?</em>',
        'Erro como parte da aprendizagem',
        'Escuta dos estudantes',
      ],
      ['mentor', 50, 'private', 'Levar o texto sobre leitura compartilhada.'],
    ],
    'Medidas com barbante': [
      ['mentor', 5, 'observation', 'Os grupos se formam sozinhos.'],
      [
        'mentor',
        16,
        'positive',
        'Dois resultados diferentes, e a turma descobre por quê.',
        'Erro como parte da aprendizagem',
      ],
      ['teacher', 16, 'neutral', 'Eu não esperava por essa resposta.'],
      ['mentor', 27, 'neutral', 'O barbante passa por todas as mãos.'],
      ['mentor', 36, 'negative', 'A conclusão vem da professora, não da turma.', 'Escuta dos estudantes'],
      ['teacher', 44, 'private', 'Faltou tempo para o registro.'],
      ['mentor', 47, 'private', 'Ela parece mais segura do que em março.'],
    ],
    'Horta da turma': [],
  },
  7: {
    [recital]: [
      ['mentor', 7, 'positive', 'Todos aplaudem todos.', 'Respeito nas interações'],
      ['teacher', 15, 'neutral', 'O experimento das cores virou poema.'],
      [
        'mentor',
        22,
        'observation',
        'A Lia esquece um verso, e a turma sopra.',
        'Erro como parte da aprendizagem',
      ],
      ['mentor', 35, 'negative', 'Duas perguntas da plateia ficam sem resposta.', 'Escuta dos estudantes'],
      ['mentor', 40, 'private', 'Combinar a próxima visita.'],
    ],
  },
  9: {
    [recital]: [
      ['mentor', 10, 'positive', 'Dá para ouvir o que cada um reescreveu.', 'Escuta dos estudantes'],
    ],
  },
  10: {
    'Roda de conversa': [
      ['mentor', 18, 'positive', 'Os combinados são das crianças.', 'Respeito nas interações'],
      ['mentor', 37, 'negative', 'Só três falaram até aqui.', 'Escuta dos estudantes'],
    ],
  },
}

/**
 * Keyed by process id, too. A plan is reached only if its process also stands in `lessons`, even
 * if without videos.
 */
const plans: Record<number, string> = {
  1: 'Plano do sarau',
  5: 'Plano da sequência sobre medidas',
}

seed((world) => {
  // The keys of an object are strings, hence the `Number` below. Keys that are whole numbers come
  // in ascending order, whatever order they are written in.
  for (const [process, videos] of Object.entries(lessons)) {
    const { id: processId, userId, mentorId } = world.growthProcesses.get(Number(process))
    // The exclamation mark only quiets the type checker: a process without such a stage fails at
    // `stage.id`.
    const stage = world.growthStages.where('processId', processId).find(({ type }) => type === 'evidences')!
    for (const [title, comments] of Object.entries(videos)) {
      // Searched among the videos of this user, since a title alone can fit videos of several
      // people.
      const video = world.videos.where('userId', userId).find((video) => video.title === title)!
      // The comments need the id of this link, not that of the video, so it is added first. A
      // video with an empty list still gets its link and simply has no comments.
      const { id: evidenceVideoId } = world.evidenceVideos.add({ stageId: stage.id, videoId: video.id })
      for (const [by, second, kind, text, ...criteria] of comments) {
        // The table has seconds and the row milliseconds: 14 becomes 14000. A comment is written
        // by the mentor or by the user of the process, so a process with remarks by a mentor needs
        // a `mentorId`. Names of criteria become ids in the order given; one that matches nothing
        // throws at `[0].id`.
        world.evidenceComments.add({
          evidenceVideoId,
          authorId: by === 'mentor' ? mentorId! : userId,
          text: `<p>${text}</p>`,
          commentedAt: second * 1000,
          kind,
          criterionIds: criteria.map((name) => world.criteria.where('name', name)[0].id),
        })
      }
    }
    // Most processes have no plan and end here, with their videos and comments already in place.
    if (!plans[processId]) continue
    world.evidenceAttachments.add({
      stageId: stage.id,
      title: plans[processId],
      description: 'O que foi planejado e o que mudou no caminho.',
      fileName: 'pictures/activities/lesson-plan.pdf',
    })
  }
})
