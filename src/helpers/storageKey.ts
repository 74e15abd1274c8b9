/** What the storage calls the file at an address. Percent escapes stay. */
export const storageKey = (address: string): string =>
  // Files of the app's own host have addresses without one.
  new URL(address, 'https://storage').pathname.slice(1)
