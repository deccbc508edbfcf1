/*
 * Draws the figures that sit on a widget's frame and lists them by collection. Each drawing
 * function returns SVG markup and asks the drawing it is given for any gradients; figure wraps the
 * result in an element whose class names the kind and, where there are several, which one it is.
 * Bands are bare elements without a picture. The caller picks a collection by its key, calls the
 * function it finds and appends the elements in their order.
 */
import { element } from '../element.ts'
import { MAPLE_LEAF } from '../stream-looks/autumn-glow.ts'
import { createDrawing, type Drawing, down } from '../winter/drawing.ts'
import { type GlassTone, glassBauble, snowFill } from '../winter/polished.ts'

/**
 * What sits on a widget's frame in each animated collection, beside what the design draws into the frame itself. The style
 * sheet says where, by the figure's class.
 */

function figure(name: string, width: number, height: number, draw: (art: Drawing) => string): HTMLElement {
  const art = createDrawing()
  const root = element('i', { class: name })
  // The markup is an argument, so draw runs before svg does, and the gradients that it asks for
  // are known when the picture is put together.
  root.innerHTML = art.svg(width, height, draw(art))
  return root
}

function pumpkin(art: Drawing): string {
  // The centre lies up and to the left, at 0.4 and 0.3, so the skin is brightest where the pale
  // streak is drawn and darkens towards the lower right.
  const skin = art.radial(
    'pumpkin',
    [
      [0, '#ffb049'],
      [0.35, '#ee8b2d'],
      [0.65, '#c45716'],
      [1, '#873512'],
    ],
    { cx: 0.4, cy: 0.3, r: 0.75 },
  )
  const candle = art.radial('candle', [
    [0, '#fffbd0'],
    [0.8, '#ffd95c'],
    [1, '#ffb02e'],
  ])
  // One path holds eyes, nose and mouth, and it is drawn twice: dark and 1.5 higher, then
  // candle-lit and 0.5 lower. The 2 units between them show as a dark upper edge, like the
  // thickness of the shell. The face has a group of its own, apart from the skin.
  const face =
    'M34 52L50 62 32 66zM86 52L70 62 88 66zM60 64L66 74H54zM30 78Q60 92 90 78 86 96 74 96L70 90 64 97 56 97 50 90 46 96Q34 96 30 78z'
  return `<path d="M58 32C54 20 60 8 76 8 68 14 68 24 70 32z" fill="#568344" stroke="#283e21" stroke-width="2"/><ellipse cx="60" cy="100" rx="44" ry="5" fill="#431b16" opacity=".35"/><ellipse cx="60" cy="65" rx="53" ry="36" fill="${skin}" stroke="#4c2319" stroke-width="3"/><path d="M42 33C30 48 30 82 42 97M78 33C90 48 90 82 78 97M60 30V100" fill="none" stroke="#743317" stroke-width="3" opacity=".6"/><path d="M20 48Q26 38 38 36" fill="none" stroke="#ffd08b" stroke-width="5" stroke-linecap="round" opacity=".5"/><g class="face"><path d="${face}" fill="#2a0f08" transform="translate(0 -1.5)"/><path d="${face}" fill="${candle}" transform="translate(0 .5)"/></g>`
}

/**
 * The outline is mirrored about x = 60, the middle of its box of 120, so a point moved on one wing
 * needs its twin moved too: 42 46 on the left answers to 78 46 on the right.
 */
const bat = () =>
  '<path d="M60 20L54 8 52 18C40 12 20 8 2 14 14 20 16 30 18 42 26 34 36 36 42 46 48 40 54 42 60 54 66 42 72 40 78 46 84 36 94 34 102 42 104 30 106 20 118 14 100 8 80 12 68 18L66 8z" fill="#1d1226" stroke="#a36bc6" stroke-width="3.5" stroke-linejoin="round"/><path d="M54 24l4 2M66 24l-4 2" stroke="#ffc774" stroke-width="2.5" stroke-linecap="round"/>'

function ghost(art: Drawing): string {
  // The third value of a stop is its opacity: the veil is nearly solid in the middle and thins to
  // 0.35 at the rim, where the page shows through.
  const veil = art.radial(
    'ghost',
    [
      [0, '#fcf7ff', 0.97],
      [0.7, '#e3d6f3', 0.85],
      [1, '#bca9db', 0.35],
    ],
    { cx: 0.45, cy: 0.35, r: 0.75 },
  )
  return `<path d="M40 4C64 4 74 24 74 48 74 66 78 84 74 94 66 98 62 86 54 90 48 94 46 98 38 94 32 88 28 90 20 95 12 98 6 92 6 84 8 70 6 60 6 48 6 24 16 4 40 4z" fill="${veil}" stroke="#cbb8e6" stroke-width="1.5"/><g fill="#261b3c"><ellipse cx="30" cy="40" rx="5" ry="8"/><ellipse cx="50" cy="40" rx="5" ry="8"/><ellipse cx="40" cy="58" rx="6" ry="8"/></g>`
}

/**
 * Mirrored about x = 50. The control points at -4 lie above the box, but the curves only rise to
 * about 4.5, so nothing is cut off.
 */
const eyes = () =>
  '<g fill="#d596ff"><path d="M4 14Q20-4 42 12 22 24 4 14z"/><path d="M96 14Q80-4 58 12 78 24 96 14z"/></g><g fill="#251330"><ellipse cx="24" cy="11" rx="2.6" ry="7"/><ellipse cx="76" cy="11" rx="2.6" ry="7"/></g>'

