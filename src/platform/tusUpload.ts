import { Upload, type DetailedError } from 'tus-js-client'
import type { HttpResult } from '@/services/http'
import { watchStandstill } from './connection'

export interface TusJob {
  file: File
  /** The place that the server has made for this file. */
  address: string
  name: string
  signal: AbortSignal
  onProgress(bytesSent: number): void
}

/** The host still listens to the connection that broke. */
const isTaken = (status?: number) => status === 409 || status === 423

/** Sends what the video host doesn't have yet. Where the line fails this rejects as a request does, and goes on when called again. */
export async function uploadToHost({ file, address, name, signal, onProgress }: TusJob): Promise<void> {
  // Once it was changed or removed, the browser can't read it any more, which looks like a broken line.
  await file.slice(0, 1).arrayBuffer()
  return new Promise<void>((resolve, reject) => {
    const stop = () => {
      upload.abort().catch(() => {})
      end(() => reject({ ok: false } satisfies HttpResult))
    }
    const standstill = watchStandstill(stop)
    const upload = new Upload(file, {
      uploadUrl: address,
      uploadSize: file.size,
      metadata: { filename: name, filetype: file.type },
      retryDelays: [0, 1000, 3000, 5000],
      // An earlier upload of this file would win over the address, and fill another place.
      storeFingerprintForResuming: false,
      onProgress(bytesSent) {
        standstill.moved()
        onProgress(bytesSent)
      },
      onSuccess: () => end(resolve),
      onError(error) {
        const { originalRequest, originalResponse } = error as DetailedError
        const status = originalResponse?.getStatus()
        // Without a request it is the file that can't be read.
        end(() =>
          reject(originalRequest ? { ok: false, status: isTaken(status) ? undefined : status } : error),
        )
      },
    })
    function end(settle: () => void) {
      standstill.end()
      signal.removeEventListener('abort', stop)
      settle()
    }
    signal.addEventListener('abort', stop)
    if (signal.aborted) stop()
    else upload.start()
  })
}
