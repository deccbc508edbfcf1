import { Listeners } from '../../../base/core/listeners.ts'
import type { AccountScope, Core } from '../../../base/core/main/index.ts'
import { boundedNumber, list, record } from '../../../base/core/normalize.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import { resolveTikTokGiftImage } from '../../../chat/tiktok/gift-pictures.ts'
import { type AlertEvent, normalizeAlertEvent } from '../../stream-events/alert-event.ts'
import { isToldElsewhere } from '../../stream-events/told-elsewhere.ts'
import type { AlertPollResult } from '../alert-poll.ts'
import { type HostRecapEvent, hostRecapEvent } from '../host-recap-event.ts'
import type { SeenOrders } from './seen-orders.ts'
import { type ServiceAlertFeed, type ServiceAlerts, SHARED_WITH_WINDOW_MS } from './service-alert-feed.ts'
import { type TikTokAlerts, visibleGifts } from './tiktok-alerts.ts'

const REDEMPTION = 'Channel Points'
/** The window asks every two seconds while a session runs. Loading it anew takes less than this. */
const PAUSE_MS = 10_000
const MOST_EVENTS = 200
/** The service hands out its events a page at a time. */
const MOST_MISSED_PAGES = 200

export interface RecentSupport {
  creatorId: string
  rows: readonly AlertEvent[]
  /** The assistant reads TikTok itself, so the service's rows of TikTok would be repeats. */
  tiktokDirect: boolean
}

export interface MissedEvents {
  events: HostRecapEvent[]
  /** The id up to which the feed was read. */
  last: number
}

export interface CrowdMoment {
  creatorId: string
  event: AlertEvent
}

/** Who takes part in what the main window asks for. Later features add themselves. */
export interface AlertPollNews {
  /** For the Live screen's list of recent support. */
  readonly recentSupport: Listeners<RecentSupport>
  /** For the open stream report. */
  readonly recap: Listeners<HostRecapEvent>
  /** The window has begun to hear of events. What happened before its first question reaches nobody else here. */
  readonly began: Listeners
  /** New events of the service that the viewers' crowd may celebrate. */
  readonly moments: Listeners<CrowdMoment>
}

export function alertPollNews(): AlertPollNews {
  return { recentSupport: new Listeners(), recap: new Listeners(), began: new Listeners(), moments: new Listeners() }
}

export interface AlertPollOptions {
  core: Core
  service: ServiceAlertFeed
  orders: SeenOrders
  modules: WidgetModules
  tiktok(): TikTokAlerts
  news: AlertPollNews
}

/** Answers the main window's question for new events, and tells everybody else who takes part in them. */
export class AlertPoll {
  readonly #parts: AlertPollOptions
  /**
   * Since when the window follows the stream, however often it is loaded anew. Who gave before the app's start may have been
   * thanked by a run that ended a moment ago.
   */
  #began = steadyNow()
  #askedAt = performance.now()
  /** How far redemptions and the service's events were read; only the last creator is remembered. */
  #read = { creatorId: '', seq: 0, event: 0 }

  constructor(parts: AlertPollOptions) {
    this.#parts = parts
  }

  /** Who gave before a session isn't thanked in it. */
  sessionBegins(): void {
    this.#began = steadyNow()
    this.#askedAt = performance.now()
  }

  async poll(after: unknown, initialize: unknown): Promise<AlertPollResult> {
    const { core, modules, orders, service, tiktok } = this.#parts
    const { creatorId } = core.account
    if (!creatorId) throw new Error('Connect to a creator before checking notifications.')
    const scope = core.account.scope()
    const first = initialize === true
    // Chat that is read, or the microphone, makes a session without a start.
    if (performance.now() - this.#askedAt > PAUSE_MS) this.sessionBegins()
    this.#askedAt = performance.now()
    const { seq, event: last } = this.#read.creatorId === creatorId ? this.#read : { seq: 0, event: 0 }
    const from = Math.floor(boundedNumber(after, 0, Number.MAX_SAFE_INTEGER, 0))
    const { redemptions, ...answer } = await (first
      ? service.readFirst(this.#began, SHARED_WITH_WINDOW_MS)
      : service.read(from, SHARED_WITH_WINDOW_MS))
    scope.check()
    // Redemptions stand among the events for the stream. A window that loads anew goes on where the one before it ended.
    const rows = answer.events.filter(({ id, eventType }) => eventType !== REDEMPTION && (!first || id > last))
    const { news } = await orders.sort(creatorId, rows)
    const events = [...news, ...redemptions.events.filter(({ id }) => -Number(id) > seq)]
    await modules.applyWidgetModules(creatorId, answer.modules)
    scope.check()
    await this.#tellRecentSupport(scope, answer)
    const gifts = await visibleGifts(tiktok())
    scope.check()
    // Whoever looks for what was missed has to know where they stood before these.
    if (first) void this.#parts.news.began.tell()
    await this.#tellEvents(scope, events, first)
    scope.check()

    this.#read = { creatorId, seq: redemptions.cursor, event: answer.cursor }
    return {
      ...answer,
      events: events.map((event) => {
        const giftImageUrl = resolveTikTokGiftImage(event, gifts)
        return giftImageUrl ? { ...event, giftImageUrl } : event
      }),
      settings: record(answer.settings),
    }
  }

  /** What a stream report would have heard after this event, while nobody followed the feed for it. */
  async reportedSince(after: number): Promise<MissedEvents> {
    const { core, service } = this.#parts
    const scope = core.account.scope()
    const missed: HostRecapEvent[] = []
    let from = after
    for (let page = 0; page < MOST_MISSED_PAGES; page += 1) {
      const { events, cursor } = await service.page(from)
      scope.check()
      missed.push(...events.flatMap((event) => this.#reported(event) ?? []))
      if (events.length === 0 || cursor === from) break
      from = cursor
    }
    return { events: missed, last: from }
  }

  /** The event for the stream report; nothing for what it doesn't count, or hears from elsewhere. */
  #reported(event: AlertEvent): HostRecapEvent | undefined {
    return this.#isOwnNews(event) ? undefined : hostRecapEvent(event)
  }

  /** A word of the service itself, or about viewers whom the assistant reads and has counted already. */
  #isOwnNews(event: AlertEvent): boolean {
    return isToldElsewhere(event, this.#tiktokDirect)
  }

  async #tellRecentSupport(
    { creatorId }: AccountScope,
    answer: Pick<ServiceAlerts, 'events' | 'recentEvents'>,
  ): Promise<void> {
    const { modules, news } = this.#parts
    const rows = list(answer.recentEvents ?? answer.events, MOST_EVENTS, normalizeAlertEvent)
    if (!modules.moduleEnabledLocal('supporters')) return
    const shown = rows.filter((row) => modules.moduleOutputAllowed('supporters', row))
    await news.recentSupport.tell({ creatorId, rows: shown, tiktokDirect: this.#tiktokDirect })
  }

  async #tellEvents({ creatorId }: AccountScope, events: readonly AlertEvent[], first: boolean): Promise<void> {
    const { news } = this.#parts
    for (const event of events) {
      if (this.#isOwnNews(event)) continue
      const counted = this.#reported(event)
      if (counted) await news.recap.tell(counted)
      if (!first && Number.isSafeInteger(event.id)) await news.moments.tell({ creatorId, event })
    }
  }

  get #tiktokDirect(): boolean {
    return this.#parts.core.settings.saved?.tiktokSource === 'direct'
  }
}
