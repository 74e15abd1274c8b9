/**
 * Runs once its caller has paused, with what it was called with last:
 *
 *     data() { return { search: debounce((text: string) => this.load(text), 600) } }
 *     beforeUnmount() { this.search.cancel() }
 */
export function debounce<Args extends unknown[]>(run: (...args: Args) => unknown, pause: number) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let waiting: Args | undefined

  function cancel() {
    clearTimeout(timer)
    waiting = undefined
  }

  /** Runs at once what waits for the pause. */
  function flush() {
    const args = waiting
    cancel()
    if (args) run(...args)
  }

  function call(...args: Args) {
    clearTimeout(timer)
    waiting = args
    timer = setTimeout(flush, pause)
  }

  return Object.assign(call, { cancel, flush })
}
