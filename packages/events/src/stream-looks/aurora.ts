/*
 * Builds the styles of a look with northern lights: CSS and SVG strings made from two colours, a
 * ground, a glow and a scale. Rays from curtain pass through lights, which adds the gradient they
 * are filled with, and firs supplies the outlines of the trees. The look puts these into its
 * panel, ring, camera frame and emblem. Each helper starts a generator of its own, so its draws
 * don't shift those of another, but their order within a helper shapes the picture.
 */
import { emblem, fade, lineThrough, mix, type Point, picture, readable, ring, seeded } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

const WIDE = 640
const RAYS = 72

interface Curtain {
  seed: number
  folds: number
  /** Where its lower hem hangs, and how far that sways. */
  hem: number
  sway: number
  high: number
  bright: number
}

/** Rays that hang in folds, brightest where a fold turns, and gone at both ends. */
function curtain({ seed, folds, hem, sway, high, bright }: Curtain): string {
  // Each ray draws three numbers, for length, light and width, in that order. Swapping the lines
  // that draw them changes the whole curtain.
  const random = seeded(seed)
  return Array.from({ length: RAYS }, (_, index) => {
    const at = (index + 0.5) / RAYS
    const turn = at * folds * Math.PI * 2
    // The inner sine makes a fold rise fast and fall slowly, between 0 and 1.
    const fold = 0.5 + 0.5 * Math.sin(turn + Math.sin(turn))
    // Fades the first and last seventh of the width: ray 0 is at 0.5 / 72, which gives 0.05, and
    // ray 10 is the first to reach 1.
    const ends = Math.min(1, at * 7, (1 - at) * 7)
    const long = high * (0.55 + 0.45 * fold + random() * 0.25)
    const light = bright * ends * (0.25 + 0.6 * fold ** 1.6 + random() * 0.2)
    // The seed also shifts the phase, so curtains with different seeds don't sway in step.
    const foot = hem + sway * Math.sin(turn * 0.5 + seed)
    return `<ellipse cx="${(at * WIDE).toFixed()}" cy="${(foot - long * 0.45).toFixed()}" rx="${(9 + random() * 12).toFixed()}" ry="${(long / 2).toFixed()}" opacity="${light.toFixed(2)}"/>`
  }).join('')
}

/**
 * Trees stand on y 0 and grow into negative y, so whoever draws the path has to move it down to
 * its ground.
 */
function firs(count: number, wide: number): string {
  const random = seeded(4)
  return Array.from({ length: count }, (_, index) => {
    // Squaring the draw favours small trees: 0.5 gives 13 + 0.25 * 22 = 18.5.
    const high = 13 + random() ** 2 * 22
    const half = 3.5 + high * 0.17
    // Moves a tree by at most 0.4 of its slot, so neighbours never change places.
    const x = ((index + 0.5 + (random() - 0.5) * 0.8) * wide) / count
    // Each tier goes out to its tip and back in to 0.42 of that at the same height, which makes
    // the steps of the outline.
    const right = [0.36, 0.66, 1].flatMap((part, tier): Point[] => {
      const [out, y] = [half * (0.5 + tier * 0.25), high * (part - 1)]
      return [
        [x + out, y],
        [x + out * 0.42, y],
      ]
    })
    // Mirrored about x and reversed, so that the outline runs on from the foot back up to the top.
    const left = right.map(([beside, y]): Point => [2 * x - beside, y]).reverse()
    return `${lineThrough([[x, -high], ...right, ...left])}Z`
  }).join('')
}

/** Around the camera: the sky is wider than the ground. */
const WINDOW = 'M24 0H616Q640 0 640 24V276Q640 300 616 300H24Q0 300 0 276V24Q0 0 24 0Z'
/**
 * Joined to WINDOW under the even-odd rule this is the opening; on its own it is the coloured line
 * around it.
 */
const PANE = 'M27 32H613Q627 32 627 46V268Q627 282 613 282H27Q13 282 13 268V46Q13 32 27 32Z'

