/*
 * Turns forms written out as plain data into the rows of several tables when the sample world is
 * seeded. Each written form goes through `addForm`, which stores the rubric first, because
 * everything else needs its id, and then its criteria, competencies and questions. Order in the
 * written lists becomes a stored number or position counted from 1, so moving an entry renumbers
 * those after it. Scales are looked up by name and have to be in the world before a form is added.
 * `addForm` takes the world and a date, so other code can add forms in the same way.
 */
import { seed, type World } from '../kit'
import { HORIZONTE } from './institutions'

/**
 * It has no number or id of its own: `addCriteria` takes the number from the place in the list,
 * and the table gives the id.
 */
interface WrittenCriterion {
  name: string
  description: string
  /**
   * Left out, it is stored as an empty list, so that a row always has an array here.
   */
  examples?: string[]
  /** A text for each level from the first up, "Não aplicável" apart; several are parted by "|". */
  levels: string[]
}

/**
 * The input of `addForm`. Only name and description are required: a form without a scale, criteria
 * or questions is still stored as a rubric.
 */
export interface WrittenForm {
  name: string
  description: string
  /**
   * The name of a scale, not its id. If no scale of the world has that name, the rubric is stored
   * with `scaleId` null and its criteria get no level rows, so their `levels` texts go unused.
   */
  scale?: string
  /**
   * Criteria that hang directly on the form. They are stored even if competencies are given too,
   * but then the form doesn't count as one by criteria.
   */
  criteria?: WrittenCriterion[]
  /**
   * Its presence decides the kind of the form: even an empty list makes `byCriteria` false, and
   * only leaving it out makes it true.
   */
  competencies?: { name: string; description: string; criteria: WrittenCriterion[] }[]
  /** Titles with their items. */
  checklists?: Record<string, string[]>
  /**
   * Stored in the same table as `checklists`, and told apart by the kind 'multiple_choice'. As
   * titles are keys, two lists of one form can't share a title within the same group.
   */
  selectionLists?: Record<string, string[]>
}

