/*
 * Fills the tables with one institution's channels, their followers, the videos placed in them and
 * two conversations. A plain list names people by login and existing videos by title; the callback
 * given to `seed` turns these into ids and adds the rows, each channel before its followers and
 * places, because those carry its id. Videos written as tuples go through `addLesson` on the way,
 * while a bare title must already be in the videos table. The talks come last, since `addTalk`
 * looks for places that the loop has added. Rows skip the checks that `readChannel` makes.
 */
import { seed, type World } from '../kit'
import type { Channel } from './channels'
import { HORIZONTE } from './institutions'
import { idOf } from './people'
import { addLesson, type Lesson } from './videos'

const DAY = 24 * 60 * 60 * 1000
const MINUTE = 60 * 1000

/**
 * One channel as it is written by hand, before logins and titles become ids. An omitted `admins`
 * leaves the channel to its maker, an omitted `invitees` makes it public, and omitted followers or
 * videos count as empty lists.
 */
interface Described {
  name: string
  /**
   * Nothing checks it here, so it has to be kept distinct within the institution by hand:
   * `findChannel` takes the first match, and a second channel with the same slug would be hidden
   * behind it.
   */
  slug: string
  description: string
  /**
   * Style and value belong together: a color goes with 'color', a path with the other two. Paths
   * under 'gallery' are stored as written, those under 'custom' are first passed to
   * `files.addressOf`.
   */
  cover: [Channel['styleType'], string]
  /**
   * A login, like those in `admins`, `invitees` and `followers`. The maker isn't added to the
   * admins by this: 'aulas-do-rafael' is made by 'editora' but names two others, so `isRunBy` is
   * true for those two and false for its maker.
   */
  maker: string
  /** It is administered by its maker, unless these do, or everybody. */
  admins?: string[] | 'everyone'
  /** Of a private channel. */
  invitees?: string[]
  /**
   * Following gives no access. In a private channel a follower has to be its maker, an admin or an
   * invitee as well, as 'camila.rezende' is in 'roda-dos-mentores'; otherwise `followersOf` leaves
   * them out.
   */
  followers?: string[]
  /** Those of portfolios by their title, all others with who made them. */
  videos?: (string | [login: string, ...Lesson])[]
}

