/** Something on the page that a button saves, and that would be lost with the page. */
export interface Work {
  isUnsaved(): boolean
  /** It outlasts the page, and is there again with its form. */
  isKept?(): boolean
  /** Resolves with whether the page may go. */
  ask(): Promise<boolean>
}

const works = new Set<Work>()

const unsaved = () => [...works].filter((work) => work.isUnsaved())

export const hasUnsavedWork = () => unsaved().length > 0

/** Before the browser reloads or closes the page, it asks by itself. */
const warn = (event: BeforeUnloadEvent) => void (hasUnsavedWork() && event.preventDefault())

export function holdWork(work: Work) {
  works.add(work)
  window.addEventListener('beforeunload', warn)
}

export function releaseWork(work: Work) {
  works.delete(work)
  if (!works.size) window.removeEventListener('beforeunload', warn)
}

export async function mayLeavePage(): Promise<boolean> {
  for (const work of unsaved()) if (!(await work.ask())) return false
  return true
}

/** For what leads away without an address, such as a menu that changes the institution: it asks as links do. */
export async function leavePage(leave: () => unknown) {
  if (!(await mayLeavePage())) return
  // What is left of it was given up.
  dropWork()
  await leave()
}

/** It can't be saved any more, and holds the page no longer. Tells whether anything is lost. */
export function dropWork(): boolean {
  const isLost = unsaved().some((work) => !work.isKept?.())
  works.forEach(releaseWork)
  return isLost
}
