import dayjs from 'dayjs'
import 'dayjs/locale/pt-br'
import duration from 'dayjs/plugin/duration'
import relativeTime from 'dayjs/plugin/relativeTime'

dayjs.extend(duration)
dayjs.extend(relativeTime)
dayjs.locale('pt-br')

export type DateValue = Date | string | number | null | undefined

/** "há 3 dias" */
export function fromNow(date: DateValue): string {
  return date ? dayjs(date).fromNow() : ''
}
