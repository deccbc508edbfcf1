/*
 * Draws the robots, most of them through `robot`, which puts ears, head, face and a lamp on the
 * chest together from a few measures. What tells them apart is the part on top, drawn behind the
 * head and swaying with it, and sometimes a part in front. The joypad is a design of its own,
 * because its head is no rounded box, but it shares the lamp.
 */
import { shade } from '../colour-mix.ts'
import { type Design, type Drawing, finished } from './design.ts'
import { CYAN, cheeks, eyePair, INK, smile } from './faces.ts'
import { blob, flat, lit, mirrored, moved, oval, type Piece, wire } from './pieces.ts'

const GOLD = '#ffd86b'
const SCREEN = '#1b2236'
const STEEL = '#8b93ad'

type Part = (drawing: Drawing) => Piece[]

/**
 * Sizes are those of the head alone, whose middle stays at (50, 48). `screen` replaces the whole
 * face, eyes and mouth included.
 */
interface RobotHead {
  width?: number
  height?: number
  radius?: number
  /** What tells it from the others. It stands behind the head, and moves a little. */
  top: Part
  /** The part of it in front of the head. */
  over?: Part
  screen?: Part
}

/**
 * The usual face: the dark glass moves along with the eyes and mouth that lie on it.
 */
const screen: Part = ({ face, eyes }) => [
  flat(blob(face, 51, 45, 29, 14), SCREEN),
  ...eyePair({ eyes, x: face, y: 49, apart: 20, lamp: true }),
  smile(face, 58, CYAN, 7),
]

const lamp = () => [flat(oval(50, 86, 11), SCREEN), flat(oval(50, 86, 6), CYAN)]

function robot(colour: string, head: RobotHead): Design {
  // The option is renamed to `face` so that its default can mean the `screen` function above and
  // not itself.
  const { width = 60, height = 46, radius = 21, top, over, screen: face = screen } = head
  return {
    colour,
    robot: true,
    front: lamp,
    // The top turns by `follow` degrees around (50, 30), near the crown. The ears are centred on
    // the sides of the head, at 20 and 80 for a width of 60, and the head drawn next hides their
    // inner halves.
    head: (drawing) => [
      ...moved(`rotate(${drawing.follow} 50 30)`, top(drawing)),
      ...[50 - width / 2, 50 + width / 2].flatMap((x) => lit(x, 50, 9, 18, 4, shade(drawing.colour, -0.25))),
      ...finished(drawing, 50, 48, width, height, radius),
      ...face(drawing),
      ...(over?.(drawing) ?? []),
    ],
  }
}

/**
 * The foot is at y 29 whatever the height, and the upper end at 25 less the height: 15 for a
 * height of 10. The foot thus ends up behind the head.
 */
const stalk = (x = 50, height = 12): Piece => ({ d: blob(x, 27 - height / 2, 5, height + 4, 2), fill: STEEL })

/**
 * A darker shape with a lighter, flat one on it gives the edge. The wire comes first so that its
 * lower end is hidden, and it does not turn with `follow`.
 */
const joypad: Part = ({ colour, face, eyes }) => [
  wire('M50 28C50 16 60 20 58 9', '#5a6078', 5),
  {
    d: 'M24 26H76Q88 27 91 42L95 62Q96 73 87 72Q80 71 74 64H26Q20 71 13 72Q4 73 5 62L9 42Q12 27 24 26Z',
    fill: shade(colour, -0.2),
  },
  flat('M25 29H73Q83 30 86 42L89 58Q80 60 72 59H28Q18 62 11 60L13 42Q16 30 25 29Z', colour),
  flat(blob(22, 42, 15, 5.5, 1.5), '#4a4f5e'),
  flat(blob(22, 42, 5.5, 15, 1.5), '#4a4f5e'),
  ...(
    [
      [78, 36, '#4fc45a'],
      [84, 42, '#f08a3c'],
      [78, 48, '#3aa6e8'],
      [72, 42, '#b05ad6'],
    ] as const
  ).map(([x, y, button]) => flat(oval(x, y, 6), button)),
  ...eyePair({ eyes, x: face - 1, y: 42, apart: 18, size: 0.85 }),
  smile(face - 1, 53, INK, 7),
  ...cheeks(face - 1, 53, 30),
  ...[17, 83].flatMap((x) => [flat(oval(x, 62, 11), '#b04377'), flat(oval(x, 61, 8), '#f06aa8')]),
]

