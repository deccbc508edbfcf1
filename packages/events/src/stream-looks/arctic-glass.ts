/*
 * Builds the style of an ice slab from two colours: a panel of stacked pictures with frost, a
 * crack and bubbles, a bevelled frame, and icons cut from the same ice. The scattered parts come
 * from seeded random numbers, so the look is the same each time it is drawn. The order in which
 * those numbers are taken is part of the picture: one more or one fewer changes everything after
 * it.
 */
import { emblem, fade, mix, picture, readable, ring, seeded } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

/** Ferns of frost, which grow out of a corner. */
function frost(): string {
  const random = seeded(6)
  // Draws one branch as a line of short steps and, while deep is above 0, calls itself for two
  // twigs at every step. Angles are in radians, with 0 to the right and larger ones turning
  // downwards. x and y are the pen's own position and move along with it.
  const grow = (x: number, y: number, turn: number, long: number, deep: number): string => {
    const steps = 7
    let line = `M${x.toFixed()} ${y.toFixed()}`
    let twigs = ''
    for (let step = 1; step <= steps; step += 1) {
      // Strays by at most 0.07 from the branch's own direction, not from the step before, so the
      // bends do not add up and the branch keeps its course.
      const bent = turn + (random() - 0.5) * 0.14
      x += (Math.cos(bent) * long) / steps
      y += (Math.sin(bent) * long) / steps
      line += `L${x.toFixed(1)} ${y.toFixed(1)}`
      // Twigs shorten towards the tip: on a branch of 112 the first are about 41 long and the last
      // about 6. Dividing by steps + 1 keeps the last pair from shrinking to nothing.
      const left = long * 0.42 * (1 - step / (steps + 1))
      if (deep > 0) twigs += grow(x, y, bent + 0.9, left, deep - 1) + grow(x, y, bent - 0.9, left, deep - 1)
    }
    // Each line starts with its own move command, so the paths can simply be strung together.
    return line + twigs
  }
  // Five branches fan out over the quarter circle between right and down, with lengths of 112 and
  // 152 in turn. All of them start at the corner, and the longest stays within the 165 at which
  // the gradient of the ferns has faded out.
  return [0.06, 0.4, 0.78, 1.17, 1.5].map((turn, index) => grow(0, 0, turn, 112 + (index % 2) * 40, 1)).join('')
}

