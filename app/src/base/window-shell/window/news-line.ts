import { element, setText } from '../../page-tools/window/index.ts'

const NEWS_MS = 30_000

/** The header's line on what has just happened, for half a minute. What lasts is a trouble. */
export class NewsLine {
  readonly root = element('span', { id: 'detail', text: 'Connect this computer to begin.' })
  #taken = ''
  #fading: ReturnType<typeof setTimeout> | undefined

  /** `saidAt` is in epoch milliseconds, and 0 for what stands until there is news. */
  say(sentence: string, saidAt = Date.now()): void {
    clearTimeout(this.#fading)
    // The clock may be set back meanwhile.
    const left = Math.min(NEWS_MS, saidAt + NEWS_MS - Date.now())
    const isOver = saidAt > 0 && left <= 0
    setText(this.root, isOver ? '' : sentence)
    if (saidAt > 0 && !isOver) this.#fading = setTimeout(() => setText(this.root, ''), left)
  }

  /** What a snapshot tells is news once: what the window itself has said since is newer. */
  take(sentence: string, saidAt: number): void {
    const taken = `${saidAt} ${sentence}`
    if (taken === this.#taken) return
    this.#taken = taken
    this.say(sentence, saidAt)
  }
}
