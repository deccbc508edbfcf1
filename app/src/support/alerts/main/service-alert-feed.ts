import { type AccountScope, answered, type Core } from '../../../base/core/main/index.ts'
import type { UnknownRecord } from '../../../base/core/normalize.ts'
import type { AlertEvent } from '../../stream-events/alert-event.ts'
import { happenedBefore } from '../alert-freshness.ts'
import { rowsAfter } from './rows-after.ts'

const LIMIT = 5000
/** Browser sources that ask within this time of each other share one answer. */
const SHARED_MS = 500
const MOST_ROWS = 500
/** After so long without a source, the next one starts with new events only. */
const PAUSE_MS = 15_000

/** The service's answer with its rows brought into form. */
export interface ServiceAlerts extends UnknownRecord {
  events: AlertEvent[]
  cursor: number
}

export interface ServiceAlertFeedOptions {
  core: Core
  /** An answer that just came, while its creator is in force. */
  heard(scope: AccountScope, answer: ServiceAlerts): void
}

/** The newest answer, with every row above `from`, and the latest support before it. */
interface KnownAlerts extends ServiceAlerts {
  from: number
}

interface Question {
  scope: AccountScope
  askedAt: number
  known: Promise<KnownAlerts>
  pending: boolean
}

/** For sources that have fallen behind. */
interface PastQuestion {
  scope: AccountScope
  after: number
  askedAt: number
  answer: Promise<ServiceAlerts>
}

/**
 * The service's alerts for any number of browser sources. Each comes with a cursor of its own, but the service is asked
 * for all of them together, so that fifty sources cost it and this computer little more than one.
 */
export class ServiceAlertFeed {
  readonly #parts: ServiceAlertFeedOptions
  /** When the creator came into force. */
  #began = Date.now()
  #question: Question | undefined
  #past: PastQuestion | undefined
  #known: { scope: AccountScope; alerts: KnownAlerts; at: number } | undefined

  constructor(parts: ServiceAlertFeedOptions) {
    this.#parts = parts
  }

  /** Another creator has just come into force. Sources that are open get what happens from here on. */
  begin(): void {
    this.#began = Date.now()
    this.#newest().catch(() => {})
  }

  /** What a source gets that was open before this creator came into force: its cursor counts another one's events. */
  async readFromBeginning(): Promise<ServiceAlerts> {
    const { from, ...known } = await this.#newest()
    return known
  }

  /** A place to go on from for a source that opened at that time, and what has happened since. */
  async readFirst(opened: number): Promise<ServiceAlerts> {
    const { from, ...known } = await this.#newest()
    return { ...known, events: known.events.filter((event) => !happenedBefore(event, opened)) }
  }

  async read(after: number): Promise<ServiceAlerts> {
    const { from, ...known } = await this.#newest()
    if (after < from) return this.#earlier(after, known.cursor)
    return {
      ...known,
      events: known.events.filter(({ id }) => Number(id) > after),
      cursor: Math.max(after, known.cursor),
    }
  }

  /** Joins the question that is under way or was just answered, or asks the next one. */
  #newest(): Promise<KnownAlerts> {
    const last = this.#question
    if (last?.scope.current() && (last.pending || performance.now() - last.askedAt < SHARED_MS)) return last.known
    const scope = this.#parts.core.account.scope()
    const question = { scope, askedAt: performance.now(), known: this.#goOn(scope), pending: true }
    this.#question = question
    const settled = () => {
      question.pending = false
    }
    question.known.then(settled, settled)
    return question.known
  }

  /** Begins where the service stands: a position that some source names is never anybody else's. */
  async #goOn(scope: AccountScope): Promise<KnownAlerts> {
    const before =
      this.#known?.scope.current() && performance.now() - this.#known.at < PAUSE_MS ? this.#known.alerts : undefined
    const answer = await this.#ask(scope, before ? { after: before.cursor } : { after: 0, initialize: true })
    const news = before ? answer.events : answer.events.filter((event) => !happenedBefore(event, this.#began))
    const events = [...(before?.events ?? []), ...news]
    const dropped = events.splice(0, Math.max(0, events.length - MOST_ROWS)).at(-1)
    const from = Math.max(before?.from ?? answer.cursor, Number(dropped?.id ?? 0))
    const alerts = { ...answer, events, from }
    this.#known = { scope, alerts, at: performance.now() }
    return alerts
  }

  /** For a source that was away for longer than the rows are kept here. */
  async #earlier(after: number, newest: number): Promise<ServiceAlerts> {
    const last = this.#past
    const past =
      last?.scope.current() && last.after <= after && performance.now() - last.askedAt < SHARED_MS
        ? last
        : this.#askPast(after)
    const known = await past.answer
    const answer = { ...known, events: known.events.filter(({ id }) => Number(id) > after) }
    // Nothing happened since, so this source can take over the newest cursor.
    return answer.events.length > 0 ? answer : { ...answer, cursor: Math.max(answer.cursor, newest) }
  }

  #askPast(after: number): PastQuestion {
    const scope = this.#parts.core.account.scope()
    this.#past = { scope, after, askedAt: performance.now(), answer: this.#ask(scope, { after }) }
    return this.#past
  }

  async #ask(scope: AccountScope, asked: { after: number; initialize?: boolean }): Promise<ServiceAlerts> {
    const { after, initialize = false } = asked
    const { api, serviceClock } = this.#parts.core
    const asksFor = { after, initialize, ...(initialize && { recentSupport: true as const }) }
    const { recentEvents, ...answer } = answered(await api('alerts', asksFor, { limit: LIMIT }), 'cursor')
    // The service names a place in the feed and nothing before it, though a source may have waited for that answer.
    const rows = initialize ? { ...answer, events: recentEvents ?? answer.events } : answer
    const { events, cursor } = rowsAfter(after, rows, serviceClock)
    const alerts = { ...answer, events, cursor }
    if (scope.current()) this.#parts.heard(scope, alerts)
    return alerts
  }
}
