import { settings } from '@/platform/settings'
import { HttpClient, type HttpResult } from '@/services/http'
import { ask } from '../send'

interface Preview {
  type: string
  html?: string
}

/** The service is none of ours: it hears of no user. */
const client = new HttpClient({ baseUrl: settings.IFRAMELY_URL, headers: {} })

/** How foreign pages are embedded. */
export default {
  namespaced: true as const,
  belongsTo: 'institution' as const,
  actions: {
    /** Rejects for a page that can only be linked to, too. */
    async fetch(_: object, { url }: { url: string }): Promise<HttpResult<Preview> & { data: Preview }> {
      const query = { url, key: settings.IFRAMELY_API_KEY, omit_script: 'true' }
      const result = await ask(client.get<Preview>('api/oembed', query))
      if (result.data.type === 'link') throw result
      return result
    },
  },
}
