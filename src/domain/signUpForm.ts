import { toCamelCase } from '@/helpers/stringHelpers'
import { cleanAddress, isValidEmail } from './validateSignUpFields'

/** A record that a search found. */
export interface Found {
  id: number
  [attribute: string]: unknown
}

/** What a search looks for: attributes are named as the server names them. */
export interface Search {
  path: string
  modelType: string
  filterName: string
  /** The attribute that is shown. */
  label: string
  /** The attribute that is sent. */
  value: string
  /** Answers to other fields that narrow the search. */
  filters?: { modelAttribute: string; filter: string; operator: string }[]
}

interface Option {
  label: string
  value: string | number
}

export interface FormField {
  position: number
  /** The name under which the answer is sent. */
  modelAttribute: string
  label: string
  hint?: string | null
  kind: 'text' | 'email' | 'tel' | 'password' | 'radio' | 'select'
  options?: Option[] | null
  searcheable?: Search | null
  /** While the other field has one of these answers, this one isn't asked. */
  hidden?: { modelAttribute: string; values: (string | number)[] } | null
  minLength?: number
  maxLength?: number
}

export type Answer = string | number | Found | null | undefined
/** By `modelAttribute`. */
export type Answers = Record<string, Answer>
export type SentAnswers = Record<string, string | number | null>

const PASSWORD_LENGTH = 6
const phone = /\(\d{2}\) \d{4,5}-\d{4}$/

/**
 * Eleven digits are a mobile, ten a landline. Which one it is shows when the field is left. Both have room for more: a
 * number that was pasted with its country would be another one without its end.
 */
export const phoneMask = (typed: string, isLeft: boolean) =>
  isLeft && typed.replace(/\D/g, '').length === 10 ? '(##) ####-#########' : '(##) #####-########'

/**
 * Puts a number with its area into its pattern. Whatever else was typed stays as it is, or it would be another number: one
 * with a country, an extension or no area, and those that begin with 0.
 */
export function formatPhone(typed: string): string {
  const digits = typed.replace(/[\s().-]/g, '')
  return /^[1-9]\d{9,10}$/.test(digits) ? digits.replace(/(..)(.*)(....)/, '($1) $2-$3') : typed
}

const choices = (...texts: string[]): Option[] => texts.map((text) => ({ label: text, value: text }))

/** What the community asks itself. */
export const communityFields: FormField[] = (
  [
    {
      modelAttribute: 'name',
      kind: 'text',
      label: 'Nome',
      hint: 'Preencha seu nome',
      minLength: 3,
      maxLength: 40,
    },
    {
      modelAttribute: 'email',
      kind: 'email',
      label: 'E-mail',
      hint: 'Insira um e-mail válido',
      maxLength: 40,
    },
    {
      modelAttribute: 'password',
      kind: 'password',
      label: 'Senha',
      hint: `Sua senha deve conter no mínimo ${PASSWORD_LENGTH} caracteres`,
      maxLength: 16,
    },
    {
      modelAttribute: 'passwordConfirmation',
      kind: 'password',
      label: 'Confirme sua senha',
      hint: 'Digite a senha novamente',
      maxLength: 16,
    },
    {
      modelAttribute: 'institution',
      kind: 'text',
      label: 'Instituição de Ensino',
      hint: 'Preencha o nome da instituição de ensino',
      minLength: 2,
      maxLength: 32,
    },
    {
      modelAttribute: 'schoolRole',
      kind: 'select',
      label: 'Seu vinculo com a escola',
      hint: 'Selecione uma opção',
      options: choices(
        'Professor',
        'Mantenedor',
        'Diretor Pedagógico',
        'Coordenador Pedagógico',
        'Diretor Adm/Financeiro',
        'Consultor',
        'Buscando oportunidade',
        'Outros',
      ),
    },
    {
      modelAttribute: 'teachTo',
      kind: 'select',
      label: 'Leciono para',
      hint: 'Selecione uma opção',
      options: choices(
        'Ensino Infantil',
        'Ensino Fundamental',
        'Ensino Médio',
        'Ensino Superior',
        'Não dou aula no momento',
        'Outros',
      ),
    },
  ] satisfies Omit<FormField, 'position'>[]
).map((field, position) => ({ ...field, position }))

