import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import { rootStore } from '@/store'
import { send } from '@/store/send'

// What `entries/ListPage.vue` works with. In the app this is a getter and two actions of a store module.

export interface SchoolClass {
  id?: number
  name: string
}

export const getClasses = () =>
  rootStore.getters['genericResources/getAll'] as unknown as Required<SchoolClass>[]

export const fetchClasses = () => rootStore.dispatch('genericResources/fetchAll', { type: 'classes' })

export async function saveClass({ id, name }: SchoolClass) {
  const body = { data: { type: 'classes', attributes: { name } } }
  await send(id ? apiClient.put(path`classes/${id}`, body) : apiClient.post('classes', body))
  await fetchClasses()
}
