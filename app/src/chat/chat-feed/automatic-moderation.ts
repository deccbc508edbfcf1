import { forgetOldest } from '../../base/core/forget-oldest.ts'
import type { ModerationActionRequest } from '../chat-readers/bridge.ts'
import type { ModerationReason } from '../chat-rules/moderation-reasons.ts'

export type ModerationAction = ModerationActionRequest['action']

interface JudgedMessage {
  id: string
  platform: string
  authorId?: string
  authorName: string
  message: string
}

const MOST_REMEMBERED = 5000

/** A person must look at messages with these words. They count within longer words too: better once too often. */
const seriousWords = ['threat', 'hate', 'dox', 'swat', 'rape', 'kill yourself', 'kys', 'minor']
const promotion: readonly ModerationReason[] = ['unsolicited promotion', 'promotional account follow-up']

/** What automatic moderation does against flagged messages. It never bans. */
export class AutomaticModeration {
  readonly #actedMessages = new Set<string>()
  readonly #offenses = new Map<string, number>()

  /** The actions in their order, or "review" when a person must decide. A message is judged only once. */
  decide({ id, platform, authorId, authorName, message }: JudgedMessage, reasons: readonly ModerationReason[]) {
    const key = `${platform}:${id}`
    if (id && this.#actedMessages.has(key)) return []
    this.#actedMessages.add(key)
    forgetOldest(this.#actedMessages, MOST_REMEMBERED)

    const words = `${message} ${reasons.join(' ')}`.toLowerCase()
    if (seriousWords.some((word) => words.includes(word))) return 'review'
    if (reasons.some((reason) => promotion.includes(reason))) return ['delete'] as const
    // Several viewers can go by one name, and none is to be timed out for another.
    const sender = authorId || authorName.toLowerCase()
    const repeated = this.#countOffense(`${platform}:${sender}`) > 1
    return repeated ? (['timeout'] as const) : (['delete', 'warn'] as const)
  }

  forget(): void {
    this.#actedMessages.clear()
    this.#offenses.clear()
  }

  #countOffense(sender: string): number {
    const offenses = (this.#offenses.get(sender) ?? 0) + 1
    this.#offenses.set(sender, offenses)
    forgetOldest(this.#offenses, MOST_REMEMBERED)
    return offenses
  }
}
