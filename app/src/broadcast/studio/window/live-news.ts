import { listText } from '../../../base/core/counted.ts'
import { createButton, createCard, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { Trouble, TroubleMend } from '../../../base/window-shell/window/index.ts'
import type { BroadcastOutputStatus } from '../../output/output-status.ts'
import type { BroadcastLivePhase } from '../../shared/live-words.ts'
import { isLiveRunning } from '../start-intent.ts'
import { standing } from './standing.ts'

/** What isn't here is a trouble, which the header tells. */
const words: Partial<Record<BroadcastLivePhase, string>> = {
  starting: 'Tavrin is connecting to your platforms.',
  live: 'You are live. Tavrin sends your stream for as long as it is open.',
  stopping: 'Your stream is ending.',
}

const INTERRUPTED = 'Viewers see nothing at the moment. Tavrin is connecting your stream again.'

/** The creator has seen how the last stream ended. The window may be loaded anew meanwhile. */
const SEEN = 'qiv-broadcast-end-seen'

const KEPT =
  'You are live from Broadcast Studio. This stream keeps the alerts and overlays it began with; changes show from the next.'

/** Tells the rest of the window that the assistant itself broadcasts, and when that has gone wrong. */
export class LiveNews {
  /** For Home, while something runs and viewers see it. */
  readonly root: HTMLElement
  readonly #words = element('p', { role: 'status' })
  readonly #changed: () => void
  readonly #toStudio: TroubleMend
  readonly #notes: HTMLElement[] = []
  #phase: BroadcastLivePhase = 'idle'
  /** How the last stream failed, until the creator has seen it in the studio. */
  #failure = ''
  /** The outputs that get nothing while others are live. */
  #lost: readonly string[] = []
  /** No platform gets the stream, and at least one is being connected again. */
  #interrupted = false
  #inStudio = false

  constructor(openStudio: () => void, changed: () => void) {
    this.#changed = changed
    this.#toStudio = { action: 'Open Broadcast Studio', mend: openStudio }
    const open = createButton(this.#toStudio.action, 'secondary', openStudio)
    this.root = createCard({ id: 'broadcastNews', title: 'Your broadcast', aside: open }, this.#words)
    show(this.root, false)
  }

  /** The studio itself says what has failed, and for how long that is news. */
  get trouble(): Trouble | undefined {
    if (this.#phase === 'unconfirmed') {
      const sentence = 'The end of your stream is not confirmed. Press End stream again.'
      return { sentence, loses: 'stream', ...(!this.#inStudio && { mend: this.#toStudio }) }
    }
    const sentence = this.#interrupted ? INTERRUPTED : this.#failure
    return { sentence, loses: 'stream', mend: this.#toStudio, onPage: this.#inStudio }
  }

  /** A stream that goes on without some of its platforms. */
  get partlyLost(): Trouble {
    const sentence = this.#lost.length > 0 ? `Your stream doesn’t reach ${listText(this.#lost, 'or')}.` : ''
    return { sentence, loses: 'stream', mend: this.#toStudio, onPage: this.#inStudio }
  }

  get inStudio(): boolean {
    return this.#inStudio
  }

  /** Something runs, or may still do. */
  get running(): boolean {
    return isLiveRunning(this.#phase)
  }

  /** For a page on which looks are edited, while they don't reach viewers. */
  createEditingNote(): HTMLElement {
    const note = element('p', { class: 'card', role: 'status', text: KEPT, hidden: !this.running })
    this.#notes.push(note)
    return note
  }

  take(phase: BroadcastLivePhase): void {
    if (phase !== this.#phase && phase !== 'failed') this.#failure = ''
    if (phase !== 'live') {
      this.#lost = []
      this.#interrupted = false
    }
    this.#phase = phase
    if (this.running) sessionStorage.removeItem(SEEN)
    this.#drawWords()
    for (const note of this.#notes) show(note, this.running)
    this.#changed()
  }

  /** What the phase doesn't tell: which platforms a stream goes on without, and whether one has failed or was ended. */
  look(status: BroadcastOutputStatus): void {
    if (this.#phase === 'live') this.#lookForLost(status)
    else if (this.#phase === 'failed') {
      const [state, sentence] = standing(status)
      this.#failure = state === 'bad' && !sessionStorage.getItem(SEEN) ? `${sentence}.` : ''
      if (this.#inStudio) this.forget()
    }
    this.#drawWords()
    this.#changed()
  }

  /** The creator has seen what failed. */
  forget(): void {
    if (this.#phase === 'failed') sessionStorage.setItem(SEEN, 'yes')
    this.#failure = ''
    this.#changed()
  }

  #drawWords(): void {
    const now = this.#interrupted ? '' : (words[this.#phase] ?? '')
    setText(this.#words, now)
    show(this.root, now !== '')
  }

  /** The creator comes to the studio, or leaves it. Either way they have seen there what failed. */
  setInStudio(inStudio: boolean): void {
    if (inStudio === this.#inStudio) return
    this.#inStudio = inStudio
    this.forget()
  }

  #lookForLost({ live: { outputs } }: BroadcastOutputStatus): void {
    this.#interrupted = !outputs.some(({ live }) => live) && outputs.some(({ reconnect }) => reconnect)
    // A canvas that the creator has ended leaves its failed outputs as they were.
    const ended = outputs.filter(({ phase }) => phase === 'idle').map(({ canvas }) => canvas)
    const lost = outputs.filter(
      ({ canvas, phase, reconnect }) => (phase === 'failed' || reconnect) && !ended.includes(canvas),
    )
    this.#lost = this.#interrupted ? [] : lost.map(({ name }) => name)
  }
}
