export interface PlannedAnswer {
  status?: number
  body?: unknown
  /** In milliseconds. Without a status or a body the usual answer follows. */
  delay?: number
  /** What was asked is done at once, and answered after this. */
  until?: Promise<unknown>
  /** Ends the connection without an answer. */
  drop?: boolean
  /** The same, but what was asked has been done. */
  lose?: boolean
}

export interface RequestMatch {
  method?: string
  path: string | RegExp
}

/** What tests have planned for coming requests. Each plan serves one of them. */
export function createPlans() {
  const planned: { match: RequestMatch; answer: PlannedAnswer }[] = []
  return {
    add: (match: RequestMatch, answer: PlannedAnswer) => void planned.push({ match, answer }),
    take({ method, path }: { method: string; path: string }): PlannedAnswer {
      const index = planned.findIndex(
        ({ match }) =>
          (!match.method || match.method === method) &&
          (typeof match.path === 'string' ? match.path === path : match.path.test(path)),
      )
      return index < 0 ? {} : planned.splice(index, 1)[0].answer
    },
    reset: () => void (planned.length = 0),
  }
}
