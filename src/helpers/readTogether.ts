/**
 * Whoever asks for the same at once learns it from one request. Whoever asks later, or again, has one of their own.
 *
 *     const readOnce = readTogether()
 *     await Promise.all(changes.map(({ place }) => readOnce(place, () => read(place))))
 */
export function readTogether() {
  const reading = new Map<string, Promise<unknown>>()
  return <T>(place: string, read: () => Promise<T>): Promise<T> => {
    const known = reading.get(place) as Promise<T> | undefined
    if (known) return known
    const answer = read()
    const forget = () => void (reading.get(place) === answer && reading.delete(place))
    reading.set(place, answer)
    setTimeout(forget)
    // On a busy device the answer can be there before that.
    answer.then(forget, forget)
    return answer
  }
}
