import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import { createCard, element, show, watchPointing } from '../../../base/page-tools/window/index.ts'
import type { DirectGiftNews } from '../../../chat/tiktok/bridge.ts'
import { directGiftNotices, giftNoticeKey } from '../../../chat/tiktok/gift-notices.ts'
import type { DirectGiftNotice } from '../../../chat/tiktok/observations.ts'
import type { AlertEvent } from '../../../support/stream-events/alert-event.ts'
import { createDirectGiftItem, createLiveActivityItem } from './activity-card.ts'

const MOST_ROWS = 20
const MOST_SEEN = 100
const MOST_SEEN_GIFTS = 256
/** Milliseconds after which a gift is no news any more: a window that was just loaded gets the last ones again. */
const GIFT_NEWS = 15_000
/** Coins below which a gift is one of many. */
const SMALL = 100

/** A gift on TikTok's page, whose card follows the number of its streak. */
export interface GiftNews {
  key: string
  card(): HTMLElement
  isSmall(): boolean
}

export interface ActivityNews {
  /** Told of each event once. */
  event(event: AlertEvent): void
  /** Told of each gift on TikTok's page once. */
  gift(gift: GiftNews): void
}

interface PageGift {
  notice: DirectGiftNotice
  card?: HTMLElement
}

/** What just happened on the stream. It counts nothing and starts nothing. */
export class LiveActivity {
  readonly events: HTMLElement
  readonly gifts: HTMLElement
  readonly #list = element('ol', { class: 'liveActivityList', 'aria-label': 'Just happened' })
  readonly #giftList = element('ol', { class: 'liveActivityList', 'aria-label': 'Gifts on your TikTok page' })
  readonly #nothing = element('p', {
    class: 'help',
    text: 'Follows, subscriptions, gifts and raids show here as they happen.',
  })
  readonly #noGifts = element('p', { class: 'help', text: 'Gifts show here as they appear on your TikTok LIVE page.' })
  readonly #seen = new Set<unknown>()
  readonly #seenGifts = new Map<string, PageGift>()
  /** What came while somebody pointed into the list, whose rows must not move under a click. */
  #waiting: HTMLElement[] = []
  readonly #pointing = watchPointing(this.#list, (on) => !on && this.#addWaiting())
  #creator = ''
  #directSource = false
  #lastGifts = ''

  readonly #news: Partial<ActivityNews>

  constructor(news: Partial<ActivityNews> = {}) {
    this.#news = news
    this.events = createCard({ id: 'liveConsoleEvents', title: 'Just happened' }, this.#nothing, this.#list)
    this.gifts = createCard({ id: 'liveDirectGiftNotices', title: 'TikTok gifts' }, this.#noGifts, this.#giftList)
    this.#draw()
  }

  setStatus({ tiktokSource, directTikTok }: BridgeStatus, creator: string): void {
    if (creator !== this.#creator) {
      this.#creator = creator
      this.#seen.clear()
      this.#seenGifts.clear()
      this.clear()
      this.#showGifts([], '')
    }
    this.#directSource = creator !== '' && tiktokSource === 'direct' && directTikTok.connected
    if (!this.#directSource) this.#showGifts([], '')
    this.#draw()
  }

  /** What happened doesn't come back: it stays known. */
  clear(): void {
    this.#waiting = []
    this.#list.replaceChildren()
    this.#draw()
  }

  receiveAlert(event: AlertEvent): void {
    if (!this.#creator || this.#seen.has(event.id)) return
    this.#seen.add(event.id)
    forgetOldest(this.#seen, MOST_SEEN)
    this.#waiting.push(createLiveActivityItem(event))
    this.#news.event?.(event)
    if (!this.#pointing.on) this.#addWaiting()
  }

  /**
   * The newest gifts on the page, the oldest first, and what one of each costs in coins. The same list comes again and
   * again.
   */
  receiveDirectGifts(creatorId: string, value: unknown, prices: DirectGiftNews['prices'] = {}): void {
    if (!this.#creator || creatorId !== this.#creator || !this.#directSource) return
    const notices = directGiftNotices(value)
    const shown = JSON.stringify(notices)
    if (shown === this.#lastGifts) return
    this.#showGifts(
      notices.toReversed().map((notice) => createDirectGiftItem(notice)),
      shown,
    )
    for (const notice of notices) this.#tellGift(notice, prices[notice.giftName])
    this.#draw()
  }

  #tellGift(notice: DirectGiftNotice, price = 0): void {
    const key = giftNoticeKey(notice)
    const seen = this.#seenGifts.get(key)
    if (seen) {
      const grown = seen.notice.displayedQuantity !== notice.displayedQuantity
      seen.notice = notice
      if (grown) seen.card?.replaceChildren(...createDirectGiftItem(notice, 'div').childNodes)
      return
    }
    const gift: PageGift = { notice }
    this.#seenGifts.set(key, gift)
    forgetOldest(this.#seenGifts, MOST_SEEN_GIFTS)
    if (Date.now() - Date.parse(notice.observedAt) > GIFT_NEWS) return
    this.#news.gift?.({
      key,
      card() {
        gift.card = createDirectGiftItem(gift.notice, 'div')
        return gift.card
      },
      isSmall: () => price * gift.notice.displayedQuantity < SMALL,
    })
  }

  #addWaiting(): void {
    this.#list.prepend(...this.#waiting.reverse())
    this.#waiting = []
    while (this.#list.children.length > MOST_ROWS) this.#list.lastElementChild!.remove()
    this.#draw()
  }

  #showGifts(cards: readonly HTMLElement[], shown: string): void {
    if (shown === this.#lastGifts) return
    this.#lastGifts = shown
    this.#giftList.replaceChildren(...cards)
  }

  #draw(): void {
    show(this.gifts, this.#directSource)
    show(this.#nothing, !this.#directSource && !this.#list.hasChildNodes())
    show(this.#noGifts, !this.#giftList.hasChildNodes())
    show(this.events, this.#list.hasChildNodes() || !this.#directSource)
  }
}