/** Northern lights behind smoked glass, above a row of firs. They go on over the upper edge and fade out there. */
export const aurora: DrawLook = ({ one, two, ground = '#0a1420', glow, scale }) => {
  const bright = 0.55 + glow * 0.8
  // Takes curtains from back to front. Call it once per drawing, as it defines the id r each time.
  const lights = (...curtains: Curtain[]) =>
    `<defs><radialGradient id="r" fy=".9"><stop stop-color="${mix(one, '#ffffff', 0.45)}"/><stop offset=".12" stop-color="${one}" stop-opacity=".8"/><stop offset=".5" stop-color="${mix(one, two, 0.6)}" stop-opacity=".38"/><stop offset="1" stop-color="${two}" stop-opacity="0"/></radialGradient></defs><g fill="url(#r)">${curtains.map(curtain).join('')}</g>`
  const near = { seed: 3, folds: 3, hem: 92, sway: 22, high: 190, bright: bright * 0.5 }
  const far = { seed: 8, folds: 2, hem: 60, sway: 14, high: 130, bright: bright * 0.4 }
  // The hem stays behind the panel.
  const above = `<svg width="${WIDE}" height="52">${lights({ ...near, hem: 84, sway: 3, high: 74, bright: bright * 0.55 })}</svg>`
  const random = seeded(5)
  // Strokes at most 1.1 long with round caps of width 2 look like dots. They keep to the upper 110
  // of a tile 300 high.
  const stars = Array.from(
    { length: 16 },
    () => `M${(random() * 400).toFixed()} ${(random() * 110).toFixed()}h${(0.1 + random()).toFixed(1)}`,
  ).join('')
  // In a CSS background the first layer lies on top: firs, then lights, then stars, then the sky.
  return {
    letters: "'Alegreya Sans'",
    titles: "'Alegreya Sans'",
    ground,
    bothShine: true,
    name: readable(mix(one, '#ffffff', 0.45), ground, 8),
    panel: `${picture(520, 36, `<path d="${firs(30, 520)}" transform="translate(0 36)" fill="${mix(ground, '#000000', 0.65)}"/>`)} 0 100% / auto 0.8em repeat-x, ${picture(WIDE, 200, lights(far, near), true)} 0 0 / 100% 100%, ${picture(400, 300, `<path d="${stars}" stroke="#fff" stroke-width="2" stroke-linecap="round" opacity=".45"/>`)} repeat-x, linear-gradient(${mix(ground, two, 0.16)}, ${ground} 60%, ${mix(ground, one, 0.2)})`,
    ...ring({ width: WIDE, height: 80, slice: [52, 0, 0, 0], outside: [52, 0, 0, 0], scale, drawing: above }),
    frame: ring({
      width: WIDE,
      height: 300,
      slice: [60, 50, 60, 50],
      outside: [26, 9, 12, 9],
      scale,
      drawing: `<path fill-rule="evenodd" d="${WINDOW}${PANE}" fill="${mix(ground, two, 0.12)}"/><svg width="${WIDE}" height="32">${lights({ ...near, hem: 30, sway: 3, high: 46, bright })}</svg><path d="${PANE}" fill="none" stroke="${one}" stroke-width="2"/><path d="${firs(34, 580)}" transform="translate(30 284)" fill="${mix(ground, '#000000', 0.4)}"/>`,
    }).ring,
    // The wide curtain is squeezed into a square, and the mask fades it out from 0.4 of the radius
    // to the edge.
    emblem: (icon) =>
      emblem(
        `<defs><radialGradient id="f"><stop offset=".4" stop-color="#fff"/><stop offset="1"/></radialGradient><mask id="m"><path d="M0 0H120V120H0Z" fill="url(#f)"/></mask></defs><g mask="url(#m)"><svg width="120" height="120" viewBox="0 0 640 120" preserveAspectRatio="none">${lights({ ...near, folds: 2, hem: 118, sway: 6, high: 140, bright })}</svg></g>`,
        3.6,
        `<defs><linearGradient id="i" x2="0" y2="1"><stop stop-color="${mix(two, '#ffffff', 0.15)}"/><stop offset=".6" stop-color="${one}"/><stop offset="1" stop-color="${mix(one, '#ffffff', 0.75)}"/></linearGradient></defs><path d="${icon}" fill="url(#i)" stroke="${ground}" stroke-width="2" paint-order="stroke" stroke-linejoin="round"/>`,
      ),
    radius: '0.8em',
    shadow: '0 0.4em 1.2em rgba(0,0,0,.45)',
    filled: `linear-gradient(90deg, ${two}, ${one})`,
    light: `radial-gradient(20% 70% at 26% 30%, ${fade(one, 0.4)}, transparent), radial-gradient(24% 80% at 72% 20%, ${fade(two, 0.5)}, transparent)`,
  }
}
