/*
 * Draws four glass balls on threads, each once per size on a canvas of its own, and from then on
 * moves them only by a CSS rotation. `layout` must run before `swing`, since it makes the elements
 * that `swing` turns. `turned` holds the last angle written, so an angle that comes out the same
 * costs no style change.
 */
import type { SceneStage } from './scene.ts'
import { drawCanvas, drawOrnament, type Glass, glassOf, ornamentSize } from './sprites.ts'
import type { PlayedMoment } from './string-lights.ts'

const gold: Glass = ['#fff3cc', '#d2a74c', '#86621f', '#372607']
const ice: Glass = ['#e2f3fc', '#709fc0', '#2f5676', '#0e2031']
const red: Glass = ['#eb9a98', '#9c2433', '#570f1c', '#25050b']
const emerald: Glass = ['#9ad6b2', '#1d7150', '#0b3d2a', '#03180f']

interface Ornament {
  x: number
  thread: number
  radius: number
  glass: Glass
  phase: number
  element?: HTMLCanvasElement
  turned: string
}

const { sin, exp } = Math

export interface Ornaments {
  layout(): void
  /** `age`: of the moment, in seconds. */
  swing(time: number, age: number): void
}

/** Glass balls on threads, which swing more when something happens. */
export function createOrnaments(stage: SceneStage, moment: Readonly<PlayedMoment>): Ornaments {
  const { primary } = stage.options
  const ornaments: Ornament[] = [
    { x: 150, thread: 150, radius: 46, glass: gold, phase: 0, turned: '' },
    { x: 290, thread: 95, radius: 34, glass: primary ? glassOf(primary) : ice, phase: 1.3, turned: '' },
    { x: 1770, thread: 160, radius: 48, glass: red, phase: 0.6, turned: '' },
    { x: 1640, thread: 100, radius: 32, glass: emerald, phase: 2.1, turned: '' },
  ]

  function swing(time: number, age: number): void {
    const playing = age >= 0 && age < moment.span
    // A knock that dies away: at size 3 and age 0.3 it adds 0.27 * 0.997 * 0.763, about 0.21
    // radians, over three times the usual sway of 0.06.
    const extra = playing ? 0.09 * moment.size * sin(age * 5) * exp(-0.9 * age) : 0
    for (const ornament of ornaments) {
      const angle = stage.moving ? 0.06 * sin(0.9 * time + ornament.phase) + extra : 0
      const turned = angle.toFixed(4)
      if (turned === ornament.turned) continue
      ornament.turned = turned
      ornament.element!.style.transform = `rotate(${turned}rad)`
    }
  }

  function hang(ornament: Ornament): void {
    const { unit, pixels } = stage
    const { x, radius, thread, glass } = ornament
    const { width, height } = ornamentSize(radius, thread)
    const drawn = drawCanvas(width, height, pixels, drawOrnament(radius, thread, glass))
    // The thread runs at radius + 4 in the picture, so this puts it at `x` and lets the ball turn
    // about the thread's upper end.
    Object.assign(drawn.style, {
      left: `${(x - radius - 4) * unit}px`,
      width: `${width * unit}px`,
      height: `${height * unit}px`,
      transformOrigin: '50% 0',
      willChange: 'transform',
    })
    if (ornament.element) ornament.element.replaceWith(drawn)
    else stage.addPiece(drawn)
    ornament.element = drawn
    // The new canvas has no rotation yet, so the next `swing` must write one even when the angle
    // is the same.
    ornament.turned = ''
  }

  return { swing, layout: () => ornaments.forEach(hang) }
}
