import { toFrameAddress } from '@/services/writtenAddresses'

export interface Frame {
  address: string
  /** Its height, or its proportions. */
  size: { height: string } | { aspectRatio: string }
}

/** A frame has its own size, or fills an element that keeps the proportions by its padding. */
function sizeOf(frame: HTMLIFrameElement | null): Frame['size'] {
  for (let part: HTMLElement | null = frame; part; part = part.parentElement) {
    const [, share] = /([\d.]+)%/.exec(`${part.style.paddingTop} ${part.style.paddingBottom}`) ?? []
    if (Number(share)) return { aspectRatio: `100 / ${share}` }
    const height = /^[\d.]+px$/.exec(part.style.height)
    if (height) return { height: height[0] }
  }
  const [width, height] = [frame?.width, frame?.height].map(Number)
  if (height) return width ? { aspectRatio: `${width} / ${height}` } : { height: `${height}px` }
  return { aspectRatio: '16 / 9' }
}

/** The foreign page that stored markup shows, or an address leads to, if it is one. */
export function readFrame(source: string): Frame | undefined {
  const frame = new DOMParser().parseFromString(source, 'text/html').querySelector('iframe')
  const address = toFrameAddress(frame ? (frame.getAttribute('src') ?? '') : source)
  return address ? { address, size: sizeOf(frame) } : undefined
}