/** The newest comes first. */
const forms: WrittenForm[] = [
  {
    name: 'Gestão da aula',
    description:
      'Para observar uma aula inteira: como ela foi preparada, como a turma é conduzida e o que se faz com o que os estudantes mostram saber.',
    scale: 'Prática em sala de aula',
    competencies: [
      {
        name: 'Planejamento da aula',
        description: 'A aula tem um propósito claro, que a turma conhece e que orienta cada atividade.',
        criteria: [
          {
            name: 'Objetivos de aprendizagem',
            description: 'Os objetivos são específicos, adequados à turma e retomados ao longo da aula.',
            examples: [
              'Escreve o objetivo do dia no quadro e conversa sobre ele com a turma.',
              'No fim da aula, pergunta o que cada um aprendeu em relação ao objetivo.',
            ],
            levels: [
              'Os objetivos não aparecem na aula ou são apenas uma lista de conteúdos.',
              'Os objetivos são apresentados no início, mas não orientam as atividades.',
              'As atividades respondem aos objetivos, que são retomados no fechamento.',
              'Os estudantes explicam com suas palavras o que estão aprendendo e por quê.|Ajusta os objetivos ao que a turma mostra durante a aula.',
            ],
          },
          {
            name: 'Sequência das atividades',
            description: 'As atividades partem do que a turma já sabe e ficam mais desafiadoras aos poucos.',
            examples: ['Começa por um problema que todos conseguem tentar resolver.'],
            levels: [
              'As atividades não têm relação entre si.',
              'Há uma sequência, mas alguns passos são grandes demais para parte da turma.',
              'Cada atividade prepara a seguinte.',
            ],
          },
        ],
      },
      {
        name: 'Condução da turma',
        description: 'O tempo, o espaço e as relações favorecem a aprendizagem de todos.',
        criteria: [
          {
            name: 'Uso do tempo',
            description: 'A maior parte da aula é dedicada a aprender.',
            examples: [
              'Os materiais estão prontos antes de a turma chegar.',
              'Avisa quando faltam cinco minutos.',
            ],
            levels: [
              'Boa parte da aula se perde com chamada, cópia ou espera.',
              'As transições entre atividades são demoradas.',
              'As transições são rápidas e a turma sabe o que fazer.',
              'A própria turma cuida da rotina e do tempo.',
            ],
          },
          {
            name: 'Combinados de convivência',
            description: 'As regras são conhecidas, justas e construídas com os estudantes.',
            levels: [
              'As regras mudam conforme a situação.',
              'As regras existem, mas dependem de lembretes constantes.',
              'A turma conhece os combinados e costuma segui-los.',
              'Os estudantes resolvem pequenos conflitos com base nos combinados.',
            ],
          },
          {
            name: 'Participação de todos',
            description: 'Cada estudante tem oportunidade de falar, perguntar e ser ouvido.',
            examples: ['Sorteia quem responde.', 'Dá tempo para pensar antes de pedir respostas.'],
            levels: [
              'Só alguns estudantes participam.',
              'Convida outros estudantes, mas aceita que não respondam.',
              'Usa diferentes estratégias para que todos participem.',
              '',
            ],
          },
        ],
      },
      {
        name: 'Acompanhamento da aprendizagem',
        description: 'O que os estudantes mostram saber muda o rumo da aula.',
        criteria: [
          {
            name: 'Perguntas que fazem pensar',
            description: 'As perguntas pedem explicações, e não apenas respostas curtas.',
            examples: ['“Como você chegou a essa resposta?”', '“Alguém pensou de outro jeito?”'],
            levels: [
              'As perguntas pedem só sim, não ou uma palavra.',
              'Faz algumas perguntas abertas, mas responde por conta própria.',
              'Pede justificativas e espera por elas.',
              'Os estudantes fazem perguntas uns aos outros.',
            ],
          },
          {
            name: 'Devolutivas durante a aula',
            description: 'Os estudantes sabem o que já fazem bem e qual é o próximo passo.',
            levels: [
              'Diz apenas se está certo ou errado.',
              'Elogia o esforço, sem indicar o que melhorar.',
              'Indica o que está bom e o que falta.',
              'Os estudantes revisam o trabalho a partir das devolutivas.',
            ],
          },
        ],
      },
    ],
    checklists: {
      'Antes da aula': [
        'O plano de aula foi compartilhado com a mentora',
        'Os materiais estavam separados',
        'A sala estava organizada para a atividade',
      ],
      'Durante a aula': ['Circulou entre os grupos', 'Registrou o que os estudantes disseram'],
    },
    selectionLists: {
      'Organização da turma': ['Em fileiras', 'Em duplas', 'Em grupos', 'Em roda'],
      'Momento observado': ['Abertura', 'Desenvolvimento', 'Fechamento', 'Aula inteira'],
    },
  },
  {
    name: 'Clima e participação',
    description: 'Um olhar breve para as relações em sala, que cabe em vinte minutos de visita.',
    scale: 'Prática em sala de aula',
    criteria: [
      {
        name: 'Respeito nas interações',
        description: 'Professora e estudantes se tratam com cuidado, também quando discordam.',
        examples: ['Chama cada estudante pelo nome.'],
        levels: [
          'Há ironias ou interrupções frequentes.',
          'O tratamento é respeitoso, mas distante.',
          'As conversas são respeitosas e acolhedoras.',
          'Os estudantes cuidam uns dos outros sem que se peça.',
        ],
      },
      {
        name: 'Erro como parte da aprendizagem',
        description: 'Errar é seguro e ajuda a turma a avançar.',
        levels: [
          'O erro é corrigido depressa ou causa constrangimento.',
          'O erro é aceito, mas pouco explorado.',
          'O erro vira assunto de conversa.',
          'Os estudantes apresentam as próprias dúvidas à turma.',
        ],
      },
      {
        name: 'Escuta dos estudantes',
        description: 'O que a turma diz é levado em conta.',
        levels: [
          'As falas dos estudantes não têm resposta.',
          'Ouve, mas segue o plano sem mudanças.',
          'Retoma as falas dos estudantes na explicação.',
          'A aula se constrói a partir das falas da turma.',
        ],
      },
    ],
  },
  {
    name: 'Avaliação para a aprendizagem',
    description: 'Em construção com a equipe de coordenação.',
    scale: 'Prática em sala de aula',
    competencies: [
      { name: 'Critérios claros', description: 'A turma sabe como será avaliada.', criteria: [] },
      { name: 'Registro e devolutiva', description: '', criteria: [] },
    ],
  },
  {
    name: 'Rotina da educação infantil',
    description: 'Para acompanhar um dia na creche ou na pré-escola, da chegada à despedida.',
    scale: 'Frequência',
    criteria: [
      {
        name: 'Acolhida na chegada',
        description: 'Cada criança é recebida com atenção, e a família também.',
        examples: ['Abaixa-se para falar na altura da criança.'],
        levels: [
          'As crianças entram sem que alguém as receba.',
          'Recebe algumas crianças pelo nome.',
          'Recebe quase todas e conversa com as famílias.',
          'Toda criança tem seu momento de acolhida.',
        ],
      },
      {
        name: 'Tempo para brincar',
        description: 'A brincadeira livre acontece todos os dias, com materiais ao alcance das crianças.',
        examples: ['As crianças escolhem com o que e com quem brincar.'],
        levels: [
          'Não há brincadeira livre.',
          'Brincam quando sobra tempo.',
          'Brincam todos os dias, com poucas opções.',
          'Brincam todos os dias em espaços preparados para isso.',
        ],
      },
      {
        name: 'Cuidado com o corpo',
        description: 'Alimentação, higiene e descanso são momentos de conversa e de autonomia.',
        levels: [
          'Os cuidados são feitos às pressas.',
          'Às vezes explica o que vai fazer.',
          'Conversa com a criança durante os cuidados.',
          'A criança participa e faz sozinha o que já consegue.',
        ],
      },
      {
        name: 'Roda de história',
        description: 'Há leitura ou contação de histórias para o grupo.',
        levels: [
          '',
          'Conta histórias em datas especiais.',
          'Conta histórias toda semana.',
          'Lê todos os dias.',
        ],
      },
    ],
    checklists: { Ambiente: ['Livros ao alcance das crianças', 'Área externa usada no dia'] },
  },
  {
    name: 'Leitura em voz alta',
    description: 'Para observar uma roda de leitura nos anos iniciais.',
    scale: 'Autonomia das crianças',
    competencies: [
      {
        name: 'Antes da leitura',
        description: 'As crianças se aproximam do livro e criam expectativas.',
        criteria: [
          {
            name: 'Escolha do livro',
            description: 'A turma participa da escolha do que vai ser lido.',
            examples: ['Apresenta duas ou três capas para votação.'],
            levels: [
              'A turma escolhe e explica por quê.',
              'A turma escolhe entre opções apresentadas.',
              'A professora escolhe com a ajuda de algumas crianças.',
            ],
          },
          {
            name: 'Antecipação da história',
            description: 'As crianças imaginam o que vai acontecer a partir da capa e do título.',
            levels: [
              'Levantam hipóteses por conta própria.',
              'Levantam hipóteses quando a professora pergunta.',
              'Repetem as hipóteses da professora.',
            ],
          },
        ],
      },
      {
        name: 'Depois da leitura',
        description: 'A conversa amplia o que cada um entendeu.',
        criteria: [
          {
            name: 'Conversa sobre o texto',
            description: 'As crianças comentam a história e ouvem os colegas.',
            examples: ['“Que parte você leria de novo?”'],
            levels: [
              'Conversam entre si sobre a história.',
              'Comentam quando são convidadas.',
              'Respondem a perguntas diretas.',
            ],
          },
        ],
      },
    ],
  },
  { name: 'Visita de estudo', description: 'Para saídas a museus, parques e feiras.', criteria: [] },
]

