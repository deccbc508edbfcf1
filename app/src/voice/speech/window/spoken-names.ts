import { Listeners } from '../../../base/core/listeners.ts'
import type { PageStorage } from '../../../base/core/page-storage.ts'
import { remembered } from '../../../base/core/remembered.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import { blockedWordsOf } from '../speech-moderation.ts'
import { spokenViewerName } from '../speech-text.ts'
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

  return {
    get rules() {
      return rulesOf(status.creator)
    },
    spokenNameOptions,
    safeViewerName: (name, usernames) => spokenViewerName(name, spokenNameOptions(usernames)),
    safeAnnouncement: (text, fallback) => safeAnnouncement(text, fallback, spokenNameOptions()),
    commitSpokenNameRules,
    omitSpokenName: (name) =>
      commitSpokenNameRules(spokenNameRulesText(withoutSpokenName(rulesOf(status.creator), name))),
    committed,
  }
}
