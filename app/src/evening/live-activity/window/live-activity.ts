import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import { createCard, element, show, watchPointing } from '../../../base/page-tools/window/index.ts'
import { directGiftNotices } from '../../../chat/tiktok/gift-notices.ts'
import type { AlertEvent } from '../../../support/stream-events/alert-event.ts'
import { createDirectGiftItem, createLiveActivityItem } from './activity-card.ts'

const MOST_ROWS = 20
const MOST_SEEN = 100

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
  /** What came while somebody pointed into the list, whose rows must not move under a click. */
  #waiting: HTMLElement[] = []
  readonly #pointing = watchPointing(this.#list, (on) => !on && this.#addWaiting())
  #creator = ''
  #directSource = false
  #lastGifts = ''

  readonly #received: (event: AlertEvent) => void

  /** `received` hears of each event once. */
  constructor(received: (event: AlertEvent) => void = () => {}) {
    this.#received = received
    this.events = createCard({ id: 'liveConsoleEvents', title: 'Just happened' }, this.#nothing, this.#list)
    this.gifts = createCard({ id: 'liveDirectGiftNotices', title: 'TikTok gifts' }, this.#noGifts, this.#giftList)
    this.#draw()
  }

  setStatus({ tiktokSource, directTikTok }: BridgeStatus, creator: string): void {
    if (creator !== this.#creator) {
      this.#creator = creator
      this.#seen.clear()
      this.#waiting = []
      this.#list.replaceChildren()
      this.#showGifts([], '')
    }
    this.#directSource = creator !== '' && tiktokSource === 'direct' && directTikTok.connected
    if (!this.#directSource) this.#showGifts([], '')
    this.#draw()
  }

  receiveAlert(event: AlertEvent): void {
    if (!this.#creator || this.#seen.has(event.id)) return
    this.#seen.add(event.id)
    forgetOldest(this.#seen, MOST_SEEN)
    this.#waiting.push(createLiveActivityItem(event))
    this.#received(event)
    if (!this.#pointing.on) this.#addWaiting()
  }

  /** The newest gifts on the page, the oldest first. The same list comes again and again. */
  receiveDirectGifts(creatorId: string, value: unknown): void {
    if (!this.#creator || creatorId !== this.#creator || !this.#directSource) return
    const notices = directGiftNotices(value)
    const shown = JSON.stringify(notices)
    if (shown === this.#lastGifts) return
    this.#showGifts(
      notices.toReversed().map((notice) => createDirectGiftItem(notice)),
      shown,
    )
    this.#draw()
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
