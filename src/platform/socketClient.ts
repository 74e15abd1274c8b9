import { createConsumer } from '@rails/actioncable'

interface SocketListener {
  /** It hears what is said from now on. After a break there was something that nobody has heard. */
  connected(): void
  received(message: unknown): void
}

export type SocketClient = ReturnType<typeof openSocket>

/** The live line to the server. It comes back by itself, and repeats nothing of what was said meanwhile. */
export function openSocket(address: () => string) {
  const consumer = createConsumer(address)
  /** Left alone, it would wait for its next try, or trust a line that has been dead since. */
  const hurry = () => void consumer.connection.reopen()
  window.addEventListener('online', hurry)
  return {
    subscribe: (channel: string, place: object, listener: SocketListener) =>
      consumer.subscriptions.create({ channel, ...place }, listener),
    close() {
      window.removeEventListener('online', hurry)
      consumer.disconnect()
    },
  }
}