/** In the order of the list. */
const described: Described[] = [
  {
    name: 'Sala de aula viva',
    slug: 'sala-de-aula-viva',
    description:
      'Aulas de verdade, com barulho, dúvidas e descobertas. Toda semana uma turma da rede abre a porta da sua sala.',
    cover: ['gallery', '/statics/channel/gallery-imagem-educacao.png'],
    maker: 'editora',
    followers:
      'professor mentora gestora rede adriana.lopes agata.ribeiro bruna.camargo camila.rezende debora.pacheco elisa.marques gabriela.moura iara.potiguara jessica.brito larissa.coutinho livia.sales natalia.queiroz renata.guimaraes talita.barros andre.pimentel caio.rocha davi.leal felipe.azevedo heitor.valenca leandro.bastos sergio.tanaka thiago.cordeiro'.split(
        ' ',
      ),
    videos: [
      'Rodas de conversa com os pequenos',
      ['patricia.lacerda', 'Chamada cantada', 'notes', 'Cada nome vira um verso, e ninguém fica de fora.', 1],
      'Ao vivo: alfabetização em roda',
      ['bruna.camargo', 'Cantinho da leitura', 'book', 'Almofadas, caixotes e livros ao alcance da mão.', 3],
      ['thiago.cordeiro', 'Medindo a sombra no pátio', 'ruler', 'De hora em hora, com giz e barbante.', 5],
      'Ao vivo: a horta na escola',
      [
        'thiago.cordeiro',
        'O mercado da turma: somar, pagar e conferir o troco sem calculadora',
        'dice',
        'As crianças montam as prateleiras, escrevem os preços e se revezam no caixa. O vídeo mostra a preparação, a primeira manhã de vendas e a conversa em que a turma descobre por que faltaram dois reais.',
        12,
      ],
      ['patricia.lacerda', 'Carta para a turma vizinha', 'rhymes', 'Escrever para quem vai mesmo ler.', 20],
      [
        'natalia.queiroz',
        'O vulcão de bicarbonato',
        'flask',
        'Antes da erupção, cada grupo anota o que espera ver.',
        41,
      ],
      ['bruna.camargo', 'Mapa do tesouro na escola', 'map', undefined, 75],
      [
        'patricia.lacerda',
        'Assembleia de classe',
        'microphone',
        'A pauta fica na parede, e quem coordena é a turma.',
        130,
      ],
      [
        'natalia.queiroz',
        'Mostra de fim de ano',
        'camera',
        'Os trabalhos de doze turmas, contados por quem os fez.',
        390,
      ],
    ],
  },
  {
    name: 'Planejamento',
    slug: 'planejamento',
    description: 'Ideias para preparar a semana em menos tempo: objetivos, sequências e planos B.',
    cover: ['gallery', '/statics/channel/gallery-illustration-08.png'],
    maker: 'editora',
    followers: ['professor'],
    videos: [
      [
        'patricia.lacerda',
        'Objetivos que cabem em uma aula',
        'ruler',
        'Um verbo, um conteúdo e um jeito de perceber que deu certo.',
        1,
      ],
      'Como planejar uma sequência didática',
      [
        'natalia.queiroz',
        'A aula começa na pergunta',
        'flask',
        'Cinco perguntas que abriram boas conversas.',
        9,
      ],
      ['natalia.queiroz', 'Três tempos de uma boa aula', 'dice', 'Acolher, investigar, registrar.', 17],
      [
        'bruna.camargo',
        'Uma atividade, três caminhos',
        'map',
        'A mesma proposta para quem já lê, para quem começa e para quem precisa de mais tempo.',
        26,
      ],
      ['thiago.cordeiro', 'Semana de avaliação sem susto', 'book', 'Rubricas combinadas com a turma.', 48],
      [
        'thiago.cordeiro',
        'Do tema ao produto final',
        'camera',
        'Como dividir um projeto de bimestre em semanas.',
        83,
      ],
      [
        'patricia.lacerda',
        'O plano B de cada dia',
        'water',
        'Choveu, faltou luz, a internet caiu: e agora?',
        140,
      ],
      ['bruna.camargo', 'Rever o plano depois da aula', 'rhymes', undefined, 210],
      [
        'natalia.queiroz',
        'O calendário do ano em uma página',
        'garden',
        'Feriados, festas e conselhos de classe, antes que eles surpreendam.',
        400,
      ],
    ],
  },
  {
    name: 'Aulas do Rafael',
    slug: 'aulas-do-rafael',
    description: 'O 5º ano do professor Rafael, com visitas da turma da professora Aline.',
    cover: ['color', '#2B8FBA'],
    maker: 'editora',
    admins: ['professor', 'aline.cardoso'],
    followers: ['adriana.lopes', 'bruna.camargo', 'camila.rezende', 'felipe.azevedo'],
    videos: [
      'Frações com pizza',
      'Leitura em roda',
      'O ciclo da água',
      'Mapa do bairro',
      'Horta da turma',
      'Medidas com barbante',
      'Contação de histórias',
    ],
  },
  {
    name: 'Oficina de arte',
    slug: 'oficina-de-arte',
    description: 'Tinta, argila, papel e o que mais aparecer na caixa de sucata.',
    cover: ['gallery', '/statics/channel/gallery-imagem-arte.png'],
    maker: 'professor',
  },
  {
    name: 'Roda dos mentores',
    slug: 'roda-dos-mentores',
    description: 'Um espaço reservado para quem acompanha outros professores.',
    cover: ['color', '#7E57C2'],
    maker: 'mentora',
    invitees: ['camila.rezende', 'livia.sales'],
    followers: ['camila.rezende'],
    videos: [
      [
        'livia.sales',
        'Como abrir uma devolutiva',
        'rhymes',
        'Primeiro o que funcionou, com um exemplo preciso.',
        2,
      ],
      ['livia.sales', 'Escutar antes de sugerir', 'microphone', undefined, 16],
      ['livia.sales', 'Combinar o próximo passo', 'map', 'Um só, com data.', 33],
    ],
  },
  {
    name: 'Boas-vindas',
    slug: 'boas-vindas',
    description: 'Para quem acaba de chegar, e para quem quer contar como faz.',
    cover: ['gallery', '/statics/channel/channel-welcome.png'],
    maker: 'admin',
    admins: 'everyone',
    followers: ['rede', 'gestora', 'jessica.brito'],
    videos: [
      'Boas-vindas aos professores',
      'Como gravar a sua aula',
      'Canto coral no recreio',
      'Jogos de lógica',
    ],
  },
  {
    name: 'Matemática com jogos',
    slug: 'matematica-com-jogos',
    description: 'Dados, dominós e cartas que ensinam a calcular.',
    cover: ['gallery', '/statics/channel/gallery-illustration-02.png'],
    maker: 'admin',
    followers: ['adriana.lopes', 'thiago.cordeiro'],
    videos: [
      ['thiago.cordeiro', 'Dominó das frações', 'pizza', 'Para imprimir, recortar e jogar em duplas.', 4],
      'Dobraduras e ângulos',
      'Jogos de lógica',
      ['thiago.cordeiro', 'Bingo da tabuada', 'dice', undefined, 2],
    ],
  },
  {
    name: 'Ciências do quintal',
    slug: 'ciencias-do-quintal',
    description: 'Experiências com o que se acha em casa e no pátio da escola.',
    cover: ['custom', '/pictures/channels/backyard.svg'],
    maker: 'editora',
    followers: ['natalia.queiroz', 'heitor.valenca', 'iara.potiguara'],
    videos: [
      'Misturas que mudam de cor',
      [
        'natalia.queiroz',
        'Minhocário na garrafa',
        'garden',
        'Três semanas de observação em três minutos.',
        22,
      ],
      [
        'natalia.queiroz',
        'De onde vem o arco-íris?',
        'water',
        'Um copo d’água, uma lanterna e uma folha branca.',
        64,
      ],
    ],
  },
  {
    name: 'Leitura e escrita',
    slug: 'leitura-e-escrita',
    description: 'Do primeiro bilhete ao jornal da escola.',
    cover: ['color', '#D2691E'],
    maker: 'editora',
    followers: ['patricia.lacerda'],
    videos: [
      ['patricia.lacerda', 'Diário de leitura', 'book', 'Uma frase por dia já é um diário.', 7],
      [
        'patricia.lacerda',
        'Reescrever juntos',
        'rhymes',
        'O texto de um colega, com autorização dele, melhorado por todos.',
        36,
      ],
    ],
  },
  {
    name: 'Inclusão na prática',
    slug: 'inclusao-na-pratica',
    description: 'Pequenas mudanças na sala que fazem diferença para todos.',
    cover: ['gallery', '/statics/channel/gallery-imagem-pessoas.png'],
    maker: 'admin',
    followers: ['debora.pacheco', 'talita.barros'],
    videos: [
      [
        'bernardo.freitas',
        'Pranchas de comunicação',
        'camera',
        'Figuras que ajudam a pedir, escolher e contar.',
        11,
      ],
      ['bernardo.freitas', 'A rotina na parede', 'map', 'O dia inteiro em oito cartões.', 52],
    ],
  },
  {
    name: 'Música e movimento',
    slug: 'musica-e-movimento',
    description: 'Para cantar, bater palmas e gastar energia antes da leitura.',
    cover: ['gallery', '/statics/channel/gallery-imagem-alegria.png'],
    maker: 'editora',
    followers: ['jessica.brito'],
    videos: [
      ['bernardo.freitas', 'Percussão corporal', 'notes', 'Palmas, pés e estalos em quatro tempos.', 29],
    ],
  },
  {
    name: 'Tecnologia na escola',
    slug: 'tecnologia-na-escola',
    description: 'O celular como câmera, gravador e lupa.',
    cover: ['color', '#00796B'],
    maker: 'admin',
    followers: ['rede', 'andre.pimentel'],
    videos: [
      'Planejamento entre escolas',
      [
        'thiago.cordeiro',
        'O primeiro vídeo da turma',
        'camera',
        'Roteiro em quatro quadrinhos, gravação em dez minutos.',
        70,
      ],
    ],
  },
]

