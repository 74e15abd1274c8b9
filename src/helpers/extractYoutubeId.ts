/** The id of the video that a link leads to, in any of the forms that people copy; false where there is none. */
export function extractYoutubeId(link?: string | null): string | false {
  const [, id] = link?.replace(/[<>]/g, '').match(/(?:vi\/|v=|\/v\/|youtu\.be\/|\/embed\/)([\w-]*)/) ?? []
  return id ?? false
}
