import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import { fetchInto } from '@/store/fetchInto'
import { send } from '@/store/send'
import type { StoreActions } from '@/store/typing'

export interface SchoolClass {
  id?: number
  name: string
}

interface State {
  classes: SchoolClass[]
}

const mutations = {
  setClasses: (state: State, classes: SchoolClass[]) => void (state.classes = classes),
}

/** The store module of a list that the server pages. */
const classes = {
  namespaced: true as const,
  belongsTo: 'institution' as const,
  state: (): State => ({ classes: [] }),
  mutations,
  actions: {
    fetchAll: fetchInto(mutations, 'setClasses', 'classes'),
    save(_: unknown, { id, name }: SchoolClass) {
      const body = { data: { type: 'classes', attributes: { name } } }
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
