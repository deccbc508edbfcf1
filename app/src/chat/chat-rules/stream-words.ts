import endings from 'tlds' with { type: 'json' }
import { remembered } from '../../base/core/remembered.ts'
import type { ModerationSettings } from '../../base/core/service-contract.ts'
import { blockedWordsOf } from './blocked-words.ts'
import { phraseTest } from './chat-classifier.ts'
import { isSeen } from './is-seen.ts'
import { link, moderationReasons } from './moderation-reasons.ts'
import { readingsOf, withUprights } from './readings.ts'
import { RemovedViewers } from './removed-viewers.ts'
import { unnamedViewer } from './sender-names.ts'
import { unsafeSpokenName } from './unsafe-name.ts'
import type { Viewer } from './viewer.ts'

/**
 * The one judge of what viewers bring onto the stream, by the creator's settings and the platforms' removals as they are at
 * that moment. Whoever keeps a viewer's name or words keeps them as they came, and asks here each time they go out.
 */
export interface StreamWords {
  /** Another one as soon as it may judge otherwise than before. */
  readonly state: unknown
  /** Banned or timed out since: nothing of them is shown, said or posted. */
  isRemoved(viewer: Viewer): boolean
  /** "A viewer" for a name that must not stand on stream, or of which nothing would be seen there. */
  name(viewer: Viewer | string): string
  /** A sentence that names a viewer, such as “Ada followed”, with their name as it may stand there. */
  sentence(words: string, viewer: Viewer): string
  /** The viewer's message; empty when it holds a blocked phrase, or was removed. */
  message(words: string, viewer?: Viewer): string
  /** Whether a line of chat may stand on stream. The creator and those whom they trust aren't judged. */
  line(line: Omit<Parameters<typeof moderationReasons>[0], 'blockedPhraseMatched'>, viewer: Viewer): boolean
  /**
   * The name as a line may hold it that is posted in the creator's name. Such a line is judged as the voice is, also while
   * the filter is off, and is neither a link nor a command of the platform or of a bot, and calls nobody.
   */
  posted(viewer: Viewer | string): string
}

function testsOf(moderation: ModerationSettings) {
  const words = blockedWordsOf(moderation)
  return { message: phraseTest(words), name: (said: string) => unsafeSpokenName(said, words) }
}

/** What joins emoji, such as a family's, stays between them. */
const drawnAsNothing =
  /\u200d(?!\p{Extended_Pictographic})|(?!\u200d|\ufe0f)[\p{C}\p{Default_Ignorable_Code_Point}\u2800]/gu
/** Chats make a link of any name that ends as a site's does, such as “evil.app”. */
const site = new RegExp(`[\\p{L}\\p{N}]\\.(?:${endings.join('|')}|xn--[a-z0-9-]+)(?![\\p{L}\\p{N}_-])`, 'iu')

/** All that can be seen passes while the creator's filter is off. */
export function streamWords(
  profile: { readonly inForce: { moderation: ModerationSettings } },
  removed: Pick<RemovedViewers, 'has' | 'took' | 'revision'> = new RemovedViewers(),
): StreamWords {
  const tests = remembered(testsOf)
  /** What finds the creator's blocked words while they apply. */
  function blocked(): ReturnType<typeof testsOf> | undefined {
    const { moderation } = profile.inForce
    return moderation.mode !== 'off' && moderation.filterBlockedWords ? tests(moderation) : undefined
  }
  function isLink(said: string): boolean {
    const typed = said.normalize('NFKC').replaceAll('。', '.')
    return [typed, ...readingsOf(typed).flatMap(withUprights)].some((text) => link.test(text) || site.test(text))
  }
  const viewerOf = (viewer: Viewer | string) => (typeof viewer === 'string' ? { name: viewer } : viewer)
  function name(who: Viewer | string): string {
    const viewer = viewerOf(who)
    const said = viewer.name
    const isUnfit = (said && !isSeen(said)) || blocked()?.name(said) || removed.has(viewer)
    return isUnfit ? unnamedViewer : said
  }

  const stateOf = remembered((ground: { moderation: ModerationSettings; removals: number }) => ({ ground }))
  return {
    get state() {
      return stateOf({ moderation: profile.inForce.moderation, removals: removed.revision })
    },
    isRemoved: (viewer) => removed.has(viewer),
    name,
    // A name that is put in place of another must not be read as a pattern.
    sentence: (words, viewer) => (viewer.name ? words.replace(viewer.name, () => name(viewer)) : words),
    message: (words, viewer) => (blocked()?.message(words) || (viewer && removed.took(words, viewer)) ? '' : words),
    line(line, viewer) {
      const { moderation } = profile.inForce
      const judged = { ...line, blockedPhraseMatched: tests(moderation).message(line.message) }
      return !removed.has(viewer) && !moderationReasons(judged, moderation).includes('blocked phrase')
    },
    posted(who) {
      const viewer = viewerOf(who)
      const shown = viewer.name
        .replace(/\s+/g, ' ')
        .replace(drawnAsNothing, '')
        .replace(/[@＠]/g, '')
        .replace(/^[/\\.!\s]+/, '')
        .trim()
      const isFit = shown && !isLink(shown) && !tests(profile.inForce.moderation).name(shown) && !removed.has(viewer)
      return isFit ? shown : unnamedViewer
    },
  }
}
