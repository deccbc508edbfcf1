import { emblem, fade, mix, picture, ring } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

type Pebble = readonly [x: number, y: number, wide: number, high: number, turn: number, tone: number]

const pebbles: readonly Pebble[] = [
  [28, 181, 17, 11, -8, 0],
  [64, 191, 13, 8, 6, 3],
  [14, 195, 12, 8, 12, 1],
  [42, 197, 15, 9, -4, 2],
  [84, 198, 10, 6, 0, 4],
  [100, 200, 6, 4, 0, 1],
  [396, 172, 16, 12, 14, 4],
  [372, 186, 14, 10, -6, 3],
  [405, 188, 12, 9, -14, 2],
  [388, 196, 16, 9, 5, 1],
  [323, 198, 10, 6, 8, 0],
]

/** Lit from above, and dark where it lies. */
function pebble([x, y, wide, high, turn]: Pebble, tone: string): string {
  return `<g transform="translate(${x} ${y}) rotate(${turn})"><ellipse cy="${high * 0.16}" rx="${wide * 1.04}" ry="${high * 1.04}" fill="#00141a" opacity=".4"/><ellipse rx="${wide}" ry="${high}" fill="${tone}"/><ellipse rx="${wide}" ry="${high}" fill="url(#wet)"/><ellipse cx="${-wide * 0.24}" cy="${-high * 0.46}" rx="${wide * 0.4}" ry="${high * 0.17}" fill="#fff" opacity=".5" transform="rotate(-8)"/></g>`
}

function starfish(x: number, y: number, colour: string): string {
  const around = (path: string) =>
    [14, 86, 158, 230, 302].map((turn) => `<path d="${path}" transform="rotate(${turn})"/>`).join('')
  const arms = around('M-5 -4C-4 -14 -2 -20 0 -20S4 -14 5 -4C3 2 -3 2 -5 -4Z')
  return `<g transform="translate(${x} ${y}) scale(.85)" stroke-linecap="round" stroke-linejoin="round"><g fill="#00141a" opacity=".35" transform="translate(0 2.5)">${arms}</g><g fill="${colour}" stroke="${colour}" stroke-width="2.5">${arms}</g><g stroke="${mix(colour, '#ffffff', 0.6)}" stroke-width="2.2" stroke-dasharray=".1 4.2">${around('M0 -4V-15')}</g></g>`
}

/** Lines of the same depth from the shore inward. None is straight, and none runs along with the next. */
const SHORE =
  'M52 8C120 0 190 11 250 6S350 1 378 9C408 17 416 36 412 62S419 120 413 148C409 186 388 196 350 197S240 192 180 198 84 201 46 196C12 189 5 168 8 140S2 92 8 58C12 24 22 12 52 8Z'
const SHALLOW =
  'M54 15C120 9 196 18 256 13S344 9 372 17C398 24 406 42 403 66S410 118 404 144C400 178 382 187 346 188S244 185 184 190 88 192 52 187C20 181 14 162 17 138S11 94 17 62C21 32 28 19 54 15Z'
const DEEP =
  'M60 25C124 21 188 28 252 24S342 21 364 28C388 35 394 48 392 70S397 116 392 140C388 168 372 176 340 177S236 174 180 178 94 180 60 176C32 171 27 156 29 136S25 98 29 68C32 42 38 28 60 25Z'

const STONE = 'M58 5C90 1 114 23 115 55S96 113 62 114 6 95 5 61 26 9 58 5Z'
const WET =
  '<defs><radialGradient id="wet" cx=".4" cy=".25" r=".85"><stop stop-color="#fff" stop-opacity=".28"/><stop offset=".45" stop-color="#fff" stop-opacity="0"/><stop offset="1" stop-color="#001a22" stop-opacity=".6"/></radialGradient></defs>'

/** Where a drop fell. */
const ripples = [14, 30, 50, 74, 102].map(
  (size, index) =>
    `<ellipse cx="130" cy="60" rx="${size}" ry="${size * 0.42}" opacity="${(0.24 - index * 0.045).toFixed(2)}"/>`,
)

/** A pool that the tide has left, seen from above: deep where the words are, with pebbles and a starfish on its shore. */
export const tidePool: DrawLook = ({ one, two, ground, scale }) => {
  const water = ground ?? mix(one, '#05303a', 0.84)
  const tones = ['#8fa3a0', '#d9cdb8', mix(two, '#8a7a70', 0.55), '#56666b', '#b9b2a4'].map((tone) =>
    mix(tone, water, 0.3),
  )
  const band = (outer: string, colour: string) => `<path fill-rule="evenodd" d="${outer}${DEEP}" fill="${colour}"/>`
  return {
    letters: "'Nunito Variable'",
    titles: "'Nunito Variable'",
    ground: water,
    text: '#f3fffc',
    name: mix(one, '#ffffff', 0.45),
    panel: `${picture(260, 120, `<g fill="none" stroke="${mix(one, '#ffffff', 0.5)}" stroke-width="2">${ripples.join('')}</g>`)} calc(100% + 2.6em) -0.9em / auto 3.4em no-repeat, radial-gradient(70% 80% at 50% 50%, ${fade('#000d14', 0.25)}, transparent), ${water}`,
    ...ring({
      width: 420,
      height: 210,
      slice: [60, 110, 66, 110],
      outside: [17, 20, 30, 20],
      scale,
      drawing: `${WET}${band(SHORE, mix(one, water, 0.35))}${band(SHALLOW, mix(one, water, 0.68))}<path d="${SHORE}" fill="none" stroke="${mix(one, '#ffffff', 0.75)}" stroke-width="3"/>${pebbles.map((each) => pebble(each, tones[each[5]]!)).join('')}${starfish(348, 190, two)}`,
    }),
    emblem: (icon) =>
      emblem(
        `${WET}<path d="M58 6C90 2 114 24 115 56S96 114 62 115 6 96 5 62 26 10 58 6Z" transform="translate(0 2)" fill="#00141a" opacity=".4"/><path d="${STONE}" fill="${mix('#56666b', water, 0.35)}"/><path d="${STONE}" fill="url(#wet)"/><path d="M22 44Q32 20 60 15" fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity=".45"/>`,
        2.7,
        `<path d="${icon}" fill="${two}" stroke="${mix(two, '#ffffff', 0.55)}" stroke-width="1.2" stroke-linejoin="round" paint-order="stroke"/>`,
      ),
    radius: '1em',
    shadow: '0 0.6em 1.2em rgba(0,25,35,.5)',
    filled: `linear-gradient(${mix(one, '#ffffff', 0.55)}, ${one})`,
    light: `radial-gradient(28% 60% at 24% 30%, ${fade(one, 0.34)}, transparent), radial-gradient(22% 46% at 62% 64%, ${fade(one, 0.26)}, transparent), radial-gradient(18% 40% at 84% 24%, ${fade(one, 0.3)}, transparent)`,
  }
}
