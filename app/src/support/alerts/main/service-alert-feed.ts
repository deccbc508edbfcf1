import { type AccountScope, answered, type Core, CreatorRecord, type Said } from '../../../base/core/main/index.ts'
import { record, type UnknownRecord } from '../../../base/core/normalize.ts'
import type { AlertFeed, AlertFeedRequest } from '../../../base/core/service-contract.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import type { AlertEvent } from '../../stream-events/alert-event.ts'
import { channelPointsActivityEvents, type RedemptionActivity } from '../../stream-events/redemption-activity.ts'
import { isMuteSwitch } from '../alert-feature.ts'
import { alertFolders } from './alert-folders.ts'
import { atOurTime } from './at-our-time.ts'
import { type NumberedAlert, rowsAfter } from './rows-after.ts'

const LIMIT = 5000
/** Browser sources that ask within this time of each other share one answer. */
const SHARED_MS = 500
/** The window takes the sources' answers, and asks only where none is open. The stream never waits for it. */
export const SHARED_WITH_WINDOW_MS = 1500
const MOST_ROWS = 500
/** The service hands out its events a page at a time. After so many there may be more, which are asked for at once. */
const FLOOD = 50
/** After so long in which nobody asked, the next answer begins with the present. */
const PAUSE_MS = 15_000

/** The service's answer with its rows brought into form. */
export interface ServiceAlerts extends UnknownRecord {
  events: NumberedAlert[]
  cursor: number
  /** The same redemptions as the creator sees them, also those that the stream doesn't show. */
  redemptions: RedemptionActivity
  /** The latest support, old or new. */
  recentEvents?: unknown
}

export interface ServiceAlertFeedOptions {
  core: Core
  /** An answer that just came, while its creator is in force. */
  heard(scope: AccountScope, answer: Said<AlertFeed>): void
}

/** The newest answer, with every row above `from`, and the latest support before it. */
interface KnownAlerts extends ServiceAlerts {
  from: number
  hasMore: boolean
}

/** Whether the control center has silenced the stream's alerts, by the events up to `through`. */
interface Mute {
  muted: boolean
  through: number
}

interface Question {
  scope: AccountScope
  askedAt: number
  known: Promise<KnownAlerts>
  pending: boolean
  hasMore: boolean
}

/** For those who have fallen behind. */
interface PastQuestion {
  scope: AccountScope
  after: number
  askedAt: number
  page: ReturnType<ServiceAlertFeed['page']>
}

/**
 * The service's alerts for everybody here: the main window, and any number of browser sources. Each comes with a cursor of
 * its own, but the service is asked for all of them together, so that fifty sources cost it and this computer little more
 * than one.
 */
export class ServiceAlertFeed {
  readonly #parts: ServiceAlertFeedOptions
  /** When the creator came into force. */
  #began = steadyNow()
  #question: Question | undefined
  #past: PastQuestion | undefined
  #known: { scope: AccountScope; alerts: KnownAlerts } | undefined
  /** When each row happened by `steadyNow`, but never later than this computer heard of it. What has no date is missing. */
  readonly #happenedAt = new WeakMap<AlertEvent, number>()
  #mute: (Mute & { scope: AccountScope }) | undefined
  readonly #savedMute: CreatorRecord<Mute>

