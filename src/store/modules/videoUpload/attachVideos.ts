import type { UploadRelationship } from '@/domain/uploads'
import type { Dispatch, RootContext } from '../../typing'

interface Attached {
  id: number
}

/** What every action takes that puts videos somewhere. */
export interface Attachment {
  relationshipId: number | string
  newRelationship: Attached | Attached[]
  data?: Record<string, unknown>
  /** Of the place: the user may be in another one by now. */
  institutionId: number | string | null
}

/**
 * The actions that a relationship may name. The name comes from the device's storage, so no other one is dispatched.
 * Each enters with its module:
 *
 *     'evidence/saveVideos': (dispatch, attachment) => dispatch('evidence/saveVideos', attachment),
 */
export const attachActions: Record<string, (dispatch: Dispatch, attachment: Attachment) => Promise<unknown>> =
  {}

/** Puts videos where a relationship says. Rejects as that place does. */
export async function attachVideos(
  { getters, dispatch }: RootContext<object>,
  {
    relationship: { id, action, hasOne, data },
    videos,
    institutionId,
  }: { relationship: UploadRelationship; videos: Attached[]; institutionId?: number | string | null },
): Promise<void> {
  if (!Object.hasOwn(attachActions, action)) throw new Error(`No videos can be added by "${action}".`)
  const newRelationship = hasOne ? videos[0] : videos
  await attachActions[action](dispatch, {
    relationshipId: id,
    newRelationship,
    data,
    institutionId: institutionId ?? getters.getCurrentInstitution.id,
  })
}
