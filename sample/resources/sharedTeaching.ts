/*
 * Supplies the texts from which sharedTeachingSeeds.ts builds the shared-teaching cycle: a form,
 * the lessons filmed, the notes of mentors and the remarks of participants. It is plain data and
 * writes nothing itself. The seeds hand the form to addForm, then pick lessons, notes and thoughts
 * by process id modulo the length of each list, so none of these lists may be empty. Links go by
 * name: a note finds its criterion by the exact text used in the form, and a name without a match
 * would make the seeding fail when its id is read.
 */
import type { CommentKind } from '../../src/domain/evidenceComments'
import type { WrittenForm } from './rubricSeeds'
import type { Lesson } from './videos'

/** The first level of a criterion, and the last. */
const between = (first: string, last: string) => [first, '', '', '', last]

/**
 * The scale is named by the text under which scales.ts seeds it, and its five rated levels are why
 * between returns five entries: 'Papéis combinados' has a text for level 1 and for level 5, and
 * blanks for 2, 3 and 4. There are eight criteria, as many as the numbers in ease in
 * sharedTeachingSeeds.ts, which rate reads by index; an index of 8 would give undefined there and
 * turn the level into NaN. In the checklists and selection lists the question is the key, so two
 * questions of one list can't share a text.
 */
export const form: WrittenForm = {
  name: 'Aula compartilhada',
  description: 'Para observar dois professores na mesma aula, com os recursos digitais que usam.',
  scale: 'Uso de tecnologias digitais no planejamento, na condução e na avaliação das aulas dos anos finais',
  competencies: [
    {
      name: 'Planejar a dois',
      description: 'A aula é dos dois desde a primeira ideia.',
      criteria: [
        {
          name: 'Um objetivo para os dois',
          description: 'Os dois sabem o que a turma vai aprender e como vão perceber isso.',
          levels: between(
            'Cada um traz a sua parte, sem relação com a do outro.',
            'Os dois explicam o objetivo com as mesmas palavras, e a turma também.',
          ),
        },
        {
          name: 'Papéis combinados',
          description: 'Quem conduz e quem acompanha muda ao longo da aula, como foi combinado.',
          levels: between('Um conduz e o outro assiste.', 'Os papéis mudam conforme a turma precisa.'),
        },
        {
          name: 'Escolha dos recursos',
          description: 'Cada recurso digital está ali porque ajuda a chegar ao objetivo.',
          levels: between('O recurso é o assunto da aula.', 'A turma escolhe com que recurso trabalhar.'),
        },
      ],
    },
    {
      name: 'Conduzir juntos',
      description: 'A turma tem dois professores, e não um professor e um ajudante.',
      criteria: [
        {
          name: 'Conversa diante da turma',
          description: 'Os dois se perguntam e se completam em voz alta.',
          levels: between('Falam um de cada vez.', 'Pensam em voz alta, e a turma entra na conversa.'),
        },
        {
          name: 'Apoio a quem precisa',
          description: 'Enquanto um conduz, o outro chega perto de quem ainda não entendeu.',
          levels: between('Todos recebem a mesma ajuda.', 'Ninguém espera mais de um minuto por ajuda.'),
        },
        {
          name: 'Recursos nas mãos da turma',
          description: 'São os estudantes que pesquisam, escrevem, gravam e mostram.',
          levels: between('Só os professores usam.', 'Os estudantes criam com eles algo que é seu.'),
        },
      ],
    },
    {
      name: 'Avaliar em conjunto',
      description: 'O que a turma mostrou decide a próxima aula.',
      criteria: [
        {
          name: 'Registro do que se aprendeu',
          description: 'Os dois anotam durante a aula e reúnem o que viram.',
          levels: between('Não há registro.', 'O registro é dos dois, e a turma o consulta.'),
        },
        {
          name: 'Conversa depois da aula',
          description: 'No mesmo dia, os dois decidem o que muda na próxima vez.',
          levels: between('Não acontece.', 'Termina com um combinado que se vê na aula seguinte.'),
        },
      ],
    },
  ],
  checklists: {
    'Antes da aula': ['Roteiro escrito pelos dois', 'Recursos testados', 'Turma avisada da gravação'],
    'Na sala': ['Os dois circulam', 'Todos veem a tela', 'Há um plano para a falta de internet'],
  },
  selectionLists: {
    'Como os dois dividiram a aula?': ['Um conduz, outro apoia', 'Em estações', 'Dois grupos', 'Em dupla'],
    'Que recurso apareceu mais?': ['Projetor', 'Celular', 'Computador', 'Nenhum'],
    'Quem falou mais?': ['Os professores', 'Alguns estudantes', 'Quase todos'],
    'Em que componente foi a aula?': ['Língua Portuguesa', 'Matemática', 'Ciências', 'História', 'Arte'],
  },
}

