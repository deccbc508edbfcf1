import { parseAddress } from './parse-address.ts'

/** Where the platforms keep the pictures of their emotes. No other address is ever loaded for a chat line. */
const LONGEST_ADDRESS = 2000
export const twitchPictureHost = 'static-cdn.jtvnw.net'
const twitchPath = /^\/emoticons\/v2\/[A-Za-z0-9_-]{1,128}\/default\/dark\/1\.0$/
const tiktokDomains = ['tiktokcdn.com', 'tiktokcdn-us.com', 'tiktokcdn-eu.com', 'ttwstatic.com']

const trusted: Readonly<Record<string, (address: URL) => boolean>> = {
  twitch: ({ host, pathname, search }) => host === twitchPictureHost && twitchPath.test(pathname) && !search,
  // `host` holds the port unless it is the usual one, so an address on another port never matches.
  tiktok: ({ host }) => tiktokDomains.some((domain) => host === domain || host.endsWith(`.${domain}`)),
}

/** The picture's address in its normal form when it lies on the platform's own host, else nothing. */
export function emotePictureUrl(platform: string, raw: unknown): string | undefined {
  const isTrusted = Object.hasOwn(trusted, platform) ? trusted[platform] : undefined
  if (!isTrusted || typeof raw !== 'string' || raw.length > LONGEST_ADDRESS) return undefined
  const address = parseAddress(raw)
  if (address?.protocol !== 'https:' || address.username || address.password || address.hash) return undefined
  return isTrusted(address) ? address.href : undefined
}
