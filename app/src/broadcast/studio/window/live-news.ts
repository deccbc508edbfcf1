import { createButton, createCard, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { BroadcastLiveOutputState } from '../../shared/live-state.ts'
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
  /** How the last stream failed, or what this one has lost, until the creator has seen it in the studio. */
  #failure = ''
  /** The outputs that a stream goes on without. */
  #lost: readonly string[] = []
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
    } else if (phase !== 'failed' && phase !== this.#phase) this.#failure = ''
    if (phase !== 'live') this.#lost = []
    this.#phase = phase
    setText(this.#words, words[phase] ?? '')
    show(this.root, isLiveRunning(phase))
    this.#changed()
  }

  /** One platform may be lost while the others go on, and the creator looks at a game. */
  takeOutputs(outputs: readonly Pick<BroadcastLiveOutputState, 'name' | 'phase'>[]): void {
    if (this.#phase !== 'live') return
    const lost = outputs.filter(({ phase }) => phase === 'failed').map(({ name }) => name)
    if (lost.length === 0) this.#failure = ''
    else if (lost.some((name) => !this.#lost.includes(name))) {
      this.#failure = `Your stream doesn’t reach ${new Intl.ListFormat('en', { type: 'disjunction' }).format(lost)}.`
    }
    this.#lost = lost
    this.#changed()
  }

  /** The creator comes to the studio, or leaves it. Either way they have seen there what failed. */
  setInStudio(inStudio: boolean): void {
    this.#inStudio = inStudio
    this.#failure = ''
    this.#changed()
  }
}
