import { isPlatform } from '../../base/core/platforms.ts'
import type { Profile } from '../../base/core/service-contract.ts'
import { effectiveNaturalVoice, isNaturalVoice } from '../voices/natural-voice-choice.ts'
import type { SpeechQueueItem } from './speech-queue.ts'

/** The creator's choices as they stand now. */
export interface VoiceChoices {
  /** The voice for everything; may be one of an earlier release. */
  sharedVoice: string
  platformVoices?: Profile['platformVoices']
}

/** The voice and rate of one message. A platform's own voice counts only when it is one that can speak. */
export function speechVoiceFor(
  { platform = '', profile }: Pick<SpeechQueueItem, 'platform' | 'profile'>,
  { sharedVoice, platformVoices }: VoiceChoices,
): { voice: string; rate: number } {
  const assigned = isPlatform(platform) ? (profile.platformVoices ?? platformVoices)?.[platform] : undefined
  const own = isNaturalVoice(assigned?.voiceName) ? assigned : undefined
  return {
    voice: effectiveNaturalVoice(own?.voiceName, sharedVoice, profile.voiceName),
    rate: Number(own?.voiceRate ?? profile.voiceRate) || 1,
  }
}
