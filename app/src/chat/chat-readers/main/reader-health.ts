import type { PlatformId } from '../../../base/core/platforms.ts'
import type { BridgeStatus, ChatFailureCategory, ChatReaderHealth, ChatReaderState } from '../../../base/core/status.ts'
import { recordChatPoll } from '../chat-reader-diagnostics.ts'

/** How each reader does, as the status snapshot shows it. Time and counters outlive a stop and a new start. */
export class ReaderHealth {
  readonly #readers = new Map<PlatformId, ChatReaderHealth>()

  snapshot(): BridgeStatus['readerHealth'] {
    return Object.fromEntries(this.#readers)
  }

  set(
    platform: PlatformId,
    state: ChatReaderState,
    detail: string,
    { reason, stalled = false }: Pick<ChatReaderHealth, 'reason' | 'stalled'> = {},
  ): void {
    const { lastMessageAt = '', diagnostics } = this.#readers.get(platform) ?? {}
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
    this.#change(platform, { lastMessageAt: new Date().toISOString() })
  }

  countPoll(platform: PlatformId, failure?: ChatFailureCategory): void {
    const diagnostics = recordChatPoll(this.#readers.get(platform)?.diagnostics, Date.now(), failure)
    this.#change(platform, { diagnostics })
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
