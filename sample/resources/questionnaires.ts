/** From one whole percentage to another. */
type Result = [name: string, minimum: number, maximum: number]

interface Questionnaire {
  name: string
  description: string
  results: Result[]
  competencies: {
    name: string
    description: string
    results?: Result[]
    questions: {
      text: string
      explanation?: string
      answers: [text: string, percent: number, explanation?: string][]
    }[]
  }[]
}

/** What the leveling questionnaires of the sample institution ask, in every state that the screens show. */
export const questionnaires: Questionnaire[] = [
  {
    name: 'Práticas de alfabetização',
    description: 'Mostra por onde cada professora dos anos iniciais começa a formação.',
    results: [
      ['Percurso inicial', 0, 49],
      ['Percurso avançado', 50, 100],
    ],
    competencies: [
      {
        name: 'Consciência fonológica',
        description: 'Brincar com sons, rimas e sílabas antes e durante a alfabetização.',
        results: [
          ['Conhecer as atividades', 0, 59],
          ['Planejar para cada criança', 60, 100],
        ],
        questions: [
          {
            text: 'Uma criança escreve <strong>“AO”</strong> para “gato”. O que isso mostra?',
            explanation: 'A hipótese de escrita orienta a próxima atividade.',
            answers: [
              ['Ela já percebe as sílabas e usa uma vogal para cada uma.', 100, 'É a hipótese silábica.'],
              ['Ela esqueceu as consoantes e precisa copiar a palavra.', 30],
              ['Ela ainda não está pronta para escrever.', 0],
            ],
          },
          {
            text: 'Que atividade ajuda a turma a perceber rimas?',
            answers: [
              ['Completar parlendas conhecidas em voz alta.', 100],
              ['Circular palavras que terminam com a mesma letra.', 50, 'Trabalha a grafia, não o som.'],
              ['Copiar listas de palavras.', 0],
            ],
          },
        ],
      },
      {
        name: 'Leitura',
        description: 'Ler para as crianças, com elas e acompanhar o que já leem sozinhas.',
        results: [
          ['Organizar a rotina de leitura', 0, 49],
          ['Ampliar o repertório', 50, 100],
        ],
        questions: [
          {
            text: 'Como você prepara a leitura em voz alta de um livro?',
            answers: [
              ['Leio antes e escolho onde parar para conversar.', 100],
              ['Leio antes para conhecer a história.', 60],
              ['Escolho o livro na hora.', 10],
            ],
          },
          {
            text: 'Como você registra o avanço de cada criança na leitura?',
            explanation: 'O registro pode ser simples, desde que seja frequente.',
            answers: [
              ['Anoto o que observo e comparo a cada bimestre.', 100],
              ['Anoto quando alguma criança tem dificuldade.', 50],
              ['Ainda não faço registros.', 0, 'Comece por uma anotação breve depois de cada leitura.'],
            ],
          },
          {
            text: 'Para que você usa esses registros?',
            answers: [
              ['Para formar grupos e planejar as próximas leituras.', 100],
              ['Para conversar com as famílias.', 60],
              ['Para preencher o relatório do semestre.', 20],
            ],
          },
        ],
      },
      {
        name: 'Produção de textos',
        description: 'Escrever com um propósito, para um leitor, e revisar.',
        results: [
          ['Escrever com a turma', 0, 69],
          ['Revisar com a turma', 70, 100],
        ],
        questions: [
          {
            text: 'Com que frequência a turma escreve textos que alguém de fora vai ler?',
            answers: [
              ['Toda semana.', 100],
              ['Uma vez por mês.', 60],
              ['Só em datas comemorativas.', 20],
            ],
          },
          {
            text: 'O que você faz quando um texto tem muitos erros de ortografia?',
            answers: [
              ['Escolho um aspecto e revisamos juntos.', 100],
              ['Corrijo tudo e devolvo para passar a limpo.', 30],
              ['Não corrijo, para não desestimular.', 10],
            ],
          },
        ],
      },
    ],
  },
  {
    name: 'Tecnologia na sala de aula',
    description: 'Do primeiro uso ao planejamento com recursos digitais.',
    results: [
      ['Primeiros passos', 0, 39],
      ['Uso frequente', 40, 79],
      ['Referência na escola', 80, 100],
    ],
    competencies: [
      {
        name: 'Planejamento com recursos digitais',
        description: '',
        questions: [
          {
            text: 'Como você escolhe um recurso digital para a aula?',
            answers: [
              ['A partir do que a turma precisa aprender.', 100],
              ['A partir do que os colegas recomendam.', 50],
              ['Uso o que já vem no livro didático.', 20],
            ],
          },
          {
            text: 'O que acontece quando a internet da escola não funciona?',
            answers: [
              ['Tenho um plano que funciona sem ela.', 100],
              ['Adio a atividade.', 30],
            ],
          },
        ],
      },
      {
        name: 'Segurança e privacidade',
        description: 'Cuidar dos dados e das imagens dos estudantes.',
        questions: [
          {
            text: 'Antes de publicar uma foto da turma, o que você confere?',
            answers: [
              ['Se há autorização das famílias e se a foto não expõe ninguém.', 100],
              ['Se a foto ficou boa.', 0],
            ],
          },
        ],
      },
    ],
  },
  {
    name: 'Avaliação formativa',
    description: 'Avaliar durante o percurso, e não só no fim.',
    results: [
      ['Avalia no fim', 0, 49],
      ['Avalia durante', 50, 79],
    ],
    competencies: [
      {
        name: 'Devolutivas',
        description: 'Dizer ao estudante o que já sabe e qual é o próximo passo.',
        questions: [
          {
            text: 'Quando os estudantes recebem sua devolutiva?',
            answers: [
              ['Enquanto ainda podem melhorar o trabalho.', 100],
              ['Junto com a nota.', 40],
              ['Quando perguntam.', 10],
            ],
          },
        ],
      },
    ],
  },
  {
    name: 'Planejamento por projetos',
    description: 'Em construção com a equipe dos anos finais.',
    results: [['Começando', 0, 49]],
    competencies: [
      {
        name: 'Perguntas que movem um projeto',
        description: '',
        questions: [
          {
            text: 'De onde vem a pergunta de um projeto?',
            answers: [
              ['Da curiosidade da turma, ligada ao currículo.', 100],
              ['Do tema escolhido pela escola.', 50],
            ],
          },
        ],
      },
      { name: 'Apresentação dos resultados', description: 'Falta escrever as perguntas.', questions: [] },
    ],
  },
]
