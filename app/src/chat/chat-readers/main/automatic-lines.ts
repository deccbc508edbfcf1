import type { PlatformId } from '../../../base/core/platforms.ts'
import { isFromCreator } from '../../chat-rules/sender-names.ts'
import type { Viewer } from '../../chat-rules/viewer.ts'
import { isAnnouncement } from '../announcement-messages.ts'
import type { ChatLine } from '../chat-message.ts'

type Written = Pick<ChatLine, 'platform' | 'message'>

export interface PostedLine extends Written {
  /** The viewers whom it names. */
  names?: readonly Viewer[] | undefined
}

/** Milliseconds after which a posted line has come back through its reader, or never will. */
const KEPT = 120_000

/**
 * Knows the lines that nobody typed: what an assistant posts in the creator's name, here or on another computer, and the
 * service's answers to commands. They come back through the readers like any other line of the creator's. What the creator
 * writes into all chats at once was typed in the first of them, but a command is for each.
 */
export class AutomaticLines {
  /** `until`: when it is forgotten. */
  readonly #posted = new Map<string, { names: readonly Viewer[]; until: number }>()
  /** What the creator typed lately, and where it came from first. */
  readonly #typed = new Map<string, { platform: PlatformId; until: number }>()

  /** Called before a line is sent, since it can come back before the platform has answered. */
  posting(line: PostedLine): void {
    const now = performance.now()
    for (const [key, { until }] of this.#posted) if (until <= now) this.#posted.delete(key)
    this.#posted.set(keyOf(line), { names: line.names ?? [], until: now + KEPT })
  }

  /** A viewer who copies such a line is a viewer like anybody else. */
  has(line: ChatLine): boolean {
    if (!isFromCreator(line)) return false
    if ((this.#posted.get(keyOf(line))?.until ?? 0) > performance.now() || line.reply?.message.startsWith('!'))
      return true
    return isAnnouncement(line.message) || (!line.message.startsWith('!') && this.#isTwin(line))
  }

  /** Whom such a line names: whoever posted it says so, and an answer may call whom it answers. */
  namesIn(line: ChatLine): readonly Viewer[] {
    const { platform, message, publishedAt, reply } = line
    const asked = reply?.authorName && message.includes(reply.authorName) ? [{ name: reply.authorName, platform }] : []
    const named = [...(this.#posted.get(keyOf(line))?.names ?? []), ...asked]
    return named.map((viewer) => ({ ...viewer, ...(publishedAt && { at: publishedAt }) }))
  }

  #isTwin({ platform, message }: ChatLine): boolean {
    const now = performance.now()
    for (const [words, { until }] of this.#typed) if (until <= now) this.#typed.delete(words)
    const first = this.#typed.get(message)
    if (!first) this.#typed.set(message, { platform, until: now + KEPT })
    return first !== undefined && first.platform !== platform
  }
}

function keyOf({ platform, message }: Written): string {
  return `${platform}:${message.replace(/\s+/g, ' ').trim()}`
}
