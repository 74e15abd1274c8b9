import { extractYoutubeId } from '@/helpers/extractYoutubeId'

/** What a written address leads to: `escola.example/a` is a page, `ana@escola.example` a mailbox. */
export function toLinkAddress(written: string): string {
  const address = written.trim()
  if (/^(https?:|mailto:|tel:|#|\/(?!\/))/i.test(address)) return address
  if (/^[a-z][a-z\d+.-]*:(?!\d)/i.test(address)) return 'about:blank'
  return /^[^\s/@]+@[^\s/@]+\.[^\s/@]+$/.test(address) ? `mailto:${address}` : `http://${address}`
}

/** The player of a video, whose page people copy the address from; nothing where there can't be one. */
export function toVideoAddress(written: string): string | undefined {
  const address = written.trim().replace(/^(https?:)?(\/\/)?/i, 'https://')
  const youtube = /^https:\/\/([\w-]+\.)*(youtube(-nocookie)?\.com|youtu\.be)\//i.test(address)
  const id = youtube && extractYoutubeId(address.replace(/\/(shorts|live)\//i, '/embed/'))
  if (id) return `https://www.youtube.com/embed/${id}`
  // Behind the number of an unlisted video stands its key.
  const [, vimeo, key] = /^https:\/\/(?:www\.)?vimeo\.com\/(\d+)(?:\/(\w+))?/i.exec(address) ?? []
  if (vimeo) return `https://player.vimeo.com/video/${vimeo}${key ? `?h=${key}` : ''}`
  const drive = /^https:\/\/drive\.google\.com\/(?:file\/(?:u\/\d+\/)?d\/|open\?(?:.*&)?id=)([\w-]+)/i
  const [, file] = drive.exec(address) ?? []
  if (file) return `https://drive.google.com/file/d/${file}/preview`
  return URL.canParse(address) && /^[^/]+\/\/[^/]+\.[^/]+\/./.test(address) ? address : undefined
}
