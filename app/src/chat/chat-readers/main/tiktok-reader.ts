import type { ChatFailureCategory, ChatReaderState } from '../../../base/core/status.ts'
import type { ChatLine } from '../chat-message.ts'

/** Direct TikTok reads the creator's own LIVE page, in place of a poll loop. It joins with `joinTikTok` when it starts. */
export interface TikTokReader {
  /** Reads until it is stopped; fails with a sentence for the creator. */
  start(): Promise<void>
  stop(): Promise<void>
  /** The creator is changing the source or the sign-in; nothing may start meanwhile. */
  switching(): boolean
  /** A start is under way. */
  starting(): boolean
  /**
   * Sends a line as the signed-in account. `check` runs right before the line leaves, and throws to hold it back. Where
   * an account is named, nothing is sent as another one. Answers TikTok's number for the line, where it gave one.
   */
  send(line: string, check: () => void, account?: string): Promise<string | undefined>
}

/** What Direct TikTok tells the readers. */
export interface TikTokReaderLink {
  setRunning(running: boolean): void
  setHealth(state: ChatReaderState, detail: string, reason?: ChatFailureCategory): void
  /** Hands on a line that the page has just shown. */
  deliver(line: ChatLine): void
}

/** Until Direct TikTok has started. */
export const noTikTokReader: TikTokReader = {
  async start() {
    throw new Error('TikTok chat is still getting ready. Try again in a moment.')
  },
  async stop() {},
  switching: () => false,
  starting: () => false,
  async send() {
    throw new Error('Start TikTok chat with Direct TikTok before sending to TikTok.')
  },
}
