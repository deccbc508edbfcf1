/*
 * Draws a look for streams as SVG text with CSS values around it. The exported function first
 * settles on one water colour, because the bands, the pebble tones, the stone and the shadow are
 * all mixed with it. Pebbles and starfish are then painted over the bands into a single drawing,
 * which ring() gets together with the widths at which to cut it. The cuts fall at x 110 and 310,
 * so whatever crosses one of them has to go on at the other.
 */
import { emblem, fade, mix, picture, ring, seeded, underRing } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

/**
 * wide and high are radii, turn is in degrees, and tone is an index into the five tones of the
 * look.
 */
type Pebble = readonly [x: number, y: number, wide: number, high: number, turn: number, tone: number]

/** The part of the foot that a wide panel has several times. */
const AGAIN = 200

/** Two rows all along the foot. They climb a little at both ends. */
function pebbles(): Pebble[] {
  const row = (count: number, foot: number, size: number, seed: number): Pebble[] => {
    // All pebbles of a row draw from this one sequence, so one more call, or another order of
    // calls, changes every pebble after it.
    const random = seeded(seed)
    const some = Array.from({ length: count }, (): Pebble => {
      const wide = size * (0.65 + random() * 0.75)
      return [
        random() * 5,
        foot + random() * 3,
        wide,
        wide * (0.5 + random() * 0.2),
        random() * 24 - 12,
        Math.floor(random() * 5),
      ]
    })
    const step = AGAIN / count
    return Array.from({ length: Math.floor(400 / step) }, (_, index) => {
      // The same pebble comes again exactly AGAIN further on. In the row of 8 the step is 25, so
      // index 4 lies at 112 + off and index 12 at 312 + off: what the cut at 110 divides is whole
      // again at 310.
      const [off, y, ...rest] = some[index % count]!
      const x = 12 + index * step + off
      // Zero from x 46 to 374, so both cuts lie on level ground. At x 12 it is 34 ** 1.4 / 8,
      // about 17. The 0 in Math.max also keeps the base from going negative, which would give NaN
      // with this exponent.
      const climb = Math.max(0, 46 - x, x - 374) ** 1.4 / 8
      return [x, y - climb, ...rest]
    })
  }
  // Later pebbles are painted over earlier ones, so the lower row of larger stones overlaps the
  // upper one.
  return [...row(11, 188, 12, 5), ...row(8, 197, 16, 9)]
}

/** Lit from above, and dark where it lies. */
function pebble([x, y, wide, high, turn]: Pebble, tone: string): string {
  // Painted from the back: shadow, colour, shading, glint. The shading refers to the gradient in
  // WET, which has to stand in the same drawing.
  return `<g transform="translate(${x} ${y}) rotate(${turn})"><ellipse cy="${high * 0.16}" rx="${wide * 1.04}" ry="${high * 1.04}" fill="#00141a" opacity=".4"/><ellipse rx="${wide}" ry="${high}" fill="${tone}"/><ellipse rx="${wide}" ry="${high}" fill="url(#wet)"/><ellipse cx="${-wide * 0.24}" cy="${-high * 0.46}" rx="${wide * 0.4}" ry="${high * 0.17}" fill="#fff" opacity=".5" transform="rotate(-8)"/></g>`
}

function starfish(x: number, y: number, colour: string): string {
  const around = (path: string) =>
    [14, 86, 158, 230, 302].map((turn) => `<path d="${path}" transform="rotate(${turn})"/>`).join('')
  const arms = around('M-5 -4C-4 -14 -2 -20 0 -20S4 -14 5 -4C3 2 -3 2 -5 -4Z')
  return `<g transform="translate(${x} ${y}) scale(.85)" stroke-linecap="round" stroke-linejoin="round"><g fill="#00141a" opacity=".35" transform="translate(0 2.5)">${arms}</g><g fill="${colour}" stroke="${colour}" stroke-width="2.5">${arms}</g><g stroke="${mix(colour, '#ffffff', 0.6)}" stroke-width="2.2" stroke-dasharray=".1 4.2">${around('M0 -4V-15')}</g></g>`
}

/** Lines of the same depth from the shore inward. None is straight, and all go on where the part in their middle ends. */
const SHORE =
  'M52 9C80 2 95 8 110 8C145 8 160 13 205 12S275 8 310 8C335 8 360 1 378 9C408 17 416 36 412 62S419 120 413 148C409 186 388 196 350 197L310 196H110L46 196C12 189 5 168 8 140S2 92 8 58C12 24 22 16 52 9Z'
/**
 * Passes x 110 and 310 at y 14, level both times, and its foot is straight at 188 between them.
 * Moving one of these points alone would show as a step at each repeat.
 */
const SHALLOW =
  'M54 15C80 9 95 14 110 14C145 14 160 19 205 18S275 14 310 14C335 14 350 9 372 17C398 24 406 42 403 66S410 118 404 144C400 178 382 187 346 188L310 188H110L52 187C20 181 14 162 17 138S11 94 17 62C21 32 28 20 54 15Z'
