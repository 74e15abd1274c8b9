import { Ability } from '@casl/ability'

export interface PermissionRule {
  actions: string | string[]
  subject: string
}

const ability = new Ability()

/** What the signed-in user may do in the current institution. Without rules it refuses everything. */
export const appAbility = {
  replaceRules(rules: PermissionRule[]) {
    ability.update(rules.map(({ actions, subject }) => ({ action: actions, subject })))
  },
  can: (action: string, subject: string) => ability.can(action, subject),
}
