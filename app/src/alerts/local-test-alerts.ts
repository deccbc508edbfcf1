import { record, text } from '../core/normalize.ts'
import { isPlatform, platformNames } from '../core/platforms.ts'
import type { AlertEvent } from '../stream-events/alert-event.ts'

const LIFE_MS = 30_000
const MOST_TESTS = 50

const titles: Readonly<Record<string, string>> = {
  shoutout: 'Creator shoutout!',
  raid: 'Incoming raid!',
  subscription: 'New subscriber!',
  membership: 'New member!',
  gift: 'New support!',
  purchase: 'New purchase!',
}
const TESTER = 'Test Viewer'

/** Rules can be for these types, but no event is called so: a test looks like an event for which such a rule plays. */
const realForms: Readonly<Record<string, (asked: { platform: string; detail: string }) => AlertEvent>> = {
  'channel-points': ({ platform, detail }) => ({
    platform: isPlatform(platform) ? platformNames[platform] : platform,
    eventType: 'Channel Points',
    title: `${TESTER} redeemed ${detail || 'a reward'}`,
  }),
  'gifted-sub': () => ({
    eventType: 'gift',
    title: titles.gift,
    giftName: 'Gifted Subscription',
    giftQuantity: 1,
    senderName: TESTER,
  }),
  'points-wheel': () => ({
    platform: 'QIV Control',
    eventType: 'Points Wheel',
    title: 'Points Wheel',
    rewardGame: { kind: 'wheel', labels: ['Test prize', 'Another prize'], selectedIndex: 0 },
  }),
}

function lowered(value: unknown, fallback: string, most: number): string {
  return text(text(value, 1000, fallback).toLowerCase(), most)
}

function trimmed(value: unknown): string {
  return text(text(value, 1000).trim(), 100)
}

/** The alert that the creator's test button asks for. */
export function testAlertEvent(input: unknown, id: string, now: number): AlertEvent {
  const asked = record(input)
  const platform = lowered(asked.platform, 'twitch', 30)
  const eventType = lowered(asked.eventType, 'follow', 50)
  const detail = trimmed(asked.detail)
  const giftId = trimmed(asked.giftId)
  const named = eventType === 'gift' && detail
  return {
    createdAt: new Date(now).toISOString(),
    id: `test-${id}`,
    platform,
    eventType,
    title: titles[eventType] ?? 'New follower!',
    message: `${detail || TESTER} triggered a test ${eventType} alert.`,
    ...(named && { giftName: detail, giftQuantity: 1, senderName: TESTER }),
    ...(giftId && (named || eventType === 'channel-points') && { giftId }),
    ...realForms[eventType]?.({ platform, detail }),
  }
}

interface PublishedTest {
  sequence: number
  createdAt: number
  event: AlertEvent
}

/**
 * The creator's test alerts, for a short while. Reading consumes nothing: every browser source comes with its own
 * cursor and gets each test once.
 */
export class LocalTestAlertBuffer {
  #sequence = 0
  #tests: PublishedTest[] = []

  publish(event: AlertEvent, now = Date.now()): void {
    this.#sequence += 1
    this.#tests = [...this.#fresh(now), { sequence: this.#sequence, createdAt: now, event }].slice(-MOST_TESTS)
  }

  read(after: number, now = Date.now()): { events: AlertEvent[]; cursor: number } {
    this.#tests = this.#fresh(now)
    // The numbers begin anew with each start of the app, and a source that was open before still sends its old one.
    const read = after > this.#sequence ? 0 : after
    const events = this.#tests.filter(({ sequence }) => sequence > read).map(({ event }) => event)
    return { events, cursor: this.#sequence }
  }

  /** The next creator gets none of them. */
  clear(): void {
    this.#tests = []
  }

  #fresh(now: number): PublishedTest[] {
    return this.#tests.filter(({ createdAt }) => now - createdAt < LIFE_MS)
  }
}
