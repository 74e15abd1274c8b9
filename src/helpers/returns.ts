const REST = 30_000

/** Signs of life, and how long nothing may have been done here before each of them tells that the user has come back. */
const signs: Record<string, number> = {
  askanew: 0,
  visibilitychange: 0,
  // From another window, and not from a dialog of the browser.
  focus: 1000,
  pointermove: REST,
  pointerdown: REST,
  keydown: REST,
}

/** Calls whenever the user comes back to this page: from another one, or to a device that stood open. */
export function onReturn(follow: () => void): () => void {
  let lastSign = Date.now()
  const notice = ({ type }: Event) => {
    const rest = Date.now() - lastSign
    lastSign = Date.now()
    if (!document.hidden && rest >= signs[type]) follow()
  }
  const places = Object.keys(signs).map((type) => [type === 'focus' ? window : document, type] as const)
  for (const [place, type] of places) place.addEventListener(type, notice, { passive: true })
  return () => {
    for (const [place, type] of places) place.removeEventListener(type, notice)
  }
}

/** Whoever presses the entry of the page that is open wants to see what is new there, as if they came back. */
export const askAnew = () => document.dispatchEvent(new Event('askanew'))

let returnedAt = 0
// It stands first, so that whatever is read on a return has begun after it.
if (typeof document !== 'undefined') onReturn(() => void (returnedAt = Date.now()))

/** When the user came back last. What was read before may be old. */
export const lastReturn = () => returnedAt
