import { request } from '../../base/core/bridge-table.ts'
import type { PlatformId } from '../../base/core/platforms.ts'
import type { PlatformVoice } from '../../base/core/service-contract.ts'
import type { BridgeStatus } from '../../base/core/status.ts'
import type { OfferedVoice } from './natural-voice-catalog.ts'

export interface SystemSpeechAnswer {
  preparationMs: number
  /** The voice had begun to speak and then ended early. */
  interrupted?: boolean
}

export const voicesBridge = {
  /** One piece of speech as a WAV file. Any voice id is taken; what isn't in the catalog speaks as the default voice. */
  speakNatural: request<[text: string, voiceId: string, rate: number], Uint8Array>('tavrin:speak-natural'),
  /** Ends all speech under way, and forgets what was prepared. */
  stopSpeaking: request<[], true>('tavrin:stop-speaking'),
  /** Answers once the natural voice can speak. */
  installNaturalVoices: request<[], BridgeStatus>('tavrin:install-natural-voices'),
  naturalVoices: request<[], OfferedVoice[]>('tavrin:natural-voices'),
  setDesktopVoice: request<[voiceId: string], BridgeStatus>('tavrin:set-desktop-voice'),
  setPlatformVoices: request<[voices: Partial<Record<PlatformId, PlatformVoice>>], BridgeStatus>(
    'tavrin:set-platform-voices',
  ),
  /**
   * Speaks aloud with a Windows voice. These voices have no pitch, so that value is ignored.
   * Nothing in the app calls it yet.
   */
  speakSystem: request<[text: string, voiceId: string, rate: number, pitch: number], SystemSpeechAnswer>(
    'tavrin:speak-system',
  ),
  /** The same as a WAV file, for an output of its own. Nothing in the app calls it yet. */
  speakSystemAudio: request<[text: string, voiceId: string, rate: number], Uint8Array>('tavrin:speak-system-audio'),
}
