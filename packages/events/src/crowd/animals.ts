/*
 * Holds the animal characters as data: a base colour for each, and functions that turn one
 * moment's `Drawing` into pieces. The crowd art calls `back`, `head`, `front` and `coiled` and
 * stacks their results, and within a list a later piece lies over an earlier one, so the order of
 * entries is part of the picture. Heads stay centred at 50 while eyes, nose and mouth are placed
 * from `face`, which is how an animal looks aside. Ears, crests and tails turn by shares of
 * `follow`. Colours should come from `drawing.colour` where a member's own choice is to show.
 */
import { shade } from '../colour-mix.ts'
import { type Design, type Drawing, finished } from './design.ts'
import { cheeks, eyePair, INK, smile } from './faces.ts'
import { blob, flat, line, lit, mirrored, moved, oval, type Piece, wire } from './pieces.ts'

const CREAM = '#fff8ee'
const PINK = '#ffb3c8'
const BLACK = '#2b2638'
const BEAK = '#f5a623'

/** Both ears, which follow the head a little late. `left` is drawn around (30, 30). */
const ears = ({ follow }: Drawing, left: readonly Piece[]): Piece[] => [
  ...moved(`rotate(${follow} 30 36)`, left),
  ...moved(`rotate(${follow} 70 36)`, mirrored(left)),
]
/**
 * Swings more than the ears do, about the point where it meets the body: a `follow` of 5 turns an
 * ear by 5 degrees and a tail by 8.
 */
const tail = ({ follow }: Drawing, pieces: readonly Piece[]) => moved(`rotate(${follow * 1.6} 36 98)`, pieces)
const belly = (colour = CREAM) => [flat(oval(50, 89, 21, 18), colour)]
/**
 * The patch comes first, or it would cover the nose and the mouth. All three hang on `face` and so
 * move together when the head turns.
 */
const muzzle = (face: number, colour = CREAM): Piece[] => [
  flat(oval(face, 61, 25, 17), colour),
  flat(oval(face, 56.5, 9, 6.5), INK),
  smile(face, 61.5, INK, 7),
]

/**
 * A wing-like fan to the left of the body. A shade of -0.25 goes a quarter of the way to black, so
 * it stands out from the body in whichever colour the member has.
 */
const feathers = (colour: string): Piece[] => [
  { d: 'M38 92L14 104L17 95L9 94L15 86L34 80Z', fill: shade(colour, -0.25) },
]

