import { steadyNow } from '../../../base/core/steady-time.ts'
import type { KeyedGiftReceipt } from '../../../chat/tiktok/gift-receipts.ts'
import type { SupportBatch } from '../../support-feed/support-page.ts'
import { applyDirectTimerReceipt, applySupportBatch, type SubathonState } from '../subathon-timer.ts'

const BETWEEN_LOOKS = 10_000
const MOST_PAGES = 20

interface Tally {
  /** The creator and the pause that it is about. */
  about: string
  /** The timer as it would stand. */
  state: SubathonState
  addedMs: number
  lookedAt: number
}

const aboutOf = (creatorId: string, { session, cursor }: SubathonState) => `${creatorId} ${session} ${cursor}`

/**
 * How much time support would have added while the timer waits for its creator to resume it, as after a crash. It only
 * tells them: what they do about it is theirs to decide.
 */
export class MissedSupport {
  readonly #page: (after: number) => Promise<SupportBatch>
  readonly #changed: () => void
  #tally: Tally | undefined

  constructor(page: (after: number) => Promise<SupportBatch>, changed: () => void) {
    this.#page = page
    this.#changed = changed
  }

  milliseconds(creatorId: string, state: SubathonState): number {
    const isKnown = state.recoveryRequired && this.#tally?.about === aboutOf(creatorId, state)
    return isKnown ? this.#tally!.addedMs : 0
  }

  /** What it comes to now, for the creator who resumes the timer at this moment. */
  async total(creatorId: string, state: SubathonState): Promise<number> {
    await this.look(creatorId, state, 0).catch(() => {})
    return this.milliseconds(creatorId, state)
  }

  /** Reads on where the timer stopped counting. */
  async look(creatorId: string, state: SubathonState, rest = BETWEEN_LOOKS): Promise<void> {
    const tally = this.#tallyOf(creatorId, state)
    if (!tally || steadyNow() - tally.lookedAt < rest) return
    tally.lookedAt = steadyNow()
    for (let pages = 0; pages < MOST_PAGES; pages += 1) {
      const page = await this.#page(tally.state.cursor)
      if (tally !== this.#tally) return
      this.#add(tally, applySupportBatch(tally.state, page, steadyNow()))
      if (page.hasMore !== true) return
    }
  }

  /** A gift from TikTok that the timer didn't take. */
  takeGift(creatorId: string, state: SubathonState, receipt: KeyedGiftReceipt, at: number): void {
    const tally = this.#tallyOf(creatorId, state)
    if (tally) this.#add(tally, applyDirectTimerReceipt(tally.state, receipt, at))
  }

  #tallyOf(creatorId: string, state: SubathonState): Tally | undefined {
    const about = aboutOf(creatorId, state)
    if (state.mode !== 'paused' || !state.recoveryRequired) this.#tally = undefined
    else if (this.#tally?.about !== about) {
      const counting = { ...state, recoveryRequired: false }
      this.#tally = { about, state: counting, addedMs: 0, lookedAt: Number.NEGATIVE_INFINITY }
    }
    return this.#tally
  }

  #add(tally: Tally, next: SubathonState): void {
    const addedMs = next.remainingMs - tally.state.remainingMs
    tally.state = next
    tally.addedMs += addedMs
    if (addedMs > 0) this.#changed()
  }
}
