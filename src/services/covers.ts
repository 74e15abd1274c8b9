const addresses = import.meta.glob<string>('@/statics/channel/*.svg', {
  eager: true,
  import: 'default',
  query: '?url&no-inline',
})

/**
 * The address of the picture that a stored cover names, `/statics/channel/gallery-illustration-08.png`. The last part
 * alone counts; there is none for a name that the gallery doesn't know.
 */
export function getCoverPicture(path: string | null | undefined): string | undefined {
  const name = /([^/]+)\.png$/.exec(path ?? '')?.[1]
  return addresses[`/src/statics/channel/${name}.svg`]
}
