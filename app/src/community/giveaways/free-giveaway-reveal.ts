import { forgetOldest } from '../../base/core/forget-oldest.ts'
import { isRecord, text } from '../../base/core/normalize.ts'
import type { FreeGiveawayReveal } from '../../base/core/service-contract.ts'
import { LONGEST_NAME, LONGEST_PRIZE } from './giveaway-answers.ts'

export interface FreeRevealOptions {
  publish(reveal: FreeGiveawayReveal): void
  /** By the service's clock, which names the moment of each result. */
  now?(): number
}

const MOST_ENTRANTS = 24
const MOST_ELIGIBLE = 10_000
const MOST_ACCEPTED = 100
const OLDEST_MS = 12_000
const CLOCK_LEAD_MS = 1000

const isName = (value: unknown): value is string =>
  typeof value === 'string' && value.length >= 1 && value.length <= LONGEST_NAME

/** Brings a result into form; nothing for one that contradicts itself or isn't of this moment. */
function readReveal(value: unknown, now: number): FreeGiveawayReveal | undefined {
  if (!isRecord(value)) return undefined
  const { id, winner, entrants, eligibleCount, createdAt, celebration, prizeName } = value
  if (typeof id !== 'string' || !/^[0-9a-f-]{36}$/.test(id) || !isName(winner)) return undefined
  if (!Array.isArray(entrants) || entrants.length > MOST_ENTRANTS || !entrants.every(isName)) return undefined
  const eligible = Number.isSafeInteger(eligibleCount) ? (eligibleCount as number) : 0
  if (!entrants.includes(winner) || eligible < entrants.length || eligible > MOST_ELIGIBLE) return undefined
  const age = typeof createdAt === 'number' ? now - createdAt : Number.NaN
  if (!(age >= -CLOCK_LEAD_MS && age < OLDEST_MS)) return undefined
  return {
    id,
    winner,
    entrants: [...entrants],
    eligibleCount: eligible,
    createdAt: createdAt as number,
    celebration: celebration === true,
    prizeName: text(prizeName, LONGEST_PRIZE),
  }
}

/** Hands on whom the service drew from a public free entry, each result once. It never draws by itself. */
export class FreeGiveawayRevealReceiver {
  readonly #publish: FreeRevealOptions['publish']
  readonly #now: () => number
  readonly #accepted = new Set<string>()
  #creator = ''

  constructor({ publish, now = Date.now }: FreeRevealOptions) {
    this.#publish = publish
    this.#now = now
  }

  /** `enabled`: it may be shown now. One that came while it wasn't is never shown later. */
  receive(creator: string, input: unknown, enabled: boolean): void {
    if (creator !== this.#creator) {
      this.#creator = creator
      this.#accepted.clear()
    }
    const reveal = creator ? readReveal(input, this.#now()) : undefined
    if (!reveal || this.#accepted.has(reveal.id)) return
    this.#accepted.add(reveal.id)
    forgetOldest(this.#accepted, MOST_ACCEPTED)
    if (enabled) this.#publish(reveal)
  }
}
