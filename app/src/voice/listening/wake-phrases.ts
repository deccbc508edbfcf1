import { isRecord } from '../../base/core/normalize.ts'
import { patternOf } from '../../base/core/pattern-of.ts'
import type { Profile, VoiceDialectRule } from '../../base/core/service-contract.ts'
import { editDistance, normalizeVoiceText } from './voice-text.ts'

/** What the assistant is called, and what the recognizer makes of this creator's way of speaking. */
export interface VoiceIdentity {
  tavrinName?: string | undefined
  tavrinProfile?: Pick<Partial<Profile>, 'wakePhrase' | 'dialectRules'> | undefined
}

/** Shorter names are too easily mistaken for another word, and stand within many: “Eve” in “never”. */
const SHORTEST_NEAR_MATCH = 4
const fillers = ['hey', 'hi', 'hello', 'okay', 'ok', 'yo', 'please']

function isRule(value: unknown): value is VoiceDialectRule {
  return isRecord(value) && typeof value.heardPhrase === 'string' && typeof value.intendedPhrase === 'string'
}

export function voiceDialectRules({ tavrinProfile }: VoiceIdentity): VoiceDialectRule[] {
  const rules: unknown = tavrinProfile?.dialectRules
  return Array.isArray(rules) ? rules.filter(isRule).filter(({ enabled }) => enabled !== false) : []
}

/** Puts right what the recognizer regularly mishears. A longer phrase wins over a shorter one inside it. */
export function applyVoiceDialect(transcript: string, identity: VoiceIdentity): string {
  const rules = voiceDialectRules(identity).sort((one, other) => other.heardPhrase.length - one.heardPhrase.length)
  let corrected = transcript
  for (const { heardPhrase, intendedPhrase } of rules) {
    const words = heardPhrase.trim().split(/\s+/).filter(Boolean).map(patternOf)
    if (words.length > 0) {
      corrected = corrected.replace(new RegExp(`\\b${words.join('\\s+')}\\b`, 'gi'), () => intendedPhrase)
    }
  }
  return corrected
}

/** Everything that the assistant answers to, in the form of `normalizeVoiceText`. */
export function voiceWakePhrases(identity: VoiceIdentity): string[] {
  const { tavrinName, tavrinProfile } = identity
  const names = [tavrinProfile?.wakePhrase, tavrinName]
    .map((name: unknown) => (typeof name === 'string' ? normalizeVoiceText(name) : ''))
    .filter(Boolean)
  const misheard = voiceDialectRules(identity).filter(({ intendedPhrase }) => {
    const intended = normalizeVoiceText(intendedPhrase)
    return intended !== '' && names.some((name) => name === intended || name.endsWith(` ${intended}`))
  })
  const phrases = [...names, ...misheard.map(({ heardPhrase }) => normalizeVoiceText(heardPhrase))]
  return [...new Set(phrases.filter(Boolean))]
}

/** The ways in which a sentence may begin that addresses the assistant, such as "okay wisto". */
export function spokenCalls(identity: VoiceIdentity): string[] {
  return voiceWakePhrases(identity).flatMap((phrase) => [phrase, ...fillers.map((filler) => `${filler} ${phrase}`)])
}

/** The assistant's name in a phrase such as "hey wisto". */
export const nameOf = (phrase: string) => phrase.split(' ').at(-1)!

/** One letter may be wrong. */
export function soundsLike(word: string, name: string): boolean {
  if (word === name) return true
  const near = Math.abs(word.length - name.length) <= 1
  return name.length >= SHORTEST_NEAR_MATCH && near && editDistance(word, name) <= 1
}

/** Whether the sentence addresses the assistant. */
export function hasWakePhrase(transcript: string, identity: VoiceIdentity): boolean {
  const sentence = normalizeVoiceText(applyVoiceDialect(transcript, identity))
  const words = sentence.split(' ')
  return voiceWakePhrases(identity).some((phrase) => {
    if (nameOf(phrase).length < SHORTEST_NEAR_MATCH) return ` ${sentence} `.includes(` ${phrase} `)
    return sentence.includes(phrase) || words.some((word) => soundsLike(word, nameOf(phrase)))
  })
}

/** Whether the assistant was only called: the request follows. */
export function isWakeOnlyPhrase(transcript: string, identity: VoiceIdentity): boolean {
  const words = normalizeVoiceText(applyVoiceDialect(transcript, identity)).split(' ')
  const [word, ...more] = words.filter((each) => each && !fillers.includes(each))
  return (
    word !== undefined &&
    more.length === 0 &&
    voiceWakePhrases(identity).some((phrase) => soundsLike(word, nameOf(phrase)))
  )
}
