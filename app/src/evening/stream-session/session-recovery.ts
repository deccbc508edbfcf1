/*
 * Turns reader states into advice, for one reader or for a whole session. The summary deals first
 * with what stops all chat, then sorts the platforms that are set up into connected, retrying and
 * needing attention, and joins a sentence for each group that has members.
 */
import type { PlatformId } from '../../base/core/platforms.ts'
import type { BridgeStatus, ChatReaderState } from '../../base/core/status.ts'
import { platformsSetUp, type TikTokSetup } from '../../chat/chat-readers/chat-platforms.ts'
import { waitsForStream } from '../../chat/chat-readers/resting-readers.ts'

const automatic = 'Reconnection is automatic. Check your internet connection if this continues.'

const nextSteps: Partial<Record<ChatReaderState, string>> = {
  off: 'Start this reader in Audience & Chat when ready.',
  connecting: automatic,
  reconnecting: automatic,
}

/** What the reader says of itself, and what the creator can do about it. */
export function readerRecoveryGuidance(state: ChatReaderState, detail = ''): string {
  // States without an entry, such as "unavailable", get the general advice to review the reader.
  const next =
    nextSteps[state] ??
    'Review this reader in Audience & Chat. Use Connection Center if the status asks you to repair setup.'
  return detail ? `${detail} ${next}` : next
}

export type RecoveryStatus = Pick<BridgeStatus, 'paired' | 'serverOnline' | 'connectedPlatforms' | 'readerHealth'> &
  TikTokSetup

const names: Partial<Record<PlatformId, string>> = {
  tiktok: 'Direct TikTok',
  twitch: 'Twitch',
  kick: 'Kick',
  youtube: 'YouTube',
}

/**
 * A platform without any reported state counts as needy, as does a reader that is off.
 */
function standing(state: ChatReaderState | undefined): 'ready' | 'retrying' | 'needy' {
  if (state === 'waiting' || state === 'receiving') return 'ready'
  return state === 'connecting' || state === 'reconnecting' ? 'retrying' : 'needy'
}

/** Where a session stands that the window has come back to. */
export function sessionRecoverySummary(status: RecoveryStatus, recapSaved: boolean): string {
  const { paired, serverOnline, readerHealth } = status
  const recap = recapSaved ? 'Your current recap is preserved.' : 'The session recap is being prepared.'
  // Pairing is checked before the server, so a computer that is both unpaired and offline is told
  // to connect first.
  if (!paired) return `${recap} Connect this computer in Connection Center to resume chat.`
  if (!serverOnline) {
    return `${recap} QIV is unreachable. Check your internet connection; chat will retry automatically.`
  }
  const platforms = platformsSetUp(status)
  if (platforms.length === 0) {
    return `${recap} No platforms connected. Open Connection Center to set up chat.`
  }
  // Readers that only wait for the stream are left out. If that is all of them, the summary is the
  // recap sentence alone.
  const told = platforms.filter((platform) => !waitsForStream(readerHealth[platform]))
  // A group without members has no key. With Twitch receiving and Kick reconnecting, needy is
  // undefined, and the filter below drops its sentence.
  const groups = Object.groupBy(told, (platform) => standing(readerHealth[platform]?.state))
  const listed = (some: readonly PlatformId[]) => some.map((platform) => names[platform] ?? platform).join(', ')
  const { ready, retrying, needy } = groups
  return [
    recap,
    ready && `Chat connected: ${listed(ready)}. Check incoming messages to confirm delivery.`,
    retrying && `Reconnecting automatically: ${listed(retrying)}.`,
    needy &&
      `Needs attention: ${listed(needy)}. Review Audience & Chat for reader status and Connection Center for setup.`,
  ]
    .filter(Boolean)
    .join(' ')
}
