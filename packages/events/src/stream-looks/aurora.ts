import { fade, lineThrough, mix, ring, seeded } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

const WIDE = 520
const HIGH = 76

/** A curtain of light that rises from smoked glass and fades out upward. */
export const aurora: DrawLook = ({ one, two, ground = '#0a1420', glow, scale }) => {
  const random = seeded(11)
  const rays = Array.from({ length: 34 }, (_, index) => {
    const x = (index * WIDE) / 34
    const swell = 0.5 + 0.5 * Math.sin((index / 34) * Math.PI * 4)
    const top = HIGH - 22 - swell * 38 - random() * 14
    const width = 13 + random() * 14
    const shape = lineThrough([
      [x, HIGH],
      [x + 3, top],
      [x + width + 3, top + 5],
      [x + width, HIGH],
    ])
    return `<path d="${shape}Z" fill="url(#${swell > 0.55 ? 'one' : 'two'})" opacity="${0.4 + random() * 0.45}"/>`
  }).join('')
  const veil = (id: string, colour: string) =>
    `<linearGradient id="${id}" x2="0" y2="1"><stop stop-color="${colour}" stop-opacity="0"/><stop offset=".7" stop-color="${colour}" stop-opacity="${0.55 + glow * 0.4}"/><stop offset="1" stop-color="${mix(colour, '#ffffff', 0.5)}"/></linearGradient>`
  return {
    letters: "'Alegreya Sans'",
    titles: "'Alegreya Sans'",
    ground,
    panel: `linear-gradient(${fade(mix(one, '#ffffff', 0.4), 0.9)}, ${fade(one, 0.42)} 0.09em, transparent 75%), linear-gradient(100deg, ${fade(two, 0.1)}, ${fade(two, 0.38)} 30%, ${fade(two, 0.05)} 55%, ${fade(two, 0.34)} 85%, transparent), ${fade(ground, 0.97)}`,
    ...ring({
      width: WIDE,
      height: HIGH + 20,
      slice: [HIGH, 0, 0, 0],
      outside: [HIGH, 0, 0, 0],
      repeat: 'round',
      scale: 0.8 + scale * 0.2,
      drawing: `<defs><filter id="soft" x="-5%" width="110%"><feGaussianBlur stdDeviation="3.2 1.2"/></filter>${veil('one', one)}${veil('two', two)}</defs><g filter="url(#soft)">${rays}</g>`,
    }),
    radius: '0 0 0.9em 0.9em',
    shadow: '0 0.4em 1.2em rgba(0,0,0,.45)',
    filled: `linear-gradient(90deg, ${two}, ${one})`,
    light: `linear-gradient(100deg, transparent, ${fade(one, 0.4)} 25%, transparent 45%, ${fade(two, 0.4)} 70%, transparent)`,
  }
}
