import { createButton, createCard, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { BroadcastLivePhase } from '../../shared/live-words.ts'
import { isLiveRunning } from '../start-intent.ts'

const words: Partial<Record<BroadcastLivePhase, string>> = {
  starting: 'Tavrin is connecting to your platforms.',
  live: 'You are live. Tavrin sends your stream for as long as it is open.',
  stopping: 'Your stream is ending.',
  unconfirmed: 'Nobody knows yet whether your stream has ended. Keep Tavrin open.',
}

/** Tells the rest of the window that the assistant itself broadcasts, and when that has gone wrong. */
export class LiveNews {
  /** For Home, while something runs. */
  readonly root: HTMLElement
  /** For the header, until the creator has seen it in the studio. */
  trouble = ''
  readonly #words = element('p', { role: 'status' })
  readonly #changed: () => void
  #phase: BroadcastLivePhase = 'idle'

  constructor(openStudio: () => void, changed: () => void) {
    this.#changed = changed
    const open = createButton('Open Broadcast Studio', 'secondary', openStudio)
    this.root = createCard({ id: 'broadcastNews', title: 'Your broadcast', aside: open }, this.#words)
    show(this.root, false)
  }

  take(phase: BroadcastLivePhase): void {
    // One that the creator ends counts as failed, too, when a platform had refused it.
    if (phase === 'failed' && (this.#phase === 'starting' || this.#phase === 'live')) {
      const what = this.#phase === 'live' ? 'has stopped by itself' : 'didn’t start'
      this.trouble = `Your stream ${what}. Open Broadcast Studio to see why.`
    } else if (phase === 'unconfirmed') {
      this.trouble = 'The end of your stream is not confirmed. Open Broadcast Studio and press End stream again.'
    } else this.trouble = phase === 'failed' ? this.trouble : ''
    this.#phase = phase
    setText(this.#words, words[phase] ?? '')
    show(this.root, isLiveRunning(phase))
    this.#changed()
  }

  seen(): void {
    if (this.#phase === 'failed') this.trouble = ''
    this.#changed()
  }
}
