import './ticker-widget.css'
import { element } from '@qiv/events/element'
import { placedWidget } from '../../../stream/overlay-widgets/overlay/placed-widget.ts'
import type { TickerSpeed } from '../goal-set.ts'
import { normalizeStreamGoals, STREAM_GOALS, type StreamTicker } from '../stream-goals.ts'

/** In `em` a second: the eye follows words, whatever their size. */
const speeds: Readonly<Record<TickerSpeed, number>> = { slow: 2.2, normal: 3.4, fast: 5.2 }

const sample: StreamTicker = { speed: 'normal', lines: ['Bottom ticker · private sample'] }

/** The creator's goals and news, one after the other in an endless band. */
export const tickerWidget = placedWidget({
  id: 'ticker',
  module: 'goal',
  live: [STREAM_GOALS],
  lettersAcross: 60,
  create({ stage, panel }) {
    const run = element('div', { class: 'tickerRun' })
    panel.append(element('div', { class: 'tickerRoom' }, run))
    let shown = ''
    let speed: TickerSpeed = 'normal'

    /** The band is repeated until it fills the panel, and once more: moved on by one band, it looks the same. */
    function measure(): void {
      const band = run.firstElementChild as HTMLElement | null
      const width = band?.offsetWidth ?? 0
      if (!band || width === 0) return
      const wanted = Math.ceil(panel.clientWidth / width) + 1
      while (run.childElementCount < wanted) run.append(band.cloneNode(true))
      while (run.childElementCount > wanted) run.lastElementChild?.remove()
      const letters = Number.parseFloat(getComputedStyle(panel).fontSize)
      run.style.setProperty('--band', `${-width}px`)
      run.style.animationDuration = `${width / letters / speeds[speed]}s`
    }
    const observer = new ResizeObserver(measure)
    observer.observe(panel)

    return ({ live }) => {
      const ticker = normalizeStreamGoals(live[STREAM_GOALS]).ticker ?? (stage.preview ? sample : undefined)
      if (!ticker) return false
      const words = JSON.stringify(ticker)
      if (words !== shown) {
        shown = words
        speed = ticker.speed
        const band = element('span', { class: 'tickerBand' }, ...ticker.lines.map((text) => element('bdi', { text })))
        run.replaceChildren(band)
        // Letters that load late, and a widget that was hidden, make it wider.
        observer.observe(band)
        measure()
      }
      return true
    }
  },
})