export const robots: Record<string, Design> = {
  orbit: robot('#5b86f0', {
    radius: 23,
    // The far half of a ring whose near half is in `over`. Both end at (20, 31) and (80, 31), so
    // changing one means changing the other.
    top: () => [wire('M20 31Q20 21 50 21Q80 21 80 31', GOLD, 5)],
    over: () => [wire('M20 31Q22 39 50 39Q78 39 80 31', GOLD, 5), { d: oval(82, 26, 13), fill: '#fff1c4' }],
  }),
  sprout: robot('#dd8d5e', {
    width: 54,
    height: 48,
    radius: 25,
    top: () => [
      stalk(50, 10),
      { d: 'M50 20C50 6 66 4 74 8C74 18 62 24 50 20Z', fill: '#7fd36a' },
      { d: 'M50 20C49 9 38 8 31 12C32 20 41 24 50 20Z', fill: '#62b854' },
    ],
  }),
  ember: robot('#b9474a', {
    top: () => [
      { d: 'M50 6C54 13 67 18 65 32H35C33 22 40 21 41 13C46 15 47 19 47 21C50 17 51 12 50 6Z', fill: '#ffb14a' },
      flat('M51 18C53 22 59 25 57 31H43C42 26 48 25 51 18Z', '#fff0a8'),
    ],
  }),
  nova: robot('#8f6be8', {
    width: 62,
    height: 44,
    radius: 11,
    top: () => [stalk(50, 6), wire(oval(50, 14, 17, 14), GOLD, 5)],
  }),
  atlas: robot('#4c9da6', {
    width: 64,
    height: 46,
    radius: 15,
    top: () => [{ d: blob(50, 25, 26, 13, 4), fill: '#35717c' }],
    // This visor is 74 wide on a head of 64, so it reaches over the ears. It is not flat and
    // therefore has an outline of its own.
    screen: ({ face, eyes, colour }) => [
      { d: blob(50, 46, 74, 21, 8), fill: SCREEN },
      ...eyePair({ eyes, x: face, y: 46, apart: 24, size: 0.95, lamp: true }),
      flat(blob(50, 64, 22, 3.4), shade(colour, -0.45)),
    ],
  }),
  pearl: robot('#f2a9c8', {
    width: 57,
    height: 48,
    radius: 24,
    top: () => [
      wire('M50 28Q49 13 36 13', STEEL, 4.5),
      { d: oval(31, 14, 14), fill: '#fff6fb' },
      flat(oval(29, 11.5, 4.5), '#ffffff'),
    ],
  }),
  volt: robot('#4a5590', {
    height: 44,
    radius: 15,
    top: () => [{ d: 'M54 4L36 21H47L43 33L64 16H53Z', fill: '#ffd84a' }],
  }),
  pixel: robot('#35b0a3', {
    width: 62,
    height: 45,
    radius: 5,
    top: () => [
      { d: blob(36, 19, 11, 11, 1), fill: '#ff7a9c' },
      { d: blob(49, 12, 11, 11, 1), fill: CYAN },
      { d: blob(62, 19, 11, 11, 1), fill: '#ffe16b' },
    ],
  }),
  wisto: robot('#a98ce8', {
    width: 68,
    height: 40,
    radius: 20,
    // Mirroring takes x to 100 - x, so the bulb at 24 appears again at 76.
    top: () => {
      const antenna = [wire('M36 32Q32 22 25 16', STEEL, 4.5), { d: oval(24, 14, 11), fill: '#bff3ff' }]
      return [...antenna, ...mirrored(antenna)]
    },
  }),
  dash: robot('#f0a23c', {
    // The cap has to lie over the head, so it is in `over` and nothing is left for the top. A hat
    // of the viewer's own removes it.
    top: () => [],
    over: ({ bareheaded, face }) =>
      bareheaded
        ? []
        : [
            { d: 'M21 37Q22 14 50 14Q78 14 79 37Z', fill: INK },
            { d: blob(face - 22, 36, 38, 7, 3.5), fill: '#3d2f55' },
            flat(oval(50, 25, 9), '#f0a23c'),
          ],
  }),
  joypad: { colour: '#6f7fd8', robot: true, head: joypad, front: lamp },
}
