import type { Profile } from '../../base/core/service-contract.ts'
import type { ChatReaderSettings } from './bridge.ts'

/** The reader's part of the assistant profile. What is missing has the value of a new profile. */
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
