/*
 * Shows the shared timer inside the goal's panel. The project's state says whether the two are
 * grouped, the live parts feed the clock, and both lead to `redraw`, which decides on visibility
 * and plans the next tick. A preview shows a fixed sample and needs no ticks.
 */
import './goal-timer-widget.css'
import { element } from '@qiv/events/element'
import type { WidgetEntry } from '../../../stream/overlay-widgets/overlay/widget.ts'
import { TIMER_IN_GOAL } from '../../../stream/stream-panels/overlay/panel-groups.ts'
import { normalizeTimerDisplay, SUBATHON_TIMER, TimerClock, timerModeText } from '../timer-display.ts'
import { createTicker, createTimerLines } from './timer-lines.ts'

/** The subathon's timer, at the foot of the goal, while the project groups the two. */
export const goalTimerWidget: WidgetEntry = {
  live: [SUBATHON_TIMER],
  create({ canvas, preview }) {
    const clock = new TimerClock()
    const { lines, write } = createTimerLines()
    const root = element('div', { class: 'goalTimer', hidden: true }, ...lines)
    const ticker = createTicker(clock, redraw)
    let grouped = false

    function redraw(): void {
      const shown = grouped && (preview || clock.isShownOn('shared'))
      root.hidden = !shown
      ticker.stop()
      if (shown && preview) write('01:00:00', 'Live timer')
      else if (shown) {
        // A hidden page saves itself the writing, but the ticks go on, so the text is right soon
        // after it is seen again.
        if (!document.hidden) write(clock.text, timerModeText(clock))
        ticker.next()
      }
    }

    return {
      update(state) {
        grouped = state[TIMER_IN_GOAL] === true
        // Tried at each update until it succeeds, since the goal's panel may not be there yet.
        if (grouped && !root.isConnected) canvas.querySelector('[data-widget="goal"] > .panel')?.append(root)
        redraw()
      },
      show(parts) {
        clock.take(normalizeTimerDisplay(parts[SUBATHON_TIMER]))
        redraw()
      },
      lost() {
        ticker.stop()
        root.hidden = true
      },
      dispose() {
        ticker.stop()
        root.remove()
      },
    }
  },
}
