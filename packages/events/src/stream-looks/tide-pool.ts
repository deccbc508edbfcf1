import { fade, mix, picture, ring, seeded } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

const COLUMNS = 10
const ROWS = 6

const WIDE = 46
const HIGH = 40

/** The net that light makes under moving water: crooked cells, which go on at the edges of the drawing. */
function lightNet(): string {
  const random = seeded(29)
  const bends = Array.from({ length: COLUMNS * ROWS }, () => [random() * 30 - 15, random() * 22 - 11] as const)
  const bendAt = (column: number, row: number) =>
    bends[((row + ROWS) % ROWS) * COLUMNS + ((column + COLUMNS) % COLUMNS)]!
  function knot(column: number, row: number): [number, number] {
    const [x, y] = bendAt(column, row)
    return [column * WIDE + x, row * HIGH + y + ((column + row) % 2 ? 8 : -8)]
  }
  const lines: string[] = []
  function line(column: number, row: number, right: number, down: number): void {
    const [from, to] = [knot(column, row), knot(column + right, row + down)]
    const [x, y] = bendAt(column + 3, row + 1)
    const bow = [(from[0] + to[0]) / 2 + x * 0.9, (from[1] + to[1]) / 2 + y * 0.9]
    const [start, middle, end] = [from, bow, to].map((point) => point.map((part) => part.toFixed(1)).join(' '))
    lines.push(`M${start}Q${middle} ${end}`)
  }
  for (let row = -1; row <= ROWS; row += 1) {
    for (let column = -1; column <= COLUMNS; column += 1) {
      line(column, row, 1, 0)
      if ((column + row) % 2) line(column, row, 0, 1)
    }
  }
  return lines.join('')
}

/** Shallow water over wet pebbles: no straight line anywhere. */
export const tidePool: DrawLook = ({ one, two, ground, scale }) => {
  const water = ground ?? mix(one, '#06343e', 0.82)
  const random = seeded(19)
  const net = (colour: string, opacity: number) =>
    `<defs><filter id="w" x="-10%" y="-10%" width="120%" height="120%"><feGaussianBlur stdDeviation="1.2"/></filter></defs><path d="${lightNet()}" fill="none" stroke="${colour}" stroke-width="4.4" stroke-linecap="round" opacity="${opacity}" filter="url(#w)"/>`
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
    if (x < wide + 2 || x > 418 - wide) return ''
    return `<ellipse cx="${x}" cy="${y}" rx="${wide}" ry="${high}" fill="${tones[index % 4]}" stroke="${mix(water, '#000000', 0.55)}" stroke-width="2"/><path d="M${x - wide * 0.5} ${y - high * 0.45}q${wide * 0.4} ${-high * 0.3} ${wide * 0.8} 0" stroke="#fff" stroke-width="2.4" stroke-linecap="round" fill="none" opacity=".75"/>`
  }).join('')
  return {
    letters: "'Nunito Variable'",
    titles: "'Nunito Variable'",
    ground: water,
    text: '#f3fffc',
    name: mix(one, '#ffffff', 0.45),
    panel: `${picture(COLUMNS * WIDE, ROWS * HIGH, net(mix(one, '#ffffff', 0.5), 0.3))}, radial-gradient(80% 100% at 25% 0, ${fade(one, 0.4)}, transparent), ${water}`,
    ...ring({
      width: 420,
      height: 210,
      slice: [0, 100, 70, 100],
      outside: [0, 6, 38, 6],
      repeat: 'round',
      scale,
      drawing: pebbles,
    }),
    radius: '2.2em 1.3em 1.8em 1em / 1.2em 1.9em 1em 1.6em',
    shadow: `inset 0 0.12em 0 ${fade('#ffffff', 0.65)}, inset 0 0 0 0.07em ${fade(one, 0.6)}, inset 0 -0.5em 1em rgba(0,20,30,.4), 0 0.6em 1.2em rgba(0,25,35,.5)`,
    filled: `linear-gradient(${mix(one, '#ffffff', 0.55)}, ${one})`,
    badge: '58% 42% 52% 48% / 46% 58% 42% 54%',
    light: `${picture(COLUMNS * WIDE, ROWS * HIGH, net('#ffffff', 0.4))}`,
  }
}
