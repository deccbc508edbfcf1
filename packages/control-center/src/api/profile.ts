/*
 * Answers the requests that change a creator's chat reading and voice settings. Each endpoint
 * supplies a function that turns the request into the profile fields it may change, and a shared
 * wrapper merges them into the profile, saves it and returns the whole profile. Fields that an
 * endpoint does not name keep their values.
 */
import { askedChoice, askedFlag, askedText, askedWhole } from '../asked.ts'
import {
  boundedNumber,
  isRecord,
  PLATFORMS,
  type PlatformVoice,
  type Profile,
  record,
  text,
  type UnknownRecord,
} from '../contract.ts'
import type { Answers, Service } from '../service.ts'

const VOICE_NAME = 180

/** The chat settings of a profile that were asked for, refused in the creator's own terms when out of bounds. */
export const chatLengthOf = (asked: UnknownRecord): Pick<Profile, 'chatMaxLength'> => ({
  chatMaxLength: askedWhole(asked, 'chatMaxLength', 20, 500, 'Choose a whole number from 20 to 500 characters.'),
})

/**
 * The two fields are read together, so a request that turns remembering off must still name one of
 * the four allowed periods.
 */
export const retentionOf = (asked: UnknownRecord): Pick<Profile, 'rememberChat' | 'chatRetentionDays'> => ({
  rememberChat: askedFlag(asked, 'rememberChat'),
  chatRetentionDays: askedChoice(
    asked,
    'chatRetentionDays',
    [1, 7, 30, 90],
    'Choose 1, 7, 30 or 90 days for remembered chat.',
  ),
})

export const cooldownOf = (asked: UnknownRecord): Pick<Profile, 'chatCooldownSeconds'> => ({
  chatCooldownSeconds: askedWhole(
    asked,
    'chatCooldownSeconds',
    1,
    60,
    'Choose a whole number from 1 to 60 seconds between messages.',
  ),
})

/**
 * Anything that is not a record gives undefined, which voicesOf takes to mean that the platform
 * has no voice of its own.
 */
function voiceOf(value: unknown): PlatformVoice | undefined {
  if (!isRecord(value)) return undefined
  return {
    voiceName: text(value.voiceName, VOICE_NAME),
    voiceRate: boundedNumber(value.voiceRate, 0.5, 2, 1),
    voicePitch: boundedNumber(value.voicePitch, 0.5, 2, 1),
  }
}

function voicesOf(asked: UnknownRecord): Pick<Profile, 'platformVoices'> {
  const wanted = record(asked.platformVoices)
  // Only known platforms are looked up, so other keys in the request are ignored. The result
  // replaces the whole saved map: a platform left out of the request loses the voice it had.
  const voices = PLATFORMS.map((platform) => [platform, voiceOf(wanted[platform])]).filter(([, voice]) => voice)
  return { platformVoices: Object.fromEntries(voices) }
}

export function profileAnswers(
  service: Service,
): Answers<'chat/enable' | 'chat-length' | 'chat-reader-settings' | 'voice' | 'platform-voices'> {
  type Change = (asked: UnknownRecord) => Partial<Profile>
  type ProfileAnswer = Answers<'voice'>['voice']
  const changing =
    (change: Change): ProfileAnswer =>
    (asked, { creator }) => {
      // The change is worked out before the assignment, so a value that is refused leaves the
      // profile as it was, even when other fields in the request were fine.
      creator.profile = { ...creator.profile, ...change(asked) }
      service.keep()
      return { profile: creator.profile }
    }
  return {
    'chat/enable': changing(() => ({ chatReaderEnabled: true })),
    'chat-length': changing(chatLengthOf),
    'chat-reader-settings': changing((asked) => ({
      chatReaderEnabled: askedFlag(asked, 'chatReaderEnabled'),
      readAllChat: askedFlag(asked, 'readAllChat'),
      ...retentionOf(asked),
      ...cooldownOf(asked),
    })),
    voice: changing((asked) => ({ voiceName: askedText(asked, 'voiceName', VOICE_NAME) })),
    'platform-voices': changing(voicesOf),
  }
}
