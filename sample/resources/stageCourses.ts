/*
 * Sample content for five courses, built once on load and exported as one array. A course holds
 * mods, a mod holds cards, and the helper called for a card sets the shape of its data. For
 * pickOne, a choice is a text, a number from 0 to 100 and, outside the placement card, a remark;
 * for judgeEach it is a text, a boolean and a remark. Order matters, since the ids run along the
 * array from 9: index 2 is 11 and index 4 is 13. A course put in between shifts the ids behind it,
 * so a new one belongs at the end.
 */
import { guidance, judgeEach, material, pickOne, writeText, type DescribedCourse } from './describedCourses'

/**
 * Shared by five cards: comments are on offer, but neither required nor evaluated. Some calls get
 * this very object, others spread it to add fields of their own, as the video does with its
 * lesson. A spread copies only the top level, so the inner hasComments object stays the same one
 * for them all, and changing it through one card would change the others. For the same reason a
 * card that differs in one flag has to write out hasComments in full, as the first multiple choice
 * does for evaluable: a partial one laid over this would drop the mandatory flag.
 */
const withComments = { hasComments: { mandatory: false, evaluable: false } }

/** By their ids, from 9 on: the two of a cycle's stage, and those behind them. */
export const stageCourses: DescribedCourse[] = [
  {
    name: 'Planejar uma sequência didática',
    description: '<p>Da situação de partida ao texto publicado: seis aulas que conversam entre si.</p>',
    duration: '1 hora',
    activitiesRecurrency: 3,
    styleType: 'gallery',
    styleValue: '/statics/channel/gallery-illustration-04.png',
    instructors: [{ name: 'Cecília Nogueira', thumbUrl: '/pictures/people/12.svg' }],
    participants: [],
    graders: [],
    mods: [
      {
        name: 'O ponto de partida',
        description: 'O que a turma vai escrever, e para quem.',
        cards: [
          guidance(
            'Escrever para alguém',
            '<p>Um texto precisa de um leitor. Antes de planejar a primeira aula, decida <strong>quem vai ler o livro da turma</strong>.</p><p><img src="/pictures/activities/garden-poster.svg" alt="Cartaz feito por uma turma"></p>',
            withComments,
          ),
          pickOne(
            'multiple_choice',
            'O que abre uma sequência didática?',
            [
              ['A apresentação da situação', 100, 'A turma sabe o que vai escrever, para quem e por quê.'],
              ['A correção dos textos', 0, 'Ainda não há o que corrigir.'],
              ['Uma lista de regras', 0, 'As regras aparecem quando fazem falta.'],
            ],
            { hasRecurrency: true, hasComments: { mandatory: false, evaluable: true } },
          ),
        ],
      },
      {
        name: 'Da primeira à última versão',
        description: 'Módulos curtos, cada um com um problema a resolver.',
        cards: [
          judgeEach(
            'true_or_false',
            'Sobre a primeira versão:',
            [
              ['Ela mostra o que ensinar nas aulas seguintes.', true, 'É o seu melhor diagnóstico.'],
              [
                'Ela precisa sair sem erros.',
                false,
                'Se já saísse perfeita, a sequência não seria necessária.',
              ],
            ],
            { hasRecurrency: true },
          ),
          writeText('Descreva a primeira aula da sua sequência: situação, leitor e tarefa.', {
            ...withComments,
          }),
        ],
      },
    ],
  },
  {
    name: 'Gêneros textuais',
    description: '<p>Conto, carta, receita: o que muda quando muda o leitor.</p>',
    duration: '30 minutos',
    styleType: 'color',
    styleValue: '#DE7319',
    participants: [],
    graders: [],
    mods: [
      {
        name: 'Para que serve cada texto',
        description: 'Reconhecer um gênero pelo que ele faz.',
        cards: [
          pickOne(
            'multiple_choice',
            'A turma quer convidar as famílias para a leitura do livro. Que texto escrever?',
            [
              ['Uma receita', 0, 'Uma receita ensina a fazer algo.'],
              ['Um conto', 0, 'O conto já está no livro.'],
              ['Um convite', 100, 'Diz o quê, quando e onde, e faz querer ir.'],
            ],
            withComments,
          ),
          writeText('Que gênero a sua turma ainda não escreveu, e como você o apresentaria?', {}),
        ],
      },
    ],
  },
  {
    name: 'Primeiros passos da coordenação',
    description: '<p>Para quem acompanha professoras e professores: observar, conversar e combinar.</p>',
    duration: '1 hora',
    styleType: 'gallery',
    styleValue: '/statics/channel/gallery-imagem-negocios.png',
    participants: ['Coordenação'],
    graders: [],
    mods: [
      {
        name: 'A primeira conversa',
        description: 'Antes de entrar na sala, combine o que vai observar.',
        cards: [
          guidance('Três combinados', '<p>O que observar, por quanto tempo, e quando conversar depois.</p>'),
          pickOne('placement', 'Com que frequência você assiste às aulas da equipe?', [
            ['Toda semana', 100],
            ['Uma vez por mês', 60],
            ['Quando há um problema', 20],
          ]),
        ],
      },
    ],
  },
  {
    name: 'Tecnologia em sala',
    description: '<p>Do primeiro uso ao planejamento com recursos digitais, com ou sem internet.</p>',
    level: 'Iniciante',
    duration: '45 minutos',
    public: true,
    styleType: 'gallery',
    styleValue: '/statics/channel/gallery-imagem-inovacao.png',
    mods: [
      {
        name: 'Escolher um recurso',
        description: 'Primeiro o que aprender, depois com quê.',
        cards: [
          guidance('Comece pelo objetivo', '<p>Se a aula funciona melhor sem a tela, deixe-a desligada.</p>'),
          material('video', 'Como gravar a sua aula', '<p>Luz, som e onde deixar o celular.</p>', {
            lesson: 'camera',
            mandatory: false,
            ...withComments,
          }),
        ],
      },
    ],
  },
  {
    name: 'Convivência e conflitos',
    description: '<p>Combinados, assembleias e conversas difíceis, do 1º ao 5º ano.</p>',
    duration: '1 hora e meia',
    styleType: 'gallery',
    styleValue: '/statics/channel/gallery-imagem-alegria.png',
    mods: [
      {
        name: 'A assembleia da turma',
        description: 'Meia hora por semana para resolver junto.',
        cards: [
          guidance(
            'O que vai para a pauta',
            '<p>Critico, felicito, proponho: três envelopes na parede bastam.</p>',
            withComments,
          ),
          judgeEach('checklist', 'Quem pode conduzir a assembleia?', [
            ['A professora', true, 'Nas primeiras vezes.'],
            ['Uma dupla de estudantes', true, 'Em poucas semanas, sim.'],
            ['Só quem tirou as melhores notas', false, 'Conduzir também se aprende fazendo.'],
          ]),
        ],
      },
    ],
  },
]
