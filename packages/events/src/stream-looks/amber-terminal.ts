/*
 * Turns the colours and settings of a design into the style of a text terminal: a dark screen with
 * scan lines, a frame of typed characters, and icons made of small squares. The frame is one
 * drawing that ring cuts into corners and repeating sides, so the spacing of the characters has to
 * fit those cuts.
 */
import { emblem, fade, mix, ring, underRing } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

/** An old monitor, on which characters draw the frame. */
export const amberTerminal: DrawLook = ({ one, two, ground, glow, scale }) => {
  const screen = ground ?? mix(one, '#070503', 0.95)
  // "+" in the corners, "=" above and below, "|" at the sides.
  const signs = [0, 1, 2, 3, 4, 5, 6, 7].map(
    (index) => `M${43 + index * 22.5} 15h17m-17 8h17M${43 + index * 22.5} 177h17m-17 8h17`,
  )
  // The slices of 40 leave a side of 120, which is 5 steps of 24, and above and below a length of
  // 180, which is 8 steps of 22.5. The gaps thus stay even where one repeat meets the next: bars
  // end at 158 and begin at 42, which leaves 2 + 2, the same 4 as between two bars.
  const bars = [0, 1, 2, 3, 4].map((index) => `M19 ${42 + index * 24}v20M241 ${42 + index * 24}v20`)
  const pluses = [19, 241].flatMap((x) => [19, 181].map((y) => `M${x - 10} ${y}h20M${x} ${y - 10}v20`))
  // The characters are drawn twice, wide and faint for the glow, then thin and clear. The scale is
  // softened, so 2 becomes 1.2, and ring and underRing have to get the same value to stay in line.
  return {
    letters: "'VT323'",
    titles: "'VT323'",
    ground: screen,
    bothShine: true,
    text: mix(one, '#ffffff', 0.3),
    name: mix(one, '#ffffff', 0.75),
    relief: `0 0 0.3em ${fade(one, 0.25 + glow)}`,
    panel: `repeating-linear-gradient(${fade('#000000', 0.32)} 0 2px, transparent 2px 5px), radial-gradient(90% 110% at 50% 50%, ${fade(one, 0.05 + glow * 0.3)}, transparent), ${screen}`,
    ...ring({
      width: 260,
      height: 200,
      slice: [40, 40, 40, 40],
      outside: 28,
      repeat: 'round',
      scale: 0.8 + 0.2 * scale,
      drawing: `<path fill-rule="evenodd" d="M0 0H260V200H0ZM38 38V162H222V38Z" fill="${screen}"/><g fill="none" stroke="${mix(one, two, 0.45)}"><path d="${[...signs, ...bars, ...pluses].join('')}" stroke-width="9" opacity=".26"/><path d="${[...signs, ...bars, ...pluses].join('')}" stroke-width="3"/></g>`,
    }),
    // Squares of 1 in cells of 1.2 leave dark gaps of 0.2, so the icon looks as if it were made of
    // pixels; the thin outline keeps its shape readable.
    emblem: (icon) =>
      emblem(
        '',
        4.8,
        `<defs><pattern id="p" width="1.2" height="1.2" patternUnits="userSpaceOnUse"><path d="M.1 .1H1.1V1.1H.1Z" fill="${one}"/></pattern></defs><path d="${icon}" fill="url(#p)" stroke="${one}" stroke-width=".4"/>`,
      ),
    radius: '0',
    shadow: `${underRing(screen, 27, 0.8 + 0.2 * scale)}, 0 0.6em 1.6em 0.4em rgba(0,0,0,.5)`,
    filled: `repeating-linear-gradient(90deg, ${one} 0 0.4em, transparent 0.4em 0.5em)`,
    barRadius: '0',
    light: `linear-gradient(transparent 30%, ${fade(one, 0.3)} 50%, transparent 52%)`,
  }
}
