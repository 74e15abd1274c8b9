import { EventBus } from 'quasar'
import type { UploadRelationship } from '@/domain/uploads'
import type { UploaderEvent } from '@/platform/shell'

/** What parts of the app tell each other that know nothing else of one another. */
export const eventBus = new EventBus<{
  'background-upload-success': (event: UploaderEvent) => void
  'background-upload-progress': (event: UploaderEvent) => void
  'background-upload-error': (event: UploaderEvent) => void
  /** Somebody jumps in a video; `seeked` once they have settled. */
  seeking: () => void
  seeked: () => void
  /** Asks for a video of the phone's camera, or of its library, and says where it goes. */
  'native-camera-new-video': (relationship?: UploadRelationship) => void
  'native-camera-pick-video': (relationship?: UploadRelationship) => void
}>()