const DEEP =
  'M60 25C84 22 98 25 110 25C145 25 160 29 205 28S275 25 310 25C335 25 345 21 364 28C388 35 394 48 392 70S397 116 392 140C388 168 372 177 340 178L310 178H110L60 178C32 171 27 156 29 136S25 98 29 68C32 42 38 29 60 25Z'

const STONE = 'M58 5C90 1 114 23 115 55S96 113 62 114 6 95 5 61 26 9 58 5Z'
/**
 * The gradient is measured by the box of the shape that it fills, so one definition serves pebbles
 * of every size and the stone.
 */
const WET =
  '<defs><radialGradient id="wet" cx=".4" cy=".25" r=".85"><stop stop-color="#fff" stop-opacity=".28"/><stop offset=".45" stop-color="#fff" stop-opacity="0"/><stop offset="1" stop-color="#001a22" stop-opacity=".6"/></radialGradient></defs>'

/** The net of light on the ground of shallow water. It goes on at its edges. */
const net = (colour: string, opacity: number) =>
  picture(
    480,
    300,
    `<filter id="n" x="0" y="0" width="1" height="1"><feTurbulence type="fractalNoise" baseFrequency=".011 .02" numOctaves="2" seed="4" stitchTiles="stitch"/><feColorMatrix values="0 0 0 0 1 0 0 0 0 1 0 0 0 0 1 1 0 0 0 0"/><feComponentTransfer><feFuncA type="table" tableValues="0 0 0 0 0 .1 .35 1 .35 .1 0 0 0 0 0"/></feComponentTransfer><feComposite in="SourceGraphic" operator="in"/></filter><path d="M0 0H480V300H0Z" fill="${colour}" filter="url(#n)" opacity="${opacity}"/>`,
  )

/** A pool that the tide has left, seen from above: deep where the words are, with pebbles and a starfish on its shore. */
export const tidePool: DrawLook = ({ one, two, ground, scale }) => {
  const water = ground ?? mix(one, '#05303a', 0.84)
  // Five entries, as many as the tone index of a pebble can choose from; change both together.
  const tones = ['#8fa3a0', '#d9cdb8', mix(two, '#8a7a70', 0.55), '#56666b', '#b9b2a4'].map((tone) =>
    mix(tone, water, 0.3),
  )
  // With evenodd, DEEP becomes a hole in the outer shape, so the middle stays unpainted. Both
  // bands reach in to DEEP, and SHALLOW has to come second to cover the inner part of SHORE.
  const band = (outer: string, colour: string) => `<path fill-rule="evenodd" d="${outer}${DEEP}" fill="${colour}"/>`
  return {
    letters: "'Nunito Variable'",
    titles: "'Nunito Variable'",
    ground: water,
    bothShine: true,
    text: '#f3fffc',
    name: mix(one, '#ffffff', 0.45),
    panel: `${net(mix(one, '#ffffff', 0.5), 0.25)} 0 0 / 20em auto, radial-gradient(70% 80% at 50% 50%, ${fade('#000d14', 0.25)}, transparent), ${water}`,
    ...ring({
      width: 420,
      height: 210,
      slice: [60, 110, 66, 110],
      outside: [17, 20, 30, 20],
      repeat: 'round stretch',
      scale,
      drawing: `${WET}${band(SHORE, mix(one, water, 0.35))}${band(SHALLOW, mix(one, water, 0.68))}<path d="${SHORE}" fill="none" stroke="${mix(one, '#ffffff', 0.75)}" stroke-width="3"/>${pebbles()
        .map((each) => pebble(each, tones[each[5]]!))
        .join('')}${starfish(356, 186, two)}`,
    }),
    // A drawing apart from that of the ring, so it needs WET once more.
    emblem: (icon) =>
      emblem(
        `${WET}<path d="M58 6C90 2 114 24 115 56S96 114 62 115 6 96 5 62 26 10 58 6Z" transform="translate(0 2)" fill="#00141a" opacity=".4"/><path d="${STONE}" fill="${mix('#56666b', water, 0.35)}"/><path d="${STONE}" fill="url(#wet)"/><path d="M22 44Q32 20 60 15" fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity=".45"/>`,
        2.7,
        `<path d="${icon}" fill="${two}" stroke="${mix(two, '#ffffff', 0.55)}" stroke-width="1.2" stroke-linejoin="round" paint-order="stroke"/>`,
      ),
    radius: '1em',
    shadow: `${underRing(mix(one, water, 0.5), 10, scale)}, 0 0.6em 1.2em rgba(0,25,35,.5)`,
    filled: `linear-gradient(${mix(one, '#ffffff', 0.55)}, ${one})`,
    light: `${net('#ffffff', 0.18)} 7em 5em / 20em auto`,
  }
}
