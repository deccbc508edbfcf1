import { remembered } from '../../base/core/remembered.ts'
import type { ModerationSettings } from '../../base/core/service-contract.ts'
import { blockedWordsOf } from './blocked-words.ts'
import { phraseTest } from './chat-classifier.ts'
import { isSeen } from './is-seen.ts'
import { unnamedViewer } from './sender-names.ts'
import { unsafeSpokenName } from './unsafe-name.ts'

/** Judges what viewers bring onto the stream, as the voice does with what it says. */
export interface StreamWords {
  /** "A viewer" for a name that must not stand on stream, or of which nothing would be seen there. */
  name(name: string): string
  /** The same for the name with which a sentence such as "Ada followed" begins. */
  sentence(words: string): string
  /** The message; empty when it holds a blocked phrase. */
  message(words: string): string
}

/** The last deed of a sentence: whoever calls themselves "Ada followed" is judged by all of it. */
const DEED =
  /^(.+)(\s(?:—|(?:re)?subscribed\b|(?:followed|gifted|cheered|sent|redeemed|bought|donated|raided|became|just|is (?:raiding|hosting))\b).*)$/isu

/** In a name they count as words of their own: whoever blocks “ass” means neither Hassan nor Cassandra. */
const SHORT_WORD = /^\s*[a-z]{1,4}\s*$/i
/** Where a word ends within a name such as “BigAss99”. */
const WORD_ENDS = /(?<=\p{Ll})(?=\p{Lu})|(?<=\p{L})(?=\p{N})|(?<=\p{N})(?=\p{L})/gu

function testsOf(moderation: ModerationSettings) {
  const words = blockedWordsOf(moderation)
  const long = words.filter((word) => !SHORT_WORD.test(word))
  const holdsShort = phraseTest(words.filter((word) => SHORT_WORD.test(word)))
  return {
    message: phraseTest(words),
    name: (said: string) => unsafeSpokenName(said, long) || holdsShort(said.replace(WORD_ENDS, ' ')),
  }
}

/** All that can be seen passes while the creator's filter is off. */
export function streamWords(profile: { readonly inForce: { moderation: ModerationSettings } }): StreamWords {
  const tests = remembered(testsOf)
  /** What finds the creator's blocked words while they apply. */
  function blocked(): ReturnType<typeof testsOf> | undefined {
    const { moderation } = profile.inForce
    return moderation.mode !== 'off' && moderation.filterBlockedWords ? tests(moderation) : undefined
  }
  const name = (said: string) => ((said && !isSeen(said)) || blocked()?.name(said) ? unnamedViewer : said)

  return {
    name,
    sentence(said) {
      const [, who = said, deed = ''] = DEED.exec(said) ?? []
      return `${name(who)}${deed}`
    },
    message: (said) => (blocked()?.message(said) ? '' : said),
  }
}