/**
 * The order within a talk is the order in time, as dates are derived from the position alone.
 * Adding an entry at the end pushes all earlier ones back by a step.
 */
type Said = [login: string, text: string]

/** While they watch it together. */
const circleTalk: Said[] = [
  ['bruna.camargo', 'Acabei de publicar! Quem assistir agora pode perguntar aqui mesmo.'],
  ['adriana.lopes', 'Cheguei. Já gostei do tapete no meio da sala.'],
  ['felipe.azevedo', 'Também estou vendo. Quantas crianças são?'],
  ['bruna.camargo', 'Dezoito, de 4 e 5 anos. Nesse dia faltaram duas.'],
  ['gabriela.moura', 'Dezoito e todo mundo sentado? Conte o segredo!'],
  ['bruna.camargo', 'A música de chegada. Quando ela acaba, a roda já está pronta.'],
  ['heitor.valenca', 'Aqui a música acaba e eles pedem outra.'],
  [
    'iara.potiguara',
    'Na minha escola a roda começa com quem é mais velho contando como foi a noite. As crianças esperam por isso.',
  ],
  ['bruna.camargo', 'Que bonito, Iara. Posso levar essa ideia para a turma?'],
  ['iara.potiguara', 'Pode, claro. Depois me conte o que eles disseram.'],
  ['elisa.marques', 'O objeto da palavra é uma concha mesmo?'],
  ['bruna.camargo', 'É. Quem está com ela fala, os outros escutam o mar.'],
  ['elisa.marques', 'Ah, adorei!'],
  ['davi.leal', 'E quem não quer falar?'],
  ['bruna.camargo', 'Passa a concha. Ninguém é obrigado, e quase sempre a criança pede a vez no fim.'],
  ['caio.rocha', 'Isso eu preciso aprender. Eu insisto demais.'],
  [
    'camila.rezende',
    'A mentora me disse a mesma coisa na semana passada: esperar dez segundos antes de ajudar.',
  ],
  ['caio.rocha', 'Dez segundos parecem dez minutos.'],
  ['camila.rezende', 'Parecem! Mas funcionou.'],
  ['thiago.cordeiro', 'Reparem na pergunta do meio: “O que mudou desde ontem?” Ela não tem resposta certa.'],
  ['patricia.lacerda', 'Perguntas assim rendem muito. Tenho uma lista na porta do armário.'],
  ['adriana.lopes', 'Patrícia, publique essa lista, por favor!'],
  [
    'patricia.lacerda',
    'Algumas para começar:\n– O que você viu no caminho?\n– Quem ajudou você hoje?\n– O que ninguém sabe fazer ainda?',
  ],
  ['adriana.lopes', 'A última é ótima. Anotada.'],
  ['gabriela.moura', 'Quanto tempo dura a roda inteira?'],
  ['bruna.camargo', 'Entre 12 e 15 minutos. Com < 10 não dá tempo de todos, com > 20 eles deitam no tapete.'],
  ['heitor.valenca', 'Os meus deitam com 5.'],
  [
    'natalia.queiroz',
    'Heitor, experimente levantar todo mundo no meio: uma volta na cadeira e a conversa continua.',
  ],
  ['heitor.valenca', 'Vou tentar amanhã cedo.'],
  ['felipe.azevedo', 'Você registra o que eles dizem?'],
  ['bruna.camargo', 'Uma frase por dia, em um cartaz. No fim do mês lemos tudo juntos.'],
  ['elisa.marques', 'Existe um modelo desse cartaz?'],
  ['bruna.camargo', 'Deixei um aqui: https://escola.example/materiais/cartaz-da-roda'],
  ['elisa.marques', 'Obrigada!'],
  [
    'davi.leal',
    'E quando a conversa traz um assunto difícil? Na minha turma uma criança contou da separação dos pais.',
  ],
  ['camila.rezende', 'Eu acolho, agradeço por ter contado e converso depois, só com ela.'],
  ['bruna.camargo', 'Isso mesmo. E aviso a coordenação no mesmo dia.'],
  ['davi.leal', 'Faz sentido. Obrigado, gente.'],
  ['iara.potiguara', 'O final, com todos soprando a vela de papel, é a melhor parte.'],
  ['thiago.cordeiro', 'Vou mostrar este vídeo na reunião de quinta. Parabéns à turma!'],
]

