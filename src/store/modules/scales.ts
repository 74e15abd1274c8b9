import { createScale, type Scale } from '@/domain/scales'
import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import { sendRemoval } from '../sharedRecords'
import { fetchInto } from '../fetchInto'
import { send } from '../send'
import type { RootContext } from '../typing'

interface State {
  scales: Scale[]
  /** The one that a dialog edits or a form shows. */
  scale: Scale
}

type Context = RootContext<State>
type Attributes = Scale['attributes']

const mutations = {
  setScales: (state: State, scales: Scale[]) => void (state.scales = [...scales]),
  setScale: (state: State, scale: Scale) => void (state.scale = { ...scale }),
  cleanScaleState: (state: State) => void (state.scale = createScale()),
  updateArrayScales(state: State, scale: Scale) {
    const known = state.scales.find(({ id }) => id === scale.id)
    if (known) Object.assign(known, scale)
    else state.scales.push(scale)
  },
  updateArrayScalesOnDelete(state: State, removedId: string) {
    state.scales = state.scales.filter(({ id }) => id !== removedId)
  },
}

/** Development scales, as the server writes them. */
export default {
  belongsTo: 'institution' as const,

  state: (): State => ({ scales: [], scale: createScale() }),

  getters: {
    getScales: (state: State) => state.scales,
    getScale: (state: State) => state.scale,
  },

  mutations,

  actions: {
    requestScales: fetchInto(
      mutations,
      'setScales',
      ({ data }) => data,
      () => ['scales', { include: 'rubrics' }],
    ),

    async addScale({ commit, dispatch }: Context, attributes: Attributes) {
      const data = { type: 'scales', attributes }
      const result = await send(apiClient.post<{ data: Scale }>('scales', { data }))
      commit('updateArrayScales', result.data.data)
      void dispatch('newAlert', { context: 'success', html: 'A escala foi criada sucesso.' })
      return result
    },

    /** Takes what was changed. */
    async updateScale(
      { state, commit, dispatch }: Context,
      { id, ...attributes }: Partial<Attributes> & { id: string },
    ) {
      const data = { type: 'scales', attributes, id }
      const result = await send(apiClient.put(path`scales/${id}`, { data }))
      const known = state.scales.find((scale) => scale.id === id) ?? createScale()
      commit('updateArrayScales', { ...data, attributes: { ...known.attributes, ...attributes } })
      void dispatch('newAlert', { context: 'success', html: 'A escala foi alterada com sucesso.' })
      return result
    },

    async deleteScale({ commit, dispatch }: Context, id: string) {
      const result = await sendRemoval(apiClient.delete(path`scales/${id}`))
      void dispatch('newAlert', { context: 'success', html: 'A escala foi apagada com sucesso.' })
      commit('updateArrayScalesOnDelete', id)
      return result
    },
  },
}
