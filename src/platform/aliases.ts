import { hostLabel, replaceHostLabel } from '@/helpers/hosts'
import { settings } from './settings'

/** An institution that took a new alias is still called by its old address. */
export function moveFromRenamedAlias({ protocol, host } = location) {
  const renamed = new Map(
    settings.RENAMED_ALIASES.split(',').map((pair) => pair.split(':') as [string, string]),
  )
  const alias = renamed.get(hostLabel(host) ?? '')
  if (alias) location.replace(`${protocol}//${replaceHostLabel(host, alias)}`)
}
