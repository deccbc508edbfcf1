import type { PlatformId } from '../../../base/core/platforms.ts'
import type { BridgeStatus, ChatFailureCategory, ChatReaderHealth, ChatReaderState } from '../../../base/core/status.ts'
import { isReading } from '../../../base/core/status-emission-gate.ts'
import { recordChatPoll } from '../chat-reader-diagnostics.ts'

/** How each reader does, as the status snapshot shows it. Time and counters outlive a stop and a new start. */
export class ReaderHealth {
  readonly #readers = new Map<PlatformId, ChatReaderHealth>()
  readonly #news = new Set<PlatformId>()

  snapshot(): BridgeStatus['readerHealth'] {
    return Object.fromEntries(this.#readers)
  }

  set(
    platform: PlatformId,
    state: ChatReaderState,
    detail: string,
    { reason, stalled = false }: Pick<ChatReaderHealth, 'reason' | 'stalled'> = {},
  ): void {
    const { lastMessageAt = '', diagnostics, state: before = 'off' } = this.#readers.get(platform) ?? {}
    if (!isReading(before) || !isReading(state)) this.#news.add(platform)
    this.#readers.set(platform, {
      lastMessageAt,
      state,
      detail,
      stalled,
      ...(reason && { reason }),
      ...(diagnostics && { diagnostics }),
    })
  }

  messageArrived(platform: PlatformId): void {
    if (!this.#readers.get(platform)?.lastMessageAt) this.#news.add(platform)
    this.#change(platform, { lastMessageAt: new Date().toISOString() })
  }

  countPoll(platform: PlatformId, failure?: ChatFailureCategory): void {
    const diagnostics = recordChatPoll(this.#readers.get(platform)?.diagnostics, Date.now(), failure)
    this.#change(platform, { diagnostics })
  }

  /** Whether it stands otherwise than when this was asked last. A chat that goes on is no news. */
  takeNews(platform: PlatformId): boolean {
    return this.#news.delete(platform)
  }

  /** The counters of one creator say nothing about the next. */
  clear(): void {
    this.#readers.clear()
  }

  #change(platform: PlatformId, fields: Partial<ChatReaderHealth>): void {
    const before = this.#readers.get(platform)
    if (before) this.#readers.set(platform, { ...before, ...fields })
  }
}
