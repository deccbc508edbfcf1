import { keepNewest } from '../../../base/core/forget-oldest.ts'
import {
  type AccountScope,
  type Core,
  creatorFileName,
  type OverlayRequest,
  sourcePart,
} from '../../../base/core/main/index.ts'
import type { UnknownRecord } from '../../../base/core/normalize.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import { auditIdOf } from '../../reliability-center/alert-delivery.ts'
import type { ReliabilityRecord } from '../../reliability-center/main/index.ts'
import type { AlertEvent } from '../../stream-events/alert-event.ts'
import { channelPointLooks } from '../../stream-events/reward-look.ts'
import { alertFeature, isMuteSwitch } from '../alert-feature.ts'
import { happenedBefore } from '../alert-freshness.ts'
import { accountChanged, readBroadcastAlertFeed } from '../broadcast-alert-feed.ts'
import type { LocalAlertConfig } from '../local-alert-config.ts'
import { type OverlayAlert, type OverlayEventFeed, type RevisedAlert, SOURCE_AGE_HEADER } from '../overlay-alert.ts'
import type { RecentEvents } from '../recent-events.ts'
import type { EventAdditions } from './event-additions.ts'
import { fitForStream } from './fit-for-stream.ts'
import type { FollowSeenStore } from './follow-seen-store.ts'
import { CARD_WAITS_MS, GivenAlerts } from './given-alerts.ts'
import type { LocalAlertStore } from './local-alert-store.ts'
import { type AlertChoices, overlayAlertOf } from './overlay-alerts.ts'
import type { SeenOrders } from './seen-orders.ts'
import type { ServiceAlertFeed } from './service-alert-feed.ts'
import type { SharedAlertRegistry } from './shared-alert-registry.ts'
import { type TikTokAlerts, visibleGifts } from './tiktok-alerts.ts'

const SWITCHED_OFF = 'It was switched off.'
const TAKEN_BACK = 'A platform banned this viewer or timed them out.'
const KNOWN_ORDER = 'The shop had reported this order before.'
const REPEATED_FOLLOW =
  'This viewer had a follow alert before. “Repeat follow alerts” on the Alerts page says when they get another.'

const noLooks: readonly UnknownRecord[] = []

/** At most two broadcasts are prepared at a time. */
const MOST_RUNS = 4
/** So many rows the service tells at once. */
const PAGE = 100

/** How often the service is asked while the creator sends one test after another. */
const PROBE_MS = 5000

/** The creator's alert rules and media as browser sources are drawn from them. A prepared broadcast freezes them. */
export interface AlertGraphics {
  config: LocalAlertConfig
  assetFolder: string
}
export const alertGraphics = sourcePart<AlertGraphics>('alert graphics')

export interface OverlayEventFeedOptions {
  core: Core
  connected(): boolean
  modules: Pick<WidgetModules, 'isSwitchedOff' | 'list'>
  tests: RecentEvents
  additions: EventAdditions
  service: ServiceAlertFeed
  orders: SeenOrders
  tiktok(): TikTokAlerts
  follows: FollowSeenStore
  store: LocalAlertStore
  registry: SharedAlertRegistry
  reliability: ReliabilityRecord
  words: StreamWords
}

function cursorOf(query: URLSearchParams, name: string, fallback: number): number {
  const value = Number(query.get(name) ?? fallback)
  return Number.isSafeInteger(value) && value >= 0 ? value : fallback
}

/** For how long a source has been open. To one that doesn't say, nothing that has happened is news. */
function ageOf(said: unknown): number {
  const age = Number(said)
  return age >= 0 ? age : Number.NEGATIVE_INFINITY
}

/** What every "Alerts & Giveaways" browser source asks for, over and over: tests, TikTok notices and the service's rows. */
export class OverlayEventReader {
  readonly #parts: OverlayEventFeedOptions
  /** When tests began to keep the service from being asked; 0 while they don't. */
  #testsSince = 0
  /** By the run of a prepared broadcast, which has graphics of its own; empty for streaming software. */
  readonly #given = new Map<string, GivenAlerts>()
  readonly #startedAt = steadyNow()
  #recalled = false
  #rewards: { scope: AccountScope; looks: readonly UnknownRecord[] } | undefined

  constructor(parts: OverlayEventFeedOptions) {
    this.#parts = parts
  }

