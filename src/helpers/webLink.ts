/** An address that somebody else wrote, if it leads to a page or a file. One that would act, `javascript:` for one, doesn't. */
export const webLink = (address?: string): string | undefined =>
  address && /^(https?:\/)?\//i.test(address) ? address : undefined
