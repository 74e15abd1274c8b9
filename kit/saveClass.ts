import { path } from '@/helpers/path'
import { apiClient } from '@/services/clients'
import { send } from '@/store/send'

export interface SchoolClass {
  id?: number
  name: string
}

/** In the app this is an action of the page's store module. */
export function saveClass({ id, ...attributes }: SchoolClass) {
  const body = { data: { type: 'classes', attributes } }
  return send(id ? apiClient.put(path`classes/${id}`, body) : apiClient.post('classes', body))
}
