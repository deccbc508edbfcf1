import type { SavedSettings } from '../saved-settings.ts'
import { creatorChanged, type Settings } from './settings.ts'

/** The account session in which some work began. */
export interface AccountScope {
  readonly creatorId: string
  readonly saved: SavedSettings | undefined
  readonly key: string
  /** Whether the computer still belongs to that session. */
  current(): boolean
  /** Throws "Creator changed." when it doesn't. */
  check(): void
}

/** Tells work that awaits something whether its creator is still the one in force. */
export class Account {
  readonly #settings: Settings

  constructor(settings: Settings) {
    this.#settings = settings
  }

  get creatorId(): string {
    return this.#settings.saved?.creatorId ?? ''
  }

  scope(): AccountScope {
    const settings = this.#settings
    const saved = settings.saved
    const key = settings.token()
    const creatorId = this.creatorId
    const current = () =>
      settings.saved === saved && settings.token() === key && (settings.saved?.creatorId ?? '') === creatorId
    return {
      creatorId,
      saved,
      key,
      current,
      check() {
        if (!current()) throw new Error(creatorChanged)
      },
    }
  }

  /**
   * The same for what the window asks in a creator's name: throws the sentence unless that creator is connected, now and
   * whenever it is checked.
   */
  scopeOf(creatorId: unknown, sentence: string): AccountScope {
    const scope = this.scope()
    const check = () => {
      if (!scope.creatorId || !scope.key || creatorId !== scope.creatorId || !scope.current()) throw new Error(sentence)
    }
    check()
    return { ...scope, check }
  }
}
