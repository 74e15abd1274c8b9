import { atLeast, type ActivityText, type Rule } from './activityForms'
import type { CardKind, CourseChoice } from './courses'
import { required } from './formRules'

export type QuestionKind = Extract<
  CardKind,
  'multiple_choice' | 'open_question' | 'true_or_false' | 'placement' | 'ab_columns' | 'checklist' | 'form'
>

/** One list of answers in the dialog of a question. */
export interface ChoiceList {
  heading: string
  subtitle?: string
  /** "tema" */
  noun: string
  add: string
  /** Its themes or the items that belong to them; without it, all answers. */
  bColumn?: boolean
  /** What stands before each. */
  marker?: 'letter' | 'number'
  /** How an answer is marked: the only right one, by V and F, or by a tick. */
  mark?: 'right' | 'trueOrFalse' | 'tick'
  /** What is said once it was answered: always the same, or by whether that was right. */
  feedback?: 'one' | 'two'
  /** A score of its own, or its share in the weight of all. */
  value?: 'score' | 'share'
  /** Each belongs to a theme. */
  hasTheme?: boolean
  /** Of a text. */
  minLength?: number
  canRepeat?: boolean
  /** Of the first one, and of those that are added. */
  firstPercent?: number
  addedPercent?: number
  /** What is said when the first one can't be made. */
  failure?: string
}

interface QuestionForm {
  title: string
  textLabel: string
  explanationLabel: string
  failure: string
  lists: ChoiceList[]
  removal: string
  /** Without an answer of 100% it can't be saved, or a notice says so. */
  full?: 'needed' | 'advised'
  /** Somebody grades it: it has files, and says how. `file` is what its own is called. */
  file?: { add: string; change: string }
  /** Of its text, with the markup: a paragraph of three characters has ten. */
  minLength?: number
  shortText?: string
  shortExplanation?: string
}

const common = {
  textLabel: 'Enunciado da pergunta',
  explanationLabel: 'Justificativa da pergunta',
  removal: 'Deseja excluir esta resposta?',
}
const answers: ChoiceList = {
  heading: 'Opções de respostas',
  subtitle: 'Escreva as opções de resposta para esta questão',
  noun: 'resposta',
  add: 'Adicionar nova resposta',
}
const statements: ChoiceList = { ...answers, feedback: 'two', value: 'share', minLength: 3 }

/** What the dialog of each kind has. */
export const questionForms: Record<QuestionKind, QuestionForm> = {
  multiple_choice: {
    ...common,
    title: 'Adicionando questão de múltipla escolha',
    failure: 'Não foi possível criar questão objetiva.',
    shortText: 'O enunciado deve possuir três ou mais caracteres.',
    lists: [{ ...answers, marker: 'letter', mark: 'right', feedback: 'one', addedPercent: 0 }],
  },
  open_question: {
    ...common,
    title: 'Adicionando Pergunta Aberta',
    failure: 'Não foi possível criar questão aberta.',
    minLength: 10,
    file: { add: 'Adicionar material de apoio', change: 'Alterar material de apoio' },
    lists: [],
  },
  true_or_false: {
    ...common,
    title: 'Adicionando questão V ou F',
    failure: 'Não foi possível criar questão V ou F.',
    lists: [{ ...statements, mark: 'trueOrFalse' }],
  },
  checklist: {
    ...common,
    title: 'Adicionando questão com checklist',
    failure: 'Não foi possível criar checklist.',
    lists: [{ ...statements, mark: 'tick', subtitle: undefined }],
  },
  placement: {
    ...common,
    title: 'Adicionando questão de nivelamento',
    failure: 'Não foi possível criar questão de nivelamento.',
    full: 'needed',
    lists: [{ ...answers, marker: 'letter', feedback: 'one', value: 'score' }],
  },
  ab_columns: {
    ...common,
    title: 'Adicionando questão de relacionar alternativas',
    failure: 'Não foi possível criar questão de relacionar alternativas.',
    full: 'advised',
    lists: [
      {
        heading: 'Temas',
        subtitle: 'Escreva as opções dos itens a serem relacionados com as alternativas',
        noun: 'tema',
        add: 'Adicionar novo tema',
        bColumn: false,
        marker: 'number',
        minLength: 3,
        firstPercent: 0,
      },
      {
        heading: 'Alternativas',
        subtitle: 'Escreva as opções de alternativas a serem associadas os temas',
        noun: 'alternativa',
        add: 'Adicionar nova alternativa',
        bColumn: true,
        feedback: 'one',
        value: 'share',
        hasTheme: true,
        minLength: 3,
      },
    ],
  },
  form: {
    title: 'Adicionando formulário',
    textLabel: 'Enunciado do formulário',
    explanationLabel: 'Justificativa do formulário',
    removal: 'Deseja excluir este tema?',
    failure: 'Não foi possível criar formulário.',
    shortExplanation: 'A justificativa deve conter pelo menos 3 caracteres',
    file: { add: 'Adicionar arquivo', change: 'Alterar arquivo' },
    lists: [
      {
        heading: 'Temas',
        noun: 'tema',
        add: 'Adicionar novo tema',
        bColumn: false,
        minLength: 3,
        canRepeat: true,
        firstPercent: 0,
        failure: 'Não foi possível criar um tema.',
      },
      {
        heading: 'Critérios',
        noun: 'critério',
        add: 'Adicionar novo critério',
        bColumn: true,
        minLength: 3,
        canRepeat: true,
        failure: 'Não foi possível criar um critério.',
      },
    ],
  },
}

