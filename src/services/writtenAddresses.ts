import { settings } from '@/platform/settings'

/** A frame plays; it neither moves the page around it nor sees the app as its own. */
export const frameSandbox = 'allow-scripts allow-same-origin allow-popups allow-presentation'

/**
 * Where a frame leads, if to a foreign page. Old texts name players without a scheme or with that of the time; what runs on
 * this machine has no other.
 */
export function toFrameAddress(written: string): string | undefined {
  const address = written.trim().replace(/^(http:)?\/\/(?!127\.0\.0\.1[:/])/i, 'https://')
  const isForeign =
    /^https?:\/\//i.test(address) && URL.canParse(address) && new URL(address).host !== location.host
  return isForeign && !leavesSession(address) ? address : undefined
}

/** Of these hosts the players alone: other pages there can lead anywhere. */
const players =
  /^https:\/\/((\w+\.)?youtube(-nocookie)?\.com\/embed\/[\w-]+|player\.vimeo\.com\/video\/\d+|drive\.google\.com\/file\/(u\/\d+\/)?d\/[\w-]+\/preview)\/?([?#]|$)/

/** Whether a frame can be shown as if it were part of the text. */
export function isPlayer(address: string): boolean {
  const { host, href } = new URL(address)
  return players.test(href) || settings.PLAYER_HOSTS.split(',').includes(host)
}

/** The hosts of all institutions differ in their first label. */
const domainOf = (host: string) => host.replace(/^[^.]*\./, '')

const isOwnHost = (host: string) =>
  domainOf(host) === domainOf(location.host) || `.${host}`.endsWith(`.${settings.WEB_DOMAIN}`)

/** Right behind the host or "#", or as the page that another one leads on to. */
const sessionRoute = /(\/\/[^/]+|#|=)[./]*(logout|sso|recovery|(mobile\/)?invite)(?![\w-])/i

/** Whether a link signs its reader out, or leads into the session of somebody else. */
export function leavesSession(address: string): boolean {
  if (!URL.canParse(address, location.href)) return false
  const { host, href } = new URL(address, location.href)
  const plain = href.replace(/%([2-7][\da-f])/gi, (_, code) => String.fromCharCode(parseInt(code, 16)))
  return isOwnHost(host) && sessionRoute.test(plain)
}

/** A link that somebody has written, as others get it. */
export const linkToShow = (link?: string): string | undefined =>
  link === undefined || leavesSession(link) ? undefined : link
