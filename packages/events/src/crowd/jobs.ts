/*
 * Draws the figures that have a trade, each as a design whose functions return pieces for one
 * frame. Most come from `person`, which draws the same head for all and adds the hat, tool and
 * clothes it is given; the astronaut and the knight wear helmets and bring their own heads. Pieces
 * are painted in list order, so what comes later covers what came before. Parts placed around
 * `face` shift with it, while those with fixed numbers stay where they are.
 */
import { mixColours, shade } from '../colour-mix.ts'
import { type Design, type Drawing, finished } from './design.ts'
import { CYAN, cheeks, eyePair, INK, smile } from './faces.ts'
import { blob, flat, line, lit, oval, type Piece, wire } from './pieces.ts'

const GOLD = '#f7c948'
const STEEL = '#ccd4e3'
const WOOD = '#a8693c'
const WHITE = '#f6f7fb'

type Part = (drawing: Drawing) => Piece[]

/**
 * `hat` and `tool` are required, the other parts are not. Each is called with the drawing of the
 * frame, so it can follow its colour, face and movement.
 */
interface Person {
  skin: string
  hair: string
  hat: Part
  /** On the face, above its mouth and eyes. */
  over?: Part
  front?: Part
  back?: Part
  tool: Part
}

/** Somebody in their working clothes. Their hat and what they hold say what they do. */
function person(colour: string, { skin, hair, hat, over, front, back, tool }: Person): Design {
  // A part that was not given leaves no key behind, because spreading undefined adds nothing.
  return {
    colour,
    hands: skin,
    head: (drawing) => {
      const { face, eyes, bareheaded } = drawing
      // `over` comes after eyes and mouth so that it can cover them, and the hat comes last. For a
      // bareheaded figure hair is drawn in the hat's place.
      return [
        ...lit(50, 50, 56, 42, 21, skin),
        ...cheeks(face, 60, 34, mixColours(skin, '#e8506a', 0.35)),
        ...eyePair({ eyes, x: face, y: 53, apart: 24 }),
        smile(face, 62),
        ...(over?.(drawing) ?? []),
        ...(bareheaded ? [{ d: 'M22 46Q20 27 50 26Q80 27 78 46Q66 36 50 38Q34 36 22 46Z', fill: hair }] : hat(drawing)),
      ]
    },
    ...(front && { front }),
    ...(back && { back }),
    tool,
  }
}

/**
 * Stands at x 78 and is then turned by 9 degrees around (74, 95), close to the hand. By default it
 * reaches from 62 to 106, so its middle is at 84 and its height is 44.
 */
const handle = (fill: string, top = 62, bottom = 106): Piece => ({
  d: blob(78, (top + bottom) / 2, 5.5, bottom - top, 2.7),
  fill,
  at: 'rotate(9 74 95)',
})
/**
 * Ten corners, 36 degrees apart, lie in turn on the full size and on 0.48 of it. The first points
 * straight up, since y grows downwards: `star(51, 25, 6.5)` begins at 51.0 18.5 and goes on to
 * 52.8 22.5.
 */
const star = (x: number, y: number, size: number): string => {
  const points = Array.from({ length: 10 }, (_, index) => {
    const reach = index % 2 === 0 ? size : size * 0.48
    const angle = (index * Math.PI) / 5
    return `${(x + reach * Math.sin(angle)).toFixed(1)} ${(y - reach * Math.cos(angle)).toFixed(1)}`
  })
  return `M${points.join('L')}Z`
}

