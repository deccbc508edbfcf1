import './endless-band.css'
import { element } from '@qiv/events/element'

/** Lines that run through their room (an `.endlessRoom`) in an endless band. What changes in it never moves the words that are being read. */
export class EndlessBand {
  readonly root = element('div', { class: 'endlessRun' })
  /** In pixels a second. */
  readonly #speed: () => number
  #length = 0
  #run: Animation | undefined

  constructor(speed: () => number) {
    this.#speed = speed
  }

  show(lines: readonly string[]): void {
    const [band] = this.#bands
    if (band?.childElementCount !== lines.length) {
      this.root.replaceChildren(
        element('span', { class: 'endlessBand' }, ...lines.map((text) => element('bdi', { text }))),
      )
      this.fit(this.#passed)
      return
    }
    const passed = this.#passed
    // Whatever has left the room grows or shrinks out of sight.
    const read = this.#words.find(({ offsetLeft, offsetWidth }) => offsetLeft + offsetWidth > passed)
    const before = read?.offsetLeft ?? 0
    for (const [index, words] of this.#words.entries()) words.textContent = lines[index % lines.length]!
    this.fit(passed + (read?.offsetLeft ?? 0) - before)
  }

  /** Repeats the band until it fills the room, and once more: moved on by one band, it looks the same. */
  fit(passed = this.#passed): void {
    const [band] = this.#bands
    const length = band?.offsetWidth ?? 0
    const room = this.root.parentElement?.clientWidth ?? 0
    if (!band || length === 0) return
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
