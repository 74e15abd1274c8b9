import type { RouteLocationNormalized, RouteLocationRaw } from 'vue-router'
import { appAbility } from '@/services/ability'
import { rootStore } from '@/store'

/** Says where to go instead; without an answer the page opens. */
export type Guard = (to: RouteLocationNormalized) => RouteLocationRaw | undefined

type Role = 'super_admin' | 'admin' | 'editor' | 'viewer' | 'gestor' | 'professor' | 'mentor'

/**
 * Each role stays (`true`), is refused (`false`) or goes to a path. `default` speaks for the roles that aren't listed
 * and for users without one; where it is missing, they are refused.
 */
export type RoleTable = Partial<Record<Role | 'default', boolean | string>>

type Area = 'course' | 'cycle' | 'channel'

/** Where the areas begin, in the order in which they stand in for each other. */
const landingPages: Record<Area, string> = { course: '/courses', cycle: '/processes', channel: '/channels' }

const { getters, dispatch } = rootStore

const isOpen = (area: Area) => Boolean(getters.getCurrentInstitution.settings?.[area])

function refuse(target: string): string {
  void dispatch('newAlert', {
    context: 'warning',
    html: 'Você não tem permissões para acessar essa página.',
  })
  return target
}

/** What the guards of a page and of those around it say, the outermost first. */
export function askGuards(to: RouteLocationNormalized): ReturnType<Guard> {
  for (const guard of to.matched.flatMap(({ meta }) => meta.guards ?? [])) {
    const target = guard(to)
    if (target) return target
  }
}

/** Keeps out of the areas that the institution has switched off. */
export function guardByArea(area: Area): Guard {
  return () => (isOpen(area) ? undefined : '/')
}

export function guardByAbility(action: string, subject: string): Guard {
  return () => (appAbility.can(action, subject) ? undefined : refuse('/processes'))
}

/** With `checkFeatures`, another area stands in for one that is switched off. */
export function guardByRole(table: RoleTable, checkFeatures = false): Guard {
  return () => {
    const decision = table[(getters.getRole ?? 'default') as Role] ?? table.default ?? false
    if (decision === true) return undefined
    if (decision === false) return refuse('/')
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
