import type { AlertEvent } from '../../stream-events/alert-event.ts'
import { EVERY_REWARD } from '../../stream-events/reward-id.ts'

const MOST = 500
/** No card waits longer, and the service tells of none any more. */
const KEPT = 90_000

/** Rewards that were just switched off: what still waits of them is never shown. */
export class SilencedRewards {
  #rewards: { id: string; until: number }[] = []

  /** `EVERY_REWARD` for all. */
  add(id: string): void {
    this.#rewards = [...this.#rewards, { id, until: performance.now() + KEPT }].slice(-MOST)
  }

  latest(): string[] {
    this.#rewards = this.#rewards.filter(({ until }) => until > performance.now())
    return this.#rewards.map(({ id }) => id)
  }

  clear(): void {
    this.#rewards = []
  }

  /** Whether the event is a redemption of one of them. A test, whose id is a text, is none. */
  has({ eventType, giftId = '', id }: AlertEvent): boolean {
    if (eventType !== 'Channel Points' || typeof id === 'string') return false
    return this.latest().some((reward) => reward === EVERY_REWARD || reward === giftId)
  }
}
