/*
 * Supplies the inked parts, such as bows, holly, baubles, bulbs and garland, and puts them
 * together into a border for a whole screen and a frame for a camera picture. Parts are drawn
 * round their own origin and then moved, turned and scaled by place. A straight garland is made
 * once for each side and bands lays the four round the edge; snow, lights and ornaments are
 * painted over it. Nothing here is random: unevenness comes from counters and remainders, so the
 * same options give the same shapes.
 */
import { colour } from '../colour.ts'
import { shade } from '../colour-mix.ts'
import { at, bands, type Drawing, type FrameOptions, lightColours, place, twinkleVars } from './drawing.ts'
import { CAMERA_BAND } from './polished.ts'

/** Flat colours inside a dark line of ink, with white glints. */

export const ink = '#1a2130'
/**
 * Attributes to be set inside a tag; they hold no fill, which each shape has to name for itself.
 */
export const outline = `stroke="${ink}" stroke-width="4.5" stroke-linejoin="round"`
export const thin = `stroke="${ink}" stroke-width="2.5" stroke-linejoin="round"`
export const GOLD = '#e6c36a'
export const RED = '#d8323e'
export const SNOW = '#f4fbff'

/**
 * Used in turn when the options name no usable colour.
 */
const LIGHTS = ['#ffb21f', '#ff2a3d', '#2b7bff', '#18d860', '#b44dff']
const pine = { base: '#2f7d46', deep: '#1f5e34', light: '#4fae63' }

/**
 * Every length is a multiple of the radius. The cap reaches from -1.32 to -0.94 of it, so the
 * ball, painted next, overlaps it slightly and no gap shows.
 */
function bauble(x: number, y: number, r: number, colour: string): string {
  return place(
    x,
    y,
    1,
    0,
    `<rect x="${at(-0.32 * r)}" y="${at(-1.32 * r)}" width="${at(0.64 * r)}" height="${at(0.38 * r)}" rx="${at(0.1 * r)}" fill="${GOLD}" ${thin}/><circle r="${r}" fill="${colour}" ${outline}/><path d="M${at(-0.92 * r)} ${at(-0.1 * r)}Q0 ${at(0.32 * r)} ${at(0.92 * r)} ${at(-0.1 * r)}" fill="none" stroke="#fff" stroke-opacity=".75" stroke-width="${at(0.16 * r)}" stroke-linecap="round"/><ellipse rx="${at(0.2 * r)}" ry="${at(0.12 * r)}" transform="translate(${at(-0.38 * r)} ${at(-0.38 * r)}) rotate(-35)" fill="#fff" opacity=".9"/>`,
  )
}

/**
 * The halo's name contains the colour, so bulbs of one colour share a single gradient. The glass
 * is centred 16 below the origin, where the socket sits, so that a bulb turns about its socket.
 */
function litGlass(art: Drawing, colour: string): string {
  const halo = art.radial(`halo${colour}`, [
    [0, colour, 0.85],
    [0.35, colour, 0.35],
    [1, colour, 0],
  ])
  return `<circle cy="16" r="24" fill="${halo}"/><ellipse cy="16" rx="7.5" ry="11" fill="${colour}" ${thin}/>`
}

const darkGlass = (colour: string) => `<ellipse cy="16" rx="7.5" ry="11" fill="${shade(colour, -0.5)}" ${thin}/>`
const socketAndGlint = `<rect x="-4" y="-2" width="8" height="8" rx="1.5" fill="#3b4a3a" stroke="${ink}" stroke-width="2"/><ellipse cx="-2.5" cy="12" rx="2" ry="3.5" fill="#fff" opacity=".55"/>`

/**
 * The lit glass has the same ellipse as the dark one and lies over it: wherever the wkLit group is
 * hidden or faded, the dark bulb shows through.
 */
function bulb(art: Drawing, x: number, y: number, turn: number, colour: string): string {
  const shapes = `${darkGlass(colour)}<g class="wkLit">${litGlass(art, colour)}</g>${socketAndGlint}`
  return place(x, y, 1, turn, `<g class="wkBulb" style="${twinkleVars(x, y)}">${shapes}</g>`)
}

/**
 * The lit picture has no socket and is meant to lie over the dark one. Its halo refers to a
 * definition held by art, so it paints properly just where that drawing's definitions are present.
 */
export function inkBulbPictures(art: Drawing, colour: string): { dark: string; lit: string } {
  return { dark: darkGlass(colour) + socketAndGlint, lit: litGlass(art, colour) }
}

export const garlandStrip = () => garlandRun(640, 58)

