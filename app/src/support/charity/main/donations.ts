import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import { label, record, upright, withoutAbsent } from '../../../base/core/normalize.ts'
import type { Viewer } from '../../../chat/chat-rules/viewer.ts'

export const anonymousDonor = 'Anonymous supporter'

/** A donation as its fundraiser's page lists it. */
export interface CharityDonation {
  id: string
  at: number
  name: string
  /** Absent when the donor keeps it to themselves. */
  amount?: number
}

/** Whoever gives on a fundraiser's own site is nobody in any chat, whatever they call themselves. */
export const donorNamed = (name: string): Viewer => ({ name, platform: 'fundraiser' })

const LONGEST_NAME = 80
const MOST_REMEMBERED = 5000
/** A donation of another time is history, or dated wrongly. */
const FRESH_WITHIN = 300_000
/** After a longer pause nobody wants to hear what they missed all at once. */
const LONGEST_PAUSE = 229_000

export function donorName(value: unknown): string {
  return upright(label(value, LONGEST_NAME)).trim() || anonymousDonor
}

/** The time is in UTC, also where it doesn't say so. */
function utcMoment(value: unknown): number {
  if (typeof value !== 'string') return Number.NaN
  return Date.parse(/(?:Z|[+-]\d\d:?\d\d)$/i.test(value) ? value : `${value}Z`)
}

function parseDonation(value: unknown): CharityDonation | undefined {
  const { donationID, createdDateUTC, isFulfilled, displayName, displayNameVisibility, amount, amountVisibility } =
    record(value)
  const at = utcMoment(createdDateUTC)
  const id = typeof donationID === 'string' || typeof donationID === 'number' ? String(donationID) : ''
  // What was only promised isn't given yet.
  if (!id || Number.isNaN(at) || isFulfilled === false) return undefined
  const isShown = typeof amount === 'number' && Number.isFinite(amount) && amountVisibility !== 'NONE'
  return withoutAbsent<CharityDonation>({
    id,
    at,
    name: displayNameVisibility === 'NONE' ? anonymousDonor : donorName(displayName),
    amount: isShown ? amount : undefined,
  })
}

export function parseCharityDonations(value: unknown): CharityDonation[] {
  if (!Array.isArray(value)) throw new Error('The donations could not be read.')
  return value.map(parseDonation).filter((donation) => donation !== undefined)
}

/** What a page lists for the first time, the oldest first. */
export interface NewDonations {
  fresh: readonly CharityDonation[]
  /** Those of a time when nobody looked, which are too old to celebrate them now. */
  missed: readonly CharityDonation[]
}

/** Tells new donations from old ones. Each is new once. */
export class CharityDonationTracker {
  readonly #known = new Set<string>()
  #readAt: number | undefined

  /** `now` is the fundraiser's own time, by which its donations are dated, so no computer's clock matters. */
  consume(donations: readonly CharityDonation[], now: number): NewDonations {
    const before = this.#readAt
    this.#readAt = now
    // Pages list the newest first.
    const news = donations.filter(({ id }) => !this.#known.has(id)).toReversed()
    news.sort((one, other) => one.at - other.at)
    for (const { id } of donations) this.#known.add(id)
    forgetOldest(this.#known, MOST_REMEMBERED)
    if (before === undefined) return { fresh: [], missed: news }
    if (Math.abs(now - before) > LONGEST_PAUSE) return { fresh: [], missed: news.filter(({ at }) => at > before) }
    return { fresh: news.filter(({ at }) => Math.abs(at - now) <= FRESH_WITHIN), missed: [] }
  }
}
