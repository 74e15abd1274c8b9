const addresses = import.meta.glob<string>('@/statics/sounds/*.mp3', {
  eager: true,
  import: 'default',
  query: '?url&no-inline',
})

/** Plays `NAME.mp3` once. Browsers refuse until the user has touched the page: then it stays quiet. */
export function playSound(name: string): void {
  const address = addresses[`/src/statics/sounds/${name}.mp3`]
  if (address) new Audio(address).play()?.catch(() => {})
}
