import { remembered } from '../../base/core/remembered.ts'
import type { ModerationSettings } from '../../base/core/service-contract.ts'
import { blockedWordsOf } from './blocked-words.ts'
import { phraseTest } from './chat-classifier.ts'
import { unnamedViewer } from './sender-names.ts'
import { unsafeSpokenName } from './unsafe-name.ts'

/** Judges what viewers bring onto the stream, as the voice does with what it says. */
export interface StreamWords {
  /** "A viewer" for a name that must not stand on stream. */
  name(name: string): string
  /** The same for the name with which a sentence such as "Ada followed" begins. */
  sentence(words: string): string
  /** The message; empty when it holds a blocked phrase. */
  message(words: string): string
}

/** The last deed of a sentence: whoever calls themselves "Ada followed" is judged by all of it. */
const DEED =
  /^(.+)(\s(?:—|(?:re)?subscribed\b|(?:followed|gifted|cheered|sent|redeemed|bought|donated|raided|became|just|is (?:raiding|hosting))\b).*)$/isu

/** Everything passes while the creator's filter is off. */
export function streamWords(profile: { readonly inForce: { moderation: ModerationSettings } }): StreamWords {
  const wordsOf = remembered(blockedWordsOf)
  const phrasesOf = remembered(phraseTest)
  /** The creator's blocked words while they apply. */
  function blocked(): readonly string[] | undefined {
    const { moderation } = profile.inForce
    return moderation.mode !== 'off' && moderation.filterBlockedWords ? wordsOf(moderation) : undefined
  }
  function name(said: string): string {
    const words = blocked()
    return words && unsafeSpokenName(said, words) ? unnamedViewer : said
  }

  return {
    name,
    sentence(said) {
      const [, who = said, deed = ''] = DEED.exec(said) ?? []
      return `${name(who)}${deed}`
    },
    message(said) {
      const words = blocked()
      return words && phrasesOf(words)(said) ? '' : said
    },
  }
}
