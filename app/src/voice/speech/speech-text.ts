import { UPRIGHT, withoutLookalikes } from '../../chat/chat-rules/lookalikes.ts'
import { unnamedViewer } from '../../chat/chat-rules/sender-names.ts'
import { resolveSpokenName, type SpokenNameOptions } from './spoken-name-safety.ts'

/** One emoji, however many characters it is made of. */
export const emojiSequence =
  /\p{Regional_Indicator}{2}|[#*\d]\uFE0F?\u20E3|\p{Extended_Pictographic}(?:\uFE0F|\p{Emoji_Modifier})?(?:\u200D\p{Extended_Pictographic}(?:\uFE0F|\p{Emoji_Modifier})?)*/gu

/** In this order: later steps rely on what earlier ones took away. */
const beforeComposing: readonly [RegExp, string][] = [
  // The mark of a "/me" line.
  [/\u0001ACTION(?=[\s\u0001]|$)/g, ' '],
  [/[\u0000-\u0008\u000B\u000C\u000E-\u001F\u007F]/g, ''],
  // A shrug, which the next step would break into single signs.
  [/\u00AF\\_\([^)]{0,16}\)_\/\u00AF/g, ' '],
]
const afterComposing: readonly [RegExp, string][] = [
  // More accents on one letter than any language has.
  [/\p{M}{3,}/gu, ''],
  [emojiSequence, ' '],
  [/\p{Cf}|\uFE0E|\uFE0F|\u20E3|\p{Emoji_Modifier}/gu, ''],
  [/[\p{Default_Ignorable_Code_Point}\p{Cn}\p{Cs}]/gu, ''],
  // The voice would read these by their code.
  [/[\u05C0\u0F85\uA673\uA67E\uA6F2]/g, ' '],
  // Accents without a letter.
  [/(^|[^\p{L}\p{N}\p{M}])\p{M}+/gu, '$1'],
  // Faces typed on a keyboard: (^_^) and :-)
  [/\([\s^;:><._-]{2,16}\)/g, ' '],
  [/(?:^|\s)[:;=8][-^']?[)(DPp/\\](?=\s|$)/g, ' '],
  [/[\p{So}\p{Sk}\p{Co}]/gu, ' '],
  [/[_~|\\^`]{2,}|[!?.,]{3,}/g, ' '],
  [/\s+/g, ' '],
]

function replaceAll(text: string, steps: readonly [RegExp, string][]): string {
  return steps.reduce((rest, [pattern, replacement]) => rest.replace(pattern, replacement), text)
}

/** What a voice can read of a text. Only ever spoken: never shown, and never used to tell people or phrases apart. */
export function readableSpeechText(text: string): string {
  return replaceAll(replaceAll(text, beforeComposing).normalize('NFKC'), afterComposing).trim()
}

/** What is left of an account name that was mostly a number. */
const placeholder = /^(?:user|viewer|guest|account)[\s-]*$/i

/** A viewer's name as it may be spoken; "A viewer" when it may not, or can't be. */
export function spokenViewerName(name: string, options: SpokenNameOptions = {}): string {
  const allowed = resolveSpokenName(name, options)
  if (allowed === null) return unnamedViewer
  const words = readableSpeechText(allowed)
    .replace(/[^\p{L}\p{M}\p{N}'’\s-]/gu, ' ')
    .replace(/\s+/g, ' ')
    .trim()
  const short = words
    .replace(/\p{Nd}{5,}/gu, ' ')
    .replace(/\s+/g, ' ')
    .trim()
  if (short !== words && placeholder.test(short)) return unnamedViewer
  return /[\p{L}\p{N}]/u.test(short) ? short : unnamedViewer
}

/** Words in other letters than Latin ones, with the marks after them. One Greek letter alone is a sign, such as “π”. */
const foreignWords =
  /(?:(?:(?![\p{scx=Latin}\p{scx=Common}])\p{L}\p{M}*){2,}|(?![\p{scx=Latin}\p{scx=Common}\p{sc=Greek}])\p{L}\p{M}*)\p{P}*/gu

/** “$5.00” would be “5 dollars and 0 cents”. */
const wholeAmount = /(\p{Sc}\s?\d[\d,]*)\.00(?!\d)/gu

const isLatin = (text: string) => /\p{sc=Latin}/u.test(text)

/**
 * What is left of a text for our voices, which are English: of other letters they say “Japanese letter, Japanese letter”,
 * and a short line takes half a minute. Where no word is left, numbers and marks alone mean nothing. Letters that only
 * decorate a Latin word are read as what they look like: “ꜱᴀʀᴀʜ” would be “letter, small cap R, letter”.
 */
export function wordsForVoice(text: string): string {
  const plain = text
    .replace(wholeAmount, '$1')
    .replace(/[\p{L}\p{M}]+/gu, (word) => (isLatin(word) ? withoutLookalikes(word).replaceAll(UPRIGHT, 'i') : word))
  const rest = plain.replace(foreignWords, ' ')
  return rest === plain || isLatin(rest) ? rest : rest.replace(/[\p{N}\p{P}\s]+/gu, ' ').trim()
}

/** `spokenViewerName` for our voices: "A viewer" also where they can't read the name. */
export function voicedViewerName(name: string, options?: SpokenNameOptions): string {
  return wordsForVoice(spokenViewerName(name, options)).trim() || unnamedViewer
}
