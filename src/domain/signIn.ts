import { capitalizeFirst } from '@/helpers/stringHelpers'
import { nameFault } from './people'
import { cleanAddress, isValidEmail } from './validateSignUpFields'

export type LoginStage =
  | 'get_email'
  | 'set_email'
  | 'is_logged_in'
  | 'get_password'
  | 'set_password'
  | 'recover_password'
  | 'recover_email_sent'

/** What an institution lets its people sign in with. */
export type IdentifierKind = 'email' | 'login' | 'cpf'

export interface SignInUser {
  id?: number | null
  name?: string | null
  email?: string | null
  thumbUrl?: string | null
  accessToken?: string | null
}

export interface SignInForm {
  loginStage: LoginStage
  /** What the user signs in with; in `set_email` the address that the account lacks. */
  identifier: string
  /** In `set_password` the address that the account lacks. */
  email: string
  name: string
  /** The server knows the name. */
  hasName: boolean
  thumbUrl: string
  password: string
  confirmPassword: string
  passwordDirty: boolean
  /** The last attempt wasn't refused, or something has been typed since. */
  loginOk: boolean
  emailTaken: boolean
  currentUser: SignInUser | null
}

export const emptyForm = (): SignInForm => ({
  loginStage: 'get_email',
  identifier: '',
  email: '',
  name: '',
  hasName: false,
  thumbUrl: '',
  password: '',
  confirmPassword: '',
  passwordDirty: false,
  loginOk: true,
  emailTaken: false,
  currentUser: null,
})

export const MIN_PASSWORD_LENGTH = 6

const kindNames: Record<IdentifierKind, string> = { login: 'login', email: 'e-mail', cpf: 'CPF' }

/** Until the institution is known nobody is shut out. */
export const allKinds = Object.keys(kindNames) as IdentifierKind[]

export function identifierKinds(customLogin: readonly string[] = []): IdentifierKind[] {
  const kinds = customLogin.filter((kind): kind is IdentifierKind => Object.hasOwn(kindNames, kind))
  return kinds.length ? kinds : ['email']
}

export function isEmailOnly(kinds: IdentifierKind[]): boolean {
  return kinds.length === 1 && kinds[0] === 'email'
}

/** "login, e-mail ou CPF" */
function nameKinds(kinds: IdentifierKind[]): string {
  return kinds
    .map((kind) => kindNames[kind])
    .join(', ')
    .replace(/, ([^,]*)$/, ' ou $1')
}

export function identifierLabel(stage: LoginStage, kinds: IdentifierKind[]): string {
  return stage === 'set_email' || stage === 'set_password' ? 'E-mail' : capitalizeFirst(nameKinds(kinds))
}

export function isRecovering(stage: LoginStage): boolean {
  return stage === 'recover_password' || stage === 'recover_email_sent'
}

/** The page knows who is there, so it no longer asks. */
export function isIdentified({ loginStage }: SignInForm): boolean {
  return loginStage !== 'get_email' && loginStage !== 'set_email'
}

function lacksEmail({ currentUser }: SignInForm): boolean {
  return currentUser !== null && !currentUser.email
}

export type SignInField = 'identifier' | 'email' | 'name' | 'password' | 'confirmPassword'

/** The fields on screen, in their order; the first one takes the focus. */
export function shownFields(form: SignInForm): SignInField[] {
  switch (form.loginStage) {
    case 'get_email':
    case 'set_email':
      return ['identifier']
    case 'get_password':
      return ['password']
    case 'set_password': {
      const missing: SignInField[] = []
      if (lacksEmail(form)) missing.push('email')
      if (!form.hasName) missing.push('name')
      return [...missing, 'password', 'confirmPassword']
    }
    default:
      return []
  }
}

/** A refused attempt can be repeated at once, whatever the fields hold. */
export function canSubmit(form: SignInForm, kinds: IdentifierKind[]): boolean {
  const { loginStage, loginOk, name, hasName, password, confirmPassword } = form
  const [identifier, email] = [form.identifier, form.email].map(cleanAddress)
  if (!loginOk) return true
  switch (loginStage) {
    case 'get_email':
      return isEmailOnly(kinds) ? isValidEmail(identifier) : identifier !== ''
    case 'set_email':
      return isValidEmail(identifier)
    case 'get_password':
      return password !== ''
    case 'set_password':
      return (
        (hasName || nameFault(name, '') === undefined) &&
        password.length >= MIN_PASSWORD_LENGTH &&
        confirmPassword !== '' &&
        password.trim() === confirmPassword.trim() &&
        (!lacksEmail(form) || isValidEmail(email))
      )
    default:
      return true
  }
}

