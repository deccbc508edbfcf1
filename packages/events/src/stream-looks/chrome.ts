/*
 * Builds a look of polished metal as CSS and SVG strings. A pale sky and a dark land are mixed
 * from the two colours, and the sharp step between them is the horizon on letters, wall, bars,
 * icon and filled parts alike.
 */
import { emblem, fade, mix, readable, ring } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

/** A polished bar in which a horizon is seen, with one hard glint. */
export const chrome: DrawLook = ({ one, two, ground = '#14171d', scale }) => {
  const sky = mix(one, '#ffffff', 0.55)
  const land = mix(two, '#0a0d12', 0.62)
  // White at .46 is followed by land at .5, and that short step makes the horizon. The gradient is
  // fitted to each shape, so both bars and the icon show all of it.
  const bar = (id: string) =>
    `<linearGradient id="${id}" x2="0" y2="1"><stop stop-color="#fff"/><stop offset=".16" stop-color="${sky}"/><stop offset=".46" stop-color="#fff"/><stop offset=".5" stop-color="${land}"/><stop offset=".74" stop-color="${mix(two, '#ffffff', 0.2)}"/><stop offset="1" stop-color="${sky}"/></linearGradient>`
  // The slanted ends, side struts and glint lie within 58 of the left and right edge, the same as
  // the slice. Between them the bars are plain and can be stretched without bending a shape.
  return {
    letters: "'Archivo Variable'",
    titles: "'Archivo Extended'",
    ground,
    name: mix(one, '#ffffff', 0.6),
    shine: `linear-gradient(#fff 18%, ${readable(sky, ground)} 36%, #fff 47%, ${readable(land, ground, 5.5)} 48.5%, ${readable(mix(two, '#ffffff', 0.45), ground)} 58%, #fff 76%)`,
    panel: `linear-gradient(${fade('#ffffff', 0.16)}, transparent 48%, ${fade('#000000', 0.35)} 50%, transparent), repeating-linear-gradient(${fade('#ffffff', 0.035)} 0 1px, transparent 1px 3px), ${mix(ground, two, 0.16)}`,
    wall: `linear-gradient(${ground}, ${mix(two, ground, 0.35)} 53%, ${sky} 56.6%, ${land} 57%, ${ground} 80%)`,
    ...ring({
      width: 320,
      height: 140,
      slice: [34, 58, 34, 58],
      outside: [24, 26, 24, 26],
      scale,
      drawing: `<defs>${bar('a')}</defs><g stroke="#0a0c10" stroke-width="2"><path d="M34 2H318L306 32H22Z" fill="url(#a)"/><path d="M14 108H298L286 138H2Z" fill="url(#a)"/></g><path d="M22 32H34L26 108H14ZM294 32H306L298 108H286Z" fill="${mix(two, '#ffffff', 0.35)}"/><path d="M281 -2l4 14 16 4-16 4-4 16-4-16-16-4 16-4z" fill="#fff"/>`,
    }),
    // The dark outline is 2.6 wide and the light one over it 1.3, which leaves a dark rim of 0.65.
    // The skew moves a point at y 12 left by about 1.47, and the shift of 1.5 puts the middle
    // back.
    emblem: (icon) =>
      emblem(
        `<defs>${bar('a')}</defs>`,
        4.2,
        `<g transform="translate(1.5 0) skewX(-7)" stroke-linejoin="round" paint-order="stroke"><path d="${icon}" stroke="#0a0c10" stroke-width="2.6"/><path d="${icon}" fill="url(#a)" stroke="${mix(two, '#ffffff', 0.75)}" stroke-width="1.3"/></g>`,
        '<path d="M93 8l5 15 16 5-16 5-5 15-5-15-16-5 16-5z" fill="#fff"/>',
      ),
    radius: '0',
    shadow: '0 0.4em 0.8em rgba(0,0,0,.5)',
    filled: `linear-gradient(#fff, ${sky} 45%, ${land} 50%, ${mix(two, '#ffffff', 0.4)})`,
    barRadius: '0',
    light: `linear-gradient(105deg, transparent 40%, ${fade('#ffffff', 0.55)} 49% 51%, transparent 60%)`,
  }
}