/** The texts of the question itself. */
export function questionTexts(
  kind: QuestionKind,
): Record<'text' | 'explanation', Omit<ActivityText, 'name'>> {
  const { textLabel, explanationLabel, minLength = 3, shortText, shortExplanation } = questionForms[kind]
  const short = shortText ?? 'O enunciado deve possuir três ou mais caracteres'
  return {
    text: {
      label: textLabel,
      isRich: true,
      rules: [required('Preencha o enunciado.') as Rule, atLeast(minLength, short)],
    },
    explanation: {
      label: explanationLabel,
      isRich: true,
      rules: [atLeast(10, shortExplanation ?? 'A justificativa deve conter pelo menos 3 caracteres.')],
    },
  }
}

export const isQuestionKind = (kind?: string): kind is QuestionKind =>
  Object.hasOwn(questionForms, kind ?? '')

export const choicesOf = ({ bColumn }: ChoiceList, choices: readonly CourseChoice[] = []) =>
  choices.filter((choice) => bColumn === undefined || Boolean(choice.bColumn) === bColumn)

/** As the server is to make it. */
export function newChoice(list: ChoiceList, choices: readonly CourseChoice[]) {
  const percent = choices.length ? list.addedPercent : list.firstPercent
  return { text: '', b_column: Boolean(list.bColumn), percent: percent ?? 100 }
}

const hasText = ({ text }: CourseChoice) => Boolean(text?.trim())

type TextName = 'text' | 'explanation' | 'explanationWrongAnswer'
export type ChoiceFaults = Partial<Record<TextName | 'aColumnId', string>>

/** What is amiss with an answer, among those of its list. */
export function choiceFaults(
  list: ChoiceList,
  choice: CourseChoice,
  choices: readonly CourseChoice[],
): ChoiceFaults {
  const { text, aColumnId } = choice
  const faults: ChoiceFaults = {}
  const isTaken = choices.some((other) => other.id !== choice.id && other.text === text)
  if (!hasText(choice)) faults.text = 'Preencha a resposta.'
  else if (isTaken && !list.canRepeat) faults.text = 'Suas alternativas não podem ter respostas iguais.'
  else if (text.length < (list.minLength ?? 1))
    faults.text = 'A resposta deve possuir três ou mais caracteres.'
  for (const name of ['explanation', 'explanationWrongAnswer'] as const)
    if (list.feedback && choice[name] && choice[name].length < 3)
      faults[name] = 'A justificativa deve conter pelo menos 3 caracteres.'
  if (list.hasTheme && !aColumnId) faults.aColumnId = 'Escolha o número da coluna A relacionada'
  return faults
}

