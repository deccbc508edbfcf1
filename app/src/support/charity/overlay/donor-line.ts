/*
 * Shows donor lines one at a time or as a moving band, and keeps them fresh by polling. draw()
 * decides which project is asked for, and the feed handed to follow() reads nothing until it has
 * done so. An answer with lines is stored and followed by redraw(), so that the next draw() can
 * pick them up. In a stage preview, fixed samples take the place of the stored lines.
 */
import './donor-line.css'
import { element } from '@qiv/events/element'
import { record, texts } from '../../../base/core/normalize.ts'
import { readText } from '../../../base/overlay-server/overlay/poll-feeds.ts'
import { EndlessBand } from '../../../stream/overlay-widgets/overlay/endless-band.ts'
import type { WidgetDrawing } from '../../../stream/overlay-widgets/overlay/placed-widget.ts'
import type { StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { isExtraLife, normalizeCharityGoal } from '../../fundraiser/charity-goal.ts'
import type { DonorScrollerSettings } from '../../fundraiser/donor-scroller.ts'
import { CHARITY_DONORS } from '../charity-progress.ts'
import { donorLine } from '../donor-lines.ts'

const EVERY = 10_000
/** Until the donors have been read: viewers may see the page from now on. */
const AT_FIRST = 400
const MOST_LINES = 5000
const LONGEST_LINE = 400
/** A band of thousands would cost more pictures than a game can spare. */
const MOST_RUNNING = 100
/** In `em` a second, as the eye follows words. */
const SPEED = 3.4

const sampleDonors = [
  { at: 0, name: 'Skyler', amount: 25 },
  { at: 0, name: 'Jonas Weber', amount: 100 },
  { at: 0, name: 'Anonymous supporter' },
]

function samples({ template, showAmounts }: DonorScrollerSettings): string[] {
  // Spreading false or undefined adds no property, so the amount is left out both when amounts are
  // hidden and when a sample has none, as with the third.
  return sampleDonors.map(({ at, name, amount }) =>
    donorLine(template, { at, name, ...(showAmounts && amount && { amount }) }, 'USD'),
  )
}

/** The donors of a project's fundraiser, one after the other or in one moving line. */
export class DonorLine {
  readonly root = element('div', { class: 'donors' })
  readonly #drawing: Pick<WidgetDrawing, 'stage' | 'redraw'>
  readonly #single = element('p', { class: 'donorLine', dir: 'auto' })
  /**
   * Gives pixels a second: a font size of 20px makes 20 × 3.4 = 68. It is a function because the
   * computed size is not settled while the root is still outside the page.
   */
  readonly #band = new EndlessBand(() => Number.parseFloat(getComputedStyle(this.root).fontSize) * SPEED)
  readonly #room = element('div', { class: 'endlessRoom' }, this.#band.root)
  #lines: readonly string[] = []
  /**
   * Sent with each request and replaced only together with the lines, so it names the lines held
   * here.
   */
  #version = ''
  #isRead = false
  /** Empty while nobody sees the donors: then nobody asks for them. */
  #project = ''
  #running = ''
  #turning: ReturnType<typeof setTimeout> | undefined

  constructor({ stage, redraw, follow }: Pick<WidgetDrawing, 'stage' | 'redraw' | 'follow'>) {
    this.#drawing = { stage, redraw }
    this.root.append(this.#single, this.#room)
    new ResizeObserver(() => this.#band.fit()).observe(this.root)
    const everyMs = () => (this.#isRead ? EVERY : AT_FIRST)
    follow({
      // A getter, so that whoever holds the feed sees the pause change once #isRead does.
      get everyMs() {
        return everyMs()
      },
      read: () => this.#read(),
    })
  }

  /** Answers whether there is somebody to name. */
  draw(state: StudioState, wanted = true): boolean {
    // Each draw drops the pending turn first, so at most one timer is waiting and hidden donors
    // leave none behind.
    clearTimeout(this.#turning)
    const goal = normalizeCharityGoal(state.charityGoal)
    const settings = goal && isExtraLife(goal) && wanted ? goal.display?.donorScroller : undefined
    // Set even while there are no lines and the answer is false: without it #read() would never
    // fetch the first ones.
    this.#project = settings?.enabled ? state.activeScene : ''
    const said = settings?.enabled ? this.#said(settings) : []
    this.root.hidden = said.length === 0
    if (!settings || said.length === 0) return false
    const isLine = settings.mode === 'line'
    this.#single.hidden = isLine
    this.#room.hidden = !isLine
    if (isLine) this.#showAll(said.slice(0, MOST_RUNNING))
    else this.#showOne(said, settings.seconds * 1000)
    return true
  }

  #said(settings: DonorScrollerSettings): readonly string[] {
    return this.#drawing.stage.preview ? samples(settings) : this.#lines
  }

  async #read(): Promise<void> {
    if (!this.#project) return
    const { stage, redraw } = this.#drawing
    const query = new URLSearchParams({ project: this.#project, format: stage.format, version: this.#version })
    const answer = record(JSON.parse(await readText(`${CHARITY_DONORS}?${query}`)))
    // An answer without a version tells nothing of the donors: #isRead stays as it was, and so
    // does the pace.
    if (typeof answer.version !== 'string') return
    this.#isRead = answer.status !== 'loading'
    // Without a list, the version is left alone too, so that it still matches the lines held.
    if (!Array.isArray(answer.lines)) return
    this.#version = answer.version
    this.#lines = texts(answer.lines, MOST_LINES, LONGEST_LINE)
    redraw()
  }

  #showOne(said: readonly string[], lasts: number): void {
    // The turn comes from the clock and not from a counter, so extra redraws skip nobody. With
    // three lines of 8000 ms each, at 20,000 ms the turn is 2 and the third line shows; the next
    // redraw is due in 24,000 − 20,000 + 10 = 4010 ms.
    const turn = Math.floor(performance.now() / lasts)
    const line = said[turn % said.length]!
    // A redraw within the same turn finds the same text and does not start the fade again.
    if (line !== this.#single.textContent) {
      this.#single.textContent = line
      this.#single.animate({ opacity: [0, 1], transform: ['translateY(0.3em)', 'none'] }, { duration: 300 })
    }
    // A moment late, so that the next one's turn has surely come.
    const left = (turn + 1) * lasts - performance.now() + 10
    if (said.length > 1) this.#turning = setTimeout(this.#drawing.redraw, left)
  }

  #showAll(said: readonly string[]): void {
    // The lines are compared by content, as each draw passes a new array; the band is only given
    // lines that differ from those it runs.
    const words = JSON.stringify(said)
    if (words === this.#running) return
    this.#running = words
    this.#band.show(said)
  }
}
