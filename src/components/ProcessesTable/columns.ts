import type { GrowthProcess } from '@/store/modules/growthProcess'

/** A column of a table of processes. The name of a sortable one is what the server sorts by. */
export const column = (
  name: string,
  label: string,
  field: string | ((process: GrowthProcess) => unknown) = 'id',
  sortable = false,
) => ({ name, label, field, sortable, align: 'left' as const })
