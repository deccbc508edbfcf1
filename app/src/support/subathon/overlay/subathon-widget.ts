import './subathon-widget.css'
import { placedWidget } from '../../../stream/overlay-widgets/overlay/placed-widget.ts'
import { normalizeTimerDisplay, SUBATHON_TIMER, TimerClock, timerModeText } from '../timer-display.ts'
import { createTicker, createTimerLines } from './timer-lines.ts'

/** The subathon's timer on the project's own page. The creator can choose a browser source of its own instead. */
export const subathonWidget = placedWidget({
  id: 'subathon',
  module: 'subathon',
  live: [SUBATHON_TIMER],
  lettersAcross: 10,
  needsApp: true,
  create({ stage, panel, redraw }) {
    const clock = new TimerClock()
    const { lines, write } = createTimerLines()
    const ticker = createTicker(clock, redraw)
    panel.append(...lines)
    return ({ live }) => {
      if (stage.preview) {
        write('01:00:00', 'Live timer')
        return true
      }
      clock.take(normalizeTimerDisplay(live[SUBATHON_TIMER]))
      const shown = clock.isShownOn('shared')
      // What leaves the stream keeps its last words on the way.
      if (shown) write(clock.text, timerModeText(clock))
      ticker.next()
      return shown
    }
  },
})
