import type { PlatformId } from '../../../base/core/platforms.ts'
import { isFromCreator } from '../../chat-rules/sender-names.ts'
import { isAnnouncement } from '../announcement-messages.ts'
import type { ChatLine } from '../chat-message.ts'

type PostedLine = Pick<ChatLine, 'platform' | 'message'>

/** Milliseconds after which a posted line has come back through its reader, or never will. */
const KEPT = 120_000

/**
 * Knows the lines that nobody typed: what an assistant posts in the creator's name, here or on another computer, and the
 * service's answers to commands. They come back through the readers like any other line of the creator's. What the creator
 * writes into all chats at once was typed in the first of them.
 */
export class AutomaticLines {
  /** When each posted line is forgotten. */
  readonly #posted = new Map<string, number>()
  /** What the creator typed lately, and where it came from first. */
  readonly #typed = new Map<string, { platform: PlatformId; until: number }>()

  /** Called before a line is sent, since it can come back before the platform has answered. */
  posting(line: PostedLine): void {
    const now = performance.now()
    for (const [key, until] of this.#posted) if (until <= now) this.#posted.delete(key)
    this.#posted.set(keyOf(line), now + KEPT)
  }

  /** A viewer who copies such a line is a viewer like anybody else. */
  has(line: ChatLine): boolean {
    if (!isFromCreator(line)) return false
    if ((this.#posted.get(keyOf(line)) ?? 0) > performance.now() || line.reply?.message.startsWith('!')) return true
    return isAnnouncement(line.message) || this.#isTwin(line)
  }

  #isTwin({ platform, message }: ChatLine): boolean {
    const now = performance.now()
    for (const [words, { until }] of this.#typed) if (until <= now) this.#typed.delete(words)
    const first = this.#typed.get(message)
    if (!first) this.#typed.set(message, { platform, until: now + KEPT })
    return first !== undefined && first.platform !== platform
  }
}

function keyOf({ platform, message }: PostedLine): string {
  return `${platform}:${message.replace(/\s+/g, ' ').trim()}`
}
