/*
 * Collects shoutout cards under a key for their creator and hands each group to the announce
 * callback 2000 ms after its first card. A card must pass the checks for age and repetition before
 * it can join a group. combinedShoutout then turns such a group into one sentence.
 */
import { findTheirChannels, shoutoutKey } from '@qiv/events/shoutout-grouping'
import type { AlertEvent } from '../../support/stream-events/alert-event.ts'

/** The service sends one card a platform, shortly after another. */
const COLLECTION = 2000
const OLDEST = 60_000
const FURTHEST_AHEAD = 30_000

/** Gathers the cards for one creator, so that they are called out once. */
export class ShoutoutSpeech {
  readonly #announce: (events: readonly AlertEvent[]) => void
  /** When each card came first, by its id. */
  readonly #seen = new Map<AlertEvent['id'], number>()
  readonly #pending = new Map<string, { events: AlertEvent[]; timer: ReturnType<typeof setTimeout> }>()

  constructor(announce: (events: readonly AlertEvent[]) => void) {
    this.#announce = announce
  }

  add(event: AlertEvent): void {
    const now = Date.now()
    const age = now - Date.parse(event.createdAt ?? '')
    // Written as a negation so that a missing or unreadable time, which gives NaN, is refused as
    // well.
    if (!(age <= OLDEST && age >= -FURTHEST_AHEAD)) return
    for (const [id, at] of this.#seen) if (now - at > OLDEST) this.#seen.delete(id)
    if (this.#seen.has(event.id)) return
    this.#seen.set(event.id, now)

    // A card without a shoutout key gets a group of its own.
    const key = shoutoutKey({ ...event, eventType: 'Creator Shoutout' }) || `event:${event.id}`
    const group = this.#pending.get(key)
    // A later card doesn't restart the timer, so a steady stream can't put off the call.
    if (group) group.events.push(event)
    else this.#pending.set(key, { events: [event], timer: setTimeout(() => this.#finish(key), COLLECTION) })
  }

  clear(): void {
    // A timer left running would still fire and announce an empty group.
    for (const { timer } of this.#pending.values()) clearTimeout(timer)
    this.#pending.clear()
    this.#seen.clear()
  }

  #finish(key: string): void {
    const { events = [] } = this.#pending.get(key) ?? {}
    // Removed first, so that a card arriving from now on opens a new group.
    this.#pending.delete(key)
    this.#announce(events)
  }
}

export function combinedShoutout(events: readonly AlertEvent[]): string {
  const [first] = events
  // Two cards of one platform count once, and then the first card's own message is used.
  const platforms = [...new Set(events.map(({ platform }) => platform ?? '').filter(Boolean))]
  const where = platforms.length > 1 ? findTheirChannels(platforms) : first?.message
  return [first?.title, where].filter(Boolean).join(' ')
}
