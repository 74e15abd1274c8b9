import { toCamelCase } from '@/helpers/stringHelpers'

function cpfCheckDigit(digits: string): number {
  const sum = [...digits].reduce(
    (total, digit, index) => total + Number(digit) * (digits.length + 1 - index),
    0,
  )
  const remainder = sum % 11
  return remainder < 2 ? 0 : 11 - remainder
}

export function isValidCpf(cpf: string): boolean {
  // Numbers of one repeated digit pass the check, but nobody has them.
  if (cpf.length < 11 || new Set(cpf).size === 1) return false
  const base = cpf.slice(0, 9)
  const first = cpfCheckDigit(base)
  return cpf.slice(9, 11) === `${first}${cpfCheckDigit(base + first)}`
}

const run = String.raw`[^\s<>()[\]\\.,;:@"]+`
const email = new RegExp(
  String.raw`^(${run}(\.${run})*|".+")@(\[\d{1,3}(\.\d{1,3}){3}\]|([a-z\d-]+\.)+[a-z]{2,})$`,
  'i',
)

/** An address or a login as it was meant: what is copied from chats and mails brings marks along that nobody sees. */
export const cleanAddress = (text: string): string =>
  text.replace(/\p{Default_Ignorable_Code_Point}/gu, '').trim()

export function isValidEmail(text: string): boolean {
  return email.test(text)
}

/** Names the top-level keys of a record anew; nested records stay as they are. */
export function camelizeKeys<T = Record<string, unknown>>(record: object): T {
  return Object.fromEntries(Object.entries(record).map(([key, value]) => [toCamelCase(key), value])) as T
}
