import { forgetOldest } from '../../base/core/forget-oldest.ts'
import { giftNoticeKey } from '../../chat/tiktok/gift-notices.ts'
import type { DirectGiftNotice } from '../../chat/tiktok/observations.ts'

/** How long after a gift was last shown a reloaded page can still show it again. */
const AGAIN_MS = 60_000
const MOST_NOTICES = 256

interface Streak {
  /** When its first notice was seen. */
  since: string
  /** The viewer and their gift; empty for a viewer without a name. */
  gift: string
  shownAt: number
  /** Which loading of the page showed it last. */
  loading: number
}

/**
 * A reloaded page shows its gifts again, and goes on with a streak as if it were a new one. Here such notices get the time
 * of the first one, so that everybody takes them for the one gift that they are. TikTok's own record says which they are;
 * only where the page has none, the same gift of the same viewer is taken for it.
 */
export class GiftStreaks {
  readonly #streaks = new Map<string, Streak>()

  /** All that one look at the page shows. `loading` is another number after each reload. */
  join(notices: readonly DirectGiftNotice[], loading: number, now = Date.now()): DirectGiftNotice[] {
    const cut = new Set(
      [...this.#streaks.values()].filter(
        (streak) => streak.gift && streak.loading !== loading && now - streak.shownAt < AGAIN_MS,
      ),
    )
    const shown = notices.map((notice) => {
      const key = notice.rowKey ?? giftNoticeKey(notice)
      const gift = giftOf(notice)
      const guessed = notice.rowKey ? undefined : [...cut].find((streak) => streak.gift === gift)
      const again = this.#streaks.get(key) ?? guessed
      const streak = again ?? { since: notice.observedAt, gift, shownAt: now, loading }
      cut.delete(streak)
      this.#streaks.set(key, streak)
      return streak
    })
    // What these viewers send of the same gift from now on is new.
    const gifts = new Set(shown.map(({ gift }) => gift))
    for (const streak of [...shown, ...[...cut].filter(({ gift }) => gifts.has(gift))]) {
      streak.shownAt = now
      streak.loading = loading
    }
    forgetOldest(this.#streaks, MOST_NOTICES)
    return notices.map(({ rowKey, ...notice }, index) => ({ ...notice, observedAt: shown[index]!.since }))
  }
}

function giftOf({ senderDisplayName, giftName }: DirectGiftNotice): string {
  return senderDisplayName ? JSON.stringify([senderDisplayName, giftName]) : ''
}
