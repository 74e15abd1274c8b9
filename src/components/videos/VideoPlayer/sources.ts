import type { VideoRecord } from '@/domain/videos'

export interface Rendition {
  url: string
  /** "480p", or "auto" where there is only one. */
  label: string
  /** Its height; none for "auto". */
  resolution: number
}

/** A video's renditions, or its own address alone. */
export function getSources(url: string, renditions?: VideoRecord['multiRez'] | null): Rendition[] {
  if (!renditions?.length) return [{ url, label: 'auto', resolution: 0 }]
  return renditions.map(({ url, label }) => ({ url, label, resolution: parseInt(label) }))
}

/** What comes nearest to a resolution. */
export function pickSource(sources: Rendition[], resolution: number): Rendition {
  const distance = (source: Rendition) => Math.abs(source.resolution - resolution)
  return sources.reduce((best, source) => (distance(source) < distance(best) ? source : best))
}