/** Of a search result the id stands for it while others are compared with it. */
const plain = (answer: Answer) => (typeof answer === 'object' && answer ? answer.id : answer)

const isConfirmation = ({ modelAttribute }: FormField) =>
  toCamelCase(modelAttribute) === 'passwordConfirmation'

export function isInputHidden({ hidden }: FormField, answers: Answers): boolean {
  if (!hidden) return false
  const answer = plain(answers[hidden.modelAttribute])
  return answer != null && hidden.values.some((value) => String(value) === String(answer))
}

/** Longer texts are taken as they are typed, and said to be too long: cut short, an address would be another one. */
export const maxLengthOf = ({ kind, maxLength }: FormField): number =>
  maxLength ?? (kind === 'password' ? 12 : 60)

/** What was chosen is as long as its list has it. */
export const isTooLong = (field: FormField, answer: Answer): boolean =>
  !['radio', 'select'].includes(field.kind) && String(answer ?? '').length > maxLengthOf(field)

/** Whether the form can be sent as far as this field goes. Nobody can mend a field that isn't shown. */
export function isAnswered(field: FormField, answers: Answers): boolean {
  if (isInputHidden(field, answers)) return true
  const answer = answers[field.modelAttribute]
  const text = typeof answer === 'string' ? answer.trim() : answer
  if (text === undefined || text === null || text === '' || isTooLong(field, answer)) return false
  if (field.kind === 'text') return String(text).length >= (field.minLength ?? 4)
  if (field.kind === 'email') return isValidEmail(cleanAddress(String(text)))
  if (field.kind === 'tel') return phone.test(String(text))
  if (field.kind !== 'password') return true
  return isConfirmation(field) ? answer === answers.password : String(answer).length >= PASSWORD_LENGTH
}

/** Takes an answer over. What was searched among its results no longer holds then. */
export function takeAnswer(fields: FormField[], answers: Answers, name: string, answer: Answer): Answers {
  if (plain(answers[name]) === plain(answer)) return answers
  const narrowed = fields.filter(
    ({ modelAttribute, searcheable }) =>
      answers[modelAttribute] && searcheable?.filters?.some((filter) => filter.modelAttribute === name),
  )
  return narrowed.reduce((all, { modelAttribute }) => takeAnswer(fields, all, modelAttribute, null), {
    ...answers,
    [name]: answer,
  })
}

/** What the server learns: nothing of hidden fields, and of a search result the attribute that it asked for. */
export function answersToSend(fields: FormField[], answers: Answers): SentAnswers {
  return Object.fromEntries(
    fields.map((field) => {
      const answer = isInputHidden(field, answers) ? null : (answers[field.modelAttribute] ?? null)
      const isFound = typeof answer === 'object' && answer && field.searcheable
      const given = isFound ? answer[toCamelCase(field.searcheable!.value)] : answer
      const sent = field.kind === 'email' && given ? cleanAddress(String(given)) : given
      return [field.modelAttribute, sent as string | number | null]
    }),
  )
}

/** The query that finds records whose text contains what was typed. */
export function searchQuery({ filterName, filters = [] }: Search, text: string, answers: Answers) {
  const filter: Record<string, Record<string, string | number | null | undefined>> = {}
  for (const { filter: name, operator, modelAttribute } of filters) {
    filter[name] = { ...filter[name], [operator]: plain(answers[modelAttribute]) }
  }
  filter[filterName] = { ...filter[filterName], like: `%${text}%` }
  return { page: { size: 10 }, filter }
}
