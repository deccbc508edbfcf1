import type { SupportRequest } from '../../base/core/service-contract.ts'
import { wait } from '../../base/core/wait.ts'
import type { Support } from './support-page.ts'

interface Paid {
  id: number
  /** In milliseconds of `performance.now()`, as every time here. */
  at: number
  platform: string
  support: Support
}

/** The service's supporter feed on a bad evening: late, twice, in small pages, in huge ones, from an old copy or not at all. */
export class FakeSupportFeed {
  readonly #roll: () => number
  #paid: Paid[] = []
  #last = 1000
  /** Where its history began. */
  #first = 1000
  /** What each counter was last told. */
  readonly #told = new Map<string | undefined, object>()
  pageSize = 100
  outageUntil = 0
  copyUntil = 0
  #copiedAt = 0

  constructor(roll: () => number) {
    this.#roll = roll
  }

  /** Answers the event's number. */
  pay(platform: string, support: Support): number {
    this.#last += 1 + Math.floor(this.#roll() * 3)
    this.#paid.push({ id: this.#last, at: performance.now(), platform, support })
    return this.#last
  }

  /** The service loses its history, and counts from zero again. */
  startAnew(): void {
    this.#paid = []
    this.#last = 0
    this.#first = 0
  }

  /** For so long a copy of the service answers, which is `age` old and hears of nothing new. */
  answerFromCopy(age: number, duration: number): void {
    this.#copiedAt = performance.now() - age
    this.copyUntil = performance.now() + duration
  }

  /** What the service knows that answers now. */
  get #known(): { paid: Paid[]; last: number } {
    if (performance.now() >= this.copyUntil) return { paid: this.#paid, last: this.#last }
    const paid = this.#paid.slice(0, this.#paid.findLastIndex(({ at }) => at <= this.#copiedAt) + 1)
    return { paid, last: paid.at(-1)?.id ?? this.#first }
  }

  async answer({ initialize, after = 0, consumer }: SupportRequest): Promise<object> {
    const fate = this.#roll()
    if (fate < 0.1) await wait(Math.round(fate * 50_000))
    if (performance.now() < this.outageUntil || fate > 0.97) throw new Error('The service is away.')
    const named = consumer ? { consumer } : {}
    const { paid, last } = this.#known
    if (initialize) {
      // Whoever begins anew hears nothing of before.
      this.#told.delete(consumer)
      return { ...named, cursor: last, events: [] }
    }
    if (fate > 0.94) return this.#told.get(consumer) ?? named
    const from = paid.findLastIndex(({ id }) => id <= after) + 1
    const page = paid.slice(from, from + this.pageSize)
    // Some of what was told before, and some of it twice.
    const overlap = paid.slice(Math.max(0, from - 2), from)
    const hasMore = from + page.length < paid.length
    const cursor = hasMore ? page.at(-1)!.id : Math.max(last, after)
    const answer = { ...named, cursor, events: [...page, ...overlap, ...page.slice(0, 2)], hasMore }
    this.#told.set(consumer, answer)
    return answer
  }
}
