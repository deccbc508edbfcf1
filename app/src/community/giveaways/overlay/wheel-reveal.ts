import { wantsLessMotion } from '@qiv/events/less-motion'
import type { WheelLabelLayout } from '../wheel-event.ts'
import { calculateWheelLabelLayouts, wheelSliceUnderPointer } from '../wheel-geometry.ts'
import { type Reveal, type RevealEvent, revealTimes } from './reveal-event.ts'
import { callNames, createRevealPanel } from './reveal-panel.ts'
import { spinFrames, spun } from './spin-curve.ts'
import type { WheelDial } from './wheel-dial.ts'
import { pegsOf, wheelSlices } from './wheel-face.ts'

/** From the moment when the wheel rests until the winner is named. */
const REST = 700
/** Names that pass faster can't be read anyway. */
const NAME_MS = 80
/** The share of the way from one peg to the next in which it bends the pointer, and how far. */
const TOUCH = 0.14
const BEND = 24

export interface WheelRevealOptions {
  event: RevealEvent
  host: HTMLElement
  dial: WheelDial
  colours: readonly string[]
}

/** Turns the wheel to where the winner's slice rests under the pointer. */
export function playWheelReveal({ event, host, dial, colours }: WheelRevealOptions): Reveal {
  const { entrants, winner, targetRotationDegrees = 0, labelLayouts = [] } = event
  const { length, elapsed } = revealTimes(event)
  const spinning = Math.max(1, length - REST)
  const still = wantsLessMotion()
  const slicesWith = (layouts: readonly WheelLabelLayout[], rest?: number) =>
    wheelSlices(entrants, layouts, colours, Boolean(event.centerImageUrl), rest)
  const slices = slicesWith(labelLayouts, targetRotationDegrees)
  const startedAt = performance.now() - elapsed
  let frame = 0
  let namedAt = 0

  // Names are upright where the wheel comes to rest. One that doesn't turn waits in another place.
  dial.draw(still ? slicesWith(calculateWheelLabelLayouts(entrants.length)) : slices)
  dial.lens.take(entrants.map((name, place) => ({ name, colour: colours[place]! })))
  dial.lens.at(0)
  const turn = still
    ? undefined
    : dial.rotor.animate(spinFrames(0, targetRotationDegrees), { duration: spinning, fill: 'both' })
  if (turn) turn.currentTime = elapsed

  /** The pointer and the name beneath follow what the browser turns. */
  function follow(): void {
    const now = performance.now()
    const moment = (now - startedAt) / spinning
    const rotation = targetRotationDegrees * spun(moment)
    dial.lens.at(rotation)
    const onPeg = ((rotation / 360) * pegsOf(entrants.length) + 0.5) % 1
    dial.bendPointer(moment < 1 && onPeg > 1 - TOUCH ? (-BEND * (onPeg - 1 + TOUCH)) / TOUCH : 0)
    if (now - namedAt >= NAME_MS || moment >= 1) {
      namedAt = now
      panel.name(moment < 1 ? entrants[wheelSliceUnderPointer(entrants.length, rotation)]! : winner)
    }
    if (moment < 1) frame = requestAnimationFrame(follow)
  }

  function land(): void {
    cancelAnimationFrame(frame)
    dial.bendPointer(0)
    dial.lens.at(targetRotationDegrees)
    turn?.cancel()
    dial.rotor.style.transform = `rotate(${(targetRotationDegrees % 360).toFixed(3)}deg)`
    const landed = wheelSliceUnderPointer(entrants.length, targetRotationDegrees)
    dial.draw(slices.map((slice, place) => (place === landed ? { ...slice, marked: true } : slice)))
  }

  const panel = createRevealPanel({ event, host, label: 'Spinning the wheel', colours, completed: land })
  if (still) callNames(panel, event)
  else frame = requestAnimationFrame(follow)
  return {
    cancel() {
      cancelAnimationFrame(frame)
      turn?.cancel()
      panel.cancel()
    },
  }
}
