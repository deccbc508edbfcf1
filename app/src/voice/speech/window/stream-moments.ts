/*
 * Puts raids and support into the creator's attention inbox and keeps the source events under the
 * same keys. Those kept events let a later moderation find an entry, take it out, and put it back
 * without its message.
 */
import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import { text } from '../../../base/core/normalize.ts'
import type { RemovedViewers } from '../../../chat/chat-rules/removed-viewers.ts'
import { isOpen } from '../../../evening/live-attention/live-attention.ts'
import type { LiveAttention } from '../../../evening/live-attention/window/index.ts'
import type { AlertEvent } from '../../../support/stream-events/alert-event.ts'
import { eventViewer } from '../../../support/stream-events/event-viewer.ts'
import { momentOf } from '../supporter-thanks.ts'

const LONGEST_DETAIL = 280
/**
 * Once an event has been dropped from the map, judge can no longer find its inbox entry.
 */
const MOST_KEPT = 100

export type Inbox = Pick<LiveAttention, 'liveAttentionItems' | 'addLiveAttention' | 'forgetAttentionWhere'>

/** Lets the creator see on the Live page whom to greet. */
export class StreamMoments {
  readonly #inbox: Inbox
  /** What the inbox tells of viewers, by its key there. */
  readonly #events = new Map<string, AlertEvent>()

  constructor(inbox: Inbox) {
    this.#inbox = inbox
  }

  note(event: AlertEvent): void {
    const kind = momentOf(event)
    if (!kind) return
    const { id, platform, title, message, createdAt } = event
    // Event 42 is kept as alert:42, the key that judge later uses to find the inbox entry again.
    const dedupeKey = `alert:${id}`
    this.#events.set(dedupeKey, event)
    forgetOldest(this.#events, MOST_KEPT)
    this.#inbox.addLiveAttention({
      dedupeKey,
      kind,
      priority: kind === 'raid' ? 'high' : 'normal',
      title: kind === 'raid' ? 'Incoming raid' : 'Supporter moment',
      detail: text([platform, title, message].filter(Boolean).join(' · '), LONGEST_DETAIL),
      platform,
      referenceId: String(id),
      createdAt,
    })
  }

  /** A banned viewer's moments go; one whose message was removed stays without it. */
  judge(removed: RemovedViewers): void {
    // Noting an event again puts its key back at the end of the map, so this loop meets it a
    // second time, now with an empty message. The loop relies on took answering false for that; a
    // banned viewer's entry then goes for good.
    for (const [key, event] of this.#events) {
      const viewer = eventViewer(event)
      const wordsGone = removed.took(event.message ?? '', viewer)
      if (!wordsGone && !removed.has(viewer)) continue
      // Has to be read before the entry is forgotten below. An entry that is no longer open isn't
      // brought back.
      const waits = this.#inbox.liveAttentionItems.some((item) => item.dedupeKey === key && isOpen(item))
      this.#events.delete(key)
      this.#inbox.forgetAttentionWhere(({ dedupeKey }) => dedupeKey === key)
      if (wordsGone && waits) this.note({ ...event, message: '' })
    }
  }

  forget(): void {
    // Empties the map alone; the inbox entries themselves are not touched here.
    this.#events.clear()
  }
}