export const jobs: Record<string, Design> = {
  firefighter: person('#e0453c', {
    skin: '#f2c29b',
    hair: '#7a4a2b',
    // The shadow is flat and so gets no outline across the dome. The brim comes after dome and
    // crest to cover their lower ends, and the badge lies over the brim.
    hat: ({ colour }) => [
      { d: 'M22 40Q22 16 50 14Q78 16 78 40Z', fill: colour },
      flat('M50 14Q78 16 78 40H66Q66 22 50 14Z', shade(colour, -0.2)),
      { d: blob(50, 15, 9, 16, 4), fill: GOLD },
      { d: blob(50, 40, 72, 9, 4.5), fill: shade(colour, -0.12) },
      { d: 'M42 24H58V33Q58 39 50 41Q42 39 42 33Z', fill: GOLD },
    ],
    front: ({ colour }) => [
      flat(blob(50, 91, 36, 6, 1), '#ffe76a'),
      flat(blob(50, 82, 4, 18, 1), shade(colour, -0.35)),
    ],
    tool: () => [handle(WOOD), { d: 'M80 62H87Q95 66 95 77Q87 74 79 76Z', fill: STEEL }],
  }),
  chef: person(WHITE, {
    skin: '#f5cda8',
    hair: '#3a2a22',
    // The moustache is written around `face`, so it stays under the eyes when the face looks
    // ahead.
    over: ({ face }) => [
      flat(
        `M${face} 60Q${face - 8} 55 ${face - 13} 61Q${face - 6} 66 ${face} 62Q${face + 6} 66 ${face + 13} 61Q${face + 8} 55 ${face} 60Z`,
        '#3a2a22',
      ),
    ],
    hat: ({ colour }) => [
      { d: 'M30 38L27 29Q14 25 20 14Q26 6 36 10Q42 2 51 5Q60 2 65 10Q76 6 81 15Q85 25 73 29L70 38Z', fill: colour },
      { d: blob(50, 38, 50, 10, 3), fill: shade(colour, -0.08) },
      line('M41 20V28M59 20V28', shade(colour, -0.22)),
    ],
    front: ({ colour }) => [
      flat('M38 73L50 82L62 73V79L50 87L38 79Z', '#e0453c'),
      ...[44, 56].flatMap((x) => [flat(oval(x, 91, 3.6), shade(colour, -0.5))]),
    ],
    // The handle begins only at 74, where the pan, drawn after it, hides its end.
    tool: () => [
      handle('#6b7287', 74, 106),
      { d: oval(84, 72, 21, 17), fill: '#4b5166' },
      flat(oval(84, 71, 13, 9), '#ffd84a'),
    ],
  }),
  builder: person('#f6b12d', {
    skin: '#a86d47',
    hair: '#2b1d18',
    // The brim follows the face while the dome stays at 50, which turns the helmet towards where
    // the figure looks.
    hat: ({ colour, face }) => [
      { d: 'M25 37Q25 18 50 17Q75 18 75 37Z', fill: colour },
      { d: blob(50, 24, 13, 20, 5), fill: shade(colour, 0.3) },
      { d: blob(face + 4, 38, 62, 7.5, 3.7), fill: shade(colour, -0.15) },
    ],
    // These strips ignore the drawing's colour and look the same on whatever is worn beneath.
    front: () => [flat('M36 74H43V99H36ZM57 74H64V99H57Z', '#e9f2ff'), flat(blob(50, 90, 34, 5, 1), '#e9f2ff')],
    tool: () => [handle(WOOD, 66, 106), { d: blob(84, 66, 24, 12, 3), fill: '#8b93ad' }],
  }),
  astronaut: {
    colour: '#e6eaf6',
    back: ({ colour }) => [{ d: blob(50, 86, 54, 28, 8), fill: shade(colour, -0.35) }],
    // `bareheaded` is not read here: the helmet stays on with another hat as well.
    head: (drawing) => {
      const { face, eyes } = drawing
      // The aerial comes first so that the helmet covers its foot. Glass, skin and hair then lie
      // on each other, and the white gleam goes over the finished face.
      return [
        wire('M72 26L79 15', '#8b93ad', 4),
        { d: oval(80, 13, 9), fill: '#ff5d5d' },
        ...finished(drawing, 50, 46, 68, 54, 27),
        flat(oval(face, 48, 54, 41), '#22304f'),
        flat(oval(face, 50, 47, 33), '#f2c29b'),
        flat(
          `M${face - 24} 48Q${face - 20} 32 ${face} 32Q${face + 20} 32 ${face + 24} 48Q${face} 35 ${face - 24} 48Z`,
          '#7a4a2b',
        ),
        ...eyePair({ eyes, x: face, y: 51, apart: 22, size: 0.9 }),
        smile(face, 60),
        line(`M${face - 20} 42Q${face - 17} 34 ${face - 9} 31`, '#ffffff', 3.4),
      ]
    },
    front: () => [
      flat(blob(50, 87, 19, 13, 3), '#39456b'),
      flat(oval(45, 87, 5), '#ff5d5d'),
      flat(oval(54, 87, 5), CYAN),
    ],
    tool: () => [
      handle(STEEL, 62, 106),
      { d: 'M81 62L97 65L95 77L79 75Z', fill: '#3f7fe8' },
      flat(star(87.5, 69.5, 4), '#ffffff'),
    ],
  },
  pirate: person('#3f5f94', {
    skin: '#efbd92',
    hair: '#3a2a22',
    // The patch sits at `face + 12`, 53, just where `person` puts the right eye, and at 16 by 15
    // it covers the open eye, which is 13 by 15.
    over: ({ face }) => [
      line(`M${face - 24} 42L${face + 24} 50`, INK, 3),
      flat(oval(face + 12, 53, 16, 15), INK),
      flat(
        `M${face - 13} 63Q${face} 73 ${face + 13} 63Q${face + 10} 71 ${face} 71.5Q${face - 10} 71 ${face - 13} 63Z`,
        '#3a2a22',
      ),
    ],
    hat: ({ colour }) => [
      { d: 'M12 38Q14 24 32 22Q42 8 50 8Q58 8 68 22Q86 24 88 38Q70 33 50 42Q30 33 12 38Z', fill: shade(colour, -0.35) },
      line('M17 33Q34 28 50 37Q66 28 83 33', GOLD, 3),
      flat(oval(50, 20, 11, 10), WHITE),
      flat(blob(50, 25, 6, 5, 1), WHITE),
      flat(oval(47.7, 20, 3), INK),
      flat(oval(52.3, 20, 3), INK),
    ],
    front: () => [flat(blob(50, 91, 36, 6, 1), WOOD), flat(blob(50, 91, 9, 8, 1), GOLD)],
    // The guard comes after the blade to cover its lower end, and turns around its own middle.
    tool: () => [
      { d: 'M75 94Q80 74 92 62Q96 80 83 97Z', fill: STEEL },
      { d: blob(78, 95, 16, 6, 3), fill: GOLD, at: 'rotate(25 78 95)' },
    ],
  }),
  wizard: person('#6d53cc', {
    skin: '#f5cda8',
    hair: '#e9ebf3',
    // The beard covers the mouth that `person` has drawn, so a paler one is drawn again on top.
    over: ({ face }) => [
      { d: `M27 58Q${face - 6} 58 ${face} 62Q${face + 6} 58 73 58Q72 76 ${face} 85Q28 76 27 58Z`, fill: '#eef0f7' },
      smile(face, 65, '#9aa2b8', 7),
    ],
    // Only the tip moves with `follow`: at 4 it goes from x 68 to 72, while the rim stays on the
    // head.
    hat: ({ colour, follow }) => [
      { d: `M27 38Q38 27 43 12Q50 2 ${68 + follow} 9Q60 13 62 20Q66 31 73 38Z`, fill: colour },
      { d: oval(50, 38, 76, 11), fill: shade(colour, -0.2) },
      flat(star(51, 25, 6.5), GOLD),
    ],
    tool: () => [handle(WOOD, 66, 108), { d: star(84, 62, 11), fill: GOLD }],
  }),
  knight: {
    colour: '#9db0cc',
    head: (drawing) => {
      const { colour, face, eyes, follow } = drawing
      // The plume sways against `follow`, and its root is hidden by the helmet drawn next. Happy
      // and closed eyes are white because INK lines would vanish in the INK slit.
      return [
        { d: `M46 26Q38 8 ${56 - follow} 7Q${82 - follow} 7 86 30Q74 20 60 27Z`, fill: '#e0453c' },
        ...finished(drawing, 50, 48, 58, 47, 19),
        flat(blob(face, 50, 48, 17, 6), INK),
        ...eyePair({ eyes, x: face, y: 50, apart: 24, size: 0.85, colour: '#ffffff' }),
        { d: blob(face, 37, 52, 8, 4), fill: shade(colour, 0.3) },
        line(`M${face - 8} 63V67M${face} 63V68M${face + 8} 63V67`, shade(colour, -0.5)),
      ]
    },
    front: () => [
      flat('M41 77H59V88Q59 96 50 99Q41 96 41 88Z', '#e0453c'),
      flat('M48 79H52V95H48ZM43 84H57V88H43Z', WHITE),
    ],
    tool: () => [
      { d: 'M78 90L80 62L85 55L89 63L84 91Z', fill: '#eef2fb' },
      { d: blob(80, 91, 19, 6, 3), fill: GOLD, at: 'rotate(8 80 91)' },
    ],
  },
  gardener: person('#4da35a', {
    skin: '#c98d62',
    hair: '#5a3521',
    // The straw keeps its own colour; only the band takes the drawing's.
    hat: ({ colour }) => [
      { d: oval(50, 37, 86, 15), fill: '#f3d489' },
      { d: 'M29 36Q29 15 50 15Q71 15 71 36Q50 42 29 36Z', fill: '#f3d489' },
      flat('M29 30Q50 36 71 30V36Q50 42 29 36Z', colour),
    ],
    front: ({ colour }) => [
      flat('M37 74H43V84H57V74H63V99H37Z', shade(colour, -0.28)),
      flat(blob(50, 91, 14, 8, 2), shade(colour, 0.15)),
    ],
    // Five petals stand 72 degrees apart, 8 away from (83, 68), the first at (83, 60). They form a
    // single path and thus one piece, and the yellow middle is laid over them.
    tool: () => [
      wire('M76 104Q82 90 82 74', '#3f8f4a', 4.5),
      {
        d: [0, 72, 144, 216, 288]
          .map((turn) => oval(83 + 8 * Math.sin((turn * Math.PI) / 180), 68 - 8 * Math.cos((turn * Math.PI) / 180), 10))
          .join(''),
        fill: '#ff8fc0',
      },
      flat(oval(83, 68, 9), GOLD),
    ],
  }),
}
