/** The fields that have become different. Those that are gone are `undefined`. */
export const changesSince = <T extends object>(before: T, now: T): Partial<T> =>
  Object.fromEntries(
    Object.keys({ ...before, ...now })
      .map((key) => [key as keyof T, now[key as keyof T]] as const)
      .filter(([key, value]) => JSON.stringify(value) !== JSON.stringify(before[key])),
  ) as Partial<T>
