import { Ability } from '@casl/ability'
import { shallowRef } from 'vue'

export interface PermissionRule {
  actions: string | string[]
  subject: string
}

const ability = shallowRef(new Ability())

/** What the signed-in user may do in the current institution. Without rules it refuses everything. */
export const appAbility = {
  replaceRules(rules: PermissionRule[]) {
    ability.value = new Ability(rules.map(({ actions, subject }) => ({ action: actions, subject })))
  },
  can: (action: string, subject: string) => ability.value.can(action, subject),
}

declare module 'vue' {
  interface ComponentCustomProperties {
    /** In templates: `v-if="$can('manage', 'User')"`. */
    $can: typeof appAbility.can
  }
}
