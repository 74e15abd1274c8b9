// eslint-disable-next-line no-restricted-imports -- Here dates are written and compared for the whole tree.
import dayjs from 'dayjs'
import 'dayjs/locale/pt-br.js'
import relativeTime from 'dayjs/plugin/relativeTime.js'
import { capitalizeFirst } from './stringHelpers'

dayjs.extend(relativeTime)
dayjs.locale('pt-br')

export type DateValue = Date | string | number | null | undefined

const LIVE_SECONDS = 2 * 60 * 60

/** "há 3 dias" */
export function fromNow(date: DateValue): string {
  return date ? dayjs(date).fromNow() : ''
}

/** "05/03/2026" */
export function defaultBrazilianDate(date: DateValue): string {
  return date ? dayjs(date).format('DD/MM/YYYY') : ''
}

/** "2026-03-05", by the clock of the user. Without a date it is today. */
export const dayOf = (date?: DateValue): string => dayjs(date ?? undefined).format('YYYY-MM-DD')

/** "2025-10-05": the day so many months ago. */
export const dayMonthsAgo = (months: number): string => dayOf(dayjs().subtract(months, 'month').toDate())

/** "Mar 2026" */
export const monthAndYear = (date: DateValue): string => capitalizeFirst(dayjs(date).format('MMM YYYY'))

/** All months from that of one day to that of another, as "2026-03". */
export function monthsBetween(start: string, end: string): string[] {
  const months = []
  const last = dayjs(end).valueOf()
  for (let month = dayjs(start).startOf('month'); month.valueOf() <= last; month = month.add(1, 'month'))
    months.push(month.format('YYYY-MM'))
  return months
}

/** "em 3 dias": how long something takes. */
export const humanLength = (milliseconds: number): string => dayjs(milliseconds).from(0)

/** "05 de março de 2026" */
export function longDate(date: DateValue): string {
  return date ? dayjs(date).format('DD [de] MMMM [de] YYYY').toLowerCase() : ''
}

/** "05/03/2026 às 14:30" */
export function dateAndTime(date: DateValue): string {
  return date ? `${defaultBrazilianDate(date)} às ${formatedHour(date)}` : ''
}

/** "05/03/2026 - 14:30" */
export function dayAndHour(date: DateValue): string {
  return date ? `${defaultBrazilianDate(date)} - ${formatedHour(date)}` : ''
}

/** "Hoje", "Ontem", "05 de março" or, in another year, "05 de março de 2019". */
export function humanDate(date: DateValue): string {
  return date ? dayText(date) : ''
}

/** "Hoje, 14:30", "05 de março, 14:30" */
export function humanTime(date: DateValue): string {
  return date ? `${dayText(date)}, ${formatedHour(date)}` : ''
}

function dayText(date: DateValue): string {
  const days = diffDaysFromToday(date)
  if (days === 0) return 'Hoje'
  if (days === -1) return 'Ontem'
  return dayjs(date)
    .format(isThisYear(date) ? 'DD [de] MMMM' : 'DD [de] MMMM [de] YYYY')
    .toLowerCase()
}

/** "hoje", "ontem", "05 de Mar" or, in another year, "05 de Mar 2019". */
export function formatedDate(date: DateValue): string | null {
  if (!date) return null
  const days = diffDaysFromToday(date)
  if (days === 0) return 'hoje'
  if (days === -1) return 'ontem'
  const [day, month, year] = dayjs(date).format('DD MMM YYYY').split(' ')
  const label = `${day} de ${month[0].toUpperCase()}${month.slice(1)}`
  return isThisYear(date) ? label : `${label} ${year}`
}

/** "14:30" */
export function formatedHour(date: DateValue): string {
  return date ? dayjs(date).format('HH:mm') : ''
}

/** "Hoje, 14:30", "05 de Mar, 14:30" */
export function publishedAt(date: DateValue): string {
  const day = formatedDate(date)
  return day ? `${day[0].toUpperCase()}${day.slice(1)}, ${formatedHour(date)}` : ''
}

/** Whole days of the calendar, negative in the past. A missing date counts as today. */
export function diffDaysFromToday(date: DateValue): number {
  return date ? dayjs(date).startOf('day').diff(dayjs().startOf('day'), 'day') : 0
}

/** Whole spans of 24 hours until then, negative in the past. */
export const wholeDaysFromNow = (date: DateValue): number => dayjs(date).diff(dayjs(), 'day')

function isThisYear(date: DateValue): boolean {
  return dayjs(date).isSame(dayjs(), 'year')
}

/** Whole days, and what is left of the last one. */
function split(seconds: number) {
  const whole = Math.floor(seconds)
  return {
    d: Math.floor(whole / 86_400),
    h: Math.floor(whole / 3600) % 24,
    m: Math.floor(whole / 60) % 60,
    s: whole % 60,
  }
}

/** The average month, in days. */
const MONTH = 146_097 / 4800

/** The same, with whole months and years: 31 days are a month. */
export function splitLength(seconds: number) {
  const { d: days, ...rest } = split(seconds)
  const months = Math.floor(days / MONTH)
  return {
    years: Math.floor(months / 12),
    months: months % 12,
    days: days - Math.ceil(months * MONTH),
    ...rest,
  }
}

/** "01:15" or "01:02:05": days are left out. */
export function humanDuration(milliseconds: number): string {
  const { h, m, s } = split(milliseconds / 1000)
  return (h ? [h, m, s] : [m, s]).map((part) => String(part).padStart(2, '0')).join(':')
}

/** The largest units: "59s", "1m 30s", "2h 0m", "40d 1h 0m". */
export function secondsToHumanTime(seconds: number): string {
  const { d, h, m, s } = split(seconds)
  if (d) return `${d}d ${h}h ${m}m`
  if (h) return `${h}h ${m}m`
  return m ? `${m}m ${s}s` : `${s}s`
}

/** The same, from a month on without minutes: "2m 3d 5h", "1a 4d 2h". */
export function spentTime(seconds: number): string {
  const { years, months, days, h } = splitLength(seconds)
  if (years) return `${years}a ${days}d ${h}h`
  return months ? `${months}m ${days}d ${h}h` : secondsToHumanTime(seconds)
}

/** Broadcasts are said to be live for two hours. */
export function isLiveNow(secondsUntilStart: number): boolean {
  return secondsUntilStart <= 0 && secondsUntilStart > -LIVE_SECONDS
}

/** `past` says when a broadcast was that is over: "há 3 dias". */
export function getLiveLabel(secondsUntilStart: number, past: string): string {
  if (secondsUntilStart > 0) return `Ao vivo em ${secondsToHumanTime(secondsUntilStart)}`
  return isLiveNow(secondsUntilStart) ? 'Ao vivo agora' : `Transmitido ${past}`
}
