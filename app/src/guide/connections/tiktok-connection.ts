/*
 * Answers what the creator can do on TikTok by hand, in the same shape as the other guidance.
 * Deleting gets a fixed answer, replies and moderation depend on the pairing, the service and the
 * direct connection, and chat gets undefined.
 */
import type { BridgeStatus } from '../../base/core/status.ts'
import type { CapabilityGuidance, PlatformFeature } from './platform-guidance.ts'

const instructions: Partial<Record<PlatformFeature, string>> = {
  replies: 'Tick “Include TikTok” beside your message. It is sent as the account that is signed in on TikTok.',
  timeoutBan: 'Mute or block a viewer in the options of their message, as the account that is signed in on TikTok.',
}

const onTikTokAlone: CapabilityGuidance = {
  state: 'Not available in QIV',
  help: 'A message can only be deleted on TikTok itself.',
  ready: false,
  setup: false,
}

/** What the assistant never does on TikTok by itself, but the creator can from their chat. */
export function tiktokByHand(feature: PlatformFeature, status: BridgeStatus): CapabilityGuidance | undefined {
  // Answered before the status is looked at, because no connection changes it.
  if (feature === 'deleteMessages') return onTikTokAlone
  const help = instructions[feature]
  // Undefined means there is nothing to add, either because the feature has no instruction or
  // because the computer isn't paired or the service is away.
  if (!help || !status.paired || !status.serverOnline) return undefined
  const ready = status.directTikTok.connected
  return { state: ready ? 'From your chat' : 'While your LIVE is being read', help, ready, setup: false }
}
