import { nameOfRecord } from '@/domain/people'
import type { GrowthProcess } from '@/store/modules/growthProcess'

/** Whose a process is. */
export const nameOf = ({ mentored }: GrowthProcess) => nameOfRecord(mentored)

/** The first record that stands in a relation to it, whether it came along or not. */
export const linkOf = ({ relationships }: GrowthProcess, name: string) =>
  [relationships?.[name]?.data ?? []].flat()[0]

/** A column of a table of processes. The name of a sortable one is what the server sorts by. */
export const column = (
  name: string,
  label: string,
  field: string | ((process: GrowthProcess) => unknown) = 'id',
  sortable = false,
) => ({ name, label, field, sortable, align: 'left' as const })