/** Days apart. */
const planningTalk: Said[] = [
  ['thiago.cordeiro', 'O quadro com as seis aulas lado a lado me ajudou a cortar duas.'],
  ['patricia.lacerda', 'Você começa pela última aula? Eu sempre me perco quando começo pela primeira.'],
  ['bruna.camargo', 'Sempre pela última. Depois pergunto o que falta para chegar lá.'],
]

/**
 * Puts a conversation under the video with this title, one comment per entry, `span` milliseconds
 * apart and ending one span before now. The dates are counted back from the moment of seeding, so
 * the talk looks equally recent whenever the seeds run.
 */
function addTalk(world: World, title: string, talk: Said[], span: number) {
  // The first video with the title is taken; if there is none, destructuring `undefined` throws
  // here instead of going on with a missing id.
  const [{ id: videoId }] = world.videos.where('title', title)
  // Comments belong to a place, not to the video itself. A video in several channels has several
  // places, and the talk would go only to the first one found.
  const [{ id: placeId }] = world.channelVideos.where('videoId', videoId)
  talk.forEach(([login, text], index) => {
    // The first entry lies the full length of the talk back, the last a single span, so no date
    // falls in the future and the order is kept. With the three entries of `planningTalk` at 1.2
    // days they are 3.6, 2.4 and 1.2 days old.
    const createdAt = new Date(Date.now() - (talk.length - index) * span)
    world.channelComments.add({ placeId, authorId: idOf(world, login), text, createdAt })
  })
}

