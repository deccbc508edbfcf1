import { keepNewest } from '../../../base/core/forget-oldest.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { giftNoticeKey } from '../../../chat/tiktok/gift-notices.ts'
import type { DirectGiftNotice } from '../../../chat/tiktok/observations.ts'
import type { TikTokLive } from '../../../chat/tiktok/tiktok-live.ts'
import type { TikTokGifts } from '../../../support/tiktok-gifts/main/index.ts'
import { directRecapReceipt } from '../recap-host.ts'
import type { RecapEvent } from '../stream-recap.ts'
import type { RunningReport } from './running-report.ts'

/** As many as a page shows at once, and more. */
const MOST_STREAKS = 500
const MOST_UNHEARD = 500

/** Gifts on TikTok, which come from its page and never from the feed: those that counted, and those that it only showed. */
export class ReportGifts {
  readonly #core: Core
  readonly #report: RunningReport
  readonly #streakTimes = new Map<string, string>()
  /** They came while no report was open: after a crash, while one was being ended, and just after its end. */
  readonly #unheard: RecapEvent[] = []
  /** Shown while no report was open. */
  #unthanked: { creatorId: string; gifts: readonly DirectGiftNotice[] } = { creatorId: '', gifts: [] }

  constructor(core: Core, report: RunningReport) {
    this.#core = core
    this.#report = report
  }

  follow(gifts: TikTokGifts, live: Pick<TikTokLive, 'earlierGifts'>): void {
    const report = this.#report
    const { clock } = report
    const tellUnheard = () => {
      for (const event of this.#unheard.splice(0)) this.#tell(event)
    }
    report.ended.add(tellUnheard)
    report.opened.add(({ creatorId }) => {
      tellUnheard()
      if (this.#unthanked.creatorId === creatorId) this.#thankLate(this.#unthanked.gifts)
      this.#unthanked = { creatorId: '', gifts: [] }
    })
    gifts.completed.add(({ creatorId, receipt }) => {
      const event = directRecapReceipt(receipt, creatorId)
      if (!event) return
      // A streak that is over after the stream was sent during it.
      const at = report.open ? receipt.observedAt : receipt.createdAt
      this.#tell({ ...event, occurredAt: clock.ofComputer(new Date(at).toISOString()) })
    })
    gifts.shown.add((notices) => {
      for (const gift of notices) this.#show(gift, this.#streakTime(gift))
    })
    live.earlierGifts.add((earlier) => {
      const { creatorId } = this.#core.account
      const before = this.#unthanked.creatorId === creatorId ? this.#unthanked.gifts : []
      if (report.open) this.#thankLate(earlier)
      else this.#unthanked = { creatorId, gifts: [...before, ...earlier].slice(-MOST_UNHEARD) }
    })
  }

  /** A streak is known by its time, which stays the same however the clocks differ when it is shown again. */
  #streakTime(gift: DirectGiftNotice): string {
    const key = giftNoticeKey(gift)
    const at = this.#streakTimes.get(key) ?? this.#report.clock.ofComputer(gift.observedAt)
    keepNewest(this.#streakTimes, key, at, MOST_STREAKS)
    return at
  }

  #show(gift: DirectGiftNotice, observedAt: string): void {
    const { creatorId } = this.#core.account
    const directTikTok = { creatorId, kind: 'gift', gift: { ...gift, observedAt } } as const
    this.#tell({ type: 'connection', platform: 'tiktok', occurredAt: observedAt, directTikTok })
  }

  #tell(gift: RecapEvent): void {
    if (!this.#report.recordHostRecapEvent(gift) && !this.#report.open)
      this.#unheard.splice(0, this.#unheard.push(gift) - MOST_UNHEARD)
  }

  /** Those who gave something while the app was gone are thanked too. Whoever is thanked for the same gift is known. */
  #thankLate(gifts: readonly DirectGiftNotice[]): void {
    for (const gift of gifts) {
      const known = this.#report.open?.analytics?.directTikTok?.gifts.some(
        ({ senderDisplayName, giftName }) => senderDisplayName === gift.senderDisplayName && giftName === gift.giftName,
      )
      if (!known) this.#show(gift, this.#report.clock.ofComputer(gift.observedAt))
    }
  }
}
