import {
  getDocument,
  PDFDataRangeTransport,
  PDFWorker,
  type PDFDocumentProxy,
  type PDFPageProxy,
} from 'pdfjs-dist/legacy/build/pdf.mjs'
import Reader from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?worker'
import { persist } from '@/platform/connection'
import type { HttpResult } from '@/services/http'

/**
 * Each document is read in a thread of its own, which ends with it. Where the storage hands out parts of a file, the first
 * pages are there before the last ones. The library can fetch it as well, but not be stopped then without faults of its own.
 */
export function openPdf(url: string, limit: number | null) {
  const port = new Reader()
  const downloading = new AbortController()
  const { signal } = downloading
  let opened: PDFDocumentProxy | undefined

  async function download<T>(read: (response: Response) => Promise<T>, headers?: HeadersInit): Promise<T> {
    let status: number | undefined
    try {
      const response = await fetch(url, { signal, headers })
      status = response.status
      if (response.ok) return await read(response)
    } catch {
      // There was no answer, or half of one.
    }
    throw { ok: false, status } satisfies HttpResult
  }

  async function getPages(document: PDFDocumentProxy): Promise<PDFPageProxy[]> {
    opened = document
    const count = Math.min(limit ?? Infinity, document.numPages)
    return Promise.all(Array.from({ length: count }, (_, index) => document.getPage(index + 1)))
  }

  const pages = new Promise<PDFPageProxy[]>((resolve, reject) => {
    /** Hands on what comes, and fetches ahead of it what the first pages want. */
    async function readAlong({ headers, body }: Response) {
      const hasParts = headers.get('Accept-Ranges') === 'bytes' && !headers.has('Content-Encoding')
      const length = hasParts ? Number(headers.get('Content-Length')) : 0
      const file = new PDFDataRangeTransport(length, null)
      file.requestDataRange = (begin, end) => {
        const part = { Range: `bytes=${begin}-${end - 1}` }
        persist(signal, () => download((response) => response.arrayBuffer(), part)).then(
          (bytes) => file.onDataRange(begin, new Uint8Array(bytes)),
          reject,
        )
      }
      const worker = PDFWorker.fromPort({ port })
      getDocument({ range: file, disableRange: !length, worker }).promise.then(getPages).then(resolve, reject)
      const reader = body!.getReader()
      for (let next; !(next = await reader.read()).done;) file.onDataProgressiveRead(next.value)
      // Whoever waits for more hears of the end only when asking again.
      file.onDataProgressiveRead(new Uint8Array())
      file.onDataProgressiveDone()
    }
    download(readAlong).catch(reject)
    // The script of the thread was out of reach.
    port.onerror = () => reject({ ok: false } satisfies HttpResult)
  })

  return {
    pages,
    /** Before it is open there is nothing to put away, and the thread would take the request for a fault. */
    async close() {
      downloading.abort()
      await opened?.destroy().catch(() => {})
      port.terminate()
    },
  }
}
