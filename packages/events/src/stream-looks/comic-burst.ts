/*
 * Builds a look of comic print as CSS and SVG strings. One flat colour, either given or derived
 * from the first color, lies under everything, with ink outlines drawn over it. The same field of
 * dots is used in the panel and, in white, in the light, at the same size and corner, so the two
 * coincide.
 */
import { emblem, mix, picture, readable, ring } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

/** The inner side of the brush line, and what the panel itself covers. */
const BRUSH = 'M21 22Q18 60 20 100T22 183Q90 180 150 182T262 180Q264 140 261 108T260 18Q200 22 150 20T21 22Z'
/**
 * With BRUSH under the even-odd rule it leaves a thin strip of paper between the uneven ink and
 * the straight panel. It has to stay inside BRUSH, whose lower edge comes as near as about 180 to
 * its 179.
 */
const HOLE = 'M27 27V179H257V27Z'

const BANG =
  'M56 3L68 20 88 6 89 27 113 26 101 46 117 60 99 71 108 94 85 92 82 114 63 100 46 115 38 95 15 102 21 80 3 69 20 55 6 35 30 34 31 11 48 22Z'

/** Else dark letters and their shadow are one. */
const whiteEdge = [...Array(8).keys()]
  .map((step) => (step * Math.PI) / 4)
  .map((turn) => `${(0.035 * Math.cos(turn)).toFixed(3)}em ${(0.035 * Math.sin(turn)).toFixed(3)}em 0 #fff`)
  .join()

/** Flat colour, thick ink and the dots of a cheap print. */
export const comicBurst: DrawLook = ({ one, two, ground, scale }) => {
  const flat = ground ?? readable(one, '#0b0b0f', 7)
  // 192 places, 16 to a row.
  const dots = Array.from({ length: 16 * 12 }, (_, index) => {
    const [column, row] = [index % 16, Math.floor(index / 16)]
    // Dots shrink to the left and upwards from 6.2 at the lower right. The top of the last column
    // still has 6.2 - 11 * 0.22 = 3.78.
    const size = 6.2 - (15 - column) * 0.42 - (11 - row) * 0.22
    // Skips dots too small to see, and also negative sizes, which no circle may have: column 0 in
    // row 11 comes to -0.1. Odd rows are shifted by half a column.
    return size > 0.4 ? `<circle cx="${column * 13 + (row % 2) * 6.5}" cy="${row * 11}" r="${size.toFixed(1)}"/>` : ''
  }).join('')
  // The ring is painted in order: hard shadow, paper, then ink. The tail's ink line leaves the top
  // open, so no stroke parts it from the panel.
  return {
    letters: "'Comic Neue'",
    titles: "'Knewave'",
    ground: flat,
    text: '#0b0b0f',
    name: readable(mix(two, '#000000', 0.1), flat, 4.8),
    relief: `${whiteEdge}, 0.085em 0.085em 0 #0b0b0f`,
    panel: `${picture(208, 126, `<g fill="${mix(flat, two, 0.26)}">${dots}</g>`)} right bottom no-repeat, ${flat}`,
    wall: `${picture(12, 12, `<circle cx="6" cy="6" r="2.4" fill="${mix(flat, two, 0.5)}"/>`)} 0 0 / 0.5em, repeating-conic-gradient(from -6deg at 50% 42%, ${mix(flat, '#ffffff', 0.35)} 0 12deg, ${flat} 12.2deg 24deg)`,
    ...ring({
      width: 300,
      height: 220,
      slice: [44, 60, 60, 70],
      outside: [24, 36, 36, 24],
      scale,
      drawing: `<path d="M262 32L284 28 294 206 30 212V184L262 180Z" fill="#0b0b0f"/><path fill-rule="evenodd" d="${BRUSH}${HOLE}" fill="${flat}"/><path fill-rule="evenodd" d="M8 12Q70 3 150 9T268 5Q276 60 271 110T274 190Q200 196 150 190T10 196Q4 140 9 100T8 12Z${BRUSH}" fill="#0b0b0f"/>`,
    }),
    // The burst is drawn twice, first in ink and 5 units off, as a hard shadow.
    emblem: (icon) =>
      emblem(
        `<path d="${BANG}" transform="translate(5 5)" fill="#0b0b0f"/><path d="${BANG}" fill="${two}" stroke="#0b0b0f" stroke-width="5" stroke-linejoin="round"/>`,
        2.4,
        `<path d="${icon}" transform="rotate(-9 12 12)" fill="#fff" stroke="#0b0b0f" stroke-width="3.2" stroke-linejoin="round" paint-order="stroke"/>`,
      ),
    radius: '0',
    shadow: 'none',
    filled: `${picture(12, 12, `<circle cx="6" cy="6" r="3" fill="${mix(two, '#000000', 0.3)}"/>`)}, ${two}`,
    barRadius: '0',
    tail: picture(
      70,
      56,
      `<path d="M8 6L18 52 62 6Z" fill="${flat}"/><path d="M8 6Q10 28 18 52Q36 34 62 7" fill="none" stroke="#0b0b0f" stroke-width="7" stroke-linejoin="round"/>`,
    ),
    light: `${picture(208, 126, `<g fill="#fff">${dots}</g>`)} right bottom no-repeat`,
  }
}
