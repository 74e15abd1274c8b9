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
  hint?: string
  placeholder?: string
  /** It holds markup, and its length counts with that. */
  isRich?: boolean
  rules?: Rule[]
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
const address = /https?:\/\/(?:www\.)?[-\w@:%.+~#=]{2,256}\.(?:[a-z]{2,6}|\d{1,3})\b/

export const isAddress: Rule = {
  $message: 'A URL digitada não é válida. Verifique se a URL contém http:// ou https:// no início',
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

export const guidanceFields: ActivityText[] = [
  titleField,
  {
    name: 'text',
    label: 'Texto da atividade',
    hint: 'Texto de orientação para o professor',
    isRich: true,
    rules: [
      required('O texto da atividade é obrigatório') as Rule,
      atLeast(10, 'O texto da atividade deve possuir três ou mais caracteres'),
    ],
  },
]

/** Its day is still to be picked while that is empty. */
export const hasPublishDate = ({ publishedAt }: CourseCard) => typeof publishedAt === 'string'