// Goes through the list backwards, so that its first channel is added last; `channelsSeen`
// reverses the table again and shows the list in the order written above. The spread copies the
// array first, because `reverse` would otherwise turn `described` itself around. What the
// destructuring doesn't name, which is `name`, `slug` and `description`, is left in `texts`.
seed((world, _, files) => {
  const idsOf = (logins: string[]) => logins.map((login) => idOf(world, login))
  // What was made last comes first.
  for (const { cover, maker, admins, invitees, followers = [], videos = [], ...texts } of [
    ...described,
  ].reverse()) {
    const [styleType, styleValue] = cover
    // `adminType` and `accessType` follow from the lists of logins. An array of admins gives
    // 'invitees' with their ids, 'everyone' stays as it is with no ids, and nothing gives 'me'. An
    // array of invitees, even an empty one, makes the channel private. So 'boas-vindas' gets
    // 'everyone' with empty `adminIds`, and 'roda-dos-mentores' gets 'me' with access for
    // 'invitees'. This keeps the rule of `Channel` that ids are empty unless the type is
    // 'invitees'.
    const { id: channelId } = world.channels.add({
      ...texts,
      institutionId: HORIZONTE,
      styleType,
      styleValue: styleType === 'custom' ? files.addressOf(styleValue) : styleValue,
      makerId: idOf(world, maker),
      adminType: Array.isArray(admins) ? 'invitees' : (admins ?? 'me'),
      accessType: invitees ? 'invitees' : 'everyone',
      adminIds: Array.isArray(admins) ? idsOf(admins) : [],
      inviteeIds: idsOf(invitees ?? []),
    })
    // No look for an existing row comes first, unlike in the subscribe route, so a login must
    // stand only once in each list.
    for (const userId of idsOf(followers)) world.channelFollowers.add({ channelId, userId })
    for (const video of videos) {
      // A title picks the first video that has it, so one video can stand in several channels:
      // 'Jogos de lógica' gets a place in 'matematica-com-jogos' and another in 'boas-vindas',
      // each with its own comments. In a tuple the login comes first and the rest is the lesson;
      // `slice` loses the tuple type, hence the cast. An `undefined` in the middle has to stay, as
      // it holds the position of what follows.
      const { id: videoId, createdAt } =
        typeof video === 'string'
          ? world.videos.where('title', video)[0]
          : addLesson(world, video[0], video.slice(1) as Lesson)
      // No video has the same number as its place.
      const id = world.channelVideos.all.length ? undefined : 501
      // The place takes the video's own date rather than the moment of seeding; without it, all
      // places would be about equally new and the timelines would lose their order. Only the very
      // first place comes with a number, later ones pass `undefined` and leave it to the table. As
      // the list runs backwards, 501 goes to 'Planejamento entre escolas' in
      // 'tecnologia-na-escola' if the table was empty before.
      world.channelVideos.add({ id, channelId, videoId, createdAt })
    }
  }
  // Both calls need the places from the loop above. The 40 entries lie 24 seconds apart, so the
  // talk began 16 minutes ago and its last comment is 24 seconds old when the seeds run.
  addTalk(world, 'Rodas de conversa com os pequenos', circleTalk, 0.4 * MINUTE)
  addTalk(world, 'Como planejar uma sequência didática', planningTalk, 1.2 * DAY)
})
