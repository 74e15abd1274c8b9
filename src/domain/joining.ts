/*
 * Judges what people type when they join by invitation or through a public cycle, and reads the
 * token and the refusals that go with it. The two form checks return one entry for each field,
 * undefined where nothing is wrong. Reading a token or a refusal gives undefined where nothing
 * usable is found.
 */
import { nameFault } from './people'
import { MIN_PASSWORD_LENGTH } from './signIn'
import { cleanAddress, isValidCpf, isValidEmail } from './validateSignUpFields'

/** What is wrong with each field, if anything. An empty text keeps the form from being sent and says nothing. */
export type Faults = Record<string, string | undefined>

export { accountMayExist, mayHaveServed } from './signIn'

type Typed<Field extends string> = Readonly<Record<Field, string>>

/**
 * An empty password isn't short, so that it gets the message for an empty field instead.
 */
const isShort = (password: string) => password !== '' && password.length < MIN_PASSWORD_LENGTH

export type InviteForm = Typed<'name' | 'password' | 'passwordConfirmation'>

export function inviteFaults({ name, password, passwordConfirmation }: InviteForm): Faults {
  // Length is judged before blankness: three spaces are too short, while six are long enough and
  // then count as empty.
  const judge = (text: string, whenEmpty: string) =>
    isShort(text) ? `Mínimo de ${MIN_PASSWORD_LENGTH} caracteres` : text.trim() ? undefined : whenEmpty
  // The texts are compared as typed, so 'segredo ' differs from 'segredo'. It shows only where the
  // confirmation has no fault of its own.
  const other = passwordConfirmation === password ? undefined : 'Verifique se as senhas estão iguais'
  return {
    name: nameFault(name, 'Digite seu nome'),
    password: judge(password, 'Digite uma senha'),
    passwordConfirmation: judge(passwordConfirmation, 'Digite sua senha novamente') ?? other,
  }
}

export type CycleForm = Typed<'name' | 'email' | 'cpf' | 'password' | 'group'>

export function cycleFaults({ name, email, cpf, password, group }: CycleForm): Faults {
  // The empty text is still a fault: a check for truthiness would miss it, so compare with
  // undefined.
  const needed = (text: string) => (text.trim() ? undefined : '')
  return {
    name: nameFault(name, ''),
    email: isValidEmail(cleanAddress(email)) ? undefined : 'Verifique se o e-mail é válido.',
    cpf: isValidCpf(cpf) ? undefined : 'Verifique se o CPF é válido.',
    password: isShort(password)
      ? `Sua senha deve ter no mínimo ${MIN_PASSWORD_LENGTH} caracteres.`
      : needed(password),
    group: needed(group),
  }
}

export interface PublicCycle {
  institution: string
  cycle: string
}

/** Reads the middle part of a public cycle's token. Nobody vouches for it, and both ids go into addresses. */
export function readCycleToken(token: string): PublicCycle | undefined {
  try {
    // The token uses the address-safe alphabet, which `atob` refuses, so "-" and "_" are turned
    // back into "+" and "/". Padding may be left out.
    const bytes = atob(token.split('.')[1].replace(/-/g, '+').replace(/_/g, '/'))
    // `atob` gives one character for each byte, so an "ã" arrives as two until the bytes are
    // decoded as UTF-8.
    const text = new TextDecoder().decode(Uint8Array.from(bytes, (byte) => byte.charCodeAt(0)))
    const { institution_id: institution, cycle_id: cycle } = JSON.parse(text)
    // Only digits with at least one above 0 pass, so 7 and '7' do, while 0, '1/users' and an
    // absent id don't. This keeps slashes and the like out of addresses.
    const isId = (value: unknown) => /^0*[1-9]\d*$/.test(String(value))
    return isId(institution) && isId(cycle)
      ? { institution: String(institution), cycle: String(cycle) }
      : undefined
  } catch {
    // A token without a middle part, broken base64, broken JSON and a null value all end here.
    return undefined
  }
}

interface Refusal {
  code?: string
  source?: { pointer?: string }
}

/** The field whose value somebody else has already. */
export function takenField(errors: Refusal[] = []): 'email' | 'cpf' | undefined {
  // Pointers are cut at each slash, so both '/data/attributes/email' and 'cpf/52998224725' yield
  // the field as a part of its own.
  const parts = errors
    .filter(({ code }) => code === 'taken')
    .flatMap(({ source }) => source?.pointer?.split('/') ?? [])
  // The first match wins: if both fields are taken, the one reported first is returned.
  return parts.find((part) => part === 'email' || part === 'cpf') as 'email' | 'cpf' | undefined
}
