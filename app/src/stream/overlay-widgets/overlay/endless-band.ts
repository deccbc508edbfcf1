import './endless-band.css'
import { element } from '@qiv/events/element'

/** Lines that run through their room (an `.endlessRoom`) in an endless band. What changes in it never moves the words that are being read. */
export class EndlessBand {
  readonly root = element('div', { class: 'endlessRun' })
  /** In pixels a second. */
  readonly #speed: () => number
  #length = 0
  /** Where the words of the first band began when it was last fitted. */
  #starts: readonly number[] = []
  #run: Animation | undefined

  constructor(speed: () => number) {
    this.#speed = speed
  }

  show(lines: readonly string[]): void {
    const [band] = this.#bands
    if (band?.childElementCount !== lines.length) {
      this.root.replaceChildren(element('span', { class: 'endlessBand' }, ...lines.map(() => element('bdi'))))
      this.#starts = []
    }
    for (const [index, words] of this.#words.entries()) words.textContent = lines[index % lines.length]!
    this.fit()
  }

  /** Repeats the band until it fills the room, and once more: moved on by one band, it looks the same. */
  fit(): void {
    const [band] = this.#bands
    const length = band?.offsetWidth ?? 0
    const room = this.root.parentElement?.clientWidth ?? 0
    if (!band || length === 0) return
    const passed = this.#passed + this.#moved
    this.#starts = this.#words.slice(0, band.childElementCount).map(({ offsetLeft }) => offsetLeft)
    const wanted = Math.ceil(room / length) + 1
    while (this.#bands.length < wanted) this.root.append(band.cloneNode(true))
    while (this.#bands.length > wanted) this.root.lastElementChild?.remove()
    const duration = (length / this.#speed()) * 1000
    this.#length = length
    this.#run?.cancel()
    this.#run = this.root.animate([{ transform: 'none' }, { transform: `translateX(${-length}px)` }], {
      duration,
      iterations: Number.POSITIVE_INFINITY,
    })
    const behind = ((((passed % length) + length) % length) / length) * duration
    // Without a start time of its own it would stand still until the page's next picture is drawn.
    this.#run.startTime = Number(document.timeline.currentTime) - behind
  }

  /** By how much the words that are being read were pushed on, by others that became wider or narrower. */
  get #moved(): number {
    const read = this.#starts.findLastIndex((start) => start <= this.#passed)
    return read < 0 ? 0 : this.#words[read]!.offsetLeft - this.#starts[read]!
  }

  /** How many pixels of the band have left the room. */
  get #passed(): number {
    return (this.#run?.effect?.getComputedTiming().progress ?? 0) * this.#length
  }

  get #bands(): HTMLCollectionOf<HTMLElement> {
    return this.root.children as HTMLCollectionOf<HTMLElement>
  }

  get #words(): HTMLElement[] {
    return [...this.root.querySelectorAll('bdi')]
  }
}
