/*
 * Draws a look like a technical drawing as CSS and SVG strings. Ink and line colour are chosen to
 * suit the ground first, and grid, arrows, ring and emblem then share them. The ring carries two
 * measure lines, each with a gap for its letter.
 */
import { emblem, fade, isLight, mix, picture, readable, ring, underRing } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

/** Width and height, on a field of 10 by 16: a drawing can't know the size of its panel. */
const WIDTH = 'M-1 0L2 16 5 5 8 16 11 0'
/**
 * Turned by -90 degrees and moved to 14, 167, it covers y 157 to 167, in the middle of the gap
 * from 147 to 177 in the left measure line.
 */
const HEIGHT = 'M0 0V16M10 0V16M0 8H10'

/** Lines in the main color on drafting paper, with corner marks and measures at the edges. */
export const blueprint: DrawLook = ({ one, two, ground = '#174a86', scale }) => {
  const ink = isLight(ground) ? '#123a6b' : '#ffffff'
  const line = readable(one, ground, 3)
  // Thin lines every 20 and a stronger one at the left and top only, because the next tile brings
  // the other two sides. At 2em a tile, the thin lines are 0.4em apart.
  const grid = picture(
    100,
    100,
    `<path d="M20 0V100M40 0V100M60 0V100M80 0V100M0 20H100M0 40H100M0 60H100M0 80H100" stroke="${line}" opacity=".1"/><path d="M.5 0V100M0 .5H100" stroke="${line}" opacity=".26"/>`,
  )
  // The tip is at x, y and the body trails away from it: turn 0 points left, 180 right, 90 up and
  // -90 down.
  const arrow = (x: number, y: number, turn: number) =>
    `<path d="M0 0L14 -5V5Z" transform="translate(${x} ${y}) rotate(${turn})" fill="${line}" stroke="none"/>`
  // The ring and the underRing in the shadow both take 0.85 * scale, so change them together.
  return {
    letters: "'Share Tech'",
    titles: "'Share Tech'",
    ground,
    bothShine: true,
    text: ink,
    name: mix(two, ink, 0.25),
    panel: `${grid} 0 0 / 2em 2em, ${mix(ground, one, 0.04)}`,
    ...ring({
      width: 300,
      height: 220,
      slice: [70, 108, 80, 70],
      outside: [44, 22, 22, 44],
      scale: 0.85 * scale,
      drawing: `<path fill-rule="evenodd" d="M2 2H298V218H2ZM46 46V196H276V46Z" fill="${ground}"/><path d="M2 2H298V218H2Z" fill="none" stroke="${fade(line, 0.55)}" stroke-width="2"/><g fill="none" stroke="${line}" stroke-width="2.6"><path d="M44 44H276V198H44Z"/><path d="M44 8V38M276 8V38M8 44H38M8 198H38" stroke-width="2"/><path d="M44 22H214M244 22H276M22 44V147M22 177V198" stroke-width="2"/><path d="${WIDTH}" transform="translate(224 14)"/><path d="${HEIGHT}" transform="translate(14 167) rotate(-90)"/><path d="M30 58V30H58M262 30H290V58M290 184V212H262M58 212H30V184" stroke="${two}" stroke-width="5"/></g>${arrow(45, 22, 0)}${arrow(275, 22, 180)}${arrow(22, 45, 90)}${arrow(22, 197, -90)}`,
    }),
    // The icon is filled with the ground first, or the cross behind it would show between the
    // hatching.
    emblem: (icon) =>
      emblem(
        `<g fill="none" stroke="${line}"><circle cx="60" cy="60" r="48" stroke-width="1.6" opacity=".7"/><path d="M60 2V118M2 60H118" stroke-width="1.4" stroke-dasharray="14 4 3 4"/></g>`,
        3.4,
        `<defs><pattern id="h" width="1.4" height="1.4" patternUnits="userSpaceOnUse" patternTransform="rotate(45)"><path d="M.3 0V1.4" stroke="${two}" stroke-width=".3"/></pattern></defs><path d="${icon}" fill="${ground}"/><path d="${icon}" fill="url(#h)" stroke="${two}" stroke-width="1.1" stroke-linejoin="round"/>`,
      ),
    radius: '0',
    shadow: `${underRing(ground, 20, 0.85 * scale)}, 0 0.6em 1.4em 0.3em rgba(0,10,30,.45)`,
    filled: `repeating-linear-gradient(135deg, ${line} 0 0.09em, transparent 0.09em 0.26em), ${fade(two, 0.85)}`,
    barRadius: '0',
    light: `linear-gradient(90deg, transparent, ${fade(one, 0.35)} 50%, transparent)`,
  }
}
