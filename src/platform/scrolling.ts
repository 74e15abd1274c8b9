const DURATION = 700

/** The user has asked the device for less movement. */
export const isCalm = () => matchMedia('(prefers-reduced-motion: reduce)').matches

/** Moves the content of an element to `top`, slower towards the end. Whoever scrolls meanwhile stops it. */
export function glideTo(element: Element, top: number) {
  const from = element.scrollTop
  const way = top - from
  const start = performance.now()
  const isStill = isCalm()
  let isStopped = false
  const stop = () => void (isStopped = true)
  for (const event of ['wheel', 'touchstart', 'keydown']) {
    element.addEventListener(event, stop, { once: true, passive: true })
  }

  function step(now: number) {
    if (isStopped) return
    const passed = isStill ? 1 : Math.min((now - start) / DURATION, 1)
    element.scrollTop = from + way * (1 - (1 - passed) ** 3)
    if (passed < 1) requestAnimationFrame(step)
  }
  requestAnimationFrame(step)
}