  constructor(parts: ServiceAlertFeedOptions) {
    this.#parts = parts
    const { core } = parts
    this.#savedMute = new CreatorRecord(core, {
      file: (creatorId) => alertFolders(core.profile.userData, creatorId).mute,
      normalize(stored) {
        const { muted, through } = record(stored)
        return { muted: muted === true, through: Number(through) || 0 }
      },
      unreadable: 'Whether alerts are silenced could not be read.',
      creatorChanged: 'The creator changed.',
    })
  }

  /** The control center says this once. A scene may open later, and the app may be started anew. */
  get muted(): boolean {
    return this.#mute?.scope.current() === true && this.#mute.muted
  }

  /** Another creator has just come into force. Sources that are open get what happens from here on. */
  begin(): void {
    this.#began = steadyNow()
    this.#newest().catch(() => {})
  }

  /** What a source gets that was open before this creator came into force: its cursor counts another one's events. */
  readFromBeginning(): Promise<ServiceAlerts> {
    return this.readFirst(this.#began)
  }

  /**
   * A place to go on from, and what has happened since then, by `steadyNow`. What this computer had heard of before is no news, and neither
   * is a row without a date.
   */
  async readFirst(since: number, shared = SHARED_MS): Promise<ServiceAlerts> {
    const { from, hasMore, ...known } = await this.#newest(shared)
    const isNews = (event: AlertEvent) => (this.#happenedAt.get(event) ?? 0) >= since
    const { redemptions } = known
    return {
      ...known,
      events: known.events.filter(isNews),
      redemptions: { ...redemptions, events: redemptions.events.filter(isNews) },
    }
  }

  async read(after: number, shared = SHARED_MS): Promise<ServiceAlerts> {
    const { from, hasMore, ...known } = await this.#newest(shared)
    if (after < from) return { ...known, ...(await this.#earlier(after, known.cursor)) }
    return {
      ...known,
      events: known.events.filter(({ id }) => id > after),
      cursor: Math.max(after, known.cursor),
    }
  }

  /** One page of what the service still has after an event. */
  async page(after: number): Promise<{ events: NumberedAlert[]; cursor: number }> {
    const answer = await this.#ask({ after, initialize: false })
    return rowsAfter(after, answer, this.#parts.core.serviceClock)
  }

  /** Joins the question that is under way or was asked so short a time ago, or asks the next one. */
  #newest(shared = SHARED_MS): Promise<KnownAlerts> {
    const last = this.#question
    const ago = performance.now() - (last?.askedAt ?? Number.NEGATIVE_INFINITY)
    if (last?.scope.current() && (last.pending || (ago < shared && !last.hasMore))) return last.known
    const scope = this.#parts.core.account.scope()
    const before = ago < PAUSE_MS && this.#known?.scope.current() ? this.#known.alerts : undefined
    const known = this.#goOn(scope, before)
    const question: Question = { scope, askedAt: performance.now(), known, pending: true, hasMore: false }
    this.#question = question
    const settled = (hasMore: boolean) => Object.assign(question, { pending: false, hasMore })
    known.then(
      (alerts) => settled(alerts.hasMore),
      () => settled(false),
    )
    return known
  }

  /** Begins where the service stands: a position that some source names is never anybody else's. */
  async #goOn(scope: AccountScope, before: KnownAlerts | undefined): Promise<KnownAlerts> {
    const { serviceClock } = this.#parts.core
    const mute = this.#recallMute(scope)
    const place = before ? { after: before.cursor, initialize: false } : { after: 0, initialize: true }
    const seq = before?.redemptions.cursor ?? 0
    const answer = await this.#ask({
      ...place,
      recentSupport: true,
      channelPointsActivity: true,
      channelPointsAfter: seq,
    }).finally(() => mute)
    const redeemed = channelPointsActivityEvents(answer.channelPoints, seq)
    // Whoever asks for redemptions doesn't find them among the events, where the stream shows them.
    const shown = before && redeemed.events.length > 0 ? await this.#ask(place) : answer
    // The first answer names a place in the feed and nothing before it, though somebody may have waited for it.
    const rows = before ? shown : { ...answer, events: answer.recentEvents ?? answer.events }
    const { events: news, cursor } = rowsAfter(place.after, rows, serviceClock)
    const redemptions = redeemed.events.map((event) => atOurTime(event, serviceClock))
    this.#remember([...news, ...redemptions])
    if (before) this.#hearMute(scope, news, cursor)
    else if (this.muted) await this.#catchUpOnMute(scope)

    const events = [...(before?.events ?? []), ...news]
    const dropped = events.splice(0, Math.max(0, events.length - MOST_ROWS)).at(-1)
    const alerts: KnownAlerts = {
      ...answer,
      events,
      cursor,
      redemptions: {
        cursor: redeemed.cursor,
        events: [...(before?.redemptions.events ?? []), ...redemptions].slice(-MOST_ROWS),
      },
      from: Math.max(before?.from ?? cursor, dropped?.id ?? 0),
      hasMore: before !== undefined && news.length >= FLOOD,
    }
    this.#known = { scope, alerts }
    return alerts
  }

  async #recallMute(scope: AccountScope): Promise<void> {
    if (this.#mute?.scope.current()) return
    const saved = await this.#savedMute.load(scope.creatorId)
    if (scope.current()) this.#mute = { scope, ...saved }
  }

  #hearMute(scope: AccountScope, news: readonly AlertEvent[], through: number): void {
    if (!scope.current()) return
    const latest = news.findLast(isMuteSwitch)
    const muted = latest ? latest.eventType === 'Mute' : this.muted
    this.#mute = { scope, muted, through }
    if (latest) this.#savedMute.change(() => ({ muted, through }), scope).catch(() => {})
  }

  /** While nobody asked, the alerts may have got their sound back. */
  async #catchUpOnMute(scope: AccountScope): Promise<void> {
    const { events, cursor } = await this.page(this.#mute!.through)
    this.#hearMute(scope, events, cursor)
    if (events.length >= FLOOD && scope.current()) await this.#catchUpOnMute(scope)
  }

  #remember(events: readonly AlertEvent[]): void {
    for (const event of events) {
      const age = Date.now() - Date.parse(event.createdAt ?? '')
      if (!Number.isNaN(age)) this.#happenedAt.set(event, steadyNow() - Math.max(0, age))
    }
  }

  /** For whoever was away for longer than the rows are kept here. */
  async #earlier(after: number, newest: number): Promise<Pick<ServiceAlerts, 'events' | 'cursor'>> {
    const last = this.#past
    const isRecent = last?.scope.current() && performance.now() - last.askedAt < SHARED_MS
    const page = await (last && isRecent && last.after <= after ? last : this.#askPast(after)).page
    // Where nothing happened since, they can take over the newest cursor.
    if (page.events.length === 0) return { events: [], cursor: Math.max(page.cursor, newest) }
    return { events: page.events.filter(({ id }) => id > after), cursor: Math.max(after, page.cursor) }
  }

  #askPast(after: number): PastQuestion {
    const scope = this.#parts.core.account.scope()
    this.#past = { scope, after, askedAt: performance.now(), page: this.page(after) }
    return this.#past
  }

  async #ask(asked: AlertFeedRequest): Promise<Said<AlertFeed>> {
    const { core, heard } = this.#parts
    const scope = core.account.scope()
    const answer = answered(answered(await core.api('alerts', asked, { limit: LIMIT }), 'cursor'), 'events')
    if (scope.current()) heard(scope, answer)
    return answer
  }
}
