/**
 * Saves what is written once the writer pauses, one request at a time. A value names its record, for the editor may have
 * gone on to another one:
 *
 *     data() { return { names: autosave((group: Group) => this.editGroup(group), 2000) } }
 *     onInput(name: string) { this.names.change({ id: this.id, name }) }
 *     beforeUnmount() { void this.names.flush() }
 */
export function autosave<T>(save: (value: T) => Promise<unknown>, pause: number) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let unsent: [T] | undefined
  let writing: Promise<unknown> = Promise.resolve()

  async function write() {
    if (!unsent) return
    const [value] = unsent
    unsent = undefined
    await save(value)
  }

  /** Sends at once what waits for the pause. Settles when it is saved, or rejects as `save` does. */
  function flush(): Promise<unknown> {
    clearTimeout(timer)
    return (writing = writing.then(write, write))
  }

  return {
    change(value: T) {
      unsent = [value]
      clearTimeout(timer)
      timer = setTimeout(() => void flush(), pause)
    },
    flush,
    /** Something newer than the last request has been written: its answer mustn't replace that. */
    hasUnsent: () => unsent !== undefined,
  }
}
