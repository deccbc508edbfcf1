import { request } from '../../base/core/bridge-table.ts'
import type { HelpAnswer, Profile } from '../../base/core/service-contract.ts'
import type { VoiceShoutout } from './shoutout-command.ts'

export interface VoiceCommandReply {
  response: string
  tavrinName?: string
  profile?: Partial<Profile>
}

export const voiceCommandsBridge = {
  /** Asks the service's help. `public`: the answer may be shown to viewers. */
  tavrinHelp: request<[question: string, audience: 'public' | 'private'], HelpAnswer>('tavrin:help'),
  /** What no command of this computer takes: the assistant answers with words. */
  voiceCommand: request<[transcript: string], VoiceCommandReply>('tavrin:voice-command'),
  /** Presents another channel in chat and on stream. */
  shoutout: request<[channel: VoiceShoutout], { message: string }>('tavrin:shoutout'),
}
