import type { PlatformId } from '../../base/core/platforms.ts'
import type { HealthState } from '../../base/core/service-contract.ts'
import type { ChatReaderState } from '../../base/core/status.ts'

export interface ConnectionSummaryInput {
  platform: PlatformId
  paired: boolean
  online: boolean
  /** The creator linked this platform. */
  configured: boolean
  /** What the service found out about the platform. A field that is missing was never checked. */
  authorization?: HealthState
  chat?: HealthState
  liveDetection?: HealthState
  /** This computer's chat reader. */
  reader?: ChatReaderState
  /** Another computer of the creator's reads it. */
  elsewhere?: boolean
  tiktokSource?: string
  /** Direct TikTok is observing the creator's LIVE page. */
  bridgeConnected?: boolean
}

export interface ConnectionSummary {
  state: string
  help: string
  ready: boolean
}

const lostAccess: readonly (HealthState | undefined)[] = [
  'permission_missing',
  'permissions_missing',
  'authorization_missing',
  'reconnect_needed',
]

/** Whether the creator has to authorize the platform again. No other reading means that. */
export function accessIsLost({ authorization, chat }: Pick<ConnectionSummaryInput, 'authorization' | 'chat'>): boolean {
  return authorization === 'reconnect_needed' || lostAccess.includes(chat)
}

function waiting(state: string, help: string): ConnectionSummary {
  return { state, help, ready: false }
}

function tiktokSummary({ tiktokSource, bridgeConnected }: ConnectionSummaryInput): ConnectionSummary {
  if (tiktokSource === 'direct' && bridgeConnected) {
    return {
      state: 'Connected',
      help: 'Direct TikTok is observing your LIVE page. Browser identities and delivery completeness remain unverified.',
      ready: true,
    }
  }
  return waiting(
    'Needs attention',
    'Save your Direct TikTok handle and start Dazivo Dirududov. Open the TikTok window if sign-in is required.',
  )
}

/**
 * One platform's state in a label and a sentence. The order of the questions matters: an outage, a reader that still
 * recovers or a missing reading must never look like lost access, which would send the creator to authorize again.
 */
export function connectionSummary(input: ConnectionSummaryInput): ConnectionSummary {
  const { chat, reader } = input
  if (!input.paired) {
    return waiting('Connect this computer', 'Sign in with your existing QIV account and connect this computer first.')
  }
  if (!input.online) {
    return waiting(
      'Service unavailable',
      'QIV cannot be reached from this app. Check your internet and refresh status; keep your saved platform access.',
    )
  }
  if (input.platform === 'tiktok') return tiktokSummary(input)
  if (!input.configured) {
    return waiting('Not connected', 'Connect only the platforms you use. Your other connections stay saved.')
  }
  if (input.liveDetection === 'server_setup_missing' || chat === 'server_setup_missing') {
    return waiting(
      'Needs attention',
      'QIV service configuration needs attention. Contact support; reconnecting this platform will not fix it.',
    )
  }
  if (accessIsLost(input)) {
    return waiting(
      'Needs attention',
      'Review this platform’s controls below. Authorize again only if they report missing or revoked access.',
    )
  }
  if (input.elsewhere) {
    return waiting('Read elsewhere', 'Nothing is wrong, and you do not need to reconnect for this state.')
  }
  if (reader === 'reconnecting' || reader === 'unavailable') {
    return waiting(
      'Status unavailable',
      'The chat reader is recovering or unavailable. Refresh status before changing saved access.',
    )
  }
  if (reader === 'waiting' || chat === 'ready_when_live') {
    return waiting(
      'Waiting for stream',
      'Saved access is present. Start a public stream with chat enabled; you do not need to reconnect for this state.',
    )
  }
  if (chat === 'ready') {
    return {
      state: 'Connected',
      help: 'Chat permission is ready. Start Dazivo Dirududov when streaming; delivery still depends on the channel and enabled settings.',
      ready: true,
    }
  }
  return waiting(
    'Status unavailable',
    'Saved access is present, but current readiness is not confirmed. Refresh status; this alone is not a reason to reconnect.',
  )
}
