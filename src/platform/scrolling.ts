/** How long the way takes. */
export const GLIDE = 700

/** The user has asked the device for less movement. */
export const isCalm = () => matchMedia('(prefers-reduced-motion: reduce)').matches

/** Moves the content of an element to `top`, slower towards the end. Whoever scrolls or presses something meanwhile stops it. */
export function glideTo(element: Element, top: number) {
  const from = element.scrollTop
  const way = top - from
  const start = performance.now()
  const isStill = isCalm()
  let isStopped = false
  const stop = () => void (isStopped = true)
  for (const event of ['wheel', 'pointerdown', 'keydown']) {
    element.addEventListener(event, stop, { once: true, passive: true })
  }

  function step(now: number) {
    if (isStopped) return
    const passed = isStill ? 1 : Math.min((now - start) / GLIDE, 1)
    element.scrollTop = from + way * (1 - (1 - passed) ** 3)
    if (passed < 1) requestAnimationFrame(step)
  }
  requestAnimationFrame(step)
}

/** What moves when one scrolls there. */
export function scrollerOf({ parentElement: box }: Element): Element | null {
  return box && !/auto|scroll/.test(getComputedStyle(box).overflowY) ? scrollerOf(box) : box
}

/** Something is about to come above what is being read: the answer, called afterwards, has that stay in its place. */
export function holdPlace(element: Element) {
  const { top } = element.getBoundingClientRect()
  return () => {
    const way = element.getBoundingClientRect().top - top
    // To stay where it is would end a smooth way that is under way.
    if (way && element.isConnected) scrollerOf(element)?.scrollBy(0, way)
  }
}
