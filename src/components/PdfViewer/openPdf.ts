import { getDocument, PDFWorker } from 'pdfjs-dist/legacy/build/pdf.mjs'
import Reader from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?worker'

/** Each document is read in a thread of its own, which ends with it. */
export function openPdf(url: string) {
  const port = new Reader()
  const task = getDocument({ url, worker: PDFWorker.fromPort({ port }) })
  return {
    document: task.promise,
    close: () => void task.destroy().finally(() => port.terminate()),
  }
}
