import { forgetOldest } from '../../base/core/forget-oldest.ts'
import { giftNoticeKey } from '../../chat/tiktok/gift-notices.ts'
import type { DirectGiftNotice } from '../../chat/tiktok/observations.ts'

const MOST_SHOWN = 20
/** Those that many newer ones have pushed out are still known, or they would come back as new when their number grows. */
const MOST_KNOWN = 500

/** The newest gifts of a LIVE. Its page tells only of those that came or grew since the last look. */
export class ShownGifts {
  readonly #gifts = new Map<string, DirectGiftNotice>()

  /** Answers those to show, the oldest first. A streak keeps its place while its number grows. */
  join(notices: readonly DirectGiftNotice[]): DirectGiftNotice[] {
    for (const notice of notices) this.#gifts.set(giftNoticeKey(notice), notice)
    forgetOldest(this.#gifts, MOST_KNOWN)
    return [...this.#gifts.values()].slice(-MOST_SHOWN)
  }
}
