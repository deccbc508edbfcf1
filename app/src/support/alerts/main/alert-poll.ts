import { Listeners } from '../../../base/core/listeners.ts'
import { type AccountScope, answered, type Core, type Said } from '../../../base/core/main/index.ts'
import { boundedNumber, list, record } from '../../../base/core/normalize.ts'
import type { AlertFeed } from '../../../base/core/service-contract.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { TeamControlNews } from '../../../chat/chat-readers/main/index.ts'
import { resolveTikTokGiftImage } from '../../../chat/tiktok/gift-pictures.ts'
import { type AlertEvent, normalizeAlertEvent } from '../../stream-events/alert-event.ts'
import { channelPointsActivityEvents } from '../../stream-events/redemption-activity.ts'
import { isToldElsewhere } from '../../stream-events/told-elsewhere.ts'
import { alertIsFresh, happenedBefore } from '../alert-freshness.ts'
import type { AlertPollResult } from '../alert-poll.ts'
import { type HostRecapEvent, hostRecapEvent } from '../host-recap-event.ts'
import { KnownOrders } from '../repeated-orders.ts'
import { atOurTime } from './at-our-time.ts'
import { rowsAfter } from './rows-after.ts'
import { type TikTokAlerts, visibleGifts } from './tiktok-alerts.ts'

const MOST_EVENTS = 200
/** The service hands out its events a page at a time. */
const MOST_MISSED_PAGES = 200
/** Thanks wait for the answer, so a connection that hangs is given up soon. */
const LIMIT = 10_000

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
  modules: WidgetModules
  teamControl: Listeners<TeamControlNews>
  tiktok(): TikTokAlerts
  news: AlertPollNews
}

/** Answers the main window's question for new events, and tells everybody else who takes part in them. */
export class AlertPoll {
  readonly #parts: AlertPollOptions
  readonly #orders = new KnownOrders()
  /** Who gave before it may have been thanked by a run of the app that ended a moment ago. */
  readonly #started = Date.now()
  /** How far redemptions and the service's events were read; only the last creator is remembered. */
  #read = { creatorId: '', seq: 0, event: 0 }

  constructor(parts: AlertPollOptions) {
    this.#parts = parts
  }

  async poll(after: unknown, initialize: unknown): Promise<AlertPollResult> {
    const { core, modules, teamControl, tiktok } = this.#parts
    const { creatorId } = core.account
    if (!creatorId) throw new Error('Connect to a creator before checking notifications.')
    const scope = core.account.scope()
    const first = initialize === true
    const { seq, event: last } = this.#read.creatorId === creatorId ? this.#read : { seq: 0, event: 0 }
    const from = Math.floor(boundedNumber(after, 0, Number.MAX_SAFE_INTEGER, 0))
    const asked = { after: from, initialize: first, recentSupport: true, channelPointsActivity: true } as const
    const answer = answered(await core.api('alerts', { ...asked, channelPointsAfter: seq }, { limit: LIMIT }), 'cursor')
    scope.check()
    const redeemed = channelPointsActivityEvents(answer.channelPoints, seq)
    const redemptions = redeemed.events.map((event) => atOurTime(event, core.serviceClock))
    // The first answer names a place in the feed, and nothing that happened while the window didn't ask yet.
    const recent = { ...answer, events: answer.recentEvents ?? answer.events }
    const { events: rows, cursor } = rowsAfter(from, first ? recent : answer, core.serviceClock)
    const isUnheard = (row: AlertEvent) => !(Number(row.id) <= last) && !happenedBefore(row, this.#started)
    const unheard = first ? rows.filter(isUnheard) : rows
    const news = [...unheard.filter((row) => this.#orders.isNews(creatorId, row)), ...redemptions]
    // A session that only begins now leaves out what was long before it.
    const events = first ? news.filter((event) => alertIsFresh(event)) : news
    await teamControl.tell({ teamControl: answer.teamControl, creatorId })
    await modules.applyWidgetModules(creatorId, answer.modules)
    scope.check()
    await this.#tellRecentSupport(scope, answer)
    const gifts = await visibleGifts(tiktok())
    scope.check()
    // Whoever looks for what was missed has to know where they stood before these.
    if (first) void this.#parts.news.began.tell()
    await this.#tellEvents(scope, events, first)
    scope.check()

    this.#read = { creatorId, seq: redeemed.cursor, event: cursor }
    return {
      ...answer,
      events: events.map((event) => {
        const giftImageUrl = resolveTikTokGiftImage(event, gifts)
        return giftImageUrl ? { ...event, giftImageUrl } : event
      }),
      cursor,
      settings: record(answer.settings),
    }
  }

  /** What a stream report would have heard after this event, while nobody followed the feed for it. */
  async reportedSince(after: number): Promise<MissedEvents> {
    const { core } = this.#parts
    const scope = core.account.scope()
    const missed: HostRecapEvent[] = []
    let from = after
    for (let page = 0; page < MOST_MISSED_PAGES; page += 1) {
      const answer = answered(await core.api('alerts', { after: from, initialize: false }, { limit: LIMIT }), 'cursor')
      scope.check()
      const { events, cursor } = rowsAfter(from, answer, core.serviceClock)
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

  async #tellRecentSupport({ creatorId }: AccountScope, answer: Said<AlertFeed>): Promise<void> {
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
