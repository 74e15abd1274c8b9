import type { CourseAttributes } from '@/domain/courses'

/** An author in the editor. They have no ids of their own. */
export interface Author {
  key: number
  name: string
  thumbUrl: string | null
  /** What the server has. */
  storedName: string
  /** Its field was left: by then it needs a name. */
  wasLeft?: boolean
}

let lastKey = 0

export const createAuthor = (): Author => ({ key: ++lastKey, name: '', thumbUrl: null, storedName: '' })

export const readAuthors = (instructors: CourseAttributes['instructors']): Author[] =>
  (instructors ?? []).map(({ name, thumbUrl = null }) => ({
    ...createAuthor(),
    name: name ?? '',
    thumbUrl,
    storedName: name ?? '',
  }))

export const lacksName = ({ name, storedName, wasLeft }: Author) =>
  !name.trim() && Boolean(storedName || wasLeft)

/** Who was added and is nobody yet isn't sent, and who has lost their name keeps the stored one. */
export const writeAuthors = (authors: readonly Author[]) =>
  authors
    .map(({ name, thumbUrl, storedName }) => ({ name: name.trim() || storedName, thumbUrl }))
    .filter(({ name, thumbUrl }) => name || thumbUrl)

/** Shows others. The fields that are there stay, for somebody may be typing in one. */
export function showAuthors(
  held: readonly Author[],
  instructors: NonNullable<CourseAttributes['instructors']>,
): Author[] {
  const rest = [...held]
  const listed = readAuthors(instructors).map((author) => {
    const place = rest.findIndex((one) => writeAuthors([one])[0]?.name === author.name)
    return place < 0 ? author : { ...rest.splice(place, 1)[0], thumbUrl: author.thumbUrl }
  })
  return [...listed, ...rest.filter((one) => !writeAuthors([one]).length)]
}
