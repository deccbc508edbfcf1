import { element } from '@qiv/events/element'
import { wantsLessMotion } from '@qiv/events/less-motion'
import { countText } from '../../../base/core/counted.ts'
import type { OpenWheel } from '../giveaway-display-state.ts'
import type { GiveawayBox } from './giveaway-box.ts'
import { wheelSlices } from './wheel-face.ts'

/** One turn, which nobody feels hurried by. */
const TURN_MS = 60_000
/** So many names are too small on the wheel. */
const FULL = 40
const NAME_MS = 1500

export interface OpenWheelView {
  /** Takes it off the stream without a wheel. What is drawn already isn't drawn again. */
  show(wheel: OpenWheel | undefined, colours: readonly string[]): void
  stop(): void
}

/** The names that have entered so far, turning slowly. It shows the draw's own wheel, and decides nothing. */
export function createOpenWheel(box: GiveawayBox): OpenWheelView {
  const name = element('b', { dir: 'auto' })
  const more = element('span')
  const plate = element('p', { class: 'openNames panel' }, name, more)
  let drawn = ''
  let turning: Animation | undefined
  let naming: ReturnType<typeof setInterval> | undefined

  function stop(): void {
    drawn = ''
    turning?.cancel()
    turning = undefined
    clearInterval(naming)
    plate.remove()
  }

  /** On a full wheel nobody finds their name, so each is written below it in turn. */
  function callNames({ slices, hiddenNames }: OpenWheel): void {
    clearInterval(naming)
    const full = slices.length >= FULL
    const others = hiddenNames + (full ? slices.length - 1 : 0)
    more.textContent = others > 0 ? `and ${countText(others)} more` : ''
    name.textContent = ''
    if (!full && hiddenNames === 0) {
      plate.remove()
      return
    }
    box.host.replaceChildren(plate)
    if (!full) return
    let next = 0
    const call = () => {
      name.textContent = slices[next % slices.length]!
      next += 1
    }
    call()
    naming = setInterval(call, NAME_MS)
  }

  return {
    stop,
    show(wheel, colours) {
      const key = wheel ? JSON.stringify([wheel, colours, box.centre]) : ''
      if (key === drawn) return
      if (!wheel) {
        stop()
        box.show()
        box.root.hidden = true
        return
      }
      drawn = key
      // Only what is shown can be measured, and names are fitted into their slices.
      box.root.hidden = false
      box.root.dataset.phase = 'open'
      box.show('open wheel')
      box.dial.draw(wheelSlices(wheel.slices, wheel.labelLayouts, colours, box.centre !== ''))
      box.dial.lens.take([])
      callNames(wheel)
      if (turning) return
      box.dial.rotor.style.transform = ''
      if (wantsLessMotion()) return
      turning = box.dial.rotor.animate([{ transform: 'none' }, { transform: 'rotate(360deg)' }], {
        duration: TURN_MS,
        iterations: Infinity,
      })
    },
  }
}
