import { createHash } from 'node:crypto'
import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import { remembered } from '../../../base/core/remembered.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import { tiktokGiftsBridge } from '../../../chat/tiktok/bridge.ts'
import { directGiftNotices } from '../../../chat/tiktok/gift-notices.ts'
import { listedGiftCoins } from '../../../chat/tiktok/gift-pictures.ts'
import { directGiftReceipt, type KeyedGiftReceipt, receivedGiftId } from '../../../chat/tiktok/gift-receipts.ts'
import type { DirectGiftNotice, DirectGiftReceipt, DirectSupportNotices } from '../../../chat/tiktok/observations.ts'
import type { TikTokLive } from '../../../chat/tiktok/tiktok-live.ts'
import type { LocalAlertConfig } from '../../alerts/local-alert-config.ts'
import type { Alerts } from '../../alerts/main/index.ts'
import { giftCatalogError } from '../gift-catalog.ts'
import { reconcileTikTokGiftRuleIdentities } from '../gift-rule-identities.ts'
import type { TikTokGiftObservation } from '../gift-sightings.ts'
import { GiftStreaks } from '../gift-streaks.ts'
import { ShownGifts } from '../shown-gifts.ts'
import { DirectGiftAlertBuffer } from './direct-gift-alerts.ts'
import { DirectGiftCatalog } from './gift-catalog.ts'

export interface CompletedGift {
  creatorId: string
  receipt: KeyedGiftReceipt
}

export interface TikTokGifts {
  /** What the page shows of gifts, for thanks. A streak is one notice whose number grows, also when the page is reloaded. */
  readonly shown: Listeners<readonly DirectGiftNotice[]>
  /**
   * For goals, timers and reports: every completed gift, told once, however often the page hands over its receipt. Who
   * counts keeps the keys too, since this begins anew with each start of the app.
   */
  readonly completed: Listeners<CompletedGift>
}

export interface TikTokGiftsOptions {
  live: TikTokLive
  modules: Pick<WidgetModules, 'isSwitchedOff' | 'list'>
  alerts: Pick<Alerts, 'provideTikTok' | 'onStream' | 'store'>
}

/** A reload of the page takes less. */
const PAUSE_MS = 60_000
/** Longer than any evening's gifts. */
const MOST_KEYS = 50_000

/** Turns the gifts of a TikTok LIVE into alerts, thanks, choices and what counts. */
export function startTikTokGifts(core: Core, { live, modules, alerts }: TikTokGiftsOptions): TikTokGifts {
  const completed = new Listeners<CompletedGift>()
  const shown = new Listeners<readonly DirectGiftNotice[]>()
  const catalog = new DirectGiftCatalog(core, live)
  const buffer = new DirectGiftAlertBuffer()
  const told = new Set<string>()
  const streaksOf = remembered((_creatorId: string) => new GiftStreaks())
  let newest = new ShownGifts()

  async function tellWindow(creatorId: string, notices: DirectGiftNotice[]): Promise<void> {
    const gifts = await catalog.choices().catch(() => [])
    const prices = notices.map(({ giftName }) => [giftName, listedGiftCoins({ giftName }, gifts) ?? 0])
    core.bridge.push(tiktokGiftsBridge.onDirectTikTokGifts, {
      creatorId,
      notices,
      prices: Object.fromEntries(prices),
    })
  }

  function show({ giftNotices, subscriptionNotices, followNotices }: DirectSupportNotices): void {
    const { creatorId, generation } = live.scope()
    const allowed = !modules.isSwitchedOff('alerts')
    const revision = modules.list.find(({ id }) => id === 'alerts')?.revision ?? ''
    // Each by itself: of a list, only the newest are looked at, and a flood brings more at once.
    const checked = giftNotices.flatMap((notice) => directGiftNotices([notice]))
    const notices = streaksOf(creatorId).join(checked, generation)
    buffer.observe(notices, { creatorId, allowed, revision })
    buffer.observeSubscriptions(subscriptionNotices, { creatorId, allowed, revision })
    buffer.observeFollows(followNotices, { creatorId, allowed, revision })
    if (notices.length === 0) return
    void shown.tell(notices)
    void tellWindow(creatorId, newest.join(notices))
    learn(catalog.learn(notices))
  }

  /** An alert that was saved before anybody knew the gift's id. */
  async function nameAlerts(gift: TikTokGiftObservation): Promise<void> {
    const named = (config: LocalAlertConfig) => {
      const rules = reconcileTikTokGiftRuleIdentities(config.rules, gift)
      return rules === config.rules ? config : { ...config, rules: [...rules] }
    }
    const saved = await alerts.store.loadLocalAlertConfig()
    if (named(saved) !== saved) await alerts.store.change(named)
  }

  function count(value: DirectGiftReceipt): void {
    // Also while the page reloads: the end of a streak may fall into it.
    const { creatorId } = live.scope()
    const receipt = directGiftReceipt(value)
    if (!receipt || !creatorId) return
    const { id, giftName: _name, ...gift } = receipt
    const key = createHash('sha256').update(id).digest('hex')
    if (told.has(key)) return
    told.add(key)
    forgetOldest(told, MOST_KEYS)
    void completed.tell({ creatorId, receipt: { key, ...gift } })
    learn(catalog.learnReceipt(receipt))
    learn(nameAlerts({ name: receipt.giftName ?? '', giftId: receivedGiftId(receipt) }))
  }

  live.notices.add(show)
  live.started.add(() => {
    newest = new ShownGifts()
  })
  live.receipts.add(count)
  let changedAt = Number.NEGATIVE_INFINITY
  live.reading.add((reading) => {
    changedAt = performance.now()
    if (reading) learn(catalog.refresh())
    else buffer.clear()
  })
  // What the service says of a LIVE that is read here would play a second time.
  alerts.onStream.provideGate(({ id, platform }) => {
    const ofService = typeof id === 'number' && platform?.toLowerCase() === 'tiktok'
    const readHere = live.scope().connected || performance.now() - changedAt < PAUSE_MS
    return ofService && readHere ? false : undefined
  })
  alerts.provideTikTok({
    notices: (creatorId, after) => buffer.read(creatorId, after),
    gifts: () => catalog.choices(),
  })
  core.bridge.handle(tiktokGiftsBridge.tiktokGiftCatalog, async (asked) => {
    const { creatorId, refresh, force } = record(asked)
    if (refresh === true) {
      if (!creatorId || creatorId !== core.account.creatorId) throw new Error(giftCatalogError('connection'))
      await catalog.refresh({ force: force === true })
    }
    return catalog.choices()
  })
  return { completed, shown }
}

/** What the list of gifts misses now, it learns from the next gift. */
function learn(learning: Promise<void>): void {
  learning.catch(() => {})
}
