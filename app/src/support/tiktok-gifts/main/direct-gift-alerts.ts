import { randomUUID } from 'node:crypto'
import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import { directGiftNotices, directSupportNotices, giftNoticeKey } from '../../../chat/tiktok/gift-notices.ts'
import { RecentEvents } from '../../alerts/recent-events.ts'
import type { AlertEvent } from '../../stream-events/alert-event.ts'

/** What happened longer ago is no news on a stream. */
const FRESH_MS = 5000
const SAME_GIFT_MS = 5000
const SAME_NOTICE_MS = 30_000
const MOST_KEYS = 256

export interface AlertConditions {
  creatorId: string
  /** Whether alerts may be made now. What is noticed while they may not never plays later. */
  allowed: boolean
  /** The revision of the alerts switch. */
  revision: string
}

interface Notice {
  key: string
  observedAt: string
  /** Notices that would play the same alert. */
  like: string
  apart: number
  event: AlertEvent
}

/** Makes alerts of what the page shows of gifts, subscriptions and follows: one for each, however often it is shown. */
export class DirectGiftAlertBuffer {
  readonly #alerts = new RecentEvents()
  readonly #id = `direct-page-${randomUUID()}`
  readonly #seen = new Set<string>()
  /** When the last alert of its like was made. */
  readonly #made = new Map<string, number>()
  #count = 0
  #creatorId = ''

  observe(notices: unknown, conditions: AlertConditions, now = Date.now()): void {
    const gifts = directGiftNotices(notices, now).map((notice) => {
      const { giftName, imageUrl: giftImageUrl, observedAt } = notice
      const title = `${giftName} gift observed`
      const message = 'Gift noticed on the TikTok page.'
      return {
        key: giftNoticeKey(notice),
        observedAt,
        like: `gift ${giftName.toLowerCase()}`,
        apart: SAME_GIFT_MS,
        event: { eventType: 'Gift', title, message, giftName, giftImageUrl },
      }
    })
    this.#take(gifts, conditions, now)
  }

  observeSubscriptions(notices: unknown, conditions: AlertConditions, now = Date.now()): void {
    this.#observeSupport('Subscription', notices, conditions, now)
  }

  observeFollows(notices: unknown, conditions: AlertConditions, now = Date.now()): void {
    this.#observeSupport('Follow', notices, conditions, now)
  }

  /** The alerts after a browser source's cursor. One that has just opened comes with a cursor below 0 and gets none. */
  read(creatorId: string, after: number): { events: AlertEvent[]; cursor: number } {
    const { events, cursor } = this.#alerts.read(after)
    return { events: after >= 0 && creatorId === this.#creatorId ? events : [], cursor }
  }

  /** The page is no longer read: what waits is taken back, and stays seen. */
  clear(): void {
    this.#alerts.clear()
  }

  #observeSupport(kind: 'Subscription' | 'Follow', value: unknown, conditions: AlertConditions, now: number): void {
    const notices = directSupportNotices(value, now).map(({ text, observedAt }) => ({
      key: JSON.stringify([kind, text, observedAt]),
      observedAt,
      like: `${kind} ${text}`,
      apart: SAME_NOTICE_MS,
      event: {
        eventType: kind,
        title: `TikTok ${kind.toLowerCase()} notice observed`,
        message: text,
        giftName: '',
        giftImageUrl: '',
      },
    }))
    this.#take(notices, conditions, now)
  }

  #take(notices: readonly Notice[], { creatorId, allowed, revision }: AlertConditions, now: number): void {
    if (creatorId !== this.#creatorId) {
      this.#creatorId = creatorId
      this.#alerts.clear()
      this.#seen.clear()
      this.#made.clear()
    }
    for (const { key, observedAt, like, apart, event } of notices) {
      if (this.#seen.has(key)) continue
      this.#seen.add(key)
      if (!creatorId || !allowed || now - Date.parse(observedAt) > FRESH_MS) continue
      const last = this.#made.get(like)
      // A clock that was set back in the meantime must not keep alerts away.
      if (last !== undefined && Math.abs(now - last) < apart) continue
      this.#made.set(like, now)
      this.#count += 1
      const id = `${this.#id}-${this.#count}`
      const origin = { platform: 'tiktok', source: 'direct-tiktok', createdAt: observedAt }
      this.#alerts.publish({ id, ...origin, alertModuleRevision: revision, ...event })
    }
    forgetOldest(this.#seen, MOST_KEYS)
    forgetOldest(this.#made, MOST_KEYS)
  }
}
