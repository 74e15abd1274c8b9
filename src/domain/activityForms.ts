import type { CourseCard } from './courses'
import { minLengthIfAny, required } from './formRules'

export interface Rule {
  $message: string
  $validator(text: string): boolean
}

/** A text of an activity, as its dialog asks for it. */
export interface ActivityText {
  name: keyof CourseCard
  label: string
  /** Above it, in bold. */
  heading?: string
  hint?: string
  placeholder?: string
  /** It holds markup, and its length counts with that. */
  isRich?: boolean
  rules?: readonly Rule[]
  /** Its dialog draws it by itself. */
  isApart?: boolean
}

export const atLeast = (length: number, $message: string): Rule => ({
  ...minLengthIfAny(length),
  $validator: (text) => !text || text.length >= length,
  $message,
})

/** What is amiss with it. */
export const faultIn = ({ rules = [] }: Pick<ActivityText, 'rules'>, text?: unknown): string | undefined =>
  rules.find(({ $validator }) => !$validator(String(text ?? '')))?.$message

/** Words can stand around it. Storages can have a number in place of a name. */
const address = /https?:\/\/(?:www\.)?[-\w@:%.+~#=]{2,256}\.(?:[a-z]{2,}|\d{1,3})\b/

export const isAddress: Rule = {
  $message: 'A URL digitada não é válida\nVerifique se a URL contém http:// ou https:// no início',
  $validator: (text) => address.test(text),
}
export const isAddressIfAny: Rule = { ...isAddress, $validator: (text) => !text || address.test(text) }

const titleRules = [
  required('O título é obrigatório'),
  atLeast(3, 'O título deve possuir três ou mais caracteres'),
] as Rule[]

export const titleField: ActivityText = {
  name: 'title',
  label: 'Título',
  hint: 'Título para a atividade',
  rules: titleRules,
}

/** A paragraph of three characters has ten with its markup. */
export const descriptionField: ActivityText = {
  name: 'description',
  label: 'Descreva a atividade',
  hint: 'Justifique de forma clara os objetivos desta atividade',
  isRich: true,
  rules: [atLeast(10, 'A descrição deve possuir três ou mais caracteres')],
}

const textRules = (message: string): Rule[] => [
  required('O texto da atividade é obrigatório') as Rule,
  atLeast(10, message),
]

const addressField = {
  name: 'externalLink',
  placeholder: 'https://',
  rules: [isAddress],
} as const

export const videoAddress: ActivityText = {
  ...addressField,
  isApart: true,
  label: 'Inserir URL do vídeo',
  hint: 'URL da atividade',
}

export const audioFields: ActivityText[] = [
  titleField,
  descriptionField,
  { ...addressField, label: 'URL do áudio', hint: 'Insira uma URL de um arquivo de áudio válido.' },
]

export const fileAddress: ActivityText = {
  ...addressField,
  label: 'URL do arquivo',
  hint: 'Insira uma URL de um arquivo válido.',
  rules: [isAddressIfAny],
}

export const linkFields: ActivityText[] = [
  { ...titleField, label: 'Enunciado da atividade', hint: undefined, isRich: true },
  {
    ...descriptionField,
    rules: [required('A descrição é obrigatória') as Rule, ...descriptionField.rules!],
  },
  {
    ...addressField,
    label: 'Inserir URL',
    placeholder: 'https://www.escola.example',
    hint: 'URL da atividade',
  },
  { name: 'mentorGuidance', label: 'Orientação para o mentor', isRich: true },
]

export const guidanceFields: ActivityText[] = [
  titleField,
  {
    name: 'text',
    label: 'Texto da atividade',
    hint: 'Texto de orientação para o professor',
    isRich: true,
    rules: textRules('O texto da atividade deve possuir três ou mais caracteres'),
  },
]

export const presentationFields: ActivityText[] = [
  { ...titleField, isRich: true },
  { ...descriptionField, isRich: false, rules: [atLeast(10, 'Mínimo de 10 caracteres')] },
  {
    name: 'text',
    label: 'Texto de orientação para o professor',
    heading: 'Texto da atividade',
    rules: [required() as Rule, atLeast(3, 'Mínimo de 3 caracteres')],
  },
]

/** The first address in a text. */
export const addressIn = (text?: string | null): string =>
  /\bhttps?:\/\/[-\w+&@#/%?=~|!:,.;]*[-\w+&@#/%=~|]/i.exec(text ?? '')?.[0] ?? ''

export const embedFields: ActivityText[] = [
  titleField,
  {
    name: 'text',
    label: 'Descreva a atividade',
    hint: 'Insira a descrição aqui',
    isRich: true,
    rules: textRules('O texto da atividade deve possuir dez ou mais caracteres'),
  },
  {
    name: 'html',
    label: 'Inserir código',
    hint: 'Insira um código ou URL',
    rules: [
      required('Esse campo é obrigatório') as Rule,
      atLeast(10, 'Esse campo deve conter ao menos 10 caracteres'),
      {
        $message: 'O texto inserido deve conter uma URL válida',
        $validator: (text) => Boolean(addressIn(text)),
      },
    ],
  },
  {
    name: 'iframelyHtml',
    label: '',
    rules: [required('Simule o código antes de salvar') as Rule],
    isApart: true,
  },
]

/**
 * What was changed in a form over a stored record, without what was typed back: somebody else may write that next. A day that
 * is still to be picked is a change, too.
 */
export function withoutTypedBack<Fields extends object>(edits: Fields, stored: object = {}): Fields {
  const read = (name: string, value: unknown) =>
    JSON.stringify(value === '' && name !== 'publishedAt' ? null : (value ?? null))
  const isChanged = ([name, value]: [string, unknown]) =>
    read(name, value) !== read(name, stored[name as keyof object])
  return Object.fromEntries(Object.entries(edits).filter(isChanged)) as Fields
}

/** Its day is still to be picked while that is empty. */
export const hasPublishDate = ({ publishedAt }: CourseCard) => typeof publishedAt === 'string'
