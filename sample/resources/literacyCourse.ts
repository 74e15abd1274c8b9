/*
 * Holds one sample course as plain data: its texts, its instructors and four modules of cards, the
 * last of them unpublished. Helpers from describedCourses build most cards, while the embedded
 * page and the presentation are written out as objects. Cards that are answered carry their own
 * feedback. In judgeEach an entry is a statement, whether it holds, and one or two remarks; in
 * pickOne it is an answer, its percentage and a remark. The multiple choice gives 100 to one
 * answer and 0 to the others, whereas the placement question grades its answers 100, 60 and 20.
 */
import {
  fillForm,
  guidance,
  judgeEach,
  matchColumns,
  material,
  pickOne,
  writeText,
  type DescribedCourse,
} from './describedCourses'

/**
 * Shared by five cards of the second module: the three that judge statements, the multiple choice
 * and the matching of columns. A change here reaches all of them. Four take it whole as their last
 * argument; the multiple choice spreads it, because it adds comments and an explanation of its
 * own. The placement question, the written text and the form go without it, so a new card has to
 * be given it explicitly if it should have the same option.
 */
const withRetries = { hasRecurrency: true }

/** It has an activity of each kind: the first module what is looked at, the second one what is answered. */
export const literacyCourse: DescribedCourse = {
  name: 'Alfabetização na prática',
  description:
    '<p>Da primeira rima ao primeiro texto: um percurso para quem ensina a ler e a escrever nos anos iniciais. Cada módulo termina com algo que cabe na <strong>próxima aula</strong>.</p>',
  level: 'Intermediário',
  duration: '3 horas',
  videoUrl: 'https://www.youtube.com/watch?v=aqz-KE-bpKQ',
  activitiesRecurrency: 3,
  feedbackRecurrencyAttempts: true,
  styleType: 'custom',
  styleValue: '/pictures/courses/literacy.svg',
  instructors: [
    { name: 'Cecília Nogueira', thumbUrl: '/pictures/people/12.svg' },
    { name: 'Helena Albuquerque', thumbUrl: '/pictures/people/6.svg' },
    { name: 'Beatriz Sampaio', thumbUrl: '/pictures/people/14.svg' },
    { name: 'Otávio Brandão', thumbUrl: '/pictures/people/7.svg' },
    { name: 'Joana Figueiredo', thumbUrl: '/pictures/people/24.svg' },
    { name: 'Raí Medeiros', thumbUrl: null },
    { name: 'Marta Valadares', thumbUrl: '/pictures/people/18.svg' },
  ],
  mods: [
    {
      name: 'O que as crianças já sabem',
      description: 'Antes de ensinar a primeira letra, vale escutar.',
      cards: [
        guidance(
          'Boas-vindas',
          '<p>Toda criança chega à escola sabendo muito sobre a língua: canta, rima, conta o que viu e reconhece o próprio nome. Neste curso você vai <strong>partir do que ela já sabe</strong>.</p><p><img src="/pictures/courses/alphabet.svg" alt="Crianças e letras em volta de uma mesa"></p><p>Reserve vinte minutos para cada módulo e tenha por perto o seu caderno de observações. Se quiser ir além, conheça o <a href="https://escola.example/biblioteca">acervo da biblioteca</a>.</p><ul><li>Leia ou assista a cada atividade até o fim.</li><li>Responda com exemplos da sua turma.</li><li>Conte nos comentários o que funcionou.</li></ul>',
          { hasComments: { mandatory: false, evaluable: false } },
        ),
        material(
          'video',
          'Uma leitura em roda',
          '<p>Repare em como a professora espera antes de virar a página, e no que as crianças fazem com esse tempo.</p>',
          { lesson: 'book', mandatory: false, hasComments: { mandatory: false, evaluable: false } },
        ),
        material(
          'audio',
          'Escute e bata palmas',
          '<p>Uma melodia de roda para marcar as sílabas com as mãos. Na sala, cante primeiro devagar.</p>',
          { externalLink: '/pictures/courses/ciranda.wav' },
        ),
        {
          cardType: 'embed',
          title: 'Jogo das rimas',
          text: '<p>Jogue uma vez antes de levar para a turma: quais pares causam dúvida?</p>',
          html: 'https://escola.example/jogo-das-rimas',
          page: '/pictures/courses/rhymes.html',
        },
        material(
          'file',
          'Plano de aula: a roda de leitura',
          '<p>Um plano de 50 minutos para adaptar à sua turma.</p>',
          {
            externalLink: '/pictures/activities/lesson-plan.pdf',
            hasComments: { mandatory: false, evaluable: false },
          },
        ),
        material(
          'external_activity',
          'Grave uma leitura',
          '<p>Leia um livro para a turma e grave os primeiros três minutos. No link estão as orientações para o envio.</p>',
          {
            externalLink: 'https://escola.example/leituras',
            mentorGuidance: '<p>Observe o ritmo e as perguntas, não a qualidade da imagem.</p>',
          },
        ),
        {
          cardType: 'presentation',
          title: 'As quatro hipóteses de escrita',
          description: 'Um resumo para deixar à mão.',
          text: 'Pré-silábica: a escrita ainda não representa o som. Silábica: uma letra para cada sílaba. Silábico-alfabética: ora uma letra, ora a sílaba inteira. Alfabética: cada som tem a sua letra.',
        },
        writeText(
          'O que uma criança da sua turma já sabe sobre a escrita? Conte uma situação que mostre isso.',
          {
            mentorGuidance: '<p>Procure uma observação concreta: o que a criança disse ou escreveu.</p>',
            hasComments: { mandatory: false, evaluable: false },
          },
        ),
      ],
    },
    {
      name: 'Sons, sílabas e letras',
      description: 'Brincar com a língua e descobrir como ela se escreve.',
      cards: [
        judgeEach(
          'checklist',
          'Quais destas atividades trabalham a consciência fonológica?',
          [
            [
              'Completar parlendas em voz alta',
              true,
              'A rima leva a criança ao som final.',
              'Aqui há som e rima.',
            ],
            ['Copiar o alfabeto', false, 'Isso mesmo: é treino de traçado.', 'Copiar não exige escutar.'],
            [
              'Bater palmas para cada sílaba',
              true,
              'O corpo marca o que o ouvido percebe.',
              'É um clássico!',
            ],
          ],
          withRetries,
        ),
        pickOne(
          'multiple_choice',
          'Uma criança escreve <strong>“AO”</strong> para “gato”. Em que hipótese ela está?',
          [
            ['Pré-silábica', 0, 'As letras já representam sons: uma para cada sílaba.'],
            ['Silábica', 100, 'Uma vogal para cada sílaba: ga-to, A-O.'],
            ['Alfabética', 0, 'Para isso faltam as consoantes.'],
            ['Ainda nenhuma', 0, 'Toda escrita de criança mostra uma hipótese.'],
          ],
          {
            ...withRetries,
            hasComments: { mandatory: false, evaluable: false },
            explanation: '<p>Leia em voz alta o que a criança escreveu, apontando cada letra.</p>',
          },
        ),
        judgeEach(
          'true_or_false',
          'O que vale para a sala de alfabetização?',
          [
            [
              'Conhecer o nome das letras ajuda a aprender a ler.',
              true,
              'O nome de muitas letras contém o seu som.',
              'Pense na letra B: o nome já traz o som.',
            ],
            [
              'Só se escreve depois de aprender todas as letras.',
              false,
              'É escrevendo que se aprende.',
              'Assim a turma esperaria meses para escrever.',
            ],
            [
              'O erro mostra o que a criança está pensando.',
              true,
              'Por isso vale perguntar antes de corrigir.',
              'Pergunte à criança como ela fez: há uma lógica.',
            ],
          ],
          withRetries,
        ),
        judgeEach(
          'checklist',
          'O que não pode faltar em um ditado de descobertas?',
          [
            ['Palavras do dia a dia da turma', true, 'O sentido ajuda a pensar na escrita.'],
            ['Tempo para comparar as respostas', true, 'É na conversa que as hipóteses mudam.'],
            [
              'Nota para cada palavra',
              false,
              'A nota encerra a conversa.',
              'Aqui interessa o caminho, não a nota.',
            ],
            ['Uma folha sem pauta', false, 'Tanto faz!', 'Com ou sem pauta, funciona do mesmo jeito.'],
          ],
          withRetries,
        ),
        pickOne('placement', 'Com que frequência você lê em voz alta para a turma?', [
          ['Todos os dias', 100, 'A leitura diária amplia o vocabulário e o interesse.'],
          ['Uma ou duas vezes por semana', 60, 'Um bom começo: escolha um horário fixo.'],
          ['Só em datas especiais', 20, 'Cinco minutos por dia já fazem diferença.'],
        ]),
        matchColumns(
          'Relacione cada palavra ao que a torna um bom desafio.',
          {
            'Começam com o mesmo som': [['casa e cola', 'Os dois começam com o som de K.'], ['bola e bico']],
            'Terminam com a mesma rima': [
              ['pão e mão'],
              ['janela e panela', 'As três últimas letras soam igual.'],
            ],
          },
          withRetries,
        ),
        writeText('Escolha uma parlenda e descreva como você a levaria para a sala.', {
          externalLink: '/pictures/activities/lesson-plan.pdf',
          hasComments: { mandatory: false, evaluable: false },
        }),
        fillForm(
          'Planeje duas atividades da próxima semana.',
          ['Roda de rimas', 'Ditado de descobertas'],
          ['O que a turma já sabe', 'Como vou observar'],
          { externalLink: '/pictures/courses/observations.xlsx' },
        ),
      ],
    },
    {
      name: 'Da palavra ao texto',
      description: 'Escrever para alguém ler.',
      cards: [
        material('video', 'Um texto a muitas mãos', '<p>A turma dita, a professora escreve.</p>', {
          lesson: 'rhymes',
          mandatory: true,
        }),
        material(
          'file',
          'Planilha de observações',
          '<p>Uma linha para cada criança, uma coluna para cada mês.</p>',
          {
            externalLink: '/pictures/courses/observations.xlsx',
          },
        ),
        material('file', 'Cartaz: revisar um texto', '<p>Imprima e deixe à vista da turma.</p>', {
          externalLink: '/pictures/courses/review-poster.png',
          hasComments: { mandatory: false, evaluable: false },
        }),
        material(
          'file',
          'Fichas de palavras',
          '<p>Sessenta fichas para recortar, em um arquivo compactado.</p>',
          {
            externalLink: '/pictures/courses/word-cards.zip',
          },
        ),
        guidance(
          'O mural da turma',
          '<p>Escolham juntos onde os textos vão morar e quem vai cuidar deles.</p>',
        ),
        guidance('Encontro de encerramento', '<p>Traga um texto da sua turma para ler em voz alta.</p>', {
          opensIn: 12,
        }),
      ],
    },
    {
      name: 'Avaliar e registrar',
      description: 'Em preparação.',
      published: false,
      cards: [guidance('O que guardar no portfólio', '<p>Três textos por bimestre bastam.</p>')],
    },
  ],
}
