/*
 * Derives a whole ornament from two colours, a dark ground and a metal one. Fans, rays and the
 * burst are straight lines computed from angles, and one drawn corner is mirrored into the other
 * three. Frame and shadow share a reduced scale, so they have to be changed together.
 */
import { emblem, fade, mix, picture, readable, ring, underRing } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

/** Black lacquer and thin brass, with stepped lines and a fan in each corner. */
export const newYear: DrawLook = ({ one, two, ground, scale }) => {
  const lacquer = ground ?? mix(two, '#07070b', 0.86)
  const brass = one
  // Seven spokes, 15 degrees apart, around the point (8, 8), from 12 to 46 away. These are the
  // radii of the two arcs in the corner, so the spokes end exactly on them.
  const fan = [0, 15, 30, 45, 60, 75, 90]
    .map((turn) => {
      const [x, y] = [Math.cos((turn * Math.PI) / 180), Math.sin((turn * Math.PI) / 180)]
      return `M${(8 + x * 12).toFixed(1)} ${(8 + y * 12).toFixed(1)}L${(8 + x * 46).toFixed(1)} ${(8 + y * 46).toFixed(1)}`
    })
    .join('')
  // `slice(1)` drops the first M of the spokes, because the template already writes one. The
  // filled quarter comes first and hides the frame's lines beneath the fan. The steps begin at
  // 100, where the straight inner lines of the frame take over.
  const corner = `<path d="M8 8H60A52 52 0 0 1 8 60Z" fill="${lacquer}"/><path d="M8 8H54A46 46 0 0 1 8 54ZM20 8A12 12 0 0 1 8 20M${fan.slice(1)}" fill="none"/><path d="M100 22H74V34H62V46H48M22 100V74H34V62H46V48" fill="none"/>`
  // Mirroring needs the drawing's full size: with a width of 320, the 8 of the left edge becomes
  // 312.
  const corners = [
    '',
    'translate(320 0) scale(-1 1)',
    'translate(0 240) scale(1 -1)',
    'translate(320 240) scale(-1 -1)',
  ]
  // Half a circle in steps of 10 degrees, from the middle of the lower edge. The upper corners are
  // about 283 away, so rays of 460 always run out of the picture.
  const rays = Array.from({ length: 19 }, (_, index) => {
    const turn = (index * Math.PI) / 18
    return `M200 200L${(200 - Math.cos(turn) * 460).toFixed()} ${(200 - Math.sin(turn) * 460).toFixed()}`
  }).join('')
  const burst = Array.from({ length: 32 }, (_, index) => {
    const [x, y] = [Math.cos((index * Math.PI) / 16), Math.sin((index * Math.PI) / 16)]
    // Every fourth ray is longest, the other even ones are middling and the odd ones short: 59,
    // 50, 54, 50. All start at the circle's 43, and 59 still fits in the half square of 60.
    const far = index % 4 ? (index % 2 ? 50 : 54) : 59
    return `M${(60 + x * 43).toFixed(1)} ${(60 + y * 43).toFixed(1)}L${(60 + x * far).toFixed(1)} ${(60 + y * far).toFixed(1)}`
  }).join('')
  // The frame's outer edge is at 8 in the drawing and 34 parts lie outside the panel, so the
  // shadow of 34 - 8 = 26 ends right at that edge.
  return {
    letters: "'Josefin Sans Variable'",
    titles: "'Limelight'",
    ground: lacquer,
    text: '#fbf5e6',
    name: mix(brass, '#ffffff', 0.25),
    shine: `linear-gradient(${mix(brass, '#ffffff', 0.75)} 20%, ${readable(brass, lacquer, 6)} 50%, ${mix(brass, '#ffffff', 0.6)} 54%, ${readable(brass, lacquer, 6)} 82%)`,
    panel: `${picture(400, 200, `<path d="${rays}" stroke="${brass}" stroke-width="1.6" opacity=".15"/>`)} center bottom / cover, linear-gradient(165deg, ${fade('#ffffff', 0.14)}, transparent 40%), ${lacquer}`,
    ...ring({
      width: 320,
      height: 240,
      slice: 100,
      outside: 34,
      scale: 0.62 * scale,
      drawing: `<path fill-rule="evenodd" d="M8 8H312V232H8ZM40 40V200H280V40Z" fill="${lacquer}"/><g stroke="${brass}" stroke-width="3.4"><path d="M60 8H260M60 232H260M8 60V180M312 60V180" stroke-width="5"/><path d="M100 22H220M100 218H220M22 100V140M298 100V140"/>${corners.map((place) => `<g transform="${place}">${corner}</g>`).join('')}</g>`,
    }),
    // The gradient `b` is defined along with the surroundings and fills the icon, as both are in
    // the same SVG.
    emblem: (icon) =>
      emblem(
        `<defs><linearGradient id="b" x2="0" y2="1"><stop stop-color="${mix(brass, '#ffffff', 0.55)}"/><stop offset="1" stop-color="${mix(brass, lacquer, 0.2)}"/></linearGradient></defs><g fill="${lacquer}" stroke="${brass}"><path d="${burst}" stroke-width="2.2"/><circle cx="60" cy="60" r="43" stroke-width="2.6"/><circle cx="60" cy="60" r="38.5" stroke-width="1.2"/></g>`,
        2.5,
        `<path d="${icon}" fill="url(#b)"/>`,
      ),
    radius: '0',
    shadow: `${underRing(lacquer, 26, 0.62 * scale)}, 0 0.6em 1.4em 0.2em rgba(0,0,0,.55)`,
    filled: `repeating-linear-gradient(90deg, ${brass} 0 0.32em, ${mix(brass, lacquer, 0.35)} 0.32em 0.4em)`,
    barRadius: '0',
    light: `linear-gradient(105deg, transparent 35%, ${fade(mix(brass, '#ffffff', 0.5), 0.4)} 50%, transparent 65%)`,
  }
}
