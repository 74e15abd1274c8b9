import { onlyProcessOf, processesOf, type ListedCycle } from './cycleLists'
import type { CycleAttributes, CycleMeta } from './cycles'
import { cycleEndText, stopText } from './processes'
import { humanDate } from '@/helpers/dates'

const labels = { welcome: 'Bem vindo', cycles: 'Ciclos de formação', channels: 'Canais' }

/** A card of the dashboard. */
export type WidgetKey = keyof typeof labels

const keys = Object.keys(labels) as WidgetKey[]

/** Those that there are for somebody: what an area that is switched off would show leads nowhere. */
export function offeredWidgets(
  settings: { cycle?: boolean; channel?: boolean } | null,
  isViewer: boolean,
): { key: WidgetKey; label: string }[] {
  const isOffered = { welcome: true, cycles: settings?.cycle && isViewer, channels: settings?.channel }
  return keys.filter((key) => isOffered[key]).map((key) => ({ key, label: labels[key] }))
}

/** The hidden ones, once this one is shown or hidden. It is one list for all institutions: the others stay as they are. */
export const hideWidget = (hidden: readonly string[], changed: WidgetKey, isHidden: boolean): WidgetKey[] =>
  keys.filter((key) => (key === changed ? isHidden : hidden.includes(key)))

interface Followed {
  attributes: Pick<CycleAttributes, 'status' | 'scheduledTo'>
  meta?: Pick<CycleMeta, 'percentualProgress' | 'userRole'>
}

const startOf = ({ attributes: { scheduledTo } }: Followed) =>
  scheduledTo ? new Date(scheduledTo).getTime() : Number.MAX_VALUE

/** The earliest first, and those without a date last. */
export const byDate = (one: Followed, other: Followed) => startOf(one) - startOf(other)

/** "Iniciará dia 05 de março", "Ciclo interrompido", or "40.0% finalizado" */
export function cycleStateText({ attributes: { status, scheduledTo }, meta }: Followed): string {
  if (status === 'locked' && scheduledTo) return `Iniciará dia ${humanDate(scheduledTo)}`
  // Whoever mentors or manages it goes on, though their own process there has stopped.
  if (meta?.userRole === 'mentored' && stopText(status)) return cycleEndText(status, null)
  return `${(meta?.percentualProgress ?? 0).toFixed(1)}% finalizado`
}

/**
 * To the user's process where there is only one, and else to all that there is of the cycle. Whoever has none yet begins it in
 * the list.
 */
export function cyclePath(cycle: ListedCycle & { id: string }): string {
  if (cycle.meta?.userRole === 'mentored' && !processesOf(cycle).length) return '/processes/mentored'
  const only = onlyProcessOf(cycle)
  return only ? `/cycle/${only}` : `/processes?cycleId=${cycle.id}`
}