/** A thick slab of clear ice with bubbles inside. */
export const arcticGlass: DrawLook = ({ one, two, ground, scale }) => {
  // A ground that was chosen is taken as it is; only the derived one goes through readable,
  // against the white of the text.
  const deep = ground ?? readable(mix(two, '#0a2238', 0.55), '#ffffff', 6)
  const random = seeded(41)
  const bubbles = Array.from({ length: 30 }, () => {
    // The cube keeps most bubbles small: a random 0.5 gives a radius of 3.5, and the largest stay
    // below 14. With centres at least 16 from the edge, none is cut off where the picture ends.
    const [x, y, size] = [16 + random() * 368, 16 + random() * 168, 2 + random() ** 3 * 12]
    return `<circle cx="${x}" cy="${y}" r="${size}"/><path d="M${x - size * 0.5} ${y - size * 0.3}a${size * 0.6} ${size * 0.6} 0 0 1 ${size * 0.5} ${-size * 0.4}" stroke-width="2"/>`
  }).join('')
  // A half turn about the middle of the box, 85 85, moves the corner from 0 0 to 170 170, so one
  // fern serves both the upper left and the lower right. The gradient turns with it, as it is
  // measured within the turned group.
  const ferns = (place: string) =>
    picture(
      170,
      170,
      `<defs><radialGradient id="f" gradientUnits="userSpaceOnUse" cx="0" cy="0" r="165"><stop stop-color="#fff" stop-opacity=".6"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></radialGradient></defs><g transform="${place}"><path d="M0 0H170V170H0Z" fill="url(#f)" opacity=".45"/><path d="${frost()}" fill="none" stroke="url(#f)" stroke-width="1.6"/></g>`,
    )
  // The crack runs off the top and right edges of its picture, so it has to lie in the upper right
  // corner of the panel. The wide, faint lines beside it give it depth.
  const crack = picture(
    200,
    120,
    '<g fill="none" stroke="#fff" stroke-linejoin="round"><path d="M70 0L82 22 76 36 104 58 112 52 138 74 200 92M104 58L98 84 106 104M138 74L150 66 178 62" stroke-width="1.6" opacity=".6"/><path d="M72 0L84 22 78 36 106 59M140 76L200 95" stroke-width="4" opacity=".16"/></g>',
  )
  const rim = mix(one, '#ffffff', 0.6)
  // In the panel the first layer lies on top: frost and crack, then the dark patch that calms the
  // middle behind the text, then bubbles and sheen. The plain colour has to come last, because CSS
  // allows a colour only in the final layer. The curves of the frame end at 44, within the slice
  // of 60, so the sides between the corners are straight.
  return {
    letters: "'Jost Variable'",
    titles: "'Jost Variable'",
    ground: deep,
    text: '#ffffff',
    name: mix(one, '#ffffff', 0.65),
    panel: `${ferns('')} 0 0 / auto min(62%, 4.6em) no-repeat, ${ferns('rotate(180 85 85)')} 100% 100% / auto min(62%, 4.6em) no-repeat, ${crack} 100% 0 / auto min(34%, 3em) no-repeat, radial-gradient(60% 70% at 50% 50%, ${fade('#04182c', 0.5)}, transparent), ${picture(400, 200, `<g fill="none" stroke="#fff" opacity=".14">${bubbles}</g>`)}, linear-gradient(160deg, ${fade('#ffffff', 0.3)}, transparent 35%, transparent 70%, ${fade(one, 0.22)}), ${deep}`,
    ...ring({
      width: 240,
      height: 200,
      slice: 60,
      outside: 24,
      scale,
      drawing: `<path d="M36 3H204Q237 3 237 36V164Q237 197 204 197H36Q3 197 3 164V36Q3 3 36 3ZM44 30Q30 30 30 44V156Q30 170 44 170H196Q210 170 210 156V44Q210 30 196 30Z" fill-rule="evenodd" fill="${fade(mix(one, two, 0.35), 0.82)}"/><path d="M3 36Q3 3 36 3H204Q237 3 237 36L210 44Q210 30 196 30H44Q30 30 30 44Z" fill="#fff" opacity=".93"/><path d="M3 36L30 44V156L3 164Z" fill="${rim}" opacity=".7"/><path d="M3 164L30 156Q30 170 44 170H196Q210 170 210 156L237 164Q237 197 204 197H36Q3 197 3 164Z" fill="${mix(two, '#06182c', 0.4)}" opacity=".8"/><rect x="3" y="3" width="234" height="194" rx="33" fill="none" stroke="#fff" stroke-width="2.5" opacity=".85"/><rect x="30" y="30" width="180" height="140" rx="14" fill="none" stroke="#fff" stroke-width="1.5" opacity=".7"/>`,
    }),
    // The icon is stacked from a dark copy set 0.8 lower, a white one with an outline, and the
    // coloured ice. The glints are clipped to the icon's own path, as they are drawn across the
    // whole box.
    emblem: (icon) =>
      emblem(
        `<defs><linearGradient id="i" x2=".4" y2="1"><stop stop-color="#fff"/><stop offset=".4" stop-color="${mix(one, '#ffffff', 0.2)}"/><stop offset="1" stop-color="${mix(two, one, 0.25)}"/></linearGradient><clipPath id="c"><path d="${icon}"/></clipPath></defs>`,
        4,
        `<g stroke-linejoin="round"><path d="${icon}" transform="translate(0 .8)" fill="${mix(two, '#06182c', 0.5)}" stroke="${mix(two, '#06182c', 0.5)}" stroke-width="2.4"/><path d="${icon}" fill="#fff" stroke="#fff" stroke-width="2"/><path d="${icon}" fill="url(#i)"/></g><g clip-path="url(#c)"><path d="M0 13L13 0H18L0 18ZM4 24L24 4V7L7 24Z" fill="#fff" opacity=".55"/><path d="M24 9L17 12 15 17 9 19 7 24M17 12L13 9M15 17L19 20" fill="none" stroke="#fff" stroke-width=".5"/></g>`,
      ),
    radius: '0.4em',
    shadow: '0 0.9em 1.4em rgba(2,20,40,.45)',
    filled: `linear-gradient(#fff, ${mix(one, '#ffffff', 0.3)} 40%, ${one})`,
    barRadius: '0.2em',
    light: `linear-gradient(115deg, transparent 25%, ${fade('#ffffff', 0.4)} 38% 46%, transparent 47%, ${fade('#ffffff', 0.25)} 52% 55%, transparent 56%)`,
  }
}