/**
 * Each entry is a title, a subject and a description, in the order in which observe takes them
 * apart. With seven lessons, process 201 gets index 201 % 7 = 5, 'O pH da cozinha'. Adding or
 * removing one changes the divisor, and with it the lesson that many processes get.
 */
export const lessons: Lesson[] = [
  ['Podcast da turma', 'microphone', 'Dois grupos gravam, dois escutam e sugerem cortes.'],
  ['Mapa sonoro do bairro', 'map', 'Com o celular, do portão da escola até a praça.'],
  ['Quanta água gastamos?', 'water', 'Contas de casa, uma planilha e muitas perguntas.'],
  ['Um conto a quatro mãos', 'book', 'A turma escreve no mesmo texto, ao mesmo tempo.'],
  ['Probabilidade com dados', 'dice', 'Cem lançamentos, e o gráfico cresce na tela.'],
  ['O pH da cozinha', 'flask', 'Um conduz o experimento, o outro fotografa as cores.'],
  ['Ritmo e frações', 'notes', 'Compassos contados com as mãos e conferidos no computador.'],
]

/**
 * Since notes is a Record over this type, a kind added to CommentKind fails to compile until it
 * has texts there; observe needs a count for it too. The counts, at most three, stay below the
 * number of texts except for the single neutral one, so no lesson gets the same note twice.
 * Process 201 starts its positive notes at 201 % 5 = 1.
 */
type Note = Exclude<CommentKind, 'private'>

/** What mentors note on a lesson, and the criterion of which it speaks. */
export const notes: Record<Note, [text: string, criterion?: string][]> = {
  positive: [
    ['Vocês se revezam sem que a turma perca o fio.', 'Papéis combinados'],
    ['“Eu não sei, e você?” A turma vê dois professores pensando.', 'Conversa diante da turma'],
    ['Um explica, o outro já está ao lado de quem se perdeu.', 'Apoio a quem precisa'],
    ['O aparelho passa por todas as mãos.', 'Recursos nas mãos da turma'],
    ['O objetivo está na tela e volta no fim.', 'Um objetivo para os dois'],
  ],
  observation: [
    ['Cinco minutos até que todos vissem a tela.', 'Escolha dos recursos'],
    ['Os dois anotam, cada um no seu caderno.', 'Registro do que se aprendeu'],
    ['Nesta parte só um de vocês fala.', 'Conversa diante da turma'],
    ['O grupo do fundo terminou antes.', 'Apoio a quem precisa'],
  ],
  negative: [
    ['Aqui um papel no quadro faria o mesmo.', 'Escolha dos recursos'],
    ['A aula termina sem que alguém diga o que aprendeu.', 'Registro do que se aprendeu'],
    ['O combinado da última conversa não apareceu.', 'Conversa depois da aula'],
  ],
  neutral: [['A turma fica em silêncio e olha para os dois.']],
}

/** What participants say of their own lessons. */
export const thoughts = [
  'Aqui trocamos de lugar antes da hora, e funcionou.',
  'Esperei demais para chamar o grupo do fundo.',
  'Nesta pergunta a turma acordou.',
  'Eu falaria menos neste começo.',
]
