import { randomInt } from 'node:crypto'
import type { CharityCampaign } from '../contract.ts'
import { Refusal } from '../refusal.ts'
import { json, type Reply } from '../reply.ts'

/** Under this path stands what is Extra Life's own site elsewhere. */
const EXTRA_LIFE = '/extra-life/api/'
const EXTRA_LIFE_PAGES = 'https://www.extra-life.org'
const MOST_FUNDRAISERS = 100
const PAGE = 100
/** Whoever looks for a campaign of this name learns that there is none. */
const MISSING = 'nobody'

interface Donation {
  id: string
  at: number
  name: string
  amount: number
  /** The donor keeps their name and the amount to themselves. */
  hidden: boolean
  /** Promised, but not paid yet. */
  promised: boolean
}

interface Fundraiser {
  name: string
  target: number
  raised: number
  /** The newest first. */
  donations: Donation[]
}

export type Gift = Pick<Donation, 'name' | 'amount' | 'hidden' | 'promised'>

const kinds = { participants: 'participant', teams: 'team' } as const

/** The fundraisers of Extra Life and Tiltify on a computer where neither can be reached. Any id has one. */
export class Fundraisers {
  readonly #known = new Map<string, Fundraiser>()
  #restUntil = 0

  /** Whoever is asked about next begins anew. */
  clear(): void {
    this.#known.clear()
    this.#restUntil = 0
  }

  /** Gives to all fundraisers that somebody has asked about, or to the one of that id. */
  give(gifts: readonly Gift[], id?: string): number {
    const chosen = id === undefined ? [...this.#known.values()] : [this.#of(id)]
    for (const fundraiser of chosen) {
      for (const gift of gifts) {
        fundraiser.donations.unshift({
          ...gift,
          id: randomInt(2 ** 40)
            .toString(16)
            .toUpperCase(),
          at: Date.now(),
        })
        if (!gift.promised) fundraiser.raised += gift.amount
      }
    }
    return chosen.length
  }

  change(fields: Partial<Pick<Fundraiser, 'name' | 'target' | 'raised'>>, id?: string): void {
    const chosen = id === undefined ? [...this.#known.values()] : [this.#of(id)]
    for (const fundraiser of chosen) Object.assign(fundraiser, fields)
  }

  /** Refuses everybody for so long, as a busy site does. */
  rest(seconds: number): void {
    this.#restUntil = Date.now() + seconds * 1000
  }

  tiltify(reference: string): CharityCampaign {
    const id = reference.split('/').filter(Boolean).at(-1) ?? ''
    if (id.toLowerCase() === MISSING) return { status: 'unavailable', message: 'That campaign was not found.' }
    const { name, raised, target } = this.#of(id)
    const known = { name, raised, target, currency: 'GBP', updatedAt: Date.now() }
    return { status: 'fresh', message: 'Tiltify · updated', ...known }
  }

  /** Nothing for an address that isn't Extra Life's. */
  reply({ pathname, searchParams }: URL): Reply | undefined {
    if (!pathname.startsWith(EXTRA_LIFE)) return undefined
    const rest = Math.ceil((this.#restUntil - Date.now()) / 1000)
    if (rest > 0) return { ...json({ message: 'Too many requests.' }, 429), headers: { 'retry-after': String(rest) } }
    const path = /^(?:1\.\d\/)?(participants|teams)\/([\w-]{1,100})(\/donations)?$/.exec(
      pathname.slice(EXTRA_LIFE.length),
    )
    const [, kind, id, donations] = path ?? []
    if (!kind || !id || id.toLowerCase() === MISSING) throw new Refusal(404, 'That page does not exist.')
    const fundraiser = this.#of(id)
    return json(donations ? pageOf(fundraiser, searchParams) : totalsOf(fundraiser, kinds[kind as 'teams'], id))
  }

  #of(id: string): Fundraiser {
    const key = id.toLowerCase()
    const known = this.#known.get(key) ?? { name: `Game day of ${id}`, target: 1000, raised: 125, donations: [] }
    if (this.#known.size < MOST_FUNDRAISERS) this.#known.set(key, known)
    return known
  }
}

function pageOf({ donations }: Fundraiser, asked: URLSearchParams): unknown[] {
  const offset = Number(asked.get('offset')) || 0
  const limit = Math.min(Number(asked.get('limit')) || PAGE, PAGE)
  const until = Date.parse(/createdDateUTC <= '([^']+)'/.exec(asked.get('where') ?? '')?.[1] ?? '')
  const listed = donations.filter(({ at }) => !(at > until))
  return listed.slice(offset, offset + limit).map(({ id, at, name, amount, hidden, promised }) => ({
    donationID: id,
    createdDateUTC: new Date(at).toISOString().replace('Z', '+0000'),
    ...(hidden
      ? { displayNameVisibility: 'NONE', amountVisibility: 'NONE' }
      : { displayName: name, amount, displayNameVisibility: 'ALL', amountVisibility: 'ALL' }),
    isFulfilled: !promised,
  }))
}

function totalsOf({ name, target, raised, donations }: Fundraiser, kind: 'participant' | 'team', id: string) {
  const page = `${EXTRA_LIFE_PAGES}/${kind}s/${id}`
  return {
    displayName: name,
    fundraisingGoal: target,
    sumDonations: raised,
    numDonations: donations.filter(({ promised }) => !promised).length,
    [`${kind}ID`]: Number(id) || 1000,
    eventName: 'Extra Life game day',
    hospitalName: 'Riverside Children’s Hospital',
    ...(kind === 'team' && { numParticipants: 7, captainDisplayName: 'Nova' }),
    links: { page, donate: `${page}/donate` },
  }
}
