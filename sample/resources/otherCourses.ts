import {
  fillForm,
  guidance,
  judgeEach,
  material,
  pickOne,
  writeText,
  type DescribedCourse,
} from './describedCourses'

const withComments = { hasComments: { mandatory: false, evaluable: false } }

/** By their ids, from 2 to 8. */
export const otherCourses: DescribedCourse[] = [
  {
    name: 'Contação de histórias',
    description:
      '<p>Escolher, preparar e contar: a voz, o corpo e o silêncio de quem conta uma história para a turma.</p>',
    level: 'Iniciante',
    duration: '1 hora',
    activitiesRecurrency: 2,
    styleType: 'gallery',
    styleValue: '/statics/channel/gallery-imagem-conhecimento.png',
    instructors: [{ name: 'Joana Figueiredo', thumbUrl: '/pictures/people/24.svg' }],
    mods: [
      {
        name: 'Antes de contar',
        description: 'A escolha da história e a preparação de quem conta.',
        cards: [
          guidance(
            'Uma história que ficou',
            '<p>Quem conta bem já ouviu alguém contar. Lembre-se de uma história da sua infância: <strong>quem contava, onde e a que horas do dia?</strong></p><p>Compartilhe essa lembrança nos comentários antes de seguir.</p>',
            { hasComments: { mandatory: true, evaluable: false } },
          ),
          pickOne(
            'multiple_choice',
            'O que fazer primeiro ao preparar uma história?',
            [
              ['Decorar o texto, palavra por palavra', 0, 'Quem decora se perde na primeira interrupção.'],
              ['Conhecer a sequência dos acontecimentos', 100, 'Com o caminho claro, as palavras vêm.'],
              ['Preparar os fantoches', 0, 'Os objetos ajudam, mas vêm depois.'],
            ],
            { hasRecurrency: true, ...withComments },
          ),
          material('video', 'A pausa certa', '<p>Sete segundos de silêncio, e ninguém se mexe.</p>', {
            lesson: 'microphone',
            mandatory: true,
            ...withComments,
          }),
        ],
      },
      {
        name: 'Na roda',
        description: 'Contar, escutar e conversar.',
        cards: [
          guidance(
            'Três perguntas para depois da história',
            '<ol><li>De que parte vocês mais gostaram?</li><li>O que teria acontecido se…?</li><li>Isso lembra alguma coisa da vida de vocês?</li></ol>',
            withComments,
          ),
          writeText('Que história você vai contar esta semana, e por que ela?', withComments),
        ],
      },
    ],
  },
  {
    name: 'Matemática com jogos',
    description: '<p>Dados, cartas e tabuleiros que fazem a turma pensar antes de calcular.</p>',
    duration: '40 minutos',
    styleType: 'color',
    styleValue: '#137B2B',
    mods: [
      {
        name: 'Por que jogar',
        description: 'O que muda quando o cálculo tem um propósito.',
        cards: [
          guidance(
            'Jogar é sério',
            '<p>No jogo, a criança calcula porque quer ganhar, e confere porque o colega está olhando.</p>',
            withComments,
          ),
          pickOne('multiple_choice', 'Dois dados somam 7. Quantas combinações diferentes existem?', [
            ['Três', 0, 'Conte também 4 e 3, 5 e 2, 6 e 1.'],
            ['Seis', 100, 'Cada par vale duas vezes: 1 e 6 não é o mesmo lançamento que 6 e 1.'],
            ['Sete', 0, 'Com seis faces em cada dado, não há sete.'],
          ]),
        ],
      },
      {
        name: 'Três jogos para amanhã',
        description: 'Com materiais que toda escola tem.',
        cards: [
          material('video', 'Jogo da tabuada', '<p>Dois dados, uma multiplicação e muita torcida.</p>', {
            lesson: 'dice',
            mandatory: false,
            ...withComments,
          }),
          judgeEach('true_or_false', 'Sobre jogos em sala:', [
            [
              'Todos precisam jogar o mesmo jogo ao mesmo tempo.',
              false,
              'Estações de jogos funcionam muito bem.',
            ],
            ['Registrar a pontuação também é matemática.', true, 'E das boas: a tabela nasce do jogo.'],
          ]),
        ],
      },
    ],
  },
  {
    name: 'Educação inclusiva',
    description: '<p>Planejar a mesma aula para todos, com caminhos diferentes para chegar lá.</p>',
    level: 'Intermediário',
    duration: '2 horas',
    styleType: 'gallery',
    styleValue: '/statics/channel/gallery-imagem-pessoas.png',
    instructors: [{ name: 'Beatriz Sampaio', thumbUrl: '/pictures/people/14.svg' }],
    mods: [
      {
        name: 'Todos aprendem',
        description: 'Barreiras estão na aula, não na criança.',
        cards: [
          guidance(
            'Onde está a barreira?',
            '<p>Um texto projetado em letra pequena, uma instrução falada uma única vez, uma porta estreita. <strong>Procure a barreira antes de procurar o diagnóstico.</strong></p>',
            withComments,
          ),
          judgeEach('true_or_false', 'O que vale para uma aula acessível?', [
            [
              'Dar a instrução de duas maneiras ajuda a turma toda.',
              true,
              'O que é essencial para um é bom para todos.',
            ],
            ['Adaptar é sempre dar menos tarefas.', false, 'Mude o caminho, não o que se espera.'],
          ]),
          pickOne(
            'multiple_choice',
            'Uma estudante com baixa visão chega à turma. Por onde começar?',
            [
              ['Ampliar todas as folhas', 0, 'Talvez ajude, mas ainda é uma suposição.'],
              ['Perguntar a ela o que funciona', 100, 'Ninguém conhece melhor o próprio jeito de ver.'],
              ['Esperar o laudo', 0, 'A aula de amanhã não espera.'],
            ],
            withComments,
          ),
        ],
      },
      {
        name: 'Planejar com flexibilidade',
        description: 'Várias formas de mostrar, de fazer e de participar.',
        cards: [
          guidance(
            'Três perguntas para cada plano',
            '<p>Como mostro? Como fazem? Por que se interessam?</p>',
            {
              opensIn: 9,
            },
          ),
          writeText('Reescreva uma atividade sua com duas formas de participar.'),
        ],
      },
      {
        name: 'Trabalhar em rede',
        description: 'Famílias, sala de recursos e colegas.',
        published: false,
        cards: [guidance('Quem mais conhece esta criança?', '<p>Faça uma lista e marque uma conversa.</p>')],
      },
    ],
  },
  {
    name: 'Avaliação formativa',
    description: '<p>Devolutivas que chegam enquanto ainda é possível melhorar o trabalho.</p>',
    level: 'Avançado',
    duration: '2 horas',
    styleType: 'gallery',
    styleValue: '/statics/channel/gallery-illustration-09.png',
    instructors: [{ name: 'Vera Lúcia Monteiro', thumbUrl: '/pictures/people/32.svg' }],
    participants: ['Turma da manhã', 'Rede municipal'],
    graders: ['Coordenação', 'Mentoria'],
    mods: [
      {
        name: 'Uma devolutiva que ajuda',
        description: 'O que já está bom, e qual é o próximo passo.',
        cards: [
          guidance(
            'Antes da nota',
            '<p>Uma nota diz onde o estudante está. Uma devolutiva diz para onde ir.</p>',
            {
              hasComments: { mandatory: false, evaluable: true },
            },
          ),
          writeText(
            'Escreva a devolutiva que você daria a este texto: “O sol é quente e as planta gosta dele.”',
            {
              mentorGuidance: '<p>Uma boa resposta elogia algo preciso e propõe um único passo.</p>',
            },
          ),
          pickOne('multiple_choice', 'Quando uma devolutiva ajuda mais?', [
            ['No fim do bimestre, junto com a nota', 0, 'Aí já não há o que melhorar naquele trabalho.'],
            ['Enquanto o trabalho ainda pode mudar', 100, 'Assim ela vira a próxima versão.'],
            ['Só quando o estudante pede', 0, 'Quem mais precisa quase nunca pede.'],
          ]),
          fillForm(
            'Compare duas devolutivas que você deu neste mês.',
            ['A que funcionou', 'A que eu mudaria'],
            ['O que escrevi', 'O que o estudante fez depois'],
          ),
          material(
            'external_activity',
            'Rubrica da sua turma',
            '<p>Monte uma rubrica de três níveis e envie pelo link.</p>',
            {
              externalLink: 'https://escola.example/rubricas',
            },
          ),
          writeText('O que mudou na sua turma depois de um mês de devolutivas?', { opensIn: 30 }),
        ],
      },
    ],
  },
  {
    name: 'Mediação de leitura',
    description: '<p>Fazer perguntas que abrem o livro, em vez de fechar a conversa.</p>',
    duration: '50 minutos',
    styleType: 'color',
    styleValue: '#A23B72',
    graders: ['Coordenação'],
    mods: [
      {
        name: 'O lugar do mediador',
        description: 'Entre o livro e quem lê.',
        cards: [
          material(
            'video',
            'Uma página, três perguntas',
            '<p>A professora para na mesma página três vezes. Conte nos comentários o que você teria perguntado.</p>',
            { lesson: 'book', mandatory: false, hasComments: { mandatory: false, evaluable: true } },
          ),
          guidance(
            'Ler junto',
            '<p>Quem medeia não explica o livro: cria o tempo para que ele aconteça.</p>',
            { hasComments: { mandatory: false, evaluable: true } },
          ),
          writeText('Que pergunta você fez à turma na última leitura? O que ela provocou?', {
            hasComments: { mandatory: false, evaluable: true },
          }),
        ],
      },
    ],
  },
  {
    name: 'Ciências ao ar livre',
    description: '<p>O pátio como laboratório: observar, medir e perguntar.</p>',
    styleType: 'gallery',
    styleValue: '/statics/channel/gallery-imagem-aventura.png',
    mods: [
      {
        name: 'Um metro quadrado de chão',
        description: 'Quanta vida cabe em um pedaço de pátio?',
        published: false,
        cards: [guidance('Material para sair', '<p>Barbante, quatro estacas, lupa e caderno.</p>')],
      },
    ],
  },
  // Each activity lacks something else.
  {
    name: 'Música na escola',
    description: '<p>Cantar, tocar e escutar com o que a sala oferece.</p>',
    published: false,
    styleType: 'gallery',
    styleValue: '/statics/channel/gallery-imagem-arte.png',
    mods: [
      {
        name: 'Antes da primeira nota',
        description: 'Escutar o que a sala já faz soar.',
        cards: [
          material('video', 'Palmas em dois tempos', '<p>A turma responde ao que a professora bate.</p>', {
            mandatory: false,
          }),
          material('audio', 'Cantiga para chegar', '<p>Para cantar enquanto as mochilas se abrem.</p>'),
          material('file', 'Letra para imprimir', '<p>Em letras grandes, com os gestos ao lado.</p>'),
          material('external_activity', 'Grave a sua turma', '<p>Um minuto basta: o refrão e as palmas.</p>'),
          guidance('Cinco minutos de silêncio', ''),
          {
            cardType: 'embed',
            title: 'Piano de cores',
            text: '<p>Cada cor é uma nota. Toque antes de levar para a turma.</p>',
          },
        ],
      },
      {
        name: 'Perguntas por terminar',
        description: 'Em preparação.',
        published: false,
        cards: [
          guidance('', '<p>Falta um título.</p>'),
          material('video', 'Canto coral no pátio', '<p>Ainda não pode ser assistido.</p>', {
            lesson: 'notes',
            isPending: true,
          }),
          writeText(''),
          pickOne('placement', '', [['Canto com a turma todos os dias', 100]]),
          pickOne('multiple_choice', 'Que instrumento cabe em qualquer sala?', []),
          judgeEach('checklist', 'O que levar para a roda de música?', [
            ['Um tambor', true],
            ['', false],
          ]),
        ],
      },
      { name: 'Cantar em roda', description: 'Ainda sem atividades.', cards: [] },
    ],
  },
]
