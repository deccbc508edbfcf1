/*
 * Turns the creator's colours into a printed page: ink and accent are first made readable on the
 * paper, then used for rules, borders and the emblem. One set of seeded specks serves twice, as
 * flecks in the paper and as bare spots in the printed icon.
 */
import { emblem, fade, isLight, mix, picture, readable, ring, seeded, underRing } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

/** Ink pressed into cream paper, with a single rule that is double at the top. */
export const letterpress: DrawLook = ({ one, two, ground = '#f4ead4', scale }) => {
  // On a light paper the ink is a darkened `two` with a contrast of at least 8 where that can be
  // reached; on a dark one it is cream.
  const ink = isLight(ground) ? readable(mix(two, '#14110d', 0.6), ground, 8) : '#f4ead4'
  const colour = readable(one, ground, 5.5)
  const random = seeded(3)
  const specks = Array.from(
    { length: 60 },
    () => `M${(random() * 160).toFixed(1)} ${(random() * 160).toFixed(1)}h${(0.6 + random() * 1.6).toFixed(1)}`,
  ).join('')
  // A gradient between two equal colours is a plain bar, which unlike a plain colour can be given
  // a size and a place as a background layer.
  const rule = (place: string, thick: number) =>
    `linear-gradient(${ink}, ${ink}) 50% ${place} / calc(100% - 1.6em) ${thick}em no-repeat`
  // The paper's colour has to close `panel` and `wall`, because CSS takes a colour only in the
  // last background layer.
  return {
    letters: "'Libre Caslon Text'",
    titles: "'Libre Caslon Slanted'",
    ground,
    text: ink,
    name: colour,
    relief: `0 0.02em 0 ${fade('#ffffff', isLight(ground) ? 0.9 : 0.2)}`,
    panel: `${picture(160, 160, `<path d="${specks}" stroke="${ink}" stroke-width="1.2" opacity=".3"/>`)}, radial-gradient(120% 120% at 50% 40%, transparent 60%, ${fade('#7a5a2a', 0.16)}), ${ground}`,
    wall: `${rule('0.8em', 0.16)}, ${rule('1.08em', 0.04)}, ${rule('calc(100% - 0.8em)', 0.04)}, ${ground}`,
    ...ring({
      width: 200,
      height: 160,
      slice: [44, 40, 40, 40],
      outside: [32, 22, 22, 22],
      scale,
      drawing: `<path fill-rule="evenodd" d="M0 0H200V160H0ZM40 42V122H160V42Z" fill="${ground}"/><path d="M8 11H192" stroke="${ink}" stroke-width="7"/><path d="M8 22H192" stroke="${ink}" stroke-width="2"/><path d="M9 22V151H191V22" fill="none" stroke="${ink}" stroke-width="2"/><path d="M0 1H200" stroke="#fff" opacity=".7" stroke-width="2"/>`,
    }),
    // At 2.9 the icon's square reaches 49.2 from the middle at its corners, just within the inner
    // circle. The specks cover 160, so moved by -10 they still fill the square of 120.
    emblem: (icon) =>
      emblem(
        `<g fill="none" stroke="${ink}"><circle cx="60" cy="60" r="56" stroke-width="4"/><circle cx="60" cy="60" r="50.5" stroke-width="1.3"/></g>`,
        2.9,
        `<path d="${icon}" fill="${colour}"/>`,
        `<path d="${specks}" transform="translate(-10 -10)" stroke="${ground}" stroke-width="1.1" opacity=".8"/>`,
      ),
    radius: '0',
    shadow: `${underRing(ground, 21, scale)}, 0 0.9em 1.1em 0.3em rgba(0,0,0,.4)`,
    filled: colour,
    barRadius: '0',
    light: `linear-gradient(110deg, transparent 30%, ${fade('#ffffff', 0.4)} 50%, transparent 70%)`,
  }
}
