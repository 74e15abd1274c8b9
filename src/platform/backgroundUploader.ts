import type { UploadQueueItem } from '@/domain/uploads'
import { eventBus } from '@/services/eventBus'
import { crashReporter } from './crashReporter'
import { shell, type BackgroundUploader, type UploaderEvent } from './shell'

/** Sends files while the app sleeps. There is one for the life of the page, and none outside the phone app. */
export let backgroundUploader: BackgroundUploader | undefined

/** Once the phone is ready. What the uploader tells goes out on the event bus; its ends are noted first: nobody may be there to hear them. */
export function createBackgroundUploader() {
  if (!shell || backgroundUploader) return
  backgroundUploader = shell.createUploader()
  backgroundUploader.on('success', async (event) => {
    await note(event, { hasArrived: true })
    eventBus.emit('background-upload-success', event)
  })
  backgroundUploader.on('progress', (event) => eventBus.emit('background-upload-progress', event))
  backgroundUploader.on('error', async (event) => {
    crashReporter.notify(new Error(JSON.stringify(event)))
    await note(event, { status: 'error' })
    eventBus.emit('background-upload-error', event)
  })
}

const note = ({ id }: UploaderEvent, outcome: Partial<UploadQueueItem>) =>
  import('./keptUploads').then(({ noteOutcome }) => noteOutcome(id, outcome), console.error)
