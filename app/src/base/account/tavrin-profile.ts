/*
 * Builds a complete profile from any value, so that its readers needn't check single fields.
 * `normalizeProfile` opens the record once and hands the nested parts to the helpers, which set
 * limits and defaults of their own. Fields it doesn't name are left behind.
 */
import { boundedNumber, flag, list, listed, record, text, texts, wholeNumber } from '../core/normalize.ts'
import { supportedSourcePlatforms } from '../core/platforms.ts'
import type { ModerationSettings, PlatformVoice, Profile, VoiceDialectRule } from '../core/service-contract.ts'

const MOST_WORDS = 2000
const MOST_RULES = 500
const LONGEST_WORD = 100
const LONGEST_PERSONALITY = 4000

/**
 * Serves a platform's voice as well as the profile's own, whose three fields lie at the top level
 * of the record. Rate and pitch range from 0.5 to 2, with 1 as the fallback.
 */
function normalizeVoice(value: unknown): PlatformVoice {
  const { voiceName, voiceRate, voicePitch } = record(value)
  return {
    voiceName: text(voiceName, 180),
    voiceRate: boundedNumber(voiceRate, 0.5, 2, 1),
    voicePitch: boundedNumber(voicePitch, 0.5, 2, 1),
  }
}

export function normalizePlatformVoices(value: unknown): Profile['platformVoices'] {
  const voices = record(value)
  // A platform without an entry stays absent instead of getting a default voice, so it can be told
  // from one that has a voice of its own.
  const chosen = supportedSourcePlatforms.filter((platform) => voices[platform])
  return Object.fromEntries(chosen.map((platform) => [platform, normalizeVoice(voices[platform])]))
}

function normalizeModeration(value: unknown): ModerationSettings {
  const said = record(value)
  return {
    mode: listed(said.mode, ['off', 'recommend', 'automatic'], 'recommend'),
    blockLinks: flag(said.blockLinks),
    filterRepeatedCharacters: flag(said.filterRepeatedCharacters),
    filterExcessiveCaps: flag(said.filterExcessiveCaps),
    filterBlockedWords: flag(said.filterBlockedWords),
    trustedUsers: texts(said.trustedUsers, MOST_WORDS, LONGEST_WORD),
    blockedWords: texts(said.blockedWords, MOST_WORDS, LONGEST_WORD),
    customBlockedWords: texts(said.customBlockedWords, MOST_WORDS, LONGEST_WORD),
  }
}

/**
 * A rule without a heard phrase could match nothing and gives undefined. An empty intended phrase
 * is kept, and a rule that doesn't say whether it is enabled counts as enabled.
 */
function normalizeDialectRule(value: unknown): VoiceDialectRule | undefined {
  const { heardPhrase, intendedPhrase, enabled } = record(value)
  const rule = { heardPhrase: text(heardPhrase, LONGEST_WORD), intendedPhrase: text(intendedPhrase, LONGEST_WORD) }
  return rule.heardPhrase ? { ...rule, enabled: flag(enabled, true) } : undefined
}

/** Seconds that no creator can have chosen say nothing of what was meant. */
function secondsBetweenMessages(value: unknown): number {
  // `Number` reads numeric text, but it also turns null into 0, which the lower bound then
  // refuses: '9' gives 9, while null, 2.5 and 61 give 5.
  const seconds = Number(value)
  return Number.isInteger(seconds) && seconds >= 1 && seconds <= 60 ? seconds : 5
}

/** The creator's assistant profile as the service or the local cache holds it. */
export function normalizeProfile(value: unknown): Profile {
  const said = record(value)
  return {
    ...normalizeVoice(said),
    platformVoices: normalizePlatformVoices(said.platformVoices),
    chatReaderEnabled: flag(said.chatReaderEnabled),
    readAllChat: flag(said.readAllChat, true),
    rememberChat: flag(said.rememberChat),
    chatRetentionDays: listed(Number(said.chatRetentionDays), [1, 7, 30, 90], 7),
    chatCooldownSeconds: secondsBetweenMessages(said.chatCooldownSeconds),
    chatMaxLength: wholeNumber(said.chatMaxLength, 20, 500, 200),
    moderation: normalizeModeration(said.moderation),
    personality: text(said.personality, LONGEST_PERSONALITY),
    wakePhrase: text(said.wakePhrase, LONGEST_WORD),
    dialectRules: list(said.dialectRules, MOST_RULES, normalizeDialectRule),
  }
}
