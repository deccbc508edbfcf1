import { fade, mix, picture, ring, seeded } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

const COLUMNS = 10
const ROWS = 6

/** The net that light makes under moving water: crooked cells, which go on at the edges of the drawing. */
function lightNet(): string {
  const random = seeded(29)
  const bends = Array.from({ length: COLUMNS * ROWS }, () => [random() * 30 - 15, random() * 22 - 11] as const)
  const knot = (column: number, row: number) => {
    const [x, y] = bends[(row % ROWS) * COLUMNS + (column % COLUMNS)]!
    return `${(column * 46 + x).toFixed(1)} ${(row * 40 + y + ((column + row) % 2 ? 8 : -8)).toFixed(1)}`
  }
  const lines: string[] = []
  for (let row = 0; row <= ROWS; row += 1) {
    for (let column = 0; column <= COLUMNS; column += 1) {
      lines.push(`M${knot(column, row)}L${knot(column + 1, row)}`)
      if ((column + row) % 2) lines.push(`M${knot(column, row)}L${knot(column, row + 1)}`)
    }
  }
  return lines.join('')
}

/** Shallow water over wet pebbles: no straight line anywhere. */
export const tidePool: DrawLook = ({ one, two, ground, scale }) => {
  const water = ground ?? mix(one, '#06343e', 0.82)
  const random = seeded(19)
  const net = (colour: string, opacity: number) =>
    `<defs><filter id="w" x="0" y="0" width="1" height="1"><feTurbulence baseFrequency=".014" numOctaves="1" seed="4"/><feDisplacementMap in="SourceGraphic" scale="34"/><feGaussianBlur stdDeviation="1.3"/></filter></defs><path d="${lightNet()}" fill="none" stroke="${colour}" stroke-width="4.4" stroke-linecap="round" opacity="${opacity}" filter="url(#w)"/>`
  const tones = [
    mix(water, '#9fb4b0', 0.5),
    mix(water, '#e8ddcc', 0.62),
    mix(two, '#7a6a60', 0.4),
    mix(water, '#000000', 0.35),
  ]
  // The row goes on where it is cut, however wide the panel is.
  const stones = Array.from({ length: 12 }, () => [13 + random() * 10, 9 + random() * 7, 168 + random() * 18] as const)
  const pebbles = Array.from({ length: 24 }, (_, index) => {
    const [wide, high, y] = stones[index % 12]!
    const x = (index - 0.5) * (220 / 12)
    return `<ellipse cx="${x}" cy="${y}" rx="${wide}" ry="${high}" fill="${tones[index % 4]}" stroke="${mix(water, '#000000', 0.55)}" stroke-width="2"/><path d="M${x - wide * 0.5} ${y - high * 0.45}q${wide * 0.4} ${-high * 0.3} ${wide * 0.8} 0" stroke="#fff" stroke-width="2.4" stroke-linecap="round" fill="none" opacity=".75"/>`
  }).join('')
  return {
    letters: "'Nunito Variable'",
    titles: "'Nunito Variable'",
    ground: water,
    text: '#f3fffc',
    name: mix(one, '#ffffff', 0.45),
    panel: `${picture(COLUMNS * 46, ROWS * 40, net(mix(one, '#ffffff', 0.5), 0.3))}, radial-gradient(80% 100% at 25% 0, ${fade(one, 0.4)}, transparent), ${water}`,
    ring: ring({
      width: 420,
      height: 210,
      slice: [0, 100, 70, 100],
      outside: [0, 0, 38, 0],
      repeat: 'round',
      scale,
      drawing: pebbles,
    }),
    radius: '2.2em 1.3em 1.8em 1em / 1.2em 1.9em 1em 1.6em',
    shadow: `inset 0 0.12em 0 ${fade('#ffffff', 0.65)}, inset 0 0 0 0.07em ${fade(one, 0.6)}, inset 0 -0.5em 1em rgba(0,20,30,.4), 0 0.6em 1.2em rgba(0,25,35,.5)`,
    filled: `linear-gradient(${mix(one, '#ffffff', 0.55)}, ${one})`,
    badge: '58% 42% 52% 48% / 46% 58% 42% 54%',
    light: `${picture(COLUMNS * 46, ROWS * 40, net('#ffffff', 0.4))}`,
  }
}
