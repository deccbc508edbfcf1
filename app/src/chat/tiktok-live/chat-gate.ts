import { forgetOldest, keepNewest } from '../../base/core/forget-oldest.ts'
import type { DirectTikTokChatRow } from '../tiktok/observations.ts'
import { isRowKey } from '../tiktok/page-values.ts'

const MOST_KEYS = 5000
/** Milliseconds for which a row without a key is known again by its author and text. */
const MATCH_WINDOW = 120_000
/** Milliseconds without another caught-up row after which the creator hears how many there were. */
const QUIET = 3000

export interface DirectChatGateResult {
  /** New since the reader started. */
  fresh: boolean
  catchUp: boolean
}

export interface ChatGateOptions {
  onCaughtUp(count: number): void
}

/** Any other form counts as absent. */
export const isParticipationKey = (key: unknown): key is string => typeof key === 'string' && /^[0-9a-f]{64}$/.test(key)

/** The id under which a row takes part in games and giveaways. */
export const participationId = (key: string): string => `direct:${key}`

function fingerprint(kind: 'chat' | 'arrival', row: Partial<DirectTikTokChatRow>): string {
  const { identity, authorHandle = '', authorDisplayName = '', message = '' } = row
  const named = identity === 'public-handle'
  const author = named
    ? `handle:${authorHandle.slice(0, 24).toLowerCase()}`
    : `display:${authorDisplayName.slice(0, 80)}`
  return `text:${JSON.stringify([kind, author, kind === 'chat' ? message.slice(0, 500) : ''])}`
}

/**
 * Decides which rows are new. A page that was reloaded shows rows again: those that came before are dropped, and those
 * that were missed are let through with their mark. It keeps one creator's rows, from a start of the reader to its end.
 */
export class DirectTikTokChatGate {
  readonly #options: ChatGateOptions
  /** When each key was last remembered, in this order. */
  readonly #keys = new Map<string, number>()
  readonly #caughtUpEvents = new Set<string>()
  #scope = ''
  #caughtUp = 0
  #notice: ReturnType<typeof setTimeout> | undefined

  constructor(options: ChatGateOptions) {
    this.#options = options
  }

  get size(): number {
    return this.#keys.size
  }

  admit(scope: string, kind: 'chat' | 'arrival', row: Partial<DirectTikTokChatRow>): DirectChatGateResult {
    if (scope !== this.#scope) this.reset(scope)
    const catchUp = row.catchUp === true
    const idKey = isRowKey(row.rowKey) ? `id:${kind}:${row.rowKey}` : undefined
    const textKey = fingerprint(kind, row)
    const now = performance.now()
    const known = idKey
      ? this.#keys.has(idKey)
      : // A viewer may say the same thing twice, so a live row is never known by its text.
        catchUp && now - (this.#keys.get(textKey) ?? Number.NEGATIVE_INFINITY) < MATCH_WINDOW
    if (known) return { fresh: false, catchUp }

    if (idKey) this.#remember(idKey, now)
    this.#remember(textKey, now)
    if (catchUp) this.#countCaughtUp(row)
    return { fresh: true, catchUp }
  }

  /** Whether this participation event came from a caught-up row: its outcome is then recorded, but not announced. */
  isCatchUpEvent(id: string): boolean {
    return this.#caughtUpEvents.has(id)
  }

  reset(scope = ''): void {
    clearTimeout(this.#notice)
    this.#keys.clear()
    this.#caughtUpEvents.clear()
    this.#caughtUp = 0
    this.#scope = scope
  }

  #remember(key: string, now: number): void {
    keepNewest(this.#keys, key, now, MOST_KEYS)
  }

  #countCaughtUp({ participationKey }: Partial<DirectTikTokChatRow>): void {
    if (isParticipationKey(participationKey)) {
      this.#caughtUpEvents.add(participationId(participationKey))
      forgetOldest(this.#caughtUpEvents, MOST_KEYS)
    }
    this.#caughtUp += 1
    clearTimeout(this.#notice)
    this.#notice = setTimeout(() => {
      const count = this.#caughtUp
      this.#caughtUp = 0
      this.#options.onCaughtUp(count)
    }, QUIET)
  }
}

export function caughtUpNotice(count: number): string {
  if (count === 1) return 'Caught up 1 TikTok message. It was added to chat without being read aloud.'
  return `Caught up ${count} TikTok messages. They were added to chat without being read aloud.`
}
