import { fade, lineThrough, mix, picture, ring, seeded } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

const SEAM: readonly (readonly [number, number])[] = [
  [324, 0],
  [312, 18],
  [332, 34],
  [308, 58],
  [328, 78],
  [314, 100],
]

export const fireIceSize = { width: 520, height: 200 }

/** Blocks of basalt on the left with heat behind them, and shards of ice on the right. */
export function fireIceEdge(one: string, two: string): string {
  const random = seeded(5)
  const blocks = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9].map((index) => {
    const x = 6 + index * 38.6
    return `<path d="M${x} ${4 + random() * 6}l${34 + random() * 4} ${random() * 5 - 2} 1 34-36 2zM${x} ${162 + random() * 4}l36 -2 1 ${30 + random() * 5}-35 2z"/>`
  })
  const shards = [0, 1, 2, 3].map((index) => {
    const x = 394 + index * 26
    return `<path d="M${x} 40L${x + 6 + random() * 6} ${random() * 14}L${x + 28} 40ZM${x} 160L${x + 8 + random() * 6} ${188 + random() * 12}L${x + 28} 160Z"/>`
  })
  return `<path d="M6 14H388V38H38V162H388V190H6Z" fill="${one}"/><g fill="#2b2320" stroke="#0e0a08" stroke-width="2">${blocks.join('')}<path d="M4 44l32-2 2 36-34 3zM3 84l35-2 0 34-34 2zM5 122l32-1 1 36-35 1z"/></g><g fill="${mix(two, '#ffffff', 0.72)}" stroke="${mix(two, '#ffffff', 0.25)}" stroke-width="1.5"><path d="M386 24H504V176H386V160H482V40H386Z"/>${shards.join('')}<path d="M482 40L518 58 484 78 516 104 484 118 519 146 482 160Z"/></g><path d="M392 30H500V170" fill="none" stroke="#fff" stroke-width="4"/>`
}

/** Basalt and ice that meet in a jagged seam across the card. */
export const fireIce: DrawLook = ({ one, two, ground, glow, scale }) => {
  const rock = ground ?? '#1b1512'
  const ice = ground ?? mix(two, '#07192b', 0.8)
  const seam = lineThrough(SEAM)
  const crack = `<path d="M0 70L34 58 52 74 88 62M52 74L60 100M120 0L132 26 116 44 140 62 130 100M132 26L170 18M140 62L188 70M312 18L266 32 226 12M308 58L252 66 220 100" fill="none" stroke="${one}" stroke-width="1.4" opacity="${0.2 + glow * 0.5}"/>`
  const facets = `<path d="M328 0L350 42 318 100ZM350 42L378 0 400 30 370 78ZM370 78L400 100 336 100Z" fill="${mix(two, '#ffffff', 0.5)}" opacity=".13"/><path d="M328 0L350 42 318 100M350 42L378 0M350 42L370 78 400 30M370 78L336 100M370 78L400 100" fill="none" stroke="#e0f8ff" opacity=".3"/>`
  const body = `<path d="M0 0H400V100H0Z" fill="${ice}"/>${facets}<path d="${seam}L0 100V0Z" fill="${rock}"/>${crack}<path d="${seam}" fill="none" stroke="${one}" stroke-width="4" opacity=".35"/><path d="${seam}" fill="none" stroke="#fff" stroke-width="1.2" opacity=".45"/>`
  return {
    letters: "'Oswald Variable'",
    titles: "'Anton'",
    ground: mix(rock, ice, 0.5),
    text: '#ffffff',
    name: mix(one, '#ffffff', 0.62),
    panel: `${picture(400, 100, body, true)} 0 0 / 100% 100%, ${rock}`,
    ...ring({
      ...fireIceSize,
      slice: 40,
      outside: 24,
      scale,
      drawing: fireIceEdge(one, two),
    }),
    radius: '0',
    shadow: `-0.6em 0 1.4em ${fade(one, glow * 0.6)}, 0.6em 0 1.4em ${fade(two, glow * 0.6)}`,
    filled: `linear-gradient(90deg, ${one}, ${mix(one, '#ffffff', 0.7)} 55%, ${two})`,
    barRadius: '0',
    badge: '0',
    light: `linear-gradient(90deg, ${fade(one, 0.4)}, transparent 45%, transparent 60%, ${fade(two, 0.35)})`,
  }
}
