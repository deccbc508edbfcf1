import { label, text } from '../../base/core/normalize.ts'
import type { PlatformId } from '../../base/core/platforms.ts'
import { normalizeVoiceText } from '../listening/voice-text.ts'

/** What people say before a value: "it's a gift card". */
const leadIn = /^(?:it is|it['’]s|its|use|make it|the prize is|the keyword is)\s+/i
const yes = [
  'yes',
  'yeah',
  'yep',
  'correct',
  'confirm',
  'do it',
  'go ahead',
  'please do',
  'that s right',
  'sounds good',
]
const no = ['no', 'nope', 'cancel', 'never mind', 'nevermind', 'stop', 'do not', 'don t']

export const isYes = (sentence: string) => yes.includes(normalizeVoiceText(sentence))
export const isNo = (sentence: string) => no.includes(normalizeVoiceText(sentence))

const takenBack =
  /^(?:(?:no|oh|actually) )*(?:never ?mind|cancel|no thank(?:s| you)|not now|(?:forget|cancel|stop|leave|drop)(?: about)? (?:it|that|the giveaway))$/

/** Also where the answer may be a prize or a name. */
export const takesBack = (sentence: string) => isNo(sentence) || takenBack.test(normalizeVoiceText(sentence))

const declining = /^(?:no|nope|nah|not|don t|do not|cancel|stop|wait)\b/

/** “No thanks” and “not now”. Only for a question that asks for a yes: a prize may be called “No Man’s Sky”. */
export const declines = (sentence: string) => declining.test(normalizeVoiceText(sentence))

/** What ends a wish, and changes nothing about it. */
export const forNow = '(?: again| (?:for |right )?now| for a (?:moment|minute|second|bit))*'
/** What nobody answers a question with. */
export const quiet = '(?:be )?quiet(?: down)?|hush|shut up|stop (?:talking|speaking)'
const quieting = new RegExp(`^(?:${quiet})${forNow}$`)

export const wantsQuiet = (sentence: string) => quieting.test(normalizeVoiceText(sentence))

export function spokenValue(sentence: string, most: number): string {
  return text(label(sentence, Infinity).replace(leadIn, ''), most)
}

const alertPlatforms = ['twitch', 'kick', 'youtube', 'tiktok'] as const satisfies readonly PlatformId[]
export type AlertPlatform = (typeof alertPlatforms)[number]

export function platformFrom(sentence: string): AlertPlatform | '' {
  const words = normalizeVoiceText(sentence).split(' ')
  return alertPlatforms.find((platform) => words.includes(platform)) ?? ''
}

const alertEvents = {
  follow: /\b(?:follow|follower)\b/,
  subscription: /\b(?:subscription|subscriber|sub)\b/,
  gift: /\b(?:gift|gifted|bits?|cheer|super chat)\b/,
  raid: /\b(?:raid|raider)\b/,
} as const
export type AlertEvent = keyof typeof alertEvents

export function eventFrom(sentence: string): AlertEvent | '' {
  const words = normalizeVoiceText(sentence)
  return (Object.keys(alertEvents) as AlertEvent[]).find((event) => alertEvents[event].test(words)) ?? ''
}

/** The word that viewers type to enter; empty when none can be made of what was said. */
export function keywordFrom(sentence: string): string {
  const word = spokenValue(sentence, 80)
    .toLowerCase()
    .replace(/[^a-z0-9_]/g, '')
  return word.length >= 2 && word.length <= 30 ? `!${word}` : ''
}

/** The scene that was meant, as OBS spells it: a name that was only heard never reaches OBS. */
export function canonicalScene(sentence: string, scenes: readonly string[]): string {
  const said = normalizeVoiceText(spokenValue(sentence, 200))
  const names = [said, said.replace(/ scene$/, ''), said.replace(/^(?:the|my) /, '').replace(/ scene$/, '')]
  return scenes.find((scene) => normalizeVoiceText(scene) !== '' && names.includes(normalizeVoiceText(scene))) ?? ''
}
