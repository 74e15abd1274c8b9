import type { EvidenceComment, EvidenceVideo } from '@/domain/evidenceComments'
import type { ApiIdentifier } from '@/services/http'
import type { NormalizedIndex, NormalizedRecord } from '@/services/jsonApi'

const idsOf = ({ relationships }: NormalizedRecord, name: string): string[] =>
  [relationships?.[name]?.data ?? []].flat().map(({ id }: ApiIdentifier) => id)

export const byMoment = (one: EvidenceComment, other: EvidenceComment) =>
  one.attributes.commentedAt - other.attributes.commentedAt

export function readComment(record: NormalizedRecord, { users, criteria }: NormalizedIndex) {
  const touched = idsOf(record, 'criteria').sort((one, other) => Number(one) - Number(other))
  const author = users?.[idsOf(record, 'author')[0]]
  return {
    ...record,
    author,
    criteria: touched.flatMap((id) => criteria?.[id] ?? []),
  } as unknown as EvidenceComment
}

/** Takes time in proportion to what the answer holds. */
export function readVideos(index: NormalizedIndex): EvidenceVideo[] {
  const { videos = {}, comments = {} } = index
  const read = Object.values(videos).map((video) => {
    const found = idsOf(video!, 'comments').flatMap((id) => comments[id] ?? [])
    return { ...video, comments: found.map((comment) => readComment(comment, index)).sort(byMoment) }
  }) as unknown as EvidenceVideo[]
  const time = ({ attributes }: EvidenceVideo) => Date.parse(attributes.createdAt)
  return read.sort((one, other) => time(one) - time(other))
}
