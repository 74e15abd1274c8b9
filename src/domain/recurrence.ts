// The days of each year on which a cycle begins anew. The 15th of March is "--03-15".

const names =
  'Janeiro,Fevereiro,Março,Abril,Maio,Junho,Julho,Agosto,Setembro,Outubro,Novembro,Dezembro'.split(',')

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** As a select shows them. */
export const months = names.map((label, index) => ({ label, value: twoDigits(index + 1) }))

/** "01" and so on, as many as the month has in that year; none without a month. */
export function daysOf(month: string | null, year = new Date().getFullYear()): string[] {
  if (!month) return []
  const count = new Date(year, Number(month), 0).getDate()
  return Array.from({ length: count }, (_, index) => twoDigits(index + 1))
}

/** What becomes of the chosen day when another month is chosen. */
export const dayInMonth = (day: string | null, month: string | null): string | null =>
  daysOf(month).find((each) => each === day) ?? null

export const writeDate = (month: string, day: string): string => `--${month}-${day}`

export function readDate(date: string): { month: string; day: string } {
  const [month, day] = date.slice(2).split('-')
  return { month, day }
}

/** "15, MAR" */
export function dateLabel(date: string): string {
  const { month, day } = readDate(date)
  return `${day}, ${names[Number(month) - 1].slice(0, 3).toUpperCase()}`
}

/** A new date comes last. One that is changed keeps its place, or goes where the list has the other one already. */
export function putDate(dates: readonly string[], former: string | null, date: string): string[] {
  if (former === null) return [...dates, date]
  if (former === date) return [...dates]
  if (dates.includes(date)) return removeDate(dates, former)
  const place = dates.indexOf(former)
  return dates.map((each, index) => (index === place ? date : each))
}

/** Of two that are the same, one stays. */
export function removeDate(dates: readonly string[], date: string): string[] {
  const index = dates.indexOf(date)
  return dates.filter((_, each) => each !== index)
}