export function bow(x: number, y: number, scale: number, colour: string): string {
  const dark = shade(colour, -0.35)
  const loop = 'M0 2C-14-20-40-32-56-22-68-12-64 12-50 16-34 21-12 14 0 2z'
  // Tail and loop are drawn for the left and mirrored for the right; the knot comes last and
  // covers the place where they meet.
  const half = `<path d="M-4 6C-10 30-24 48-38 62l15-1 6 9C-6 52 2 30 6 8z" fill="${dark}" ${outline}/>`
  const wing = `<path d="${loop}" fill="${colour}" ${outline}/><path d="M-14 0C-26-8-38-10-46-4" fill="none" stroke="${dark}" stroke-opacity=".6" stroke-width="5" stroke-linecap="round"/>`
  return place(
    x,
    y,
    scale,
    0,
    `${half}<g transform="scale(-1 1)">${half}</g>${wing}<g transform="scale(-1 1)">${wing}</g><rect x="-13" y="-11" width="26" height="24" rx="8" fill="${colour}" ${outline}/>`,
  )
}

export function holly(x: number, y: number, scale: number): string {
  // The leaf starts at the origin and reaches 40 units to the left. Its mirror image makes the
  // pair, and the berries hide the join.
  const leaf = `<path d="M0 0Q-5-8-10-9-12-4-17-4-21-9-25-9-26-3-31-2-36-3-40 0-36 5-30 5-27 9-23 10-20 5-15 6-11 9-8 8-4 5 0 0z" fill="#2f8a4a" ${thin}/>`
  const spots = [
    [-6, 2],
    [6, 2],
    [0, -6],
  ].map(
    ([left, top]) =>
      `<circle cx="${left}" cy="${top}" r="6" fill="${RED}" ${thin}/><circle cx="${left! - 2}" cy="${top! - 2}" r="1.6" fill="#fff" opacity=".8"/>`,
  )
  return place(x, y, scale, 0, `${leaf}<g transform="scale(-1 1)">${leaf}</g>${spots.join('')}`)
}

/** Eight points of fir. */
function tuft(x: number, y: number, r: number): string {
  // Sixteen points, 22.5 degrees apart, lie in turn at the full radius and at 0.62 of it.
  const points = Array.from({ length: 16 }, (_, step) => {
    const far = step % 2 ? r * 0.62 : r
    const angle = (step * Math.PI) / 8
    return `${at(x + Math.cos(angle) * far)} ${at(y + Math.sin(angle) * far)}`
  })
  return `M${points.join('L')}z`
}

function garlandRun(long: number, thick: number): string {
  let shapes = `<rect y="${at(0.18 * thick)}" width="${at(long)}" height="${at(0.64 * thick)}" rx="${at(0.32 * thick)}" fill="${pine.deep}" stroke="${ink}" stroke-width="4"/>`
  // Height repeats after three tufts and size after two, so the pattern returns after six. Every
  // tuft stays within the band's thickness.
  for (let number = 0, x = 0.15 * thick; x < long; number += 1, x += 0.3 * thick) {
    const path = tuft(x, thick * [0.42, 0.5, 0.58][number % 3]!, thick * (number % 2 ? 0.36 : 0.3))
    shapes += `<path d="${path}" fill="${number % 2 ? pine.base : pine.light}" stroke="${ink}" stroke-width="2" stroke-linejoin="round"/>`
  }
  for (let number = 0, x = 0.3 * thick; x < long; number += 1, x += 0.42 * thick) {
    const path = tuft(x, thick * (number % 2 ? 0.3 : 0.7), 0.26 * thick)
    shapes += `<path d="${path}" fill="${number % 3 ? pine.light : pine.base}" stroke="${ink}" stroke-width="1.8" opacity=".95"/>`
  }
  // Berries and cones take turns. For a strip of 640 by 58 they fall at x 179.8 and 429.2; the
  // next, 678.6, lies beyond the limit of 582.
  for (let number = 0, x = 3.1 * thick; x < long - thick; number += 1, x += 4.3 * thick) {
    if (number % 2 === 0) {
      for (const [left, top] of [
        [-0.12, -0.08],
        [0.1, -0.1],
        [0, 0.1],
      ] as const) {
        shapes += `<circle cx="${at(x + left * thick)}" cy="${at((0.5 + top) * thick)}" r="${at(0.09 * thick)}" fill="${RED}" stroke="${ink}" stroke-width="1.8"/>`
      }
      continue
    }
    const [wide, high] = [0.17 * thick, 0.27 * thick]
    const scales = `M${at(-wide * 0.8)} ${at(-high * 0.25)}q${at(wide * 0.8)} ${at(high * 0.35)} ${at(wide * 1.6)} 0M${at(-wide * 0.8)} ${at(high * 0.3)}q${at(wide * 0.8)} ${at(high * 0.35)} ${at(wide * 1.6)} 0`
    // The remainder turns cones differently, always from -30 to 29 degrees: number 1 by 7, number
    // 3 by 21.
    shapes += place(
      x,
      0.52 * thick,
      1,
      ((37 * number) % 60) - 30,
      `<ellipse rx="${at(wide)}" ry="${at(high)}" fill="#7a4a2a" stroke="${ink}" stroke-width="2"/><path d="${scales}" fill="none" stroke="${shade('#7a4a2a', -0.4)}" stroke-width="2"/>`,
    )
  }
  return shapes
}