/** One of them is worth everything. */
export const hasFullValue = (choices: readonly CourseChoice[]) =>
  choices.some(({ percent }) => percent === 100)

/** What its value reads as; nothing while all of them weigh nothing. */
export function shownPercent(
  { value }: ChoiceList,
  { percent }: CourseChoice,
  choices: readonly CourseChoice[],
): number | '' {
  if (value === 'score') return percent ?? 0
  const total = choices.reduce((sum, choice) => sum + (choice.percent ?? 0), 0)
  return total ? Math.round((100 * (percent ?? 0)) / total) : ''
}

/** One of them can be sent as the best one. */
const hasBest = (list: ChoiceList, choices: readonly CourseChoice[]) =>
  choices.some((choice) => choice.percent === 100 && !choiceFaults(list, choice, choices).text)

/** Why an answer stays: no other one is right, nothing would be left to answer, or items belong to it. */
export type ChoiceHold = 'right' | 'last' | 'theme'

export const holdTexts: Record<ChoiceHold, string> = {
  right:
    'Não é possível apagar uma resposta caso a atividade não possua nenhuma outra resposta correta. Selecione uma das respostas já existentes ou crie uma nova.',
  last: 'O módulo está publicado e, sem ela, os participantes não conseguem concluir a atividade. Crie outra antes de excluí-la.',
  theme:
    'O módulo está publicado, e este tema ainda tem alternativas. Relacione-as a outro tema antes de excluí-lo.',
}

/** What keeps an answer from being removed. While learners are at it, they must be able to finish the question. */
export function whatHolds(
  kind: QuestionKind,
  id: number,
  choices: readonly CourseChoice[],
  isLocked = false,
): ChoiceHold | undefined {
  const rest = choices.filter((choice) => choice.id !== id)
  const { lists } = questionForms[kind]
  if (kind === 'multiple_choice' && !hasBest(lists[0], rest)) return 'right'
  if (!isLocked) return undefined
  const list = lists.find((each) => choicesOf(each, choices).some((choice) => choice.id === id))
  if (list && !choicesOf(list, rest).some(hasText)) return 'last'
  return kind === 'ab_columns' && itemsOf({ id }, rest).length ? 'theme' : undefined
}

export type ChoiceEdits = Record<number, Partial<CourseChoice>>

/** Picks the only right one. */
export const pickRight = (choices: readonly CourseChoice[], id: number): ChoiceEdits =>
  Object.fromEntries(
    choices
      .filter((choice) => choice.id === id || choice.percent === 100)
      .map((choice) => [choice.id, { percent: choice.id === id ? 100 : 0 }]),
  )

/** Whoever has picked the right one has put out any other, also one that somebody else has picked meanwhile. */
function withPick(kind: string, stored: readonly CourseChoice[], edits: ChoiceEdits): ChoiceEdits {
  const picked = stored.find(({ id }) => edits[id]?.percent === 100)
  if (kind !== 'multiple_choice' || !picked) return edits
  const picks = Object.entries(pickRight(stored, picked.id))
  return {
    ...edits,
    ...Object.fromEntries(picks.map(([id, pick]) => [id, { ...edits[Number(id)], ...pick }])),
  }
}

/** The answers with what was changed. An item whose theme is gone belongs to none. */
export function editChoices(
  kind: string,
  stored: readonly CourseChoice[] = [],
  edits: ChoiceEdits = {},
): CourseChoice[] {
  const changes = withPick(kind, stored, edits)
  return stored.map((choice) => {
    const { aColumnId, percent, ...edited } = { ...choice, ...changes[choice.id] }
    const hasTheme = stored.some(({ id }) => id === aColumnId)
    return { ...edited, aColumnId: hasTheme ? aColumnId : null, percent: Math.min(percent ?? 0, 100) }
  })
}

