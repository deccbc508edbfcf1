import { Listeners } from '../../../base/core/listeners.ts'
import type { PageStorage } from '../../../base/core/page-storage.ts'
import { remembered } from '../../../base/core/remembered.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import { chatDisplayMessage } from '../../../chat/chat-readers/chat-display-name.ts'
import type { ChatLine } from '../../../chat/chat-readers/chat-message.ts'
import { blockedWordsOf } from '../../../chat/chat-rules/blocked-words.ts'
import { unnamedViewer } from '../../../chat/chat-rules/sender-names.ts'
import { voicedViewerName } from '../speech-text.ts'
import {
  loadSpokenNameRules,
  saveSpokenNameRules,
  spokenNameRulesText,
  withoutSpokenName,
} from '../spoken-name-rules.ts'
import { type SpokenNameOptions, type SpokenNameRule, safeAnnouncement } from '../spoken-name-safety.ts'

/** How viewers are named aloud, as the creator who is connected wants it. */
export interface SpokenNames {
  readonly rules: readonly SpokenNameRule[]
  spokenNameOptions(usernames?: readonly string[]): SpokenNameOptions
  /** "A viewer" when no name may be spoken. */
  safeViewerName(name: string, usernames?: readonly string[]): string
  /** Who wrote a line, as the chat shows them. Their account is named where that name can't be said, such as “🌸” or “さくら”. */
  safeSenderName(line: ChatLine): string
  safeAnnouncement(text: string, fallback: string): string
  /** Saves the rules from their written form. Whatever was prepared under the old ones must not be heard. */
  commitSpokenNameRules(text: string): void
  /** Adds the rule that this viewer's name is never spoken. */
  omitSpokenName(name: string): void
  readonly committed: Listeners<void>
}

export function createSpokenNames(status: StatusView, storage: PageStorage): SpokenNames {
  const committed = new Listeners<void>()
  const blockedWords = remembered(blockedWordsOf)
  let rulesOf = remembered((creatorId: string) => loadSpokenNameRules(storage, creatorId))

  function spokenNameOptions(usernames: readonly string[] = []): SpokenNameOptions {
    return {
      rules: rulesOf(status.creator),
      usernames,
      blockedWords: blockedWords(status.current?.tavrinProfile.moderation),
    }
  }

  function commitSpokenNameRules(text: string): void {
    saveSpokenNameRules(storage, status.creator, text)
    rulesOf = remembered((creatorId) => loadSpokenNameRules(storage, creatorId))
    void committed.tell()
  }

  const safeViewerName = (name: string, usernames?: readonly string[]) =>
    voicedViewerName(name, spokenNameOptions(usernames))

  function safeSenderName(line: ChatLine): string {
    const { authorName, authorUsername } = chatDisplayMessage(line)
    if (!authorUsername) return safeViewerName(authorName)
    const shown = safeViewerName(authorName, [authorUsername])
    return shown === unnamedViewer ? safeViewerName(authorUsername, [authorName]) : shown
  }

  return {
    get rules() {
      return rulesOf(status.creator)
    },
    spokenNameOptions,
    safeViewerName,
    safeSenderName,
    safeAnnouncement: (text, fallback) => safeAnnouncement(text, fallback, spokenNameOptions()),
    commitSpokenNameRules,
    omitSpokenName: (name) =>
      commitSpokenNameRules(spokenNameRulesText(withoutSpokenName(rulesOf(status.creator), name))),
    committed,
  }
}
