/*
 * Checks and carries out changes to sponsors' goal totals, and reports those totals together with
 * the last trouble. A change is checked first, then made inside the store's queue, and only then
 * announced and answered with a fresh status. The creator can switch while a change waits, so the
 * same check runs again in the store, up to the moment the file is replaced.
 */
import { record } from '../../../base/core/normalize.ts'
import type { SponsorControl, SponsorHomeStatus } from '../bridge.ts'
import { LARGEST_GOAL, type SponsorGoalUnit } from '../sponsor-details.ts'
import {
  changeSponsorGoal,
  type SponsorGoalChange,
  sponsorGoalTotal,
  sponsorStats,
  sponsorStream,
} from '../sponsor-ledger.ts'
import type { Sponsor } from './sponsor.ts'
import type { SponsorLiveStream } from './sponsor-counts.ts'
import type { SponsorLedgerStore } from './sponsor-ledger-store.ts'

const texts = {
  creator: 'Your creator profile changed. Reopen Sponsors.',
  choose: 'Choose a sponsor goal change.',
  gone: 'This sponsor is no longer in your project.',
  amount: 'Enter an amount from 0 up to 1,000,000.',
}

export interface SponsorGoalsHost {
  creator(): string
  store: SponsorLedgerStore
  sponsors(): Promise<readonly Sponsor[]>
  live(): SponsorLiveStream | undefined
  changed(creatorId: string): void
}

/** The totals of sponsors' goals, which the creator and moderators change. */
export class SponsorGoals {
  readonly #host: SponsorGoalsHost
  /** By creator, what went wrong last. */
  readonly #health = new Map<string, string>()

  constructor(host: SponsorGoalsHost) {
    this.#host = host
  }

  trouble(creatorId: string, sentence: string): void {
    this.#health.set(creatorId, sentence)
    this.#host.changed(creatorId)
  }

  /**
   * An empty id fails even if the host's creator is empty as well.
   */
  check(creatorId: unknown): void {
    if (!creatorId || creatorId !== this.#host.creator()) throw new Error(texts.creator)
  }

  async find(sponsorId: unknown): Promise<Sponsor> {
    const sponsor = (await this.#host.sponsors()).find(({ id }) => id === sponsorId)
    if (!sponsor) throw new Error(texts.gone)
    return sponsor
  }

  async status(creatorId: string): Promise<SponsorHomeStatus> {
    this.check(creatorId)
    // Waits for changes already asked for, so a status after a change includes it.
    const ledger = await this.#host.store.get(creatorId)
    const goals = Object.keys(ledger.goals).map((id) => {
      return [id, { money: sponsorGoalTotal(ledger, id, 'money'), orders: sponsorGoalTotal(ledger, id, 'orders') }]
    })
    return {
      creatorId,
      goals: Object.fromEntries(goals),
      live: this.#host.live() !== undefined,
      health: this.#health.get(creatorId) ?? '',
    }
  }

  async control(creatorId: string, input: SponsorControl): Promise<SponsorHomeStatus> {
    this.check(creatorId)
    const { action, sponsorId, change, amount, unit } = record(input)
    const known = change === 'add' || change === 'set' || change === 'reset'
    if (action !== 'goal' || !known || (unit !== undefined && unit !== 'money' && unit !== 'orders')) {
      throw new Error(texts.choose)
    }
    // Only real integers pass: the text "5" and 2.5 are both refused.
    const isAmount = Number.isInteger(amount) && Number(amount) >= 0 && Number(amount) <= LARGEST_GOAL
    if (change !== 'reset' && !isAmount) throw new Error(texts.amount)
    const { id, details } = await this.find(sponsorId)
    // A reset may come without an amount; the NaN this gives becomes 0. Without a unit, the
    // sponsor's own goal decides.
    await this.#change(creatorId, { id, unit: unit ?? details.goal.unit }, { change, amount: Number(amount) || 0 })
    this.#host.changed(creatorId)
    return this.status(creatorId)
  }

  #change(creatorId: string, goal: { id: string; unit: SponsorGoalUnit }, change: SponsorGoalChange): Promise<void> {
    // Taken before the change waits its turn, so it belongs to the stream that was live when it
    // was asked for.
    const live = this.#host.live()
    const now = Date.now()
    return this.#host.store.update(
      creatorId,
      (ledger) => {
        const { before, after } = changeSponsorGoal(ledger, goal, change, now)
        // Only a rise is credited to the stream: setting 500 to 800 adds 300, while a reset or a
        // lower total takes nothing back.
        if (live && after > before) sponsorStats(sponsorStream(ledger, live, now), goal.id).goalAdded += after - before
      },
      () => this.check(creatorId),
    )
  }
}
