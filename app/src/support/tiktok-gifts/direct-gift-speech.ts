import { forgetOldest } from '../../base/core/forget-oldest.ts'
import { directGiftNotices, giftNoticeKey } from '../../chat/tiktok/gift-notices.ts'
import type { DirectGiftNotice } from '../../chat/tiktok/observations.ts'

/** Gifts that come within this time of each other are thanked together. */
const GATHERED_MS = 5000
const BETWEEN_THANKS_MS = 15_000
const FRESH_MS = 15_000
const MOST_KEYS = 256

export interface DirectGiftSpeechOptions {
  /** Whether gifts are thanked for now. Those that come while they aren't never are. */
  eligible(): boolean
  speak(): void
  delay?: number
}

export interface DirectGiftSpeech {
  /** Takes all that the page shows now and answers what wasn't there before. */
  receive(creatorId: string, notices: unknown): readonly DirectGiftNotice[]
  /** What was gathered is never thanked for. */
  cancel(): void
}

/** Thanks for gifts in groups: one thanks for many gifts, and time for everything else between two of them. */
export function createDirectGiftSpeech(options: DirectGiftSpeechOptions): DirectGiftSpeech {
  const { eligible, speak, delay = GATHERED_MS } = options
  const seen = new Set<string>()
  let creator = ''
  let thankedAt = Number.NEGATIVE_INFINITY
  let gathering: ReturnType<typeof setTimeout> | undefined

  function cancel(): void {
    clearTimeout(gathering)
    gathering = undefined
  }

  function thank(): void {
    gathering = undefined
    if (!eligible()) return
    thankedAt = performance.now()
    speak()
  }

  return {
    receive(creatorId, value) {
      if (creatorId !== creator) {
        cancel()
        seen.clear()
        creator = creatorId
        thankedAt = Number.NEGATIVE_INFINITY
      }
      const fresh = directGiftNotices(value).filter((notice) => {
        const key = giftNoticeKey(notice)
        const known = seen.has(key)
        seen.add(key)
        return !known && Date.now() - Date.parse(notice.observedAt) <= FRESH_MS
      })
      forgetOldest(seen, MOST_KEYS)
      if (!eligible()) cancel()
      else if (fresh.length > 0) {
        gathering ??= setTimeout(thank, Math.max(delay, thankedAt + BETWEEN_THANKS_MS - performance.now()))
      }
      return fresh
    },
    cancel,
  }
}
