import { isValidEmail } from './validateSignUpFields'

/** What a field may hold, and what to say where it holds something else. An empty field breaks `required` alone. */
const rule = ($message: string, isRight: (text: string) => boolean) => ({
  $message,
  $validator: (value: string) => !value.trim() || isRight(value.trim()),
})

export const required = (message = 'Preencha este campo.') => ({
  $message: message,
  $validator: (value: string | boolean) => Boolean(typeof value === 'string' ? value.trim() : value),
})

export const email = rule('Insira um e-mail válido.', isValidEmail)

/** "12,5" is a number, too. */
export const readNumber = (text: string): number => Number(text.trim().replace(',', '.') || NaN)

export const between = (lowest: number, highest: number) =>
  rule(`Digite um número de ${lowest} a ${highest}.`, (text) => {
    const value = readNumber(text)
    return value >= lowest && value <= highest
  })

/** Blanks count. An empty field breaks this one, too. */
export const minLength = (length: number) => ({
  $message: `Mínimo de ${length} caracteres`,
  $validator: (value: string) => value.length >= length,
})

/** The same for a field that may be empty. */
export const minLengthIfAny = (length: number) => ({
  ...minLength(length),
  $validator: (value: string | null) => !value || value.length >= length,
})

export const maxLength = (length: number) =>
  rule(`No máximo ${length} caracteres.`, (text) => text.length <= length)

const refusals: Record<string, string> = {
  taken: 'Já está em uso.',
  blank: 'Preencha este campo.',
}

interface Refusal {
  code?: string
  source?: { pointer?: string }
}

/** What the server refused, by the name of the field: "/data/attributes/email" speaks of `email`. */
export function refusedFields(errors: Refusal[] = []): Record<string, string> {
  return Object.fromEntries(
    errors.flatMap(({ code = '', source }) => {
      const [, name] = /attributes\/(\w+)$/.exec(source?.pointer ?? '') ?? []
      return name ? [[name, refusals[code] ?? 'Confira este campo.']] : []
    }),
  )
}
