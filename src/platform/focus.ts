const controls = 'a[href], button, input, select, textarea, iframe, [contenteditable=true], [tabindex="0"]'
const texts = 'input, textarea, [contenteditable=true]'

export const controlsOf = (page: HTMLElement | null) => [
  ...(page?.querySelectorAll<HTMLElement>(controls) ?? []),
]

/** Nothing has it. A button that was disabled just now keeps it for another moment. */
export const isFocusLost = () => !document.activeElement || document.activeElement.matches('body, :disabled')

/** The link that led to a page is gone, and the focus with it: keyboards and screen readers go on from the new page. */
export function takeLostFocus(page: HTMLElement) {
  if (isFocusLost()) page.focus({ preventScroll: true })
}

/** Where the focus is, and what is around. */
export interface Place {
  /** The page or dialog; none where the focus was on nothing. */
  page: HTMLElement | null
  opener: HTMLElement
  /** The controls that the page had. */
  known: HTMLElement[]
  /** Of these, those before the opener, the nearest first. */
  before: HTMLElement[]
}

export function notePlace(): Place {
  const opener = document.activeElement as HTMLElement
  const page = opener.closest<HTMLElement>('main, nav, [role=dialog]')
  const known = controlsOf(page)
  const before = known.filter(
    (control) => opener.compareDocumentPosition(control) & Node.DOCUMENT_POSITION_PRECEDING,
  )
  return { page, opener, known, before: before.reverse() }
}

/**
 * Where a record was removed, its button is gone, too: what now stands in its place takes the focus, if nothing has it. That
 * is no text: another press of the same key would write into it.
 */
export function focusNear({ page, opener, known, before }: Place) {
  const stops = controlsOf(page)
  const neighbour = stops.indexOf(before.find((control) => control.isConnected)!)
  const give = (control: HTMLElement | null) => {
    if (isFocusLost()) control?.focus({ preventScroll: true })
    return !isFocusLost()
  }
  // What is gone, hidden or disabled doesn't take it. Where nothing follows, what was made meanwhile comes first.
  const after = stops.slice(neighbour + 1).filter((control) => !control.matches(texts))
  if ([opener, ...after].some(give)) return
  const made = stops.filter((control) => !known.includes(control))
  ;[...made, ...before, page].some(give)
}

/** For a dialog that hears the tab key: past its last control the first one follows; the browser would go on to its own. */
export function keepInside(event: KeyboardEvent) {
  const stops = controlsOf(event.currentTarget as HTMLElement).filter(
    (control) =>
      // A text that can be written in says -1, and takes part.
      (control.tabIndex >= 0 || control.isContentEditable) &&
      control.checkVisibility({ visibilityProperty: true }) &&
      !control.matches(':disabled, [inert] *'),
  )
  if (event.shiftKey) stops.reverse()
  const isAtStart = event.shiftKey && !stops.some((stop) => stop === event.target)
  if (event.defaultPrevented || !(isAtStart || event.target === stops.at(-1))) return
  event.preventDefault()
  stops[0]?.focus()
}
