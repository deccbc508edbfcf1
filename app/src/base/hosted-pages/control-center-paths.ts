import { parseAddress } from '@qiv/events/parse-address'
import { HOSTED_PAGES } from '../core/service-contract.ts'

/** The control center's pages that start a sign-in, and the provider that each one leads to. */
const signInProviders = new Map([
  ['/auth/twitch/start', 'https://id.twitch.tv'],
  ['/auth/twitch/login', 'https://id.twitch.tv'],
  ['/auth/kick/start', 'https://id.kick.com'],
  ['/auth/kick/login', 'https://id.kick.com'],
  ['/auth/youtube/start', 'https://accounts.google.com'],
  ['/auth/google/start', 'https://accounts.google.com'],
  ['/auth/tiktok/start', 'https://www.tiktok.com'],
  ['/auth/discord/start', 'https://discord.com'],
])

/** The provider's origin for a page that starts a sign-in, else an empty text. */
export function signInProvider(path: string): string {
  return signInProviders.get(path) ?? ''
}

export function isDesktopSignInPath(path: string): boolean {
  return signInProviders.has(path)
}

export function onOrigin(address: string, origin: string): boolean {
  return parseAddress(address)?.origin === origin
}

/** The page that "Sign out of this computer" leads to. */
export function asksForDesktopLogout(address: string, origin: string): boolean {
  const page = parseAddress(address)
  if (page?.origin !== origin || page.pathname !== HOSTED_PAGES.signIn) return false
  return page.searchParams.get('desktopLogout') === '1'
}
