import { type PlatformId, platformNames, supportedSourcePlatforms } from '../../base/core/platforms.ts'
import type { Profile } from '../../base/core/service-contract.ts'
import type { BridgeStatus } from '../../base/core/status.ts'
import { isNaturalVoice } from './natural-voice-choice.ts'

/** The news in the header's line once the voice has loaded. */
export const VOICE_READY = "Your Tavrin's natural voice is ready."

/** How ready the voice is, for the creator. */
export function naturalVoiceReadinessText(status: Pick<BridgeStatus, 'naturalVoiceState'> | undefined): string {
  switch (status?.naturalVoiceState) {
    case 'ready':
      return '✓ Voice ready'
    case 'failed':
      return "Your voice couldn't get ready yet. It will try again when you preview it or when chat is read."
    case 'preparing':
      return 'Getting your voice ready…'
    default:
      return 'Your voice gets ready in the background before chat is read.'
  }
}

/** Which platforms speak with a voice of their own. `nameOf` gives nothing for a voice that isn't offered. */
export function activeAssignmentsText(
  voices: Profile['platformVoices'],
  nameOf: (voiceId: string) => string | undefined,
): string {
  const describe = (platform: PlatformId) => {
    const voiceName = voices[platform]?.voiceName
    if (!isNaturalVoice(voiceName)) return []
    return [`${platformNames[platform]}: ${nameOf(voiceName) ?? voiceName.replace(/^natural:/, '')}`]
  }
  const active = supportedSourcePlatforms.flatMap(describe)
  return active.length > 0
    ? `Active assignments — ${active.join(' · ')}.`
    : 'Unassigned platforms use the shared voice.'
}
