/*
 * Draws a knitted panel whose frame carries a string of lights, as SVG text and CSS values. Three
 * equal swags are built from small helpers and laid over the hem, and glow widens the halos of the
 * bulbs and strengthens the light on the panel. The hem colour is shared by frame, emblem and the
 * ring underneath, so that they look like one material.
 */
import { emblem, fade, mix, picture, ring, underRing } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

/** Night blue wool, and a string of warm bulbs that sags by its own weight. */
export const winterLights: DrawLook = ({ one, two, ground = '#152544', glow, scale }) => {
  const stitch = (colour: string, opacity: number) =>
    `<path d="M2 2L10 12V19L2 9ZM18 2L10 12V19L18 9Z" fill="${colour}" opacity="${opacity}"/>`
  const wool = picture(20, 14, stitch('#ffffff', 0.085))
  // Painted from the back: halo, socket, glass, glint. The halo's radius goes from 15 at glow 0 to
  // 25 at glow 1, where that of an outer bulb, with y at 15, reaches up to y 5 and so stays inside
  // the drawing.
  const bulb = (x: number, y: number, colour: string) =>
    `<circle cx="${x}" cy="${y + 15}" r="${15 + glow * 10}" fill="${fade(colour, 0.28)}"/><path d="M${x - 4.5} ${y - 3}h9v8h-9z" fill="#22331f"/><path d="M${x} ${y + 4}c10 1 11 13 0 25c-11-12-10-24 0-25z" fill="${colour}" stroke="${mix(colour, '#2a1400', 0.45)}" stroke-width="1.5"/><path d="M${x - 3.5} ${y + 11}v6" stroke="#fff" stroke-width="2.6" stroke-linecap="round"/>`
  // The control point at 42 pulls the wire only halfway down from 6: its lowest point is at y 24,
  // where the socket of the middle bulb covers it.
  const sag = (x: number) => `M${x} 6Q${x + 60} 42 ${x + 120} 6`
  const lights = [0, 1, 2]
    .map((index) => {
      // Swags start at 40, 160 and 280 and the last ends at 400, which fills the 360 between the
      // side slices of 40. Each starts and ends at y 6, so repeats join up.
      const x = 40 + index * 120
      return `<path d="${sag(x)}" fill="none" stroke="#1d3a26" stroke-width="4"/>${bulb(x + 22, 15, one)}${bulb(x + 60, 22, mix(one, '#fff6dc', 0.6))}${bulb(x + 98, 15, two)}`
    })
    .join('')
  const hem = mix(ground, '#ffffff', 0.86)
  // The ring's scale is damped: 1 stays 1, but 2 gives only 1.15. The shadow repeats the same sum
  // and has to change with it.
  return {
    letters: "'Fredoka Variable'",
    titles: "'Fredoka Variable'",
    ground,
    text: '#ffffff',
    panel: `radial-gradient(90% 2.2em at 50% 0, ${fade(one, 0.06 + glow * 0.3)}, transparent), ${wool} 0 0 / 0.6em auto, ${ground}`,
    ...ring({
      width: 440,
      height: 260,
      slice: [92, 40, 40, 40],
      outside: [64, 16, 16, 16],
      repeat: 'round',
      scale: 0.85 + scale * 0.15,
      drawing: `<path fill-rule="evenodd" d="M36 54H404Q434 54 434 84V224Q434 254 404 254H36Q6 254 6 224V84Q6 54 36 54ZM34 70Q24 70 24 80V226Q24 236 34 236H406Q416 236 416 226V80Q416 70 406 70Z" fill="${hem}" stroke="${mix(ground, '#000000', 0.4)}" stroke-width="2"/><path d="M40 62H400M40 245H400M15 92V220M425 92V220" stroke="${mix(ground, '#ffffff', 0.5)}" stroke-width="12" stroke-dasharray="2.5 7.5"/>${lights}<path d="M37 6Q35 40 20 62M403 6Q405 40 420 62" fill="none" stroke="#1d3a26" stroke-width="4"/>`,
    }),
    // The seam closes evenly: a circle of radius 51 is about 320.4 round, which is 30 times 6 +
    // 4.68.
    emblem: (icon) =>
      emblem(
        `<circle cx="60" cy="60" r="55" fill="${hem}" stroke="${mix(ground, '#000000', 0.4)}" stroke-width="2"/><circle cx="60" cy="60" r="47" fill="${mix(two, '#000000', 0.1)}"/><circle cx="60" cy="60" r="51" fill="none" stroke="${mix(ground, '#ffffff', 0.35)}" stroke-width="4" stroke-dasharray="6 4.68"/>`,
        3,
        `<defs><pattern id="k" width="2" height="1.4" patternUnits="userSpaceOnUse" patternTransform="scale(.95)"><path d="M0 0L1 1 2 0M0 1.400L1 2.4 2 1.4" fill="none" stroke="${fade(two, 0.55)}" stroke-width=".22"/><path d="M1 0V1.400M0 0V1.400M2 0V1.4" stroke="${fade(two, 0.3)}" stroke-width=".12"/></pattern></defs><path d="${icon}" fill="${hem}" stroke="${hem}" stroke-width="1" stroke-linejoin="round"/><path d="${icon}" fill="url(#k)"/>`,
      ),
    radius: '0.5em',
    shadow: `${underRing(hem, 12, 0.85 + scale * 0.15)}, 0 0.6em 1.2em 0.2em rgba(0,0,0,.4)`,
    filled: `repeating-linear-gradient(115deg, ${two} 0 0.5em, ${mix(two, '#ffffff', 0.85)} 0.5em 1em)`,
    light: `radial-gradient(100% 80% at 50% 0, ${fade(one, 0.3)}, transparent)`,
  }
}
