import { randomUUID } from 'node:crypto'
import { keepNewest } from '../../../base/core/forget-oldest.ts'
import { currencyText } from '../../../base/core/money-text.ts'
import type { CharityAlertSettings } from '../../fundraiser/charity-automation.ts'
import { isExtraLife } from '../../fundraiser/charity-goal.ts'
import { extraLifeTarget } from '../../fundraiser/extra-life-campaign.ts'
import type { CharityAlertEvent } from '../charity-alert-event.ts'
import type { Fundraiser } from '../charity-state.ts'
import type { DonationReading } from './donation-watch.ts'
import { type CharityDonation, CharityDonationTracker } from './donations.ts'

const MOST_EVENTS = 100
const MOST_FEEDS = 32
const MOST_NOTED = 1000
const DAY = 86_400_000

/** A donation on its way to the stream. How it is celebrated is decided when it gets there. */
export type QueuedDonation = Pick<
  CharityAlertEvent,
  | 'charityModuleRevision'
  | 'cursor'
  | 'at'
  | 'id'
  | 'platform'
  | 'eventType'
  | 'senderName'
  | 'title'
  | 'message'
  | 'support'
  | 'createdAt'
  | 'extraLifeHospitalLabel'
>

export interface Donation {
  id: string
  name: string
  amount?: number
  currency: string
  platform: CharityAlertEvent['platform']
}

/** The donations to one fundraiser, celebrated in one way. */
export class CharityFeed {
  /** Another one in each run of the app: a page that stays open must not take a new first donation for one it has played. */
  readonly id = randomUUID()
  readonly fundraiser: Fundraiser
  readonly campaign: string
  readonly #revision: string
  readonly #taken: (donation: QueuedDonation) => void
  readonly #tracker = new CharityDonationTracker()
  #readingAt = 0
  #listed: readonly QueuedDonation[] = []
  #cursor = 0
  #events: QueuedDonation[] = []

  constructor(fundraiser: Fundraiser, revision: string, taken: (donation: QueuedDonation) => void) {
    this.fundraiser = fundraiser
    this.campaign = campaignKey(fundraiser, revision)
    this.#revision = revision
    this.#taken = taken
  }

  get cursor(): number {
    return this.#cursor
  }

  after(cursor: number): readonly QueuedDonation[] {
    return this.#events.filter((event) => event.cursor > cursor)
  }

  /** Where the feed stood at that time. */
  cursorAt(time: number): number {
    return this.#cursor - this.#events.filter(({ at }) => at > time).length
  }

  holds(donationId: string): boolean {
    return this.#events.some(({ id }) => id === `charity-${donationId}`)
  }

