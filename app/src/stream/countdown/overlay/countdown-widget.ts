/*
 * Draws the time left until the saved end and keeps itself going: each drawing sets one timer for
 * the next second, and that timer asks for the next drawing. The chain stops when the countdown is
 * hidden or over, and a later redraw with a new end takes it up again.
 */
import './countdown-widget.css'
import { element } from '@qiv/events/element'
import { untilNextSecond } from '../../../base/core/minutes-and-seconds.ts'
import { DESIGN_PACKS } from '../../design-packs/design-pack.ts'
import { placedWidget } from '../../overlay-widgets/overlay/placed-widget.ts'
import { writeTime } from '../../overlay-widgets/overlay/time-figures.ts'
import { countdownPresentation } from '../countdown-presentation.ts'
import { countdownNow } from './countdown-clock.ts'

/** Counts on by itself, whether or not the app answers. */
export const countdownWidget = placedWidget({
  id: 'countdown',
  module: 'countdown',
  live: [DESIGN_PACKS],
  lettersAcross: 5.8,
  create({ stage, panel, redraw }) {
    const time = element('span', { class: 'countdownTime cutLetters' })
    panel.append(time)
    let next: ReturnType<typeof setTimeout> | undefined
    return ({ state, module, live }) => {
      // A redraw may also come from new state; without this, the old timer would run on beside the
      // new one.
      clearTimeout(next)
      const now = countdownNow(state.countdownEndsAt)
      const left = Date.parse(state.countdownEndsAt) - now
      const { visible, text } = countdownPresentation(state, module, stage.preview, now)
      // An end that can't be parsed makes `left` NaN, which is not above 0, so no timer is set.
      if (visible && left > 0) next = setTimeout(redraw, untilNextSecond(left))
      const { countdownDesign } = state
      const packs = live[DESIGN_PACKS]
      panel.classList.toggle('neon', Array.isArray(packs) && packs.includes(countdownDesign))
      if (visible) writeTime(time, text)
      return visible
    }
  },
})
