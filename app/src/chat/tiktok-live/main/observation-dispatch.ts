import { keepNewest } from '../../../base/core/forget-oldest.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import type { Core } from '../../../base/core/main/index.ts'
import type { ChatLine } from '../../chat-readers/chat-message.ts'
import type { DirectReaderObservation, DirectTikTokChatRow } from '../../tiktok/observations.ts'
import type { SubmittedRow, TikTokLive } from '../../tiktok/tiktok-live.ts'
import { caughtUpNotice, DirectTikTokChatGate } from '../chat-gate.ts'
import { directChatDisplay } from '../chat-line.ts'
import { DirectTikTokParticipation } from '../participation.ts'
import type { LiveState } from './live-state.ts'

const SUBMIT_LIMIT = 10_000
/** More than the window's feed can hold. */
const MOST_AUTHORS = 5000

type News = Pick<
  TikTokLive,
  'lines' | 'joins' | 'notices' | 'earlierGifts' | 'receipts' | 'captures' | 'summaries' | 'submitted'
>

export interface DispatchOptions {
  core: Core
  state: LiveState
  /** Hands a line to the window, the stream and the features that take part in chat. */
  deliver(line: ChatLine): void
  /** TikTok is being read for this creator. */
  running(): boolean
  isOwnAccount(handle: string): boolean
}

/** Hands on what the reader observed, each new thing once. */
export class ObservationDispatch implements News {
  readonly lines = new Listeners<DirectTikTokChatRow>()
  readonly joins = new Listeners<DirectTikTokChatRow>()
  readonly notices: News['notices'] = new Listeners()
  readonly earlierGifts: News['earlierGifts'] = new Listeners()
  readonly receipts: News['receipts'] = new Listeners()
  readonly captures: News['captures'] = new Listeners()
  readonly summaries: News['summaries'] = new Listeners()
  readonly submitted = new Listeners<SubmittedRow>()
  readonly #parts: DispatchOptions
  readonly #gate: DirectTikTokChatGate
  readonly #participation: DirectTikTokParticipation
  readonly #authors = new Map<string, string>()

  constructor(parts: DispatchOptions) {
    const { core, state, running } = parts
    this.#parts = parts
    this.#gate = new DirectTikTokChatGate({ onCaughtUp: (count) => core.status.say(caughtUpNotice(count)) })
    this.#participation = new DirectTikTokParticipation({
      context: () => (running() && core.settings.token() ? core.account.creatorId : ''),
      status(outcome) {
        if (outcome === state.participationState) return
        state.participationState = outcome
        core.status.emit()
      },
      send: async (event) => {
        const occurredAt = new Date(Date.parse(event.occurredAt) + core.serviceClock.now() - Date.now()).toISOString()
        const atServiceTime = { ...event, occurredAt }
        const answer = core.api('/api/bridge/events', { events: [atServiceTime] }, { limit: SUBMIT_LIMIT })
        void this.submitted.tell({ event, answer, quiet: this.#gate.isCatchUpEvent(event.id) })
        return answer
      },
    })
  }

  /** The public handle of whoever wrote a line; empty when the page showed none, or long ago. */
  authorOf(messageId: string): string {
    return this.#authors.get(messageId) ?? ''
  }

  /** The reader has ended: the next one may show the same rows again, and they count as new. */
  forget(): void {
    this.#gate.reset()
  }

  /** Another creator is in force. Until then, whoever wrote a line can be muted for it. */
  forgetAuthors(): void {
    this.#authors.clear()
  }

  take(observation: DirectReaderObservation): void {
    const { state } = this.#parts
    switch (observation.kind) {
      case 'chat':
      case 'arrival':
        this.#line(observation.kind, observation.value)
        break
      case 'viewer-display':
        state.count(observation.value)
        break
      case 'support-notices':
        state.giftNoticeUpdates += observation.value.giftNotices.length
        void this.notices.tell(observation.value)
        break
      case 'earlier-gifts':
        void this.earlierGifts.tell(observation.value)
        break
      case 'gift-receipt':
        void this.receipts.tell(observation.value)
        break
      case 'gift-capture':
        state.capture(observation.value)
        void this.captures.tell(observation.value)
        break
      case 'page-summary':
        void this.summaries.tell(observation.value)
    }
  }

  #line(kind: 'chat' | 'arrival', row: DirectTikTokChatRow): void {
    const { core, state, deliver, isOwnAccount } = this.#parts
    const line = directChatDisplay(row)
    if (!line || !this.#gate.admit(core.account.creatorId, kind, row).fresh) return
    if (line.authorHandle) keepNewest(this.#authors, line.id, line.authorHandle, MOST_AUTHORS)
    deliver({ ...line, ...(isOwnAccount(line.authorHandle ?? '') && { fromCreator: true }) })
    if (kind === 'arrival') {
      void this.joins.tell(row)
      return
    }
    state.chatObservations += 1
    if (!row.catchUp) state.proveLive()
    void this.lines.tell(row)
    void this.#participation.accept(row)
  }
}
