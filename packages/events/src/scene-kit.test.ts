/*
 * Exercises the installed kit from outside: it feeds in kits, details and moments, then reads the
 * resulting DOM and counts the calls of `animate`. Each test starts from a fresh kit of one string
 * of lights and one text, on a fake clock, and tears it down afterwards. The exact counts hold
 * because the mock is cleared before each kit is installed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { DrawnKit, DrawnPiece } from './kit/drawn-piece.ts'
import { installSceneKit, type SceneKitController } from './scene-kit.ts'

const motion = { mode: 'steady', speed: 45, brightness: 70 }
const place = { x: 50, y: 10, w: 40 }
const lights: DrawnPiece = {
  ...{ id: 'lights-1', kind: 'lights', place, motion },
  reactions: { gift: { reaction: 'flash', cooldown: 5 }, follow: { reaction: 'none', cooldown: 0 } },
  lights: { count: 14, sag: 30, colors: ['#ff0000', '#00ff00'] },
}
const words: DrawnPiece = {
  ...{ id: 'text-1', kind: 'text', place, motion, reactions: { gift: { reaction: 'letter-bounce', cooldown: 0 } } },
  text: {
    ...{ words: 'Let  it 🎅🏽 نور', size: 64, font: {}, face: { color: 'red' }, back: {}, detail: 'goal' },
    ...{ snow: 0, lights: 0, sparkles: 0, icicles: 0, garland: false, hat: false },
  },
}
const kitOf = (...pieces: DrawnPiece[]): DrawnKit => ({ style: 'polished', portrait: false, pieces })

let kit: SceneKitController
/**
 * The kit later cancels whatever it got from `animate`, so the mock has to hand back something
 * with `cancel`.
 */
const animate = vi.fn(() => ({ cancel() {} }))
const { animate: real } = Element.prototype
const piece = (id: string) => document.querySelector<HTMLElement>(`[data-kit-piece-id="${id}"]`)

beforeEach(() => {
  vi.useFakeTimers()
  animate.mockClear()
  Object.assign(Element.prototype, { animate })
  kit = installSceneKit(document.body, kitOf(lights, words))!
})
afterEach(() => {
  kit.destroy()
  Object.assign(Element.prototype, { animate: real })
  vi.useRealTimers()
})

test('a piece that is only moved is not drawn anew, and one that is gone leaves', () => {
  const string = piece('lights-1')
  // Only the place differs, and the width, on which the size of the bulbs depends, is still 40, so
  // the element must survive. The order is swapped as well, which makes the text the sibling
  // before it.
  kit.update(kitOf(words, { ...lights, place: { ...place, y: 30, rotation: 12 } }))
  expect(piece('lights-1')).toBe(string)
  expect([string!.style.top, string!.previousElementSibling]).toEqual(['30%', piece('text-1')])
  expect(string!.querySelectorAll('.kitBulb')).toHaveLength(14)
  kit.update(kitOf(lights))
  expect(piece('text-1')).toBeNull()
})

test('words keep their spaces, their joined letters, and tell what changes', () => {
  const front = piece('text-1')!.querySelector('.front')!
  const dot = front.querySelector<HTMLElement>('.kitDot')!
  expect(dot.hidden).toBe(true)
  kit.tell('goal', '640 / 1,000')
  expect(dot.hidden).toBe(false)
  expect(front.textContent).toBe('Let  it 🎅🏽 نور · 640 / 1,000')
  expect(Array.from(front.querySelectorAll('.kitLetter'), ({ textContent }) => textContent)).toEqual([
    ...['L', 'e', 't', 'i', 't', '🎅🏽', 'نور'],
  ])
})

test('each piece answers as its rules say, and rests as long as they want', () => {
  kit.react('follow')
  expect(animate).not.toHaveBeenCalled()
  // Naming a piece passes over its rest but still starts a new one: the 14 bulbs flash now, and
  // the next gift for all pieces finds them resting for 5 seconds.
  kit.react('gift', 2, 'lights-1')
  expect(animate).toHaveBeenCalledTimes(14)
  kit.react('gift')
  // Three layers of seven letters; the lights still rest.
  expect(animate).toHaveBeenCalledTimes(14 + 21)
  // Exactly the cooldown is enough, since a piece is skipped only while the time is before the end
  // of its rest.
  vi.advanceTimersByTime(5000)
  kit.react('gift')
  expect(animate).toHaveBeenCalledTimes(2 * (14 + 21))
})

test('a piece that the creator has turned sways around how it stands', () => {
  kit.update(
    kitOf({
      ...{ id: 'cocoa-1', kind: 'cocoa', motion, place: { ...place, rotation: 30 } },
      reactions: { follow: { reaction: 'sway', cooldown: 0 } },
    }),
  )
  kit.react('follow')
  // Older browser sources know no turn beside the transform.
  expect(animate).toHaveBeenCalledExactlyOnceWith(
    expect.arrayContaining([{ transform: 'rotate(30deg) rotate(-6deg)' }]),
    expect.anything(),
  )
})

test('nothing is drawn without a piece', () => {
  expect([installSceneKit(document.body, undefined), installSceneKit(document.body, kitOf())]).toEqual([
    undefined,
    undefined,
  ])
})