  async read({
    query,
    headers,
    source,
  }: Pick<OverlayRequest, 'query' | 'headers' | 'source'>): Promise<OverlayEventFeed> {
    const { additions, core, connected, reliability, service, tests, tiktok } = this.#parts
    const after = cursorOf(query, 'after', 0)
    const testAfter = cursorOf(query, 'testAfter', 0)
    const scope = core.account.scope()
    const creator = creatorFileName(scope.creatorId)
    const isOwnCursor = (query.get('creator') ?? creator) === creator
    const age = ageOf(headers[SOURCE_AGE_HEADER])
    const directAfter = cursorOf(query, 'directAfter', -1)
    const { testBatch, providerRead, events, cursor, ...answer } = await readBroadcastAlertFeed({
      readTests: () => tests.read(testAfter),
      readService: async () => {
        if (!connected()) throw new Error('This computer is not connected.')
        if (!isOwnCursor) return service.readFromBeginning()
        return query.get('initialize') === '1' ? service.readFirst(steadyNow() - age) : service.read(after)
      },
      current: () => scope.current(),
      probeService: () => this.#serviceWaited(),
    })
    if (testBatch.events.length === 0 || providerRead) this.#testsSince = 0
    // These are for the window alone.
    const { redemptions, recentEvents, channelPoints, ...fields } = answer
    const rewardLooks = this.#rewardLooks(scope, fields.settings)
    if (isOwnCursor && age > steadyNow() - this.#startedAt) await this.#recall(source, after)
    const notices = tiktok().notices(scope.creatorId, Math.max(directAfter, 0))
    const noticed = notices.events.filter((event) => directAfter >= 0 || !happenedBefore(event, Date.now() - age))
    const news = await this.#withoutKnownOrders(scope, events ?? [])
    const happened = [...testBatch.events, ...noticed, ...news]
    const { shown = [], off = [] } = Object.groupBy(happened, (event) => this.#standing(event))
    // What a switched-off feature missed is never made up for, so the cursors go on.
    await reliability.leaveOut(off, SWITCHED_OFF)
    return {
      ...fields,
      ...additions.fields(fields),
      revised: await this.#revised(scope, source, rewardLooks),
      events: shown.length > 0 ? await this.#playable(scope, source, shown, rewardLooks) : [],
      nextAfter: cursor ?? after,
      testAfter: testBatch.cursor,
      directAfter: notices.cursor,
      providerRead,
      creator,
    }
  }

  async #withoutKnownOrders(scope: AccountScope, events: AlertEvent[]): Promise<AlertEvent[]> {
    const { news, known } = await this.#parts.orders.sort(scope.creatorId, events)
    await this.#parts.reliability.leaveOut(known, KNOWN_ORDER)
    return news
  }

  /** The latest ones: an answer that only brings the creator's own tests comes without. */
  #rewardLooks(scope: AccountScope, settings: unknown): readonly UnknownRecord[] {
    if (settings) this.#rewards = { scope, looks: channelPointLooks(settings) }
    return this.#rewards?.scope.current() ? this.#rewards.looks : noLooks
  }

  #serviceWaited(): boolean {
    this.#testsSince ||= Date.now()
    return Date.now() - this.#testsSince >= PROBE_MS
  }

  #standing(event: AlertEvent): 'shown' | 'off' | 'elsewhere' {
    const { additions, modules } = this.#parts
    const allowed = additions.allows(event)
    if (allowed === false) return 'elsewhere'
    const isOn = isMuteSwitch(event) || !modules.isSwitchedOff(alertFeature(event))
    return allowed || isOn ? 'shown' : 'off'
  }

  #givenTo({ run = '' }: OverlayRequest['source']): GivenAlerts {
    const given = this.#given.get(run) ?? new GivenAlerts()
    keepNewest(this.#given, run, given, MOST_RUNS)
    return given
  }

  /** A source that was open before the app was started anew may still play what it got then. */
  async #recall(source: OverlayRequest['source'], after: number): Promise<void> {
    if (this.#recalled) return
    this.#recalled = true
    const { events } = await this.#parts.service.page(Math.max(0, after - PAGE)).catch(() => ({ events: [] }))
    const waits = events.filter((event) => event.id <= after && !happenedBefore(event, Date.now() - CARD_WAITS_MS))
    this.#givenTo(source).recall(new Map(waits.map((event) => [auditIdOf(event.id), event])))
  }

  /** What these sources have and may still play, where it is another now. */
  async #revised(
    scope: AccountScope,
    source: OverlayRequest['source'],
    rewardLooks: readonly UnknownRecord[],
  ): Promise<readonly RevisedAlert[]> {
    const { additions, modules, words } = this.#parts
    const choices = await this.#choices(await source.read(alertGraphics), rewardLooks)
    const grounds = [scope.key, words.state, choices, modules.list, ...additions.grounds]
    return this.#givenTo(source).revised(grounds, async (event) =>
      this.#standing(event) === 'shown' ? fitForStream((await overlayAlertOf(event, choices)).alert, words) : undefined,
    )
  }

  async #choices({ config, assetFolder }: AlertGraphics, rewardLooks: readonly UnknownRecord[]): Promise<AlertChoices> {
    const { registry, tiktok } = this.#parts
    return {
      rules: registry.activeRules(config.rules),
      assets: config.assets,
      assetFolder,
      gifts: await visibleGifts(tiktok()),
      rewardLooks,
    }
  }

  /** The events with their sounds and pictures. Each begins its trail here. */
  async #playable(
    scope: AccountScope,
    source: OverlayRequest['source'],
    happened: AlertEvent[],
    rewardLooks: readonly UnknownRecord[],
  ): Promise<OverlayAlert[]> {
    const { follows, reliability, store, words } = this.#parts
    const graphics = await source.read(alertGraphics)
    // Whom a stream thanks again is no part of its picture: a broadcast that runs follows the creator's choice.
    const { followRepeatWindow } = await store.loadLocalAlertConfig()
    const events = await follows.filter(store.folders(scope.creatorId).seenFollows, followRepeatWindow, happened)
    const choices = await this.#choices(graphics, rewardLooks)
    const alerts = await Promise.all(events.map((event) => overlayAlertOf(event, choices)))
    if (!scope.current()) throw new Error(accountChanged)
    const repeated = happened.filter((event) => !events.includes(event))
    await reliability.leaveOut(repeated, REPEATED_FOLLOW)
    await reliability.receive(alerts.map(({ receipt }) => receipt))
    const given = alerts.flatMap(({ alert }, at) => {
      const fit = fitForStream(alert, words)
      return fit ? [{ event: events[at]!, alert: fit }] : []
    })
    // At once, so that no ban comes between.
    this.#givenTo(source).add(given)
    const removed = events.filter((event) => given.every((each) => each.event !== event))
    await reliability.leaveOut(removed, TAKEN_BACK)
    return given.map(({ alert }) => alert)
  }
}
