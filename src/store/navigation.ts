export interface Navigator {
  go(path: string): void
  /** To the sign-in page, unless the page on screen needs no session. */
  goToSignIn(): void
  /** Mounts the routed page anew; the user goes home where it is now refused. */
  reload(): void
}

let navigator: Navigator = { go() {}, goToSignIn() {}, reload() {} }

/** How actions move the user; the router takes its place here at start-up. */
export const navigation: Navigator = {
  go: (path) => navigator.go(path),
  goToSignIn: () => navigator.goToSignIn(),
  reload: () => navigator.reload(),
}

export function navigateWith(actual: Navigator) {
  navigator = actual
}
