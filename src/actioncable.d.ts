declare module '@rails/actioncable' {
  interface Listener {
    connected?(): void
    received?(message: unknown): void
  }
  interface Subscription {
    perform(action: string, data: object): boolean
    unsubscribe(): void
  }
  interface Consumer {
    subscriptions: { create(channel: object, listener: Listener): Subscription }
    connection: { reopen(): unknown }
    disconnect(): void
  }
  /** The address is asked for at each connection. */
  export function createConsumer(address: () => string): Consumer
}