export const animals: Record<string, Design> = {
  fox: {
    colour: '#f0813a',
    // Uses the colour of the drawing, not the '#f0813a' above: a member may have chosen another
    // one, and the tail has to match. The cream tip comes second, to lie on the tail.
    back: (drawing) =>
      tail(drawing, [
        { d: 'M38 101C22 106 6 96 9 78C11 68 20 66 24 73C28 80 32 90 42 92Z', fill: shade(drawing.colour, -0.1) },
        flat('M9 82C8 70 19 65 24 73C26 77 21 84 9 82Z', CREAM),
      ]),
    head: (drawing) => {
      // Ears come before the head so that it hides their lower ends. The cream mask is fixed to
      // the head's sides at 20.5 and 79.5, but its middle follows `face`: it stretches when the
      // fox looks aside and never comes off the edge.
      const { colour, face, eyes } = drawing
      return [
        ...ears(drawing, [
          { d: 'M24 42L22 12Q24 7 29 10L48 30Z', fill: colour },
          flat('M22.5 20L22 12Q24 7 29 10L33 14Z', CREAM),
          flat('M29 36L28 22L40 31Z', shade(colour, -0.45)),
        ]),
        ...finished(drawing, 50, 49, 62, 44, 22),
        flat(
          `M20.5 54Q${face - 13} 50 ${face} 60Q${face + 13} 50 79.5 54Q${face + 20} 70 50 70.5Q${face - 20} 70 20.5 54Z`,
          CREAM,
        ),
        ...eyePair({ eyes, x: face, y: 48, apart: 28 }),
        flat(oval(face, 60, 9, 7), INK),
      ]
    },
    front: () => belly(),
  },
  cat: {
    colour: '#8f97b5',
    back: (drawing) => tail(drawing, [wire('M38 100C16 106 10 92 17 82C21 76 15 70 11 74', drawing.colour, 7)]),
    head: (drawing) => {
      const { colour, face, eyes } = drawing
      // Derived from the colour of the moment, so the stripes stay visible on a recoloured cat.
      // They are at fixed places, as are the whiskers; only eyes, nose and mouth move with `face`.
      const stripe = shade(colour, -0.4)
      return [
        ...ears(drawing, [{ d: 'M21 44L19 20Q20 15 25 17L47 29Z', fill: colour }, flat('M26 36L25 23L38 30Z', PINK)]),
        ...finished(drawing, 50, 50, 66, 42, 21),
        line('M50 31V38', stripe),
        line('M42 32L43 37', stripe),
        line('M58 32L57 37', stripe),
        ...eyePair({ eyes, x: face, y: 50, apart: 30 }),
        flat(`M${face - 4} 57H${face + 4}L${face} 61Z`, '#ff7f9f'),
        smile(face - 3.5, 62, INK, 7),
        smile(face + 3.5, 62, INK, 7),
        line('M13 54L22 56M13 63L22 61M87 54L78 56M87 63L78 61', INK),
      ]
    },
    front: () => belly(),
  },
  bunny: {
    colour: '#f1d3e2',
    // Not passed through `tail`: this one keeps still, and it is white for a bunny of any colour.
    back: () => [{ d: oval(30, 97, 17), fill: '#ffffff' }],
    head: (drawing) => {
      const { colour, face, eyes } = drawing
      // Each ear has a tilt of its own, -9 degrees, inside the turn that `ears` adds. The mirrored
      // copy leans the other way, so one drawing serves for both sides.
      return [
        ...ears(drawing, [
          ...moved('rotate(-9 37 34)', [{ d: blob(37, 23, 15, 34), fill: colour }, flat(blob(37, 24, 7, 24), PINK)]),
        ]),
        ...finished(drawing, 50, 52, 56, 39, 19.5),
        ...cheeks(face, 61, 38),
        ...eyePair({ eyes, x: face, y: 51, apart: 26 }),
        flat(oval(face, 58, 6, 4.5), '#e8618c'),
        flat(blob(face, 65, 8, 7, 1.5), '#ffffff'),
        line(`M${face} 61V68`, INK, 1.6),
      ]
    },
    front: () => belly('#ffffff'),
  },
  bear: {
    colour: '#a8693f',
    head: (drawing) => {
      const { colour, face, eyes } = drawing
      // Inner ears and muzzle use the same 0.55 share of white, so they match on a bear of any
      // colour.
      return [
        ...ears(drawing, [{ d: oval(25, 29, 22), fill: colour }, flat(oval(25.5, 30, 11), shade(colour, 0.55))]),
        ...finished(drawing, 50, 49, 62, 45, 22),
        ...eyePair({ eyes, x: face, y: 47, apart: 27, size: 0.85 }),
        ...muzzle(face, shade(colour, 0.55)),
      ]
    },
    front: ({ colour }) => belly(shade(colour, 0.4)),
  },
  panda: {
    colour: '#f6f7fb',
    limbs: BLACK,
    head: (drawing) => {
      const { face, eyes } = drawing
      // Each patch turns about its own centre, by 28 degrees on one side and -28 on the other, so
      // the two slant as mirror images. They have to come before the eyes, which are white here
      // because INK would hardly show on them.
      const patch = (x: number, turn: number) => ({
        ...flat(oval(x, 49, 18, 21), BLACK),
        at: `rotate(${turn} ${x} 49)`,
      })
      return [
        ...ears(drawing, [{ d: oval(25, 29, 21), fill: BLACK }]),
        ...finished(drawing, 50, 49, 63, 45, 22),
        patch(face - 14, 28),
        patch(face + 14, -28),
        ...eyePair({ eyes, x: face, y: 48, apart: 26, size: 0.8, colour: '#ffffff' }),
        flat(oval(face, 58, 8, 6), INK),
        smile(face, 62, INK, 7),
      ]
    },
    // A band across the chest that meets the black arms. It stays black, like `limbs`, when a
    // member picks another colour for the rest.
    front: () => [flat('M32 78Q50 71 68 78V84Q50 78 32 84Z', BLACK)],
  },
  frog: {
    colour: '#6dc04b',
    head: (drawing) => {
      const { colour, face, eyes, follow } = drawing
      // Bumps, head and eyes tilt as one, by half of `follow`; turned one by one, the eyes would
      // slip off their bumps. The bumps are 38 apart, at 31 and 69, and so are the eyes. Cheeks
      // and mouth stay outside the group and do not tilt.
      return [
        ...moved(`rotate(${follow / 2} 50 40)`, [
          { d: oval(31, 30, 25), fill: colour },
          { d: oval(69, 30, 25), fill: colour },
          ...finished(drawing, 50, 52, 68, 38, 19),
          ...eyePair({ eyes, x: face, y: 30, apart: 38, size: 1.1 }),
        ]),
        ...cheeks(face, 57, 48),
        line(`M${face - 17} 54Q${face} 69 ${face + 17} 54`, INK, 3.4),
      ]
    },
    front: () => belly('#eaf7c9'),
  },
  crow: {
    colour: '#555d84',
    hands: '#3c4263',
    // No `front` goes with this design, so the body is left plain.
    back: ({ colour }) => feathers(colour),
    head: (drawing) => {
      const { colour, face, eyes, follow } = drawing
      // The crest is drawn before the head, which hides its root at (50, 32), and it swings half
      // as far again as `follow`. The beak reaches 24 to the right of `face` but only 13 to the
      // left, so the crow looks slightly sideways even when it faces ahead.
      return [
        ...moved(`rotate(${follow * 1.5} 50 30)`, [wire('M50 32C44 18 52 9 60 12C66 15 62 21 57 19', colour, 6)]),
        ...finished(drawing, 50, 49, 58, 46, 23),
        ...eyePair({ eyes, x: face, y: 46, apart: 27, colour: '#ffffff' }),
        {
          d: `M${face - 10} 55Q${face + 4} 49 ${face + 24} 61Q${face + 8} 67 ${face - 9} 65Q${face - 13} 60 ${face - 10} 55Z`,
          fill: BEAK,
        },
        line(`M${face - 8} 60.5H${face + 15}`, '#a8620f', 2.4),
      ]
    },
  },
  snake: {
    colour: '#9cbf3b',
    // Stands in for the legs of a full-grown figure, and a design that has it gets no arms. The
    // right arm's angle lifts the end of the tail instead, so that poses still show: at 90 it
    // counts as 60, which gives 30 degrees less `follow`. The tail comes before the coil, which
    // covers its root.
    coiled: ({ colour, arms, follow }) => [
      ...moved(`rotate(${Math.min(arms[1], 60) / 2 - follow} 70 104)`, [
        wire('M66 107C84 110 92 100 86 88', shade(colour, -0.1), 8),
        { d: oval(86, 83, 10, 13), fill: '#f2d27a' },
      ]),
      ...lit(50, 106, 56, 15, 7.5, shade(colour, -0.12)),
      line('M34 103L39 109M48 103L53 109M62 103L67 109', shade(colour, -0.45)),
    ],
    head: (drawing) => {
      const { face, eyes, follow } = drawing
      // Drawn once and mirrored, but without `ears`: horns are stiff and do not follow late.
      const horn = [{ d: 'M29 36Q20 24 27 12Q38 20 42 31Z', fill: '#ffe7a8' }]
      return [
        ...horn,
        ...mirrored(horn),
        ...moved(`rotate(${follow} ${face} 66)`, [
          wire(`M${face} 64V74L${face - 5} 79M${face} 74L${face + 5} 79`, '#e5486a', 3),
        ]),
        ...finished(drawing, 50, 49, 64, 40, 19),
        ...eyePair({ eyes, x: face, y: 46, apart: 34 }),
        flat(oval(face - 4, 56, 3.2), INK),
        flat(oval(face + 4, 56, 3.2), INK),
        line(`M${face - 15} 60Q${face} 67 ${face + 15} 60`, INK),
      ]
    },
    front: () => [flat(blob(50, 87, 18, 24, 8), '#f6efb4'), line('M43 83H57M43 90H57', '#cfc377', 2.6)],
  },
  owl: {
    colour: '#a17650',
    back: ({ colour }) => feathers(colour),
    head: (drawing) => {
      const { colour, face, eyes } = drawing
      // Discs 27 wide, 13 to either side of `face`, overlap by 1 in the middle and leave no gap.
      // The beak is drawn last and covers the place where they meet.
      const disc = (x: number) => flat(oval(x, 48, 27, 29), '#f7e6c8')
      return [
        ...ears(drawing, [{ d: 'M22 44Q13 24 17 12Q34 16 48 28Z', fill: shade(colour, -0.2) }]),
        ...finished(drawing, 50, 49, 60, 46, 21),
        disc(face - 13),
        disc(face + 13),
        ...eyePair({ eyes, x: face, y: 48, apart: 26, size: 1.15 }),
        { d: `M${face - 5} 55H${face + 5}L${face} 65Z`, fill: BEAK },
      ]
    },
    front: () => [...belly('#f7e6c8'), line('M43 85L46 88L49 85M51 85L54 88L57 85M47 92L50 95L53 92', '#b98b5e', 2.6)],
  },
  macaw: {
    colour: '#e23f3f',
    limbs: '#2f78d8',
    hands: '#ffd24a',
    // Blue and yellow stay as they are whatever colour the member has; only body, head and crest
    // take that on.
    back: (drawing) =>
      tail(drawing, [
        { d: 'M36 84L8 112L20 113L42 100Z', fill: '#2f78d8' },
        flat('M34 90L16 110L22 110L40 98Z', '#ffd24a'),
      ]),
    head: (drawing) => {
      const { colour, face, eyes, follow } = drawing
      // The two pale patches differ on purpose of the view: 23 wide at 11 to the left, 21 wide at
      // 13 to the right, in keeping with a beak that points right.
      return [
        ...moved(`rotate(${follow * 1.5} 50 30)`, [
          {
            d: 'M40 32Q28 20 33 10Q43 13 47 22Q48 9 59 7Q62 17 56 24Q66 17 73 22Q70 32 60 34Z',
            fill: shade(colour, -0.1),
          },
        ]),
        ...finished(drawing, 50, 49, 56, 46, 23),
        flat(oval(face - 11, 48, 23, 23), CREAM),
        flat(oval(face + 13, 48, 21, 23), CREAM),
        ...eyePair({ eyes, x: face, y: 46, apart: 27, size: 0.9 }),
        {
          d: `M${face - 9} 52Q${face + 3} 44 ${face + 14} 54Q${face + 17} 66 ${face + 7} 74Q${face + 6} 66 ${face - 7} 65Q${face - 12} 58 ${face - 9} 52Z`,
          fill: '#4a4458',
        },
        line(`M${face - 4} 54Q${face + 3} 50 ${face + 8} 56`, '#8d86a3', 2.8),
      ]
    },
    front: () => [flat(oval(50, 90, 19, 15), '#ffd24a')],
  },
  dog: {
    colour: '#dda768',
    back: (drawing) => tail(drawing, [wire('M36 98Q20 98 16 82', drawing.colour, 8)]),
    head: (drawing) => {
      const { colour, face, eyes } = drawing
      // Here the ears come last, since they hang down over the sides of the head. The tongue goes
      // before the muzzle, which hides its upper part, and the one pale patch goes before the
      // eyes, or it would cover the right one.
      return [
        ...finished(drawing, 50, 49, 58, 46, 22),
        flat(oval(face + 14, 46, 22, 24), shade(colour, 0.6)),
        ...eyePair({ eyes, x: face, y: 46, apart: 27 }),
        flat(blob(face, 68, 8, 9, 4), '#ff6f8f'),
        ...muzzle(face),
        ...ears(drawing, [{ d: 'M33 27Q15 24 11 44Q9 62 19 64Q27 62 27 46Q28 36 35 31Z', fill: shade(colour, -0.22) }]),
      ]
    },
    front: () => belly(),
  },
  tobbin: {
    colour: '#ffc6d3',
    back: (drawing) =>
      tail(drawing, [{ d: 'M40 102Q18 112 9 92Q18 92 22 84Q30 92 42 90Z', fill: shade(drawing.colour, -0.12) }]),
    head: (drawing) => {
      const { face, eyes } = drawing
      // Three strands on one side become six through the mirrored copy. They sway with `follow`
      // like ears, and the head drawn after them hides their inner ends.
      return [
        ...ears(drawing, [
          wire('M26 38Q17 33 14 22', '#ff7fa8', 7),
          wire('M23 47Q13 46 7 38', '#ff7fa8', 7),
          wire('M23 56Q14 60 7 57', '#ff7fa8', 7),
        ]),
        ...finished(drawing, 50, 50, 62, 40, 20),
        ...cheeks(face, 58, 42, '#ff9dbb'),
        ...eyePair({ eyes, x: face, y: 49, apart: 36, size: 0.8 }),
        line(`M${face - 10} 56Q${face} 64 ${face + 10} 56`, INK),
      ]
    },
    front: () => belly('#fff1f4'),
  },
}
