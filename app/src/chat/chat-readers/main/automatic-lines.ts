import { isFromCreator } from '../../chat-rules/sender-names.ts'
import type { ChatLine } from '../chat-message.ts'

type PostedLine = Pick<ChatLine, 'platform' | 'message'>

/** Milliseconds after which a posted line has come back through its reader, or never will. */
const KEPT = 120_000

/**
 * Knows the lines that nobody typed: what the assistant posts in the creator's name, and the service's answers to
 * commands. They come back through the readers like any other line of the creator's.
 */
export class AutomaticLines {
  /** When each posted line is forgotten. */
  readonly #posted = new Map<string, number>()

  /** Called before a line is sent, since it can come back before the platform has answered. */
  posting(line: PostedLine): void {
    const now = performance.now()
    for (const [key, until] of this.#posted) if (until <= now) this.#posted.delete(key)
    this.#posted.set(keyOf(line), now + KEPT)
  }

  /** A viewer who copies such a line is a viewer like anybody else. */
  has(line: ChatLine): boolean {
    if (!isFromCreator(line)) return false
    return (this.#posted.get(keyOf(line)) ?? 0) > performance.now() || line.reply?.message.startsWith('!') === true
  }
}

function keyOf({ platform, message }: PostedLine): string {
  return `${platform}:${message.replace(/\s+/g, ' ').trim()}`
}
