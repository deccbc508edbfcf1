import type { SupportRequest } from '../../base/core/service-contract.ts'
import type { Support } from './support-page.ts'

interface Paid {
  id: number
  platform: string
  support: Support
}

/** The service's supporter feed on a bad evening: late, twice, in small pages, in huge ones or not at all. */
export class FakeSupportFeed {
  readonly #roll: () => number
  #paid: Paid[] = []
  #last = 1000
  /** What each counter was last told. */
  readonly #told = new Map<string | undefined, object>()
  pageSize = 100
  /** In milliseconds of `performance.now()`. */
  outageUntil = 0

  constructor(roll: () => number) {
    this.#roll = roll
  }

  /** Answers the event's number. */
  pay(platform: string, support: Support): number {
    this.#last += 1 + Math.floor(this.#roll() * 3)
    this.#paid.push({ id: this.#last, platform, support })
    return this.#last
  }

  /** The service loses its history, and counts from zero again. */
  startAnew(): void {
    this.#paid = []
    this.#last = 0
  }

  async answer({ initialize, after = 0, consumer }: SupportRequest): Promise<object> {
    const fate = this.#roll()
    if (fate < 0.1) await new Promise((answered) => setTimeout(answered, Math.round(fate * 50_000)))
    if (performance.now() < this.outageUntil || fate > 0.97) throw new Error('The service is away.')
    const named = consumer ? { consumer } : {}
    if (initialize) {
      // Whoever begins anew hears nothing of before.
      this.#told.delete(consumer)
      return { ...named, cursor: this.#last, events: [] }
    }
    if (fate > 0.94) return this.#told.get(consumer) ?? named
    const fresh = this.#paid.filter(({ id }) => id > after)
    const page = fresh.slice(0, this.pageSize)
    // Some of what was told before, and some of it twice.
    const overlap = this.#paid.filter(({ id }) => id <= after).slice(-2)
    const hasMore = fresh.length > page.length
    const cursor = hasMore ? page.at(-1)!.id : Math.max(this.#last, after)
    const answer = { ...named, cursor, events: [...page, ...overlap, ...page.slice(0, 2)], hasMore }
    this.#told.set(consumer, answer)
    return answer
  }
}
