import { shallowRef } from 'vue'

export interface PermissionRule {
  actions: string | string[]
  subject: string
}

const rules = shallowRef<PermissionRule[]>([])

/** What the signed-in user may do in the current institution. Without rules it refuses everything. */
export const appAbility = {
  replaceRules(newRules: PermissionRule[]) {
    rules.value = newRules
  },
  /** "manage" stands for every action, "all" for every subject. */
  can: (action: string, subject: string) =>
    rules.value.some(
      (rule) =>
        [rule.actions].flat().some((granted) => granted === action || granted === 'manage') &&
        (rule.subject === subject || rule.subject === 'all'),
    ),
}

declare module 'vue' {
  interface ComponentCustomProperties {
    /** In templates: `v-if="$can('manage', 'User')"`. */
    $can: typeof appAbility.can
  }
}