const DAY = 24 * 60 * 60 * 1000

/**
 * Adds one form with all that lies below it and returns the rubric's row, so that a caller can
 * link other records to it. The seed below doesn't need the result. Calling it twice with the same
 * form adds two rubrics, as nothing looks for an existing one.
 */
export function addForm(world: World, form: WrittenForm, createdAt: Date) {
  // The defaults let the steps below run over empty lists. `byCriteria` therefore has to ask
  // `form.competencies`, since the local `competencies` is never undefined.
  const { name, description, competencies = [], criteria = [] } = form
  // The first scale of that name is taken. With none, `scale` is undefined, which the two uses
  // below turn into null and an empty list.
  const [scale] = world.scales.where('name', form.scale ?? '')
  const rubric = world.rubrics.add({
    institutionId: HORIZONTE,
    scaleId: scale?.id ?? null,
    name,
    description,
    byCriteria: !form.competencies,
    createdAt,
  })
  // The same levels serve all criteria of the form, whichever owner they have, so one scale
  // describes the whole form.
  const levels = scale?.levels ?? []
  // A criterion has one owner: here the rubric, with `competencyId` null, and in the loop below a
  // competency, with `rubricId` null. Setting both would make it turn up twice where a form's
  // criteria are gathered, once directly and once through its competency.
  addCriteria(world, { rubricId: rubric.id, competencyId: null }, criteria, levels)
  // The inner `name`, `description` and `criteria` hide those of the form: within the loop they
  // belong to the competency.
  for (const [index, { name, description, criteria }] of competencies.entries()) {
    // Numbers begin at 1, which matters beyond order: `criterionNumber` drops falsy parts, so a
    // competency numbered 0 would vanish from "0.1" and leave "1".
    const { id } = world.competencies.add({ rubricId: rubric.id, name, description, number: index + 1 })
    addCriteria(world, { rubricId: null, competencyId: id }, criteria, levels)
  }
  // Both calls accept undefined for a form without such lists. Each kind counts its positions from
  // 1 separately, as the routes that add questions later do.
  addQuestions(world, rubric.id, 'checklist', form.checklists)
  addQuestions(world, rubric.id, 'multiple_choice', form.selectionLists)
  return rubric
}

