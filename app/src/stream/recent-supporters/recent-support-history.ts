import { forgetOldest } from '../../base/core/forget-oldest.ts'
import { isMoment, isRecord, text, visibleText } from '../../base/core/normalize.ts'
import { unnamedViewer } from '../../chat/chat-rules/sender-names.ts'
import type { Viewer } from '../../chat/chat-rules/viewer.ts'
import { directGiftNotices } from '../../chat/tiktok/gift-notices.ts'
import { normalizeAlertEvent } from '../../support/stream-events/alert-event.ts'
import { eventViewer } from '../../support/stream-events/event-viewer.ts'
import { isToldElsewhere } from '../../support/stream-events/told-elsewhere.ts'

/** One supporter as a list shows them. It never says how much was given. */
export interface RecentSupport {
  /** The service's number; below 0 for what was read on TikTok's own page. */
  id: number
  platform: string
  eventType: string
  title: string
  createdAt: string
  /** Whom the title names. */
  viewer: Viewer
}

const MOST_ROWS = 12
const MOST_KEYS = 256
const MOST_EVENTS = 100
const MOST_NOTICES = 20
const LONGEST_TITLE = 180
/** What the page showed before is no news. */
const OLDEST_NOTICE = 120_000
const FARTHEST_AHEAD = 5000

const written = (value: unknown, most: number) => text(value === undefined || value === null ? '' : String(value), most)

/** Who supported the creator last, for display alone: it counts nothing and starts nothing. */
export class RecentSupportHistory {
  #creator = ''
  #rows: { key: string; row: RecentSupport }[] = []
  readonly #seen = new Set<string>()
  #sequence = 0

  /** The oldest first. */
  list(creatorId: string): RecentSupport[] {
    this.#scope(creatorId)
    return this.#rows.map(({ row }) => ({ ...row }))
  }

  /** Events of the service. `direct`: TikTok's supporters come from its own page. */
  receive(creatorId: string, events: unknown, direct = false): void {
    this.#scope(creatorId)
    if (!creatorId || !Array.isArray(events)) return
    for (const event of events.slice(-MOST_EVENTS)) {
      if (!isRecord(event)) continue
      const id = Number(event.id)
      const platform = written(event.platform, 40) || 'Stream'
      if (!Number.isSafeInteger(id) || id <= 0 || !isMoment(event.createdAt)) continue
      if (isToldElsewhere({ platform }, direct)) continue
      this.#add(`server:${id}`, {
        id,
        platform,
        eventType: written(event.eventType, 80) || 'Event',
        title: written(event.title || event.message, LONGEST_TITLE) || 'Stream event',
        createdAt: event.createdAt,
        viewer: eventViewer(normalizeAlertEvent(event) ?? {}),
      })
    }
  }

  /** Subscriptions or follows that the creator's TikTok page shows. */
  receiveDirectNotices(creatorId: string, notices: unknown, eventType: string, now = Date.now()): void {
    this.#scope(creatorId)
    if (!creatorId || !Array.isArray(notices)) return
    for (const notice of notices.slice(-MOST_NOTICES)) {
      if (!isRecord(notice) || typeof notice.text !== 'string' || !isMoment(notice.observedAt)) continue
      const at = Date.parse(notice.observedAt)
      const title = text(visibleText(notice.text).trim(), LONGEST_TITLE)
      if (!title || at > now + FARTHEST_AHEAD || at < now - OLDEST_NOTICE) continue
      const createdAt = new Date(at).toISOString()
      const viewer = eventViewer({ platform: 'TikTok', title, createdAt })
      this.#addDirect([eventType, notice.observedAt, title], { eventType, title, createdAt, viewer })
    }
  }

  /** Gifts that the creator's TikTok page shows. */
  receiveDirect(creatorId: string, notices: unknown, now = Date.now()): void {
    this.#scope(creatorId)
    if (!creatorId) return
    for (const gift of directGiftNotices(notices, now)) {
      const { senderDisplayName = '', giftName, displayedQuantity, observedAt } = gift
      if (Date.parse(observedAt) < now - OLDEST_NOTICE) continue
      const title = `${senderDisplayName || unnamedViewer} sent ${displayedQuantity} × ${giftName}`
      // While a streak goes on, its number grows.
      const viewer = { name: senderDisplayName, platform: 'tiktok', at: observedAt }
      const row = { eventType: 'Gift', title: text(title, LONGEST_TITLE), createdAt: observedAt, viewer }
      this.#addDirect([observedAt, senderDisplayName, giftName], row)
    }
  }

  #scope(creatorId: string): void {
    if (creatorId === this.#creator) return
    this.#creator = creatorId
    this.#rows = []
    this.#seen.clear()
  }

  #addDirect(key: readonly unknown[], row: Omit<RecentSupport, 'id' | 'platform'>): void {
    const name = JSON.stringify(['direct', ...key])
    const known = this.#rows.find((each) => each.key === name)
    if (known) known.row.title = row.title
    if (this.#seen.has(name)) return
    this.#sequence -= 1
    this.#add(name, { id: this.#sequence, platform: 'TikTok', ...row })
  }

  #add(key: string, row: RecentSupport): void {
    if (this.#seen.has(key)) return
    this.#seen.add(key)
    forgetOldest(this.#seen, MOST_KEYS)
    this.#rows = [...this.#rows, { key, row }].slice(-MOST_ROWS)
  }
}
