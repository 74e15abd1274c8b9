import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import type { Query } from '@/services/http'
import { rootStore } from '@/store'
import { send } from '@/store/send'

// What `entries/ListPage.vue` works with. In the app this is a getter and three actions of a store module.

export interface SchoolClass {
  id?: number
  name: string
}

export const getClasses = () => rootStore.getters['genericResources/getAll'] as unknown as SchoolClass[]

export const fetchClasses = (params: Query) =>
  rootStore.dispatch('genericResources/fetchAll', { type: 'classes', params })

export function saveClass({ id, name }: SchoolClass) {
  const body = { data: { type: 'classes', attributes: { name } } }
  return send(id ? apiClient.put(path`classes/${id}`, body) : apiClient.post('classes', body))
}

export const removeClass = (id: number) => send(apiClient.delete(path`classes/${id}`))
