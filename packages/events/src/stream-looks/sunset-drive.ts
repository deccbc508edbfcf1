/*
 * Paints an evening road from two stretched or scaled pictures, a striped sun and a grid, laid
 * over a gradient of the dusk colour. The horizon ties them together, since the land's picture and
 * the gradient behind it must turn at the same height. The border repeats one outline with two cut
 * corners at different depths, and the emblem gives the icon the sun's stripes.
 */
import { emblem, fade, mix, picture, readable, ring } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

/** A low sun in stripes, and a grid that runs away to the horizon. */
export const sunsetDrive: DrawLook = ({ one, two, ground, glow, scale }) => {
  const dusk = ground ?? mix(one, '#170a2e', 0.86)
  // Slits start at 46, 60, 74 and 88 and grow from 3 to 8.4 in height. They have no fill of their
  // own and are thus black, which in a mask means hidden.
  const slits = [0, 1, 2, 3].map((index) => `<path d="M0 ${46 + index * 14}h140v${3 + index * 1.8}h-140z"/>`).join('')
  const sun = picture(
    140,
    100,
    `<defs><linearGradient id="s" x2="0" y2="1"><stop stop-color="${two}"/><stop offset="1" stop-color="${one}"/></linearGradient><mask id="m"><path d="M0 0H140V100H0Z" fill="#fff"/>${slits}</mask></defs><circle cx="70" cy="70" r="66" fill="url(#s)" mask="url(#m)" opacity=".26"/>`,
  )
  // The road is brightest at the panel's foot, where no words are.
  const lanes = Array.from({ length: 17 }, (_, index) => `M200 116L${(index - 8) * 58 + 200} 160`).join('')
  // The gaps grow from 3 to 14 towards the foot, which makes the flat grid seem to recede.
  const rows = [116, 119, 124, 132, 143, 157].map((y) => `M0 ${y}H400`).join('')
  const land = picture(
    400,
    160,
    `<defs><linearGradient id="g" gradientUnits="userSpaceOnUse" y1="112" x2="0" y2="160"><stop stop-color="${one}" stop-opacity=".12"/><stop offset="1" stop-color="${one}" stop-opacity=".44"/></linearGradient></defs><path d="M0 116H400V160H0Z" fill="${mix(dusk, '#000000', 0.45)}"/><path d="${lanes}${rows}" fill="none" stroke="url(#g)" stroke-width="1.4"/>`,
    true,
  )
  // Cuts the upper left and lower right corners only. The deeper line has a smaller cut, 34
  // instead of 38, which keeps the two slanted lines about 9.9 apart, near the 9 between the
  // straight ones.
  const cut = (edge: number, corner: number) =>
    `M${edge + corner} ${edge}H${260 - edge}V${180 - edge - corner}L${260 - edge - corner} ${180 - edge}H${edge}V${edge + corner}Z`
  // The horizon is at 116 of 160, which is the 72.5% where the sky's gradient ends. As the land is
  // stretched over the whole panel, this holds at any size.
  return {
    letters: "'Exo 2 Variable'",
    titles: "'Yellowtail'",
    ground: dusk,
    bothShine: true,
    text: '#ffffff',
    name: mix(two, '#ffffff', 0.55),
    shine: `linear-gradient(#fff 24%, ${readable(mix(two, '#ffffff', 0.35), dusk, 6)} 48%, ${readable(two, dusk, 6)} 56%, ${readable(mix(one, '#ffffff', 0.4), dusk, 6)} 80%)`,
    panel: `${land} 0 0 / 100% 100%, ${sun} 88% 45% / auto 50% no-repeat, linear-gradient(${dusk}, ${mix(dusk, one, 0.45)} 72.5%)`,
    ...ring({
      width: 260,
      height: 180,
      slice: 60,
      outside: 24,
      scale,
      drawing: `<path fill-rule="evenodd" d="${cut(4, 38)}M26 26V154H234V26Z" fill="${dusk}"/><path d="${cut(4, 38)}" fill="none" stroke="${mix(one, '#ffffff', 0.25)}" stroke-width="4"/><path d="${cut(13, 34)}" fill="none" stroke="${two}" stroke-width="2.5"/>`,
    }),
    // The icon is drawn three times: a wide bright rim, a narrower one in dusk, and the striped
    // sun, whose slits let the dusk show. The names `s` and `m` also occur in the other sun, but
    // each picture is an SVG document of its own.
    emblem: (icon) =>
      emblem(
        '',
        4.2,
        `<defs><linearGradient id="s" x2="0" y2="1"><stop stop-color="${mix(two, '#ffffff', 0.35)}"/><stop offset=".45" stop-color="${two}"/><stop offset="1" stop-color="${one}"/></linearGradient><mask id="m"><path d="M-2 -2H26V26H-2Z" fill="#fff"/><path d="M-2 12H26V12.500H-2ZM-2 14.400H26V15.200H-2ZM-2 16.900H26V18H-2ZM-2 19.500H26V21H-2Z"/></mask></defs><g stroke-linejoin="round" fill="none"><path d="${icon}" stroke="${mix(one, '#ffffff', 0.25)}" stroke-width="3"/><path d="${icon}" fill="${dusk}" stroke="${dusk}" stroke-width="2"/></g><path d="${icon}" fill="url(#s)" mask="url(#m)"/>`,
      ),
    radius: '0',
    shadow: `0 0 1.4em ${fade(one, glow * 0.7)}`,
    filled: `linear-gradient(90deg, ${one}, ${two})`,
    barRadius: '0.1em',
    light: `linear-gradient(transparent 50%, ${fade(one, 0.6)} 58%, transparent 95%)`,
  }
}
