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
  readonly #words = element('p', { role: 'status' })
  readonly #changed: () => void
  #phase: BroadcastLivePhase = 'idle'
  /** How the last stream failed, until the creator has seen it in the studio. */
  #failure = ''
  #inStudio = false

  constructor(openStudio: () => void, changed: () => void) {
    this.#changed = changed
    const open = createButton('Open Broadcast Studio', 'secondary', openStudio)
    this.root = createCard({ id: 'broadcastNews', title: 'Your broadcast', aside: open }, this.#words)
    show(this.root, false)
  }

  /** For the header. It leads to the studio only who isn't there. */
  get trouble(): string {
    if (this.#phase === 'unconfirmed') {
      const remedy = this.#inStudio ? 'Press' : 'Open Broadcast Studio and press'
      return `The end of your stream is not confirmed. ${remedy} End stream again.`
    }
    return this.#failure && !this.#inStudio ? `${this.#failure} Open Broadcast Studio to see why.` : this.#failure
  }

  take(phase: BroadcastLivePhase): void {
    // One that the creator ends counts as failed, too, when a platform had refused it.
    if (phase === 'failed' && (this.#phase === 'starting' || this.#phase === 'live')) {
      this.#failure = this.#phase === 'live' ? 'Your stream has stopped by itself.' : 'Your stream didn’t start.'
    } else if (phase !== 'failed') this.#failure = ''
    this.#phase = phase
    setText(this.#words, words[phase] ?? '')
    show(this.root, isLiveRunning(phase))
    this.#changed()
  }

  /** The creator comes to the studio, or leaves it. Either way they have seen there what failed. */
  setInStudio(inStudio: boolean): void {
    this.#inStudio = inStudio
    this.#failure = ''
    this.#changed()
  }
}
