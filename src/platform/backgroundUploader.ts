import { eventBus } from '@/services/eventBus'
import { crashReporter } from './crashReporter'
import { shell, type BackgroundUploader } from './shell'

/** Sends files while the app sleeps. There is one for the life of the page, and none outside the phone app. */
export let backgroundUploader: BackgroundUploader | undefined

/** Once the phone is ready. What the uploader tells goes out on the event bus. */
export function createBackgroundUploader() {
  if (!shell || backgroundUploader) return
  backgroundUploader = shell.createUploader()
  backgroundUploader.on('success', (event) => eventBus.emit('background-upload-success', event))
  backgroundUploader.on('progress', (event) => eventBus.emit('background-upload-progress', event))
  backgroundUploader.on('error', (event) => {
    crashReporter.notify(new Error(JSON.stringify(event)))
    eventBus.emit('background-upload-error', event)
  })
}
