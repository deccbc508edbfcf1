/*
 * Reads the timer's state once a second and draws it on a page of its own. Between two readings
 * the ticker redraws from the clock whenever the text changes. The sample asks for nothing and has
 * no clock.
 */
import './subathon-page.css'
import { element } from '@qiv/events/element'
import { pollFeeds, readText } from '../../../base/overlay-server/overlay/poll-feeds.ts'
import { normalizeTimerDisplay, SUBATHON_STATE, TimerClock, timerModeText } from '../timer-display.ts'
import { createTicker, createTimerLines } from './timer-lines.ts'

const EVERY_MS = 1000

/** The timer's own browser source, which looks the same in every project. With `preview=1` it shows a sample. */
const { lines, write } = createTimerLines()
const panel = element('main', { class: 'subathonPanel' }, ...lines)
document.body.append(panel)

if (new URLSearchParams(location.search).get('preview') === '1') {
  document.body.classList.add('sample')
  write('01:00:00', 'PRIVATE SAMPLE · no real events or timer changes')
} else {
  const clock = new TimerClock()
  const ticker = createTicker(clock, draw)
  // Stays hidden until a first answer says that the timer belongs on this page.
  panel.hidden = true

  function draw(): void {
    panel.hidden = !clock.isShownOn('separate')
    write(clock.text, timerModeText(clock))
    ticker.next()
  }

  pollFeeds([
    {
      everyMs: EVERY_MS,
      async read() {
        try {
          clock.take(normalizeTimerDisplay(JSON.parse(await readText(SUBATHON_STATE))))
          draw()
        } catch (error) {
          // Nobody knows whether the time still holds.
          panel.hidden = true
          // Without this, a tick that is still planned would call `draw` and show the panel again.
          ticker.stop()
          throw error
        }
      },
    },
  ])
}
