/*
 * Builds a look of hammered iron lit from below as CSS and SVG strings. Random dents are tiled
 * over the panel, while ring and emblem share the same iron colour and rivets. The glow sets how
 * strong the light at the panel's foot and the coloured shadow are.
 */
import { emblem, fade, mix, picture, readable, ring, seeded, underRing } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

/** Hammered iron plates with rivets, glowing from below. */
export const emberForge: DrawLook = ({ one, two, ground = '#1f1a18', glow, scale }) => {
  const random = seeded(23)
  // Each dent takes three draws: x, y and a size from 8 to 19.
  const dents = Array.from({ length: 26 }, () => {
    const [x, y, size] = [random() * 160, random() * 120, 8 + random() * 11]
    // A dark hollow with a light arc along its lower rim. For size 10 the arc starts 8 to the left
    // and 3.5 below the middle and runs 16 across.
    return `<ellipse cx="${x}" cy="${y}" rx="${size}" ry="${size * 0.7}" fill="#000" opacity=".2"/><path d="M${x - size * 0.8} ${y + size * 0.35}a${size} ${size * 0.7} 0 0 0 ${size * 1.6} 0" fill="none" stroke="#fff" opacity=".13"/>`
  }).join('')
  // Three circles: a shadow 1.5 lower, the head, and a highlight to the upper left. With its
  // shadow a rivet needs 8 units on each side.
  const rivet = (x: number, y: number) =>
    `<circle cx="${x}" cy="${y + 1.5}" r="8" fill="#0b0908"/><circle cx="${x}" cy="${y}" r="7" fill="#8b817a"/><circle cx="${x - 2}" cy="${y - 2.5}" r="2.6" fill="#e9dfd6"/>`
  // Also the colour of the underRing in the shadow, so that it matches the plates.
  const iron = '#4a423e'
  // With a slice of 44, the rivets at x 130 and y 100 sit exactly in the middle of the edge pieces
  // and those at 20 and 240 within the corners. Moving one near a cut would split it when the
  // edges repeat. The hot lower strip is painted over the iron but under the rivets.
  return {
    letters: "'Roboto Slab Variable'",
    titles: "'Alfa Slab One'",
    ground,
    shine: `linear-gradient(${readable(one, ground, 6)} 30%, ${readable(mix(one, '#fff2b0', 0.75), ground, 6)} 80%)`,
    panel: `radial-gradient(75% 70% at 50% 115%, ${fade(one, 0.35 + glow * 0.5)}, transparent), ${picture(160, 120, dents)}, ${ground}`,
    ...ring({
      width: 260,
      height: 200,
      slice: 44,
      outside: 28,
      repeat: 'round',
      scale,
      drawing: `<defs><linearGradient id="h" x2="0" y2="1"><stop stop-color="${iron}"/><stop offset=".45" stop-color="${mix(one, two, 0.5)}"/><stop offset="1" stop-color="${mix(one, '#ffffff', 0.35)}"/></linearGradient></defs><path fill-rule="evenodd" d="M6 10L42 4 80 9 130 3 178 8 220 4 255 11 251 46 257 100 250 152 256 192 214 197 170 192 128 198 84 191 44 197 5 191 9 150 3 98 8 46ZM36 36V164H224V36Z" fill="${iron}" stroke="#0c0a09" stroke-width="3"/><path d="M8 172L44 168 84 172 130 167 176 172 218 168 254 172 256 192 214 197 170 192 128 198 84 191 44 197 5 191Z" fill="url(#h)"/><path d="M12 14L42 8 80 13 130 7 178 12 220 8 250 14" fill="none" stroke="#a99c93" stroke-width="2.5"/><path d="M36 164V36H224" fill="none" stroke="#0c0a09" stroke-width="4"/>${[20, 130, 240].map((x) => rivet(x, 21) + rivet(x, 180)).join('')}${rivet(20, 100)}${rivet(240, 100)}`,
    }),
    // The gradient h has other stops here than in the ring, which works because each drawing
    // defines its own. The rivets come last, so they lie on top of the plate and its light edge.
    emblem: (icon) =>
      emblem(
        `<defs><linearGradient id="h" x2="0" y2="1"><stop stop-color="${mix(one, two, 0.45)}"/><stop offset=".5" stop-color="${one}"/><stop offset="1" stop-color="${mix(one, '#fff6c8', 0.8)}"/></linearGradient></defs><path d="M30 6L90 5 115 31 114 90 89 115 31 114 5 89 6 30Z" fill="${iron}" stroke="#0c0a09" stroke-width="3"/><path d="M9 32L31 9 89 8 111 32" fill="none" stroke="#a99c93" stroke-width="2.5"/>${[
          [24, 24],
          [96, 24],
          [24, 96],
          [96, 96],
        ]
          .map(([x = 0, y = 0]) => rivet(x, y))
          .join('')}`,
        3.2,
        `<path d="${icon}" fill="url(#h)" stroke="#0c0a09" stroke-width="1.5" stroke-linejoin="round" paint-order="stroke"/>`,
      ),
    radius: '0',
    shadow: `${underRing(iron, 15, scale)}, 0 0.9em 1.6em ${fade(one, glow * 0.9)}`,
    filled: `linear-gradient(${mix(one, '#ffffff', 0.55)}, ${one} 55%, ${two})`,
    barRadius: '0.1em',
    light: `radial-gradient(90% 90% at 50% 115%, ${fade(one, 0.5)}, transparent)`,
  }
}
