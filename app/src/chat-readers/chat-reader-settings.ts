import type { Profile } from '../core/service-contract.ts'
import type { ChatReaderSettings } from './bridge.ts'

/** The reader's part of the assistant profile. What a profile doesn't say is as a new profile has it. */
export function chatReaderSettingsFromProfile(profile: Partial<Profile> = {}): ChatReaderSettings {
  const {
    chatReaderEnabled = false,
    readAllChat = true,
    rememberChat = false,
    chatRetentionDays = 7,
    chatCooldownSeconds = 5,
  } = profile
  return { chatReaderEnabled, readAllChat, rememberChat, chatRetentionDays, chatCooldownSeconds }
}
