/*
 * Builds everything from one helper that draws a path as a glowing tube, and uses it for the
 * border, the wall's circles and the icon itself. The glow only changes the halos and the light on
 * the bricks; the tubes' cores stay as bright without it.
 */
import { emblem, fade, mix, picture, readable, ring } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

/** Bent glass tubes before a dark wall. Their light falls on the wall. */
export const neonPulse: DrawLook = ({ one, two, ground = '#0d0a17', glow, scale }) => {
  // Four strokes of one path, widest and faintest first, so that the pale core ends on top. `size`
  // changes the widths but not the path. With a glow of 1 the halos have opacities of 0.3 and 0.6.
  const tube = (path: string, colour: string, size = 1) =>
    [
      [15, fade(colour, 0.1 + glow * 0.2)],
      [9, fade(colour, 0.2 + glow * 0.4)],
      [4.6, colour],
      [1.7, mix(colour, '#ffffff', 0.82)],
    ]
      .map(([width, stroke]) => `<path d="${path}" stroke="${stroke}" stroke-width="${Number(width) * size}"/>`)
      .join('')
  // The joints of the two rows are 40 apart, half a brick, and the tile repeats without a break.
  // The odd halves put lines one wide onto whole pixels.
  const bricks = picture(
    80,
    40,
    `<path d="M0 .5h80M0 20.5h80M20.5 0v20M60.5 20v20" fill="none" stroke="${fade(mix(one, '#ffffff', 0.4), 0.09)}"/>`,
  )
  // The outer tube is open between 39 and 54 near the upper left corner, with a clamp at each end.
  // A slice of 62 keeps those gaps in the corner, which isn't stretched.
  return {
    letters: "'Comfortaa Variable'",
    titles: "'Tilt Neon Variable', 'Comfortaa Variable'",
    ground,
    bothShine: true,
    name: readable(mix(one, '#ffffff', 0.55), ground),
    relief: `0 0 0.1em ${fade(one, 0.4 + glow)}, 0 0 0.4em ${fade(one, 0.2 + glow)}`,
    panel: `radial-gradient(70% 90% at 0 0, ${fade(one, 0.15 + glow * 0.5)}, transparent), radial-gradient(70% 90% at 100% 100%, ${fade(two, 0.1 + glow * 0.45)}, transparent), ${bricks}, ${ground}`,
    wall: `${picture(120, 120, `<g fill="none" stroke-linecap="round">${tube('M84 15A51 51 0 1 1 66 9.4', two, 0.4)}${tube('M34 97A45 45 0 1 1 47 103', one, 0.3)}</g>`)} 50% 45% / min(80%, 13em) no-repeat, ${bricks} 0 0 / 2em, ${ground}`,
    ...ring({
      width: 220,
      height: 180,
      slice: 62,
      outside: 20,
      scale,
      drawing: `<g fill="none" stroke-linecap="round">${tube('M54 9H188a23 23 0 0 1 23 23V148a23 23 0 0 1-23 23H32a23 23 0 0 1-23-23V54', one)}${tube('M9 39V32A23 23 0 0 1 32 9H39', one)}${tube('M36 21H184a15 15 0 0 1 15 15V144a15 15 0 0 1-15 15H36a15 15 0 0 1-15-15V36a15 15 0 0 1 15-15Z', two)}</g><path d="M52 5.5v7M41 5.5v7M5.5 52h7M5.5 41h7" stroke="#4a4560" stroke-width="4"/>`,
    }),
    // The icon's strokes are magnified along with it, so they are drawn thinner: 4.6 * 0.36 * 3.2
    // is about 5.3, close to the 4.6 of the circle around it.
    emblem: (icon) =>
      emblem(
        `<g fill="none" stroke-linecap="round">${tube('M84 15A51 51 0 1 1 66 9.4', two)}</g><path d="M80.5 9l-3 8.500M70 5.500l-1.5 9" stroke="#4a4560" stroke-width="4"/>`,
        3.2,
        `<g fill="none" stroke-linejoin="round">${tube(icon, one, 0.36)}</g>`,
      ),
    radius: '0.5em',
    shadow: `0 0 1.6em ${fade(one, glow * 0.7)}`,
    filled: `linear-gradient(${fade('#ffffff', 0)} 30%, ${fade('#ffffff', 0.75)} 45% 55%, ${fade('#ffffff', 0)} 70%), ${one}`,
    light: `radial-gradient(80% 120% at 0 0, ${fade(one, 0.5)}, transparent), radial-gradient(80% 120% at 100% 100%, ${fade(two, 0.45)}, transparent)`,
  }
}
