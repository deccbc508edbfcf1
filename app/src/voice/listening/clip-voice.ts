import { text } from '../../base/core/normalize.ts'
import { normalizeVoiceText, withoutDenied } from './voice-text.ts'

const LONGEST_TITLE = 100

/** At the beginning of a title these words begin a second command, such as "and stop streaming". */
export const clipTitleBlockers = /^(?:and|then|or|but|so|to|also|stop|end|please)\b/i

const clipWords = /\b(?:clip|capture)\s+(?:that|this|it|the moment)\b[\s,.:;!-]*(?:(called|titled|named|as)\s+)?(.*)$/is

/** The title that was said behind "clip that"; empty when there was none. */
export function voiceClipTitle(transcript: string): string {
  const [, marker, rest = ''] = clipWords.exec(transcript.trim()) ?? []
  const title = rest
    .replace(/[.!?]+$/, '')
    .replace(/\s+/g, ' ')
    .trim()
  return !marker && clipTitleBlockers.test(title) ? '' : text(title, LONGEST_TITLE)
}

/** A request for a clip is English, whatever stands around it. */
function englishWords(text: string): string {
  return text
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, ' ')
    .trim()
}

/** Cuts off the assistant's name before a request. */
function withoutWakePhrase(sentence: string, wakePhrases: readonly string[]): string {
  const phrases = wakePhrases.map(englishWords).filter(Boolean)
  const spoken = phrases
    .sort((one, other) => other.length - one.length)
    .find((phrase) => sentence.startsWith(`${phrase} `))
  return spoken ? sentence.slice(spoken.length).trim() : sentence
}

/** Whether the sentence asks for a clip and for nothing else. Whoever only talks about clips doesn't. */
export function isClipRequest(transcript: string, wakePhrases: readonly string[] = []): boolean {
  const sentence = withoutWakePhrase(englishWords(transcript), wakePhrases)
  if (/^(?:please )?(?:clip|capture) (?:that|this)(?: please)?$/.test(sentence)) return true
  const [, rest] = /^(?:please )?(?:clip|capture) (?:that|this|it) (.+)$/.exec(sentence) ?? []
  if (!rest) return false
  return /^(?:called|titled|named) \S/.test(rest) || !clipTitleBlockers.test(rest)
}

const undenied = (transcript: string) => withoutDenied(normalizeVoiceText(transcript), 'clip|capture')

/** Whether "clip that" stands in a sentence that was said to the assistant, whatever stands around it. */
export function asksToClipThat(transcript: string): boolean {
  return /\b(?:clip|capture) (?:that|this|it|the moment)\b/.test(undenied(transcript))
}

/** Whether a clip is spoken of at all. Enough for what nothing else understands: the moment would be lost. */
export function asksForClip(transcript: string): boolean {
  return /\b(?:clip|capture)\b/.test(undenied(transcript))
}

/** Where the moment was saved, in a sentence; empty when it was nowhere. */
export function savedMoment(results: readonly { target: string; ok: boolean }[]): string {
  const targets = results.filter(({ ok }) => ok).map(({ target }) => target)
  return targets.length > 0 ? `I saved the moment using ${targets.join(' and ')}.` : ''
}