/** What is wrong with each field on screen. What no field can show stands under `form`. */
export function formErrors(form: SignInForm): Partial<Record<SignInField | 'form', string>> {
  const { loginStage, loginOk, emailTaken, name, password, confirmPassword, passwordDirty } = form
  const refusal = emailTaken
    ? 'Este e-mail já está cadastrado.'
    : loginOk
      ? undefined
      : 'Confira seu usuário de acesso ou contate o administrador da conta'

  if (loginStage !== 'set_password') {
    return { identifier: refusal, password: loginOk ? undefined : 'Confira sua senha de acesso' }
  }
  const isShort = passwordDirty && password.length < MIN_PASSWORD_LENGTH
  const isOther = passwordDirty && confirmPassword !== password
  return {
    [lacksEmail(form) ? 'email' : 'form']: refusal,
    name: nameFault(name, loginOk ? '' : 'Digite seu nome') || undefined,
    password: isShort ? `Sua senha deve conter pelo menos ${MIN_PASSWORD_LENGTH} caracteres` : undefined,
    confirmPassword: isOther ? 'Digite a senha novamente' : undefined,
  }
}

export const buttonTexts: Record<LoginStage, string> = {
  get_email: 'Continuar',
  set_email: 'Começar',
  is_logged_in: 'Entrar',
  get_password: 'Entrar',
  set_password: 'Criar perfil e começar',
  recover_password: 'Recuperar minha senha',
  recover_email_sent: 'E-mail enviado com sucesso',
}

/** The two lines above the form. */
export function introduction(
  { loginStage, name, hasName }: SignInForm,
  kinds: IdentifierKind[],
  institutionName: string,
): [string, string] {
  const greeting = name ? `Olá, ${name}.` : 'Olá, seja bem vindo!'
  if (isRecovering(loginStage)) {
    return [
      'Para recuperar sua senha',
      'precisamos verificar a sua identidade, enviaremos um e-mail de recuperação.',
    ]
  }
  if (loginStage === 'is_logged_in') return [greeting, 'Você já está logado.']
  if (loginStage === 'set_email') return [greeting, 'Falta pouco! Qual o seu e-mail?']
  if (hasName || loginStage === 'get_password') return [greeting, 'Digite sua senha:']
  if (loginStage === 'set_password') return ['Olá, seja bem vindo!', 'Vamos começar criando o seu perfil:']
  return [`Para acessar ${institutionName}`, `digite seu ${nameKinds(kinds)} cadastrado.`]
}

export type AccountDialog =
  'resendInvitationDialog' | 'blockedAccountDialog' | 'accountNotFoundDialog' | 'importedAccountDialog'

const accountDialogs: Record<number, AccountDialog> = {
  403: 'blockedAccountDialog',
  422: 'resendInvitationDialog',
}
const recoveryDialogs: Record<number, AccountDialog> = {
  ...accountDialogs,
  400: 'importedAccountDialog',
  424: 'accountNotFoundDialog',
}

/** The dialog that explains a refusal; without one the fields are marked. */
export function accountDialogFor(stage: LoginStage, status = 0): AccountDialog | undefined {
  return (isRecovering(stage) ? recoveryDialogs : accountDialogs)[status]
}

interface Refusal {
  code?: string
  source?: { pointer?: string }
}

export function isEmailTaken(errors: Refusal[] = []): boolean {
  return errors.some(({ code, source }) => code === 'taken' && source?.pointer?.includes('attributes/email'))
}

const TOO_OFTEN = 429

/** The server has looked at what was asked, and turned it down. */
export function isRefusal(status?: number): boolean {
  return status !== undefined && status < 500 && status !== TOO_OFTEN
}

/** Whether a try that failed may have done its work all the same. Who is told to wait was not listened to. */
export const mayHaveServed = ({ status }: { status?: number }): boolean =>
  status === undefined || status >= 500

/** The answer to a sign-up was lost, and the next try is refused. */
export const accountMayExist =
  'Sua conta pode já ter sido criada na tentativa anterior. Entre com a senha que você escolheu, ou com a que já usava.'

/** What to tell when nothing was refused: there was no answer, the server itself failed, or it was asked too often. */
export function outageText(status?: number): string {
  if (status === undefined) return 'Verifique sua conexão com a internet.'
  return status === TOO_OFTEN
    ? 'Foram muitas tentativas seguidas. Aguarde um pouco e tente novamente.'
    : 'O servidor não conseguiu responder. Tente novamente em instantes.'
}

/** What to tell where nothing that was typed is at fault. A refusal has no such text: fields and dialogs explain it. */
export function obstacleText(failure: unknown): string | undefined {
  if (failure instanceof Error) return 'Algo deu errado. Tente novamente em instantes.'
  const { status } = failure as { status?: number }
  return isRefusal(status) ? undefined : outageText(status)
}
