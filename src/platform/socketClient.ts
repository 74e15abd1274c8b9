import { createConsumer } from '@rails/actioncable'

export interface SocketListener {
  /** There may have been messages that nobody has heard. */
  reconnected(): void
  received(message: unknown): void
}

export interface SocketSubscription {
  /** Tells the others. Without a connection that waits for the next one. */
  perform(action: string, data: object): void
  unsubscribe(): void
}

export type SocketClient = ReturnType<typeof openSocket>

/** The live line to the server. It comes back by itself, and repeats nothing of what was said meanwhile. */
export function openSocket(address: () => string) {
  const consumer = createConsumer(address)
  /** Left alone, it would wait for its next try. */
  const hurry = () => void (consumer.connection.isActive() || consumer.connection.reopen())
  window.addEventListener('online', hurry)
  return {
    subscribe(channel: string, place: object, { reconnected, received }: SocketListener): SocketSubscription {
      const waiting: [action: string, data: object][] = []
      let wasConnected = false
      const subscription = consumer.subscriptions.create(
        { channel, ...place },
        {
          connected() {
            if (wasConnected) reconnected()
            wasConnected = true
            for (const message of waiting.splice(0)) subscription.perform(...message)
          },
          received,
        },
      )
      return {
        perform: (...message) => void (subscription.perform(...message) || waiting.push(message)),
        unsubscribe: () => subscription.unsubscribe(),
      }
    },
    close() {
      window.removeEventListener('online', hurry)
      consumer.disconnect()
    },
  }
}
