import { getDocument, PDFWorker, type PDFDocumentProxy } from 'pdfjs-dist/legacy/build/pdf.mjs'
import Reader from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?worker'
import type { HttpResult } from '@/services/http'

/** The library can fetch the file as well, but not be stopped then without faults of its own. */
async function download(url: string, signal: AbortSignal): Promise<ArrayBuffer> {
  let status: number | undefined
  try {
    const response = await fetch(url, { signal })
    status = response.status
    if (response.ok) return await response.arrayBuffer()
  } catch {
    // There was no answer, or half of one.
  }
  throw { ok: false, status } satisfies HttpResult
}

/** Each document is read in a thread of its own, which ends with it. */
export function openPdf(url: string) {
  const port = new Reader()
  const downloading = new AbortController()
  let opened: PDFDocumentProxy | undefined

  async function open() {
    const data = await download(url, downloading.signal)
    return (opened = await getDocument({ data, worker: PDFWorker.fromPort({ port }) }).promise)
  }

  /** The script of the thread was out of reach. */
  const failure = new Promise<never>((_, reject) => {
    port.onerror = () => reject({ ok: false } satisfies HttpResult)
  })

  return {
    document: Promise.race([open(), failure]),
    /** Before it is open there is nothing to put away, and the thread would take the request for a fault. */
    async close() {
      downloading.abort()
      await opened?.destroy().catch(() => {})
      port.terminate()
    },
  }
}
