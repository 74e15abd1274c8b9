import { settings } from '@/platform/settings'

const extensions = {
  office: ['doc', 'docx', 'ppt', 'pptx', 'txt', 'xls', 'xlsx'],
  pdf: ['pdf'],
  picture: ['gif', 'jpeg', 'jpg', 'png'],
}
export type FileKind = keyof typeof extensions | 'other'

/** By its name. */
export function fileKind(address: string): FileKind {
  const [, extension = ''] = /\.(\w+)([?#].*)?$/.exec(address.toLowerCase()) ?? []
  const kinds = Object.keys(extensions) as (keyof typeof extensions)[]
  return kinds.find((kind) => extensions[kind].includes(extension)) ?? 'other'
}

export const hasViewer = Boolean(settings.DOCUMENT_VIEWER_URL)

/** Where a service shows a document that browsers can't show by themselves; without one, the document. */
export const viewerAddress = (address: string) =>
  hasViewer
    ? `${settings.DOCUMENT_VIEWER_URL}/gview?${new URLSearchParams({ url: address, embedded: 'true' })}`
    : address
