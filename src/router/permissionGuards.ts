import type { RouteLocationNormalized } from 'vue-router'
import { appAbility } from '@/services/ability'
import { rootStore } from '@/store'
import { notPermitted } from '@/store/modules/alerts'

/** Where to go instead. Users who are refused read why. */
type Detour = string | { refusedTo: string }

/** Without a detour the page opens. */
export type Guard = (to: RouteLocationNormalized) => Detour | undefined

type Role = 'super_admin' | 'admin' | 'editor' | 'viewer' | 'gestor' | 'professor' | 'mentor'

/**
 * Each role stays (`true`), is refused (`false`) or goes to a path. `default` speaks for the roles that aren't listed
 * and for users without one; where it is missing, they are refused. Whoever has several is sent somewhere only if none of them
 * stays by its name, and refused only if all are.
 */
type RoleTable = Partial<Record<Role | 'default', boolean | string>>

type Area = 'course' | 'cycle' | 'channel'

/** Where the areas begin, in the order in which they stand in for each other. */
const landingPages: Record<Area, string> = { course: '/courses', cycle: '/processes', channel: '/channels' }

const isOpen = (area: Area) => Boolean(rootStore.getters.getCurrentInstitution.settings?.[area])

/** What the guards of a page and of those around it say, the outermost first. */
export function findDetour(to: RouteLocationNormalized): Detour | undefined {
  for (const guard of to.matched.flatMap(({ meta }) => meta.guards ?? [])) {
    const detour = guard(to)
    if (detour) return detour
  }
}

export function guardPage(to: RouteLocationNormalized): string | undefined {
  const detour = findDetour(to)
  if (typeof detour !== 'object') return detour
  void rootStore.dispatch('newAlert', notPermitted)
  return detour.refusedTo
}

/** Keeps out of the areas that the institution has switched off. */
export function guardByArea(area: Area): Guard {
  return () => (isOpen(area) ? undefined : '/')
}

export function guardByAbility(action: string, subject: string): Guard {
  return () => (appAbility.can(action, subject) ? undefined : { refusedTo: '/processes' })
}

/** With `checkFeatures`, another area stands in for one that is switched off. */
export function guardByRole(table: RoleTable, checkFeatures = false): Guard {
  return () => {
    const { getRoles } = rootStore.getters
    const roles = getRoles as Role[]
    const listed = roles.map((role) => table[role])
    const isOther = !roles.length || listed.includes(undefined)
    const decision = listed.includes(true) || listed.find(Boolean) || (isOther && table.default)
    if (decision === true) return undefined
    if (!decision) return { refusedTo: '/' }
    return checkFeatures ? resolveFeatureRoute(decision) : decision
  }
}

function resolveFeatureRoute(target: string): string {
  const areas = Object.keys(landingPages) as Area[]
  const area = areas.find((each) => landingPages[each] === target)
  if (!area || isOpen(area)) return target
  const other = areas.find(isOpen)
  return other ? landingPages[other] : '/user'
}