/** An empty text is none. */
export const differs = (edits: object = {}, stored: object) =>
  Object.entries(edits).some(([name, value]) => (value ?? '') !== (stored[name as keyof object] ?? ''))

/** What was changed of answers that are gone by now. */
export const lostEdits = (stored: readonly CourseChoice[] = [], edits: ChoiceEdits) =>
  Object.entries(edits)
    .map(([id, fields]) => ({ ...fields, id: Number(id) }))
    .filter(
      ({ id, ...fields }) =>
        !stored.some((choice) => choice.id === id) && Object.values(fields).some(Boolean),
    )

export interface ChoiceChange {
  id: number
  fields: Partial<CourseChoice>
  /** It becomes the best one. Sent before the others, there is one at any time. */
  isPicked: boolean
}

/**
 * What the server is to have of the answers: what was changed of them, but for what breaks a rule. The best answer changes
 * once the new one has a text. One that is about to be removed is in nobody's way, and isn't sent.
 */
export function choicesToSend(
  kind: QuestionKind,
  stored: readonly CourseChoice[],
  edits: ChoiceEdits,
  removedId?: number,
): ChoiceChange[] {
  const changes = withPick(kind, stored, edits)
  const choices = editChoices(kind, stored, edits).filter(({ id }) => id !== removedId)
  const { full, lists } = questionForms[kind]
  const needsBest = kind === 'multiple_choice' || full === 'needed'
  return lists.flatMap((list) => {
    const listed = choicesOf(list, choices)
    const keepsBest = needsBest && !hasBest(list, listed)
    return listed
      .filter(({ id }) => changes[id])
      .map((choice) => {
        const held = stored.find(({ id }) => id === choice.id)!
        const faults = choiceFaults(list, choice, listed)
        const isSent = (name: string) =>
          !(name in faults) &&
          !(name === 'percent' && keepsBest) &&
          differs({ [name]: choice[name as keyof CourseChoice] }, held)
        const names = Object.keys(changes[choice.id]).filter(isSent)
        const fields: Partial<CourseChoice> = Object.fromEntries(
          names.map((name) => [name, choice[name as keyof CourseChoice] ?? null]),
        )
        const isPicked = needsBest && fields.percent === 100
        // Sent without its theme, it would lose that.
        if (list.hasTheme && names.length) fields.aColumnId = choice.aColumnId ?? null
        return { id: choice.id, fields, isPicked }
      })
      .filter(({ fields }) => Object.keys(fields).length)
  })
}

// In the summary of a question

export const itemsOf = ({ id }: Pick<CourseChoice, 'id'>, choices: readonly CourseChoice[]) =>
  choices.filter(({ bColumn, aColumnId }) => bColumn && aColumnId === id)

/** What is to be matched stands with its theme, or apart once that is gone. */
export function listsInSummary(kind: QuestionKind, choices: readonly CourseChoice[]) {
  const lists = questionForms[kind].lists.map((list) => ({ list, listed: choicesOf(list, choices) }))
  const themes = lists[0]?.listed ?? []
  return lists.flatMap(({ list, listed }) => {
    const heading = kind === 'form' ? `${list.heading}:` : 'Opções de resposta:'
    if (!list.hasTheme) return [{ heading, choices: listed }]
    const lost = listed.filter(({ aColumnId }) => !themes.some(({ id }) => id === aColumnId))
    return lost.length ? [{ heading: 'Alternativas sem tema:', choices: lost }] : []
  })
}

/** What an answer is. */
export function choiceLabel(kind: string, { percent, trueOrFalse, bColumn }: CourseChoice): string {
  if (kind === 'multiple_choice') return percent === 100 ? 'Correta' : ''
  if (kind === 'true_or_false' || kind === 'checklist') return trueOrFalse ? 'Verdadeiro' : 'Falso'
  if (kind === 'form') return bColumn ? 'Critério' : 'Tema'
  return ''
}
