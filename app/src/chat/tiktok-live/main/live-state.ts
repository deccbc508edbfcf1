import { Listeners } from '../../../base/core/listeners.ts'
import type { Core } from '../../../base/core/main/index.ts'
import type { DirectTikTokStatus } from '../../../base/core/status.ts'
import type {
  DirectTikTokReaderState,
  DirectViewerDisplay,
  GiftReceiptCapture,
  TikTokViewerReading,
} from '../../tiktok/observations.ts'
import { tiktokLiveBridge } from '../bridge.ts'
import type { ParticipationState } from '../participation.ts'
import { directViewerHeld, directViewerReading, FRESH_VIEWERS, showsNoLive } from '../reader-states.ts'

/** What is known of the LIVE that is being read, as the status snapshot carries it. */
export class LiveState {
  readonly viewers = new Listeners<TikTokViewerReading>()
  participationState: ParticipationState = 'waiting'
  chatObservations = 0
  giftNoticeUpdates = 0
  /** Rises with every change of the reader's state. */
  generation = 0
  readonly #core: Core
  #state: DirectTikTokReaderState = 'stopped'
  #viewers: DirectViewerDisplay = { viewerDisplayText: '', viewerDisplayAt: '' }
  #lastKnown = false
  #capture = {
    giftReceiptCaptureState: '',
    giftReceiptRejectReason: '',
    giftReceiptCaptureAt: 0,
    giftReceiptCaptureGeneration: 0,
  }
  /** When something proved that the creator is live: a line that was just written, or a count of viewers. */
  #liveAt = Number.NEGATIVE_INFINITY

  constructor(core: Core) {
    this.#core = core
  }

  get connected(): boolean {
    return this.#state === 'observing'
  }

  get provenLive(): boolean {
    return this.connected && performance.now() - this.#liveAt < FRESH_VIEWERS
  }

  liveNow(): 'live' | 'offline' | 'unavailable' {
    if (this.provenLive) return 'live'
    return showsNoLive(this.#state) ? 'offline' : 'unavailable'
  }

  /** The page tells its count anew all the time, so the last one is as good as a look at the page. */
  viewersNow(): TikTokViewerReading {
    const { viewerDisplayText: text, viewerDisplayAt: at } = this.#viewers
    return { ...directViewerReading(text, at), ...(this.#lastKnown && { lastKnown: true }) }
  }

  status(): DirectTikTokStatus {
    return {
      connected: this.connected,
      state: this.#state,
      handle: this.#core.settings.saved?.tiktokDirectHandle ?? '',
      participationState: this.participationState,
      ...this.#viewers,
      viewerDisplayLastKnown: this.#lastKnown,
      ...this.#capture,
      chatObservations: this.chatObservations,
      giftNoticeUpdates: this.giftNoticeUpdates,
    }
  }

  /** Takes over the reader's state. A short interruption keeps the last count of viewers, anything longer drops it. */
  enter(state: DirectTikTokReaderState): void {
    if (state !== this.#state) this.generation += 1
    this.#state = state
    if (state === 'observing') return
    this.participationState = 'waiting'
    this.#liveAt = Number.NEGATIVE_INFINITY
    this.#lastKnown = directViewerHeld(state) && this.#viewers.viewerDisplayText !== ''
    if (this.#lastKnown) this.#tellViewers()
    else this.forgetViewers()
  }

  forgetViewers(): void {
    this.#viewers = { viewerDisplayText: '', viewerDisplayAt: '' }
    this.#tellViewers()
  }

  count(viewers: DirectViewerDisplay): void {
    this.#viewers = viewers
    this.#lastKnown = false
    this.proveLive()
    this.#tellViewers()
  }

  capture({ state, reason }: GiftReceiptCapture): void {
    this.#capture = {
      giftReceiptCaptureState: state,
      giftReceiptRejectReason: reason,
      giftReceiptCaptureAt: Date.now(),
      giftReceiptCaptureGeneration: this.generation,
    }
  }

  proveLive(): void {
    this.#liveAt = performance.now()
  }

  #tellViewers(): void {
    const reading = this.viewersNow()
    // News of a LIVE that is over has no count and no time of its own, and the window keeps whatever is newer.
    const news = { checkedAt: new Date().toISOString(), ...reading }
    try {
      this.#core.bridge.push(tiktokLiveBridge.onViewerReading, {
        creatorId: this.#core.account.creatorId,
        reading: news,
      })
    } catch {
      // The window shows the next one.
    }
    void this.viewers.tell(reading)
  }
}
