import { apiClient } from '@/services/clients'
import type { HttpResult } from '@/services/http'
import { send } from '../send'

interface Message {
  body: string
  receiver: { id?: number | string | null }
}

export default {
  actions: {
    saveMessage(_: unknown, { body, receiver }: Message): Promise<HttpResult> {
      return send(apiClient.post('messages', { data: { attributes: { body, receiver_id: receiver.id } } }))
    },
  },
}