/**
 * Takes the tone first and returns the function that figure expects. The thread starts at the very
 * top of the box, so no gap shows above it.
 */
const hanging = (tone: GlassTone) => (art: Drawing) =>
  `<path d="M30 0V34" stroke="#d8c58e" stroke-width="2"/>${glassBauble(art, 30, 62, 24, tone)}`

/** Snow that has settled on a corner. */
function snowHeap(art: Drawing): string {
  // Drawn twice from the one path, first in blue and 3 lower as a shadow, so a change to the
  // outline reaches both.
  const heap =
    'M2 34C2 24 14 22 22 16 34 4 52 6 62 12 76 4 96 10 104 18 122 16 142 24 158 32 150 38 140 32 132 36 128 46 118 46 114 37 100 34 92 38 84 36 80 52 66 52 62 37 50 34 42 38 34 37 30 46 20 46 18 38 10 40 2 40 2 34z'
  return `<path d="${heap}" fill="#7ea3c2" opacity=".55" transform="translate(0 3)"/><path d="${heap}" fill="${snowFill(art)}"/>`
}

/**
 * The colours come first, so that five leaves can share one shape. They run from light at one end
 * of the gradient to dark at the other.
 */
const maple = (light: string, dark: string) => (art: Drawing) => {
  const skin = art.linear(
    'leaf',
    [
      [0, light],
      [1, dark],
    ],
    down,
  )
  // The order matters: the leaf covers the upper end of the stalk, and the veins lie on top of the
  // leaf. Stalk and middle vein both meet at 50 70, a place that fits the shape of MAPLE_LEAF and
  // has to move along with it.
  return `<path d="M50 70C51 82 54 90 60 97" fill="none" stroke="#6d3113" stroke-width="4" stroke-linecap="round"/><path d="${MAPLE_LEAF}" fill="${skin}" stroke="#5a260d" stroke-width="2" stroke-linejoin="round"/><path d="M50 72V20M50 66L24 38M50 66L76 38M50 70L20 58M50 70L80 58" fill="none" stroke="#fff0c2" stroke-opacity=".45" stroke-width="2" stroke-linecap="round"/>`
}

/** Five to twelve. */
function clock(art: Drawing): string {
  const rim = art.linear('rim', [
    [0, '#7d5518'],
    [0.35, '#fff1bd'],
    [0.6, '#c8943a'],
    [1, '#6a4412'],
  ])
  // One mark every 30 degrees, turned about the centre: index 0 stands at the top and index 3, at
  // 90 degrees, on the right.
  const hours = Array.from({ length: 12 }, (_, hour) => `<path d="M50 17v6" transform="rotate(${hour * 30} 50 50)"/>`)
  // The long hand goes 17 left and 26 up, about 33 degrees before the top and so close to the
  // eleven; the short one is just short of the twelve. The long hand alone carries a class.
  return `<circle cx="50" cy="50" r="46" fill="${rim}"/><circle cx="50" cy="50" r="38" fill="#12121a"/><g stroke="#f4dfa0" stroke-width="3">${hours.join('')}</g><g stroke="#fff6d8" stroke-linecap="round"><path d="M50 50L46 30" stroke-width="5"/><path class="minutes" d="M50 50L33 24" stroke-width="3"/></g><circle cx="50" cy="50" r="4" fill="#f4dfa0"/>`
}

const star = () =>
  '<path d="M20 0C21.5 14 26 18.5 40 20 26 21.5 21.5 26 20 40 18.5 26 14 21.5 0 20 14 18.5 18.5 14 20 0z" fill="#fff3c4"/>'

/**
 * An empty element: all that it shows has to come from the style sheet.
 */
const band = (name: string) => element('i', { class: name })

/**
 * These are functions because an element can only be in one place, so every host needs figures of
 * its own. The key 'midnight-halloween' has to stay, since collections without an entry here fall
 * back to it.
 */
export const decorations: Readonly<Record<string, () => HTMLElement[]>> = {
  'midnight-halloween': () => [
    band('qivSpookyFog'),
    figure('qivPumpkin left', 120, 108, pumpkin),
    figure('qivPumpkin right', 120, 108, pumpkin),
    figure('qivBat one', 120, 56, bat),
    figure('qivBat two', 120, 56, bat),
    figure('qivGhost', 80, 100, ghost),
    figure('qivEyes', 100, 24, eyes),
  ],
  'winter-lights': () => [
    figure('qivHeap left', 160, 52, snowHeap),
    figure('qivHeap right', 160, 52, snowHeap),
    figure('qivBauble left', 60, 90, hanging('red')),
    figure('qivBauble right', 60, 90, hanging('gold')),
  ],
  'autumn-glow': () => [
    band('qivHarvest'),
    figure('qivLeaf one', 100, 100, maple('#ffb347', '#c8461a')),
    figure('qivLeaf two', 100, 100, maple('#f2d06b', '#c98a1f')),
    figure('qivLeaf three', 100, 100, maple('#f07a3c', '#8f2314')),
    figure('qivLeaf four', 100, 100, maple('#ffc45e', '#d9651f')),
    figure('qivLeaf falls', 100, 100, maple('#f59a45', '#b23a18')),
  ],
  'new-year': () => [
    band('qivGoldEdge'),
    figure('qivClock', 100, 100, clock),
    ...['one', 'two', 'three'].map((name) => figure(`qivTwinkle ${name}`, 40, 40, star)),
  ],
}
