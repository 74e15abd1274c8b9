import type { Sample } from './server'

export interface Resource {
  id: string
  type: string
  attributes: Record<string, unknown>
  relationships: Record<string, { data: unknown }>
}

interface Answer<Data> {
  status: number
  body: {
    data: Data
    included?: Resource[]
    links: { next: string | null }
    meta: Record<string, unknown>
    errors: { code?: string; source?: { pointer: string } }[]
    [member: string]: unknown
  }
}

/** Asks the API of a sample institution, as a test would in the place of the app. */
export function clientOf(sample: Sample, token?: string) {
  /** The body as it is. */
  async function send<Data = Resource>(method: string, path: string, content?: object) {
    const response = await fetch(path.startsWith('http') ? path : `${sample.url}/api/${path}`, {
      method,
      headers: token ? { Authorization: `Bearer ${token}` } : {},
      body: content && JSON.stringify(content),
    })
    const text = await response.text()
    return { status: response.status, body: text && JSON.parse(text) } as Answer<Data>
  }
  const call = <Data = Resource>(method: string, path: string, attributes?: object, type = 'users') =>
    send<Data>(method, path, attributes && { data: { type, attributes } })
  return {
    token,
    send,
    call,
    get: (path: string) => call('GET', path),
    list: (path: string) => call<Resource[]>('GET', path),
  }
}

export async function signIn(sample: Sample, login: string) {
  const attributes = { identifier: `${login}@escola.example`, password: 'aprender123' }
  const { body } = await clientOf(sample).call('POST', 'auth/login', attributes)
  return clientOf(sample, String(body.data.attributes.access_token))
}
