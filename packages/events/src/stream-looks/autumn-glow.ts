/*
 * Builds a look of torn paper and maple leaves as CSS and SVG strings. One leaf outline serves for
 * the shadows on the panel, the heaps on the wall, the leaves on the ring and the emblem. The torn
 * edges and the paper fibres share one generator, so the order in which they are made is part of
 * the drawing.
 */
import { emblem, fade, mix, picture, readable, ring, seeded, underRing } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

/** On a square of 100, with its stalk at 50, 70. */
export const MAPLE_LEAF =
  'M50 4L58 23 71 15 69 35 91 30 85 46 98 56 76 63 81 78 58 73 54 78 50 73 46 78 42 73 19 78 24 63 2 56 15 46 9 30 31 35 29 15 42 23z'

/** Kraft paper in the evening sun, torn at its edges, with shadows of leaves. */
export const autumnGlow: DrawLook = ({ one, two, ground = '#d9ad76', glow, scale }) => {
  // The fibres take the first 200 draws, 50 times 4, and the two torn edges go on from there when
  // the ring is built. Adding a draw earlier gives every later tear another shape.
  const random = seeded(77)
  /** A torn line along the edges of a sheet, so far from its middle. */
  const torn = (edge: number, rough: number) => {
    // Strays by half of rough to either side: torn(17, 7) stays between 13.5 and 20.5, so it never
    // reaches the hole at 23.
    const tear = () => edge + (random() - 0.5) * rough
    // One point every 9 units. For an edge of 9 the long side is 382, which gives 42 points from 9
    // to 378.
    const along = (length: number) => Array.from({ length: Math.round(length / 9) }, (_, index) => index * 9 + edge)
    // Top, right, bottom and left, each walked clockwise, so the points form one closed line that
    // doesn't cross the sheet.
    const points = [
      ...along(400 - edge * 2).map((x) => [x, tear()]),
      ...along(240 - edge * 2).map((y) => [400 - tear(), y]),
      ...along(400 - edge * 2).map((x) => [400 - x, 240 - tear()]),
      ...along(240 - edge * 2).map((y) => [tear(), 240 - y]),
    ]
    // The defaults only satisfy the types, since each point has both numbers.
    return `M${points.map(([x = 0, y = 0]) => `${x.toFixed(1)} ${y.toFixed(1)}`).join('L')}Z`
  }
  const hole = 'M23 23V217H377V23Z'
  // Transforms apply from right to left: the leaf is centred on 0, scaled, turned and then placed.
  // Size 1 makes it 70 units wide or so.
  const shadow = (x: number, y: number, size: number, turn: number) =>
    `<path d="${MAPLE_LEAF}" transform="translate(${x} ${y}) rotate(${turn}) scale(${size * 0.7}) translate(-50 -50)"/>`
  // The opacity is on the group, so shadows that overlap don't get darker there.
  const shadows = `<g fill="${mix(ground, '#4a1d06', 0.75)}" opacity=".16">${shadow(262, 64, 1.25, 30)}${shadow(286, 14, 0.6, -50)}${shadow(196, 84, 0.6, 80)}</g>`
  const fibres = Array.from(
    { length: 50 },
    () =>
      `M${(random() * 200).toFixed()} ${(random() * 200).toFixed()}l${(random() * 14 - 7).toFixed()} ${(random() * 8 - 4).toFixed()}`,
  ).join('')
  // Leaves in the same drawing need different ids, or they would share the gradient of one of
  // them.
  const leaf = (x: number, y: number, size: number, turn: number, colour: string, id = '') => {
    const dark = mix(colour, '#3a1404', 0.6)
    return `<defs><linearGradient id="l${id}" x2="0" y2="1"><stop stop-color="${mix(colour, '#ffe9a8', 0.45)}"/><stop offset="1" stop-color="${mix(colour, '#8f2314', 0.3)}"/></linearGradient></defs><g transform="translate(${x} ${y}) rotate(${turn}) scale(${size * 0.7}) translate(-50 -50)" stroke-linecap="round" stroke-linejoin="round"><path d="M50 70C51 82 54 90 60 97" fill="none" stroke="${dark}" stroke-width="4"/><path d="${MAPLE_LEAF}" fill="url(#l${id})" stroke="${dark}" stroke-width="2"/><path d="M50 72V20M50 66L24 38M50 66L76 38M50 70L20 58M50 70L80 58" fill="none" stroke="#fff0c2" stroke-opacity=".45" stroke-width="2"/></g>`
  }
  // Later leaves cover earlier ones. The wall shows this picture twice, at 8em and at 10em.
  const heap = picture(
    120,
    120,
    leaf(72, 44, 1.1, 24, one) + leaf(28, 84, 0.72, -40, two, '2') + leaf(92, 100, 0.5, 75, mix(one, two, 0.5), '3'),
  )
  return {
    letters: "'Fraunces Variable'",
    titles: "'Fraunces Variable'",
    ground,
    text: readable('#3b1d0c', ground, 7),
    name: readable(two, ground, 5),
    panel: `radial-gradient(58% 60% at 42% 50%, ${fade('#fff1c9', 0.2 + glow * 0.7)}, transparent), ${picture(290, 84, shadows)} right bottom no-repeat, ${picture(200, 200, `<path d="${fibres}" stroke="#5b2d10" opacity=".28" fill="none"/>`)}, ${ground}`,
    wall: `${heap} calc(100% + 1em) -1em / 8em no-repeat, ${heap} -2em calc(100% + 3em) / 10em no-repeat, ${ground}`,
    ...ring({
      width: 400,
      height: 240,
      slice: [56, 72, 40, 40],
      outside: [22, 22, 22, 22],
      repeat: 'round',
      scale,
      drawing: `<path fill-rule="evenodd" d="${torn(9, 10)}${hole}" fill="${mix(ground, '#fff6e2', 0.72)}"/><path fill-rule="evenodd" d="${torn(17, 7)}${hole}" fill="${ground}"/>${leaf(376, 22, 0.74, 24, one)}${leaf(350, 14, 0.42, -30, two, '2')}`,
    }),
    // The icon is painted twice, first dark and a little lower as its own shadow. The leaf is 1.72
    // * 0.7, about 1.2 times its outline, and so fills the field of 120.
    emblem: (icon) =>
      emblem(
        leaf(60, 62, 1.72, -8, one),
        2.1,
        `<path d="${icon}" transform="translate(.6 1)" fill="#3a1404" opacity=".45"/><path d="${icon}" fill="${mix(ground, '#fff6e2', 0.8)}" stroke="${mix(two, '#3a1404', 0.4)}" stroke-width="1.2" stroke-linejoin="round" paint-order="stroke"/>`,
      ),
    radius: '0',
    shadow: `${underRing(ground, 7, scale)}, 0 0.7em 1em 0.3em rgba(40,15,0,.4)`,
    filled: `linear-gradient(90deg, ${two}, ${one})`,
    barRadius: '0.15em',
    light: `linear-gradient(100deg, ${fade('#ffe9a8', 0.55)}, transparent 70%)`,
  }
}