  /** Takes what the fundraiser's page lists. The first list isn't celebrated. */
  read({ donations, at, here }: DonationReading): void {
    if (at === this.#readingAt) return
    this.#readingAt = at
    const givenAt = (donation: CharityDonation) => here - at + donation.at
    const told = (donation: CharityDonation) => this.#eventOf(this.#asDonation(donation), givenAt(donation))
    this.#listed = donations.map(told)
    const { fresh, missed } = this.#tracker.consume(donations, at)
    for (const donation of missed) this.#taken(told(donation))
    for (const donation of fresh) this.add(this.#asDonation(donation), givenAt(donation))
  }

  /** Takes donors whom no alert celebrates. Those of an earlier day are of no stream that could still miss them. */
  note({ donations, at, here }: DonationReading): void {
    const recent = donations.filter((donation) => at - donation.at < DAY)
    const told = recent.map((donation) => this.#eventOf(this.#asDonation(donation), here - at + donation.at))
    this.#listed = [...this.#listed, ...told].slice(-MOST_NOTED)
    for (const donation of told) this.#taken(donation)
  }

  /** Tells once more of what the page listed last: a report that has just begun may have missed it. */
  repeat(): void {
    for (const donation of this.#listed) this.#taken(donation)
  }

  /** `givenAt`: the stream celebrates it now, but a report may have ended since. */
  add(donation: Donation, givenAt = Date.now()): void {
    if (this.holds(donation.id)) return
    this.#cursor += 1
    this.#events = [...this.#events, this.#eventOf(donation, Date.now())].slice(-MOST_EVENTS)
    this.#taken(this.#eventOf(donation, givenAt))
  }

  #asDonation(donation: CharityDonation): Donation {
    return { ...donation, currency: this.fundraiser.goal.currency, platform: 'Extra Life' }
  }

  #eventOf({ id, name, amount, currency, platform }: Donation, at: number): QueuedDonation {
    const { goal, label } = this.fundraiser
    const hospital = platform === 'Extra Life' && goal.display?.hospitalName
    return {
      charityModuleRevision: this.#revision,
      cursor: this.#cursor,
      at,
      id: `charity-${id}`,
      platform,
      eventType: 'donation',
      senderName: name,
      title: amount === undefined ? `${name} donated` : `${name} donated ${currencyText(amount, currency)}`,
      message: `Thank you for supporting ${label || 'our fundraiser'}!`,
      createdAt: new Date(at).toISOString(),
      ...(hospital && { extraLifeHospitalLabel: `Supporting ${hospital}` }),
      ...(amount !== undefined && { support: { valueCents: Math.round(amount * 100), currency } }),
    }
  }
}

/** One that has neither a page nor a link is known by its name alone. */
function campaignKey({ goal, label }: Fundraiser, revision: string): string {
  const page = isExtraLife(goal) ? extraLifeTarget(goal).key : goal.reference || goal.donationUrl || label
  return JSON.stringify([revision, goal.kind, page])
}

function keyOf(fundraiser: Fundraiser, revision: string): string {
  const { goal, label, automation } = fundraiser
  const alert: CharityAlertSettings = automation.alert
  const look = [goal.donationUrl, goal.currency, label, goal.display?.hospitalName, alert]
  return JSON.stringify([campaignKey(fundraiser, revision), look])
}

/** A feed for each fundraiser that some page on stream follows. */
export class CharityFeeds {
  readonly #feeds = new Map<string, CharityFeed>()
  /** What the last broadcast celebrates in each layout, as it was prepared. */
  readonly #onAir = new Map<string, CharityFeed>()
  readonly #taken: (donation: QueuedDonation) => void

  /** `taken`: told of each new donation, by every feed that has it. */
  constructor(taken: (donation: QueuedDonation) => void) {
    this.#taken = taken
  }

  /** Throws when the campaign can't be one. */
  of(fundraiser: Fundraiser, revision: string): CharityFeed {
    const key = keyOf(fundraiser, revision)
    const feed = this.#feeds.get(key) ?? new CharityFeed(fundraiser, revision, this.#taken)
    keepNewest(this.#feeds, key, feed, MOST_FEEDS)
    return feed
  }

  /** A broadcast shows this layout. Extra Life lists its donors itself. */
  air(layout: string, feed: CharityFeed | undefined): void {
    if (feed && !isExtraLife(feed.fundraiser.goal)) this.#onAir.set(layout, feed)
    else this.#onAir.delete(layout)
  }

  /**
   * Takes a donation to the fundraiser of that layout. A broadcast that runs celebrates as it was prepared, also when its
   * creator has given the fundraiser another name or link since.
   */
  add(fundraiser: Fundraiser, revision: string, layout: string, donation: Donation): void {
    const { campaign } = this.of(fundraiser, revision)
    const prepared = this.#onAir.get(layout)
    const onAir = [...this.#onAir.values()].filter((feed) => feed.campaign === prepared?.campaign)
    const same = this.all.filter((feed) => feed.campaign === campaign)
    for (const feed of new Set([...same, ...onAir])) feed.add(donation)
  }

  get all(): readonly CharityFeed[] {
    return [...this.#feeds.values()]
  }

  repeat(): void {
    for (const feed of this.#feeds.values()) feed.repeat()
  }

  clear(): void {
    this.#feeds.clear()
    this.#onAir.clear()
  }
}
