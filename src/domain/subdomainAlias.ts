/** Whether an institution can have the name that was typed; unknown where nobody could be asked. */
export type Availability = 'checking' | 'free' | 'taken' | 'unknown'

/** What stands against a name under which an institution wants to be reached. */
export function aliasFault(alias: string, availability?: Availability): string | undefined {
  if (!alias) return 'Sub-domínio não pode ser vazio.'
  if (alias.length < 3) return 'Escolha um sub-domínio com pelo menos 3 caracteres.'
  if (alias.startsWith('-')) return 'Sub-domínio deve começar com uma letra ou um número.'
  if (availability === 'unknown') return 'Não foi possível verificar se o sub-domínio está disponível.'
  if (availability === 'taken') {
    return 'Sub-domínio que você digitou já está sendo utilizado e não pode ser cadastrado novamente.'
  }
}
