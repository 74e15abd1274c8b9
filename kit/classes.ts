import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import { fetchInto } from '@/store/fetchInto'
import { send } from '@/store/send'
import type { StoreActions } from '@/store/typing'

export interface SchoolClass {
  id?: number
  name: string
  email?: string
  seats?: number | null
  open?: boolean
}

interface State {
  classes: SchoolClass[]
}

const mutations = {
  setClasses: (state: State, classes: SchoolClass[]) => void (state.classes = classes),
}

/** The store module of a list that the server pages. */
const classes = {
  namespaced: true,
  belongsTo: 'institution' as const,
  state: (): State => ({ classes: [] }),
  mutations,
  actions: {
    fetchAll: fetchInto(mutations, 'setClasses', 'classes'),
    /** The server takes its own attributes alone, not whatever else a record holds. */
    save(_: unknown, { id, name, email, seats, open }: SchoolClass) {
      const body = { data: { type: 'classes', attributes: { name, email, seats, open } } }
      return send(id ? apiClient.put(path`classes/${id}`, body) : apiClient.post('classes', body))
    },
    remove: (_: unknown, { id }: SchoolClass) => send(apiClient.delete(path`classes/${id!}`)),
  },
}

export default classes

// Modules of the app need no such line: `areas.ts` lists them.
declare module '@/store/typing' {
  interface RootActions extends StoreActions<{ classes: typeof classes }> {}
}
