import { remembered } from '../../base/core/remembered.ts'
import type { ModerationSettings } from '../../base/core/service-contract.ts'
import { blockedWordsOf } from './blocked-words.ts'
import { phraseTest } from './chat-classifier.ts'
import { isSeen } from './is-seen.ts'
import { link } from './moderation-reasons.ts'
import { readingsOf } from './readings.ts'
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
  /**
   * The name as a line may hold it that is posted in the creator's name. Such a line is judged as the voice is, also while
   * the filter is off, and is neither a link nor a command of the platform or of a bot.
   */
  posted(name: string): string
}

/** The last deed of a sentence: whoever calls themselves "Ada followed" is judged by all of it. */
const DEED =
  /^(.+)(\s(?:—|(?:re)?subscribed\b|(?:followed|gifted|cheered|sent|redeemed|bought|donated|raided|became|just|is (?:raiding|hosting))\b).*)$/isu

function testsOf(moderation: ModerationSettings) {
  const words = blockedWordsOf(moderation)
  return { message: phraseTest(words), name: (said: string) => unsafeSpokenName(said, words) }
}

const drawnAsNothing = /[\p{C}\p{Default_Ignorable_Code_Point}\u2800]+/gu
/** A path makes a link of any name with a dot, such as “short.me/free”. */
const linked = /\.(?:xyz|shop|site|store|online|top|click|link|ru)(?![a-z0-9_])|[a-z0-9]\.[a-z]{2,}\//i

/** All that can be seen passes while the creator's filter is off. */
export function streamWords(profile: { readonly inForce: { moderation: ModerationSettings } }): StreamWords {
  const tests = remembered(testsOf)
  /** What finds the creator's blocked words while they apply. */
  function blocked(): ReturnType<typeof testsOf> | undefined {
    const { moderation } = profile.inForce
    return moderation.mode !== 'off' && moderation.filterBlockedWords ? tests(moderation) : undefined
  }
  const isLink = (said: string) => readingsOf(said).some((reading) => link.test(reading) || linked.test(reading))
  const name = (said: string) => ((said && !isSeen(said)) || blocked()?.name(said) ? unnamedViewer : said)

  return {
    name,
    sentence(said) {
      const [, who = said, deed = ''] = DEED.exec(said) ?? []
      return `${name(who)}${deed}`
    },
    message: (said) => (blocked()?.message(said) ? '' : said),
    posted(said) {
      const shown = said
        .replace(/\s+/g, ' ')
        .replace(drawnAsNothing, '')
        .replace(/^[/\\.!\s]+/, '')
        .trim()
      return shown && !isLink(shown) && !tests(profile.inForce.moderation).name(shown) ? shown : unnamedViewer
    },
  }
}
