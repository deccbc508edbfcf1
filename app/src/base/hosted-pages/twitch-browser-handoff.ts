import { parseAddress } from '@qiv/events/parse-address'
import { HOSTED_PAGES } from '../core/service-contract.ts'
import { onOrigin } from './control-center-paths.ts'

/** Providers refuse to sign anybody in inside an embedded page, so these links open in the system browser instead. */
const providers = new Map([
  ['/auth/twitch/start', { name: 'Twitch', flags: ['rewardRead', 'streamDetails'] }],
  ['/auth/kick/start', { name: 'Kick', flags: ['streamDetails'] }],
  ['/auth/youtube/start', { name: 'YouTube', flags: [] }],
])

const LONGEST_ID = 256
/** One click can cause several navigations; within this time they open the browser once. */
const ONE_CLICK = 1000

const blockedSentence = 'Choose the creator connected to this computer before opening platform permissions.'
const failedSentence =
  'Your browser could not open. Open Connection Center on the QIV website and keep your existing connection.'

export interface HandoffContext {
  /** The address of the document that the web view shows. */
  source: string
  /** The creator that this computer is connected to, or an empty text. */
  creatorId: string
  /** Whether the web view keeps its data where the control center's pages keep theirs. */
  controlCenter: boolean
}

export type HandoffTarget = 'none' | 'blocked' | { url: string; name: string }

function asksToLinkLogin(page: URL): boolean {
  return page.pathname === HOSTED_PAGES.signIn && page.searchParams.get('link') === '1'
}

function trusted(page: URL, origin: string, context: HandoffContext): boolean {
  const plain = page.protocol === 'https:' && !page.username && !page.password && !page.hash
  return plain && context.controlCenter && onOrigin(context.source, origin)
}

/** Decides about one address. The link that opens is always written anew, so nothing else travels to the browser. */
export function twitchBrowserTarget(raw: string, origin: string, context: HandoffContext): HandoffTarget {
  const page = parseAddress(raw)
  if (page?.origin !== origin) return 'none'
  if (asksToLinkLogin(page)) {
    return trusted(page, origin, context) ? { url: origin + HOSTED_PAGES.account, name: 'login' } : 'blocked'
  }
  const provider = providers.get(page.pathname)
  if (!provider) return 'none'

  const creatorId = (page.searchParams.get('creatorId') ?? '').trim()
  const guildId = (page.searchParams.get('guildId') ?? '').trim()
  const wellFormed = creatorId && creatorId.length <= LONGEST_ID && guildId.length <= LONGEST_ID
  const foreign = context.creatorId && context.creatorId !== creatorId
  if (!trusted(page, origin, context) || !wellFormed || foreign) return 'blocked'

  const query = new URLSearchParams({ guildId, creatorId })
  for (const name of provider.flags) if (page.searchParams.get(name) === '1') query.set(name, '1')
  return { url: `${origin}${page.pathname}?${query}`, name: provider.name }
}

function instruction(name: string): string {
  if (name === 'login') {
    return 'Your account opened in your browser. Sign in with the login you already use, choose Link another login, then return to Tavrin.'
  }
  return `Complete ${name} permissions in your browser, then return to Tavrin. If your browser asks you to sign in first, use the login you already use for QIV.`
}

export interface HandoffOptions {
  origin: string
  /** Read afresh at each use; it may throw once the web view is gone. */
  context(): HandoffContext
  open(url: string): Promise<void>
  status(sentence: string): void
  now?(): number
}

/** Answers true when it took the navigation over; every other navigation is left as it was. */
export type BrowserHandoff = (event: { preventDefault(): void }, raw: string) => boolean

/** Makes the hand-off for one web view. */
export function createTwitchBrowserHandoff(options: HandoffOptions): BrowserHandoff {
  const { origin, open, status, now = Date.now } = options
  let pending = false
  let last = ''
  let openedAt = Number.NEGATIVE_INFINITY

  function context(): HandoffContext {
    try {
      return options.context()
    } catch {
      return { source: '', creatorId: '', controlCenter: false }
    }
  }

  function sameCreator(creatorId: string): boolean {
    try {
      return options.context().creatorId === creatorId
    } catch {
      return false
    }
  }

  function justOpened(url: string): boolean {
    const since = now() - openedAt
    return url === last && since >= 0 && since < ONE_CLICK
  }

  async function openLater(url: string, creatorId: string): Promise<void> {
    try {
      // The navigation's own event must be answered first; what was true then may have changed by now.
      await Promise.resolve()
      const present = options.context()
      const unchanged = present.creatorId === creatorId && present.controlCenter
      if (unchanged && new URL(present.source).origin === origin) await open(url)
    } catch {
      last = ''
      if (sameCreator(creatorId)) status(failedSentence)
    } finally {
      pending = false
    }
  }

  return (event, raw) => {
    const present = context()
    const target = twitchBrowserTarget(raw, origin, present)
    if (target === 'none') return false
    event.preventDefault()
    if (target === 'blocked') {
      status(blockedSentence)
      return true
    }
    if (pending || justOpened(target.url)) return true
    pending = true
    last = target.url
    openedAt = now()
    status(instruction(target.name))
    void openLater(target.url, present.creatorId)
    return true
  }
}
