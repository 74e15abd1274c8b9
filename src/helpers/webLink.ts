/** An address that somebody else wrote, if it leads to a page or a file. One that would act, `javascript:` for one, doesn't. */
export const webLink = (address?: string): string | undefined =>
  address && /^(https?:\/)?\//i.test(address) ? address : undefined

/** The address that somebody has typed. Words can stand before it. */
export const linkIn = (written?: string | null): string | undefined =>
  /https?:\/\/.+/i.exec(written ?? '')?.[0].trim()
