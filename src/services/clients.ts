import { settings } from '@/platform/settings'
import { HttpClient, type HttpRequest } from './http'

function fillEmptyBody(request: HttpRequest): HttpRequest {
  // A browser sends no body with GET.
  return request.method === 'DELETE' && request.body === undefined ? { ...request, body: {} } : request
}

const options = {
  baseUrl: settings.API_URL,
  headers: { 'Content-Type': 'application/vnd.api+json', Accept: 'application/vnd.quenmar.v1' },
  transforms: [fillEmptyBody],
}

/** Serves sign-in, confirmations and the session check, always at the root of the API. */
export const authClient = new HttpClient(options)

/** Serves everything else: with the user's token, and under the current institution once there is one. */
export const apiClient = new HttpClient(options)

/** For the few calls of `apiClient` that don't belong to an institution. */
export const atRoot = { baseUrl: settings.API_URL }

/** For work that stays with the institution in which it was begun, wherever the user is by then. */
export const atInstitution = (id: number | string) => ({ baseUrl: `${settings.API_URL}/institutions/${id}` })