/** Heaps that rise unevenly. */
function snowCap(long: number, thick: number): string {
  let top = `M0 ${at(0.5 * thick)}`
  // The peak is a control point, so the curve rises just part of the way to it. The last heap may
  // run past the length by up to 0.7 of the thickness.
  for (let x = 0; x < long; x += 0.7 * thick) {
    const peak = -thick * (0.15 + 0.1 * ((x / thick) % 2))
    top += `Q${at(x + 0.35 * thick)} ${at(peak)} ${at(x + 0.7 * thick)} ${at(0.45 * thick)}`
  }
  return `<path d="${top}V${at(0.62 * thick)}H0z" fill="${SNOW}" stroke="${ink}" stroke-width="3.5" stroke-linejoin="round"/>`
}

/**
 * Places 92 apart that stay below until. From 70 to 1880 there are 20, the last at 1818; a range
 * that is empty or reversed gives none.
 */
const row = (from: number, until: number) =>
  Array.from({ length: Math.max(0, Math.ceil((until - from) / 92)) }, (_, place) => from + place * 92)

function borderLights(art: Drawing, width: number, height: number, thick: number, options: FrameOptions): string {
  const colours = lightColours(options, LIGHTS)
  const across = row(70, width - 40)
  const along = row(120, height - 80)
  // A bulb hangs down when not turned, so these turns point it into the picture from each side.
  const spots = [
    ...across.map((x) => ({ x, y: 0.62 * thick, turn: 0 })),
    ...across.map((x) => ({ x, y: height - 0.55 * thick, turn: 180 })),
    ...along.flatMap((y) => [
      { x: 0.62 * thick, y, turn: -90 },
      { x: width - 0.62 * thick, y, turn: 90 },
    ]),
  ]
  return spots
    .map(({ x, y, turn }, number) => bulb(art, x, y, turn + (number % 2 ? 8 : -8), colours[number % colours.length]!))
    .join('')
}

export function cartoonBorder(art: Drawing, options: FrameOptions): string {
  // A width, height or thickness of 0 also falls back to the usual one.
  const width = options.width || 1920
  const height = options.height || 1080
  const thick = options.thickness || 58
  const half = thick / 2
  const hanging = (
    [
      [200, '#e3404b'],
      [520, '#3f8fe0'],
      [1400, '#43b86a'],
      [1720, GOLD],
    ] as const
  ).map(([across, colour]) => {
    // The places are given for a width of 1920: at 1280, 520 becomes 347. The thread ends inside
    // the bauble's cap.
    const x = Math.round((across * width) / 1920)
    return `<path d="M${x} ${at(0.6 * thick)}V${at(thick + 18)}" stroke="#c9a35a" stroke-width="2"/>${bauble(x, thick + 40, 20, colour)}`
  })
  return art.svg(
    width,
    height,
    [
      bands(width, height, thick, (long) => garlandRun(long, thick)),
      `<g transform="translate(0 ${at(-0.2 * thick)})">${snowCap(width, thick)}</g>`,
      borderLights(art, width, height, thick, options),
      ...hanging,
      ...[half, width - half].flatMap((x) => [half, height - half].map((y) => holly(x, y, 1.1))),
      bow(width / 2, 0.45 * thick, 1.1, colour(options.bowColor, RED)),
      bauble(width / 2 - 18, 0.45 * thick + 46, 13, GOLD),
      bauble(width / 2 + 18, 0.45 * thick + 46, 13, GOLD),
    ].join(''),
  )
}

export function cartoonCameraFrame(art: Drawing, options: FrameOptions): string {
  const thick = CAMERA_BAND
  // The options give the size of the opening, and the band is added on both sides; their thickness
  // is not used here.
  const width = (options.width || 480) + 2 * thick
  const tall = (options.height || 270) + 2 * thick
  // The frame is moved down by 30 to make room for the snow, so this is its lower edge. Another 40
  // units below hold the bow's tails.
  const foot = tall + 30
  return art.svg(
    width,
    foot + 40,
    [
      `<g transform="translate(0 30)">${bands(width, tall, thick, (long) => garlandRun(long, thick))}</g>`,
      `<g transform="translate(-6 ${at(30 - 0.3 * thick)})">${snowCap(width + 12, thick)}</g>`,
      bauble(70, foot - 6, 16, '#e3404b'),
      bauble(width - 70, foot - 6, 16, '#3f8fe0'),
      holly(26, foot - 22, 0.8),
      holly(width - 26, foot - 22, 0.8),
      bow(width / 2, foot - 20, 0.8, colour(options.bowColor, RED)),
    ].join(''),
  )
}
