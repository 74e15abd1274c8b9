export interface Navigator {
  /** What it gives back may be a promise that settles with the move. */
  go(path: string): unknown
  /** To the sign-in page, unless the page on screen needs no session. */
  goToSignIn(): void
  /** Mounts the routed page anew; the user goes home where it is now refused. */
  reload(): unknown
  /** The user goes home from a page that is now refused. Tells whether it is. */
  leaveRefused(): boolean
  /** Begins anew, in the session that the device holds now. */
  startOver(): void
}

let navigator: Navigator = {
  go() {},
  goToSignIn() {},
  reload() {},
  leaveRefused: () => false,
  startOver() {},
}
let move: unknown

/** How actions move the user; the router takes its place here at start-up. */
export const navigation = {
  go: (path: string): void => void (move = navigator.go(path)),
  /** Settles once the page that the user was last sent to is there, or can't be. */
  arrive: async (): Promise<void> => void (await move),
  goToSignIn: () => navigator.goToSignIn(),
  reload: (): void => void (move = navigator.reload()),
  leaveRefused: () => navigator.leaveRefused(),
  startOver: () => navigator.startOver(),
}

export function navigateWith(actual: Partial<Navigator>) {
  navigator = { ...navigator, ...actual }
}
