import { element } from '@qiv/events/element'
import type { OpenWheel } from '../giveaway-display-state.ts'
import type { GiveawayBox } from './giveaway-box.ts'
import { wheelSlices } from './wheel-face.ts'

/** One turn, which nobody feels hurried by. */
const TURN_MS = 60_000

export interface OpenWheelView {
  /** Takes it off the stream without a wheel. What is drawn already isn't drawn again. */
  show(wheel: OpenWheel | undefined, colours: readonly string[]): void
  stop(): void
}

/** The names that have entered so far, turning slowly. It shows the draw's own wheel, and decides nothing. */
export function createOpenWheel(box: GiveawayBox): OpenWheelView {
  const more = element('p', { class: 'hiddenNames panel' })
  let drawn = ''
  let turning: Animation | undefined

  function stop(): void {
    drawn = ''
    turning?.cancel()
    turning = undefined
    more.remove()
  }

  return {
    stop,
    show(wheel, colours) {
      const key = wheel ? JSON.stringify([wheel, colours]) : ''
      if (key === drawn) return
      if (!wheel) {
        stop()
        box.root.hidden = true
        return
      }
      drawn = key
      const { slices, labelLayouts, hiddenNames } = wheel
      box.dial.draw(wheelSlices(slices, labelLayouts, colours))
      box.root.hidden = false
      box.root.dataset.phase = 'open'
      box.showWheel(true)
      more.textContent = `and ${hiddenNames.toLocaleString('en-US')} more`
      if (hiddenNames > 0) box.host.replaceChildren(more)
      else more.remove()
      if (turning || matchMedia('(prefers-reduced-motion: reduce)').matches) return
      box.dial.rotor.style.transform = ''
      turning = box.dial.rotor.animate([{ transform: 'none' }, { transform: 'rotate(360deg)' }], {
        duration: TURN_MS,
        iterations: Infinity,
      })
    },
  }
}
