/*
 * Draws the frame for one moment as SVG text and keeps nothing between calls, so frames can be
 * made in any order. The time becomes shares from 0 to 1, one for each movement, and these mix
 * into how far the wings are open, how high the heart hangs and how large it is.
 */
import { at, between, coral, deep, easeOut, gold, heart, mist, overshoot, svg, teal } from './drawing.ts'

/**
 * The heart has faded out by 2.21, so a frame just before the end is already empty.
 */
export const WINGS_SECONDS = 2.25

/** Three rows of feathers, the longest behind. `open` from 0 (folded) to 1. */
function wing(open: number): string {
  const rows = [
    { count: 9, length: 620, width: 74, colour: teal, from: -64, to: 34 },
    { count: 8, length: 450, width: 70, colour: '#7cc4d6', from: -58, to: 38 },
    { count: 6, length: 280, width: 66, colour: mist, from: -48, to: 40 },
  ]
  return rows
    .map(({ count, length, width, colour, from, to }) =>
      Array.from({ length: count }, (_, index) => {
        const share = index / (count - 1)
        // Folded, the feathers all lie at 78 degrees; open, they fan out between `from` and `to`.
        // Half open, the first of the longest row is at 78 + (-64 - 78) * 0.5 = 7.
        const turn = 78 + (from + (to - from) * share - 78) * open
        const long = length * (1 - 0.4 * share ** 1.5) * (0.55 + 0.45 * open)
        const feather = `<path d="M0 0C${long * 0.3} ${-width * 0.75} ${long * 0.85} ${-width * 0.6} ${long} 0C${long * 0.8} ${width * 0.42} ${long * 0.3} ${width * 0.5} 0 0Z" fill="${colour}" stroke="${deep}" stroke-width="7" stroke-linejoin="round"/>`
        return at(70, 10 + 60 * share, feather, 1, turn)
      }).join(''),
    )
    .join('')
}

/** A heart opens its wings, beats them once and is gone. */
export function wings(seconds: number): string {
  const came = overshoot(between(0, 0.45, seconds))
  const gone = easeOut(between(1.8, WINGS_SECONDS - 0.04, seconds))
  const flap = Math.sin(between(0.75, 1.75, seconds) * Math.PI * 2)
  const open = easeOut(between(0.12, 0.75, seconds)) * (1 - 0.16 * Math.abs(flap)) * (1 - gone * 0.8)
  // Y grows downwards, so the first half of the beat lifts the heart by up to 26 and the second
  // lowers it. The square makes it leave slowly at first: with `gone` at 0.5 it is 140 higher, at
  // 1 it is 560.
  const lift = -26 * flap - 560 * gone ** 2
  const size = came * (1 - 0.35 * gone)
  const sparks = Array.from({ length: 16 }, (_, index) => {
    const share = between(0.3 + (index % 4) * 0.09, 1.5 + (index % 4) * 0.09, seconds)
    const turn = (index / 16) * Math.PI * 2
    const reach = 240 + 380 * easeOut(share)
    const spark = `<path d="M0-26L6-6 26 0 6 6 0 26-6 6-26 0-6-6Z" fill="${index % 2 ? gold : '#fff'}" stroke="${deep}" stroke-width="4"/>`
    const shown = Math.sin(share * Math.PI)
    return shown > 0.01 ? at(960 + Math.cos(turn) * reach * 1.3, 560 + Math.sin(turn) * reach * 0.8, spark, shown) : ''
  })
  // One wing serves both sides; the second is its mirror image.
  const side = wing(open)
  const body = `<g>${side}</g><g transform="scale(-1 1)">${side}</g>
    <path d="${heart}" transform="scale(3.9)" fill="${deep}"/><path d="${heart}" transform="scale(3.7)" fill="#fff"/><path d="${heart}" transform="scale(3.2)" fill="${coral}"/>
    <path d="M-92-70q22-40 62-34" fill="none" stroke="#fff" stroke-opacity=".75" stroke-width="18" stroke-linecap="round"/>`
  return svg(
    1920,
    1080,
    `${sparks.join('')}<g opacity="${(1 - between(0.6, 1, gone)).toFixed(3)}">${at(960, 580 + lift, body, size)}</g>`,
  )
}