seed((world) => {
  // The place in the list sets the age: the first form is dated one day back (0 + 1), the sixth
  // six days back. A form put in at the top makes all the others a day older.
  for (const [index, form] of forms.entries()) addForm(world, form, new Date(Date.now() - (index + 1) * DAY))
})

/**
 * Stores criteria under one owner, and for each of them one `evaluationScales` row per level of
 * the scale. The number of rows follows the scale and not the texts: with four levels and three
 * texts there are still four rows.
 */
function addCriteria(
  world: World,
  owner: { rubricId: number | null; competencyId: number | null },
  criteria: WrittenCriterion[],
  levels: readonly { name: string; value: number }[],
) {
  // `levels` is taken out under the name `texts`, both to keep it apart from the parameter
  // `levels` and to keep it out of `criterion`, whose remaining fields go into the row as they
  // are.
  for (const [index, { levels: texts, examples = [], ...criterion }] of criteria.entries()) {
    // Numbers start again at 1 for each call, so they are unique within an owner but not within a
    // form: the first criterion of each competency has number 1.
    const { id } = world.criteria.add({ ...owner, ...criterion, examples, number: index + 1 })
    // The texts are found by a level's value and not by its place, so the order of the scale's
    // levels makes no difference to which text each one gets.
    for (const { name, value } of levels) {
      // Values count from 1 and the array from 0: value 4 reads `texts[3]`. For "Objetivos de
      // aprendizagem" that text holds one "|" and becomes two descriptors. "Sequência das
      // atividades" has three texts, so value 4 finds none and gets an empty list, as does value
      // 0, which would read `texts[-1]`. `filter(Boolean)` drops blank pieces.
      const descriptors = (texts[value - 1] ?? '').split('|').filter(Boolean)
      // The row keeps the level's value and name beside the descriptors, so that a criterion can
      // be shown without going back to the scale.
      world.evaluationScales.add({ criterionId: id, level: value, levelName: name, descriptors })
    }
  }
}

/**
 * Stores each title as a question of the given kind and its items as choices. Without lists the
 * default is an empty object and nothing is added.
 */
function addQuestions(
  world: World,
  rubricId: number,
  kind: 'checklist' | 'multiple_choice',
  lists: Record<string, string[]> = {},
) {
  // `Object.entries` gives title and items, and the second `entries` adds the index. Titles keep
  // the order in which they are written, except that keys that look like whole numbers would come
  // first.
  for (const [index, [text, items]] of Object.entries(lists).entries()) {
    const { id } = world.questions.add({ rubricId, kind, text, position: index + 1 })
    // Positions begin at 1 again for each question. `index` and `text` now mean the choice, no
    // longer the question around it.
    for (const [index, text] of items.entries())
      world.choices.add({ questionId: id, text, position: index + 1 })
  }
}
