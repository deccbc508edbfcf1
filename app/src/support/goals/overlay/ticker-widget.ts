import './ticker-widget.css'
import { element } from '@qiv/events/element'
import { EndlessBand } from '../../../stream/overlay-widgets/overlay/endless-band.ts'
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
    let speed: TickerSpeed = 'normal'
    const band = new EndlessBand(() => Number.parseFloat(getComputedStyle(panel).fontSize) * speeds[speed])
    panel.append(element('div', { class: 'endlessRoom' }, band.root))
    let shown = ''
    // Letters that load late, and a widget that was hidden, make it wider.
    const observer = new ResizeObserver(() => band.fit())
    observer.observe(panel)
    observer.observe(band.root)

    return ({ live }) => {
      const ticker = normalizeStreamGoals(live[STREAM_GOALS]).ticker ?? (stage.preview ? sample : undefined)
      if (!ticker) return false
      const words = JSON.stringify(ticker)
      if (words !== shown) {
        shown = words
        speed = ticker.speed
        band.show(ticker.lines)
      }
      return true
    }
  },
})
