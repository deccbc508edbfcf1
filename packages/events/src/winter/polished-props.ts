/*
 * Draws the presents, cocoa, cookies, candy cane, lantern and penguin with shaded surfaces instead
 * of ink lines. Each exported function first registers its gradients and masks with art, which
 * returns references to fill or stroke with, then joins the shapes from back to front and passes
 * them to art.svg. That call has to come last, as it writes out the definitions; those made while
 * its own arguments are put together still count. Where chance is used, the function sets the seed
 * first, so speckles and crumbs come out alike each time. The cane's path is exported, and the
 * inked cane follows it too.
 */
import { shade } from '../colour-mix.ts'
import { at, type Drawing, down, place } from './drawing.ts'
import { contact, hollySprig, satinBow, snowFill } from './polished.ts'

/**
 * Fractions of the painted shape's own box, so one gradient fits shapes of any size.
 */
const across = { x1: 0, y1: 0, x2: 1, y2: 0 }

/**
 * The position and size are those of the front face; the top and the right side reach beyond them.
 */
interface Present {
  /**
   * Part of the gradients' names, so it has to differ between boxes of one drawing. With a shared
   * name the later box would replace the earlier one's paper on all three faces.
   */
  name: string
  x: number
  y: number
  width: number
  height: number
  paper: string
  ribbon: string
}

/** A wrapped box, seen from a little above and from the left. */
function present(art: Drawing, { name, x, y, width, height, paper, ribbon }: Present): string {
  // How far the top and side recede. A box of 132 by 120 at 158, 128 leans 26.4 to the right and
  // rises 16.8, so it reaches x 316.4 and y 111.2.
  const lean = 0.2 * width
  const rise = 0.14 * height
  // Three gradients from one paper colour set the faces apart: the amounts run from 0.35 to 0.12
  // on top, 0.08 to -0.3 in front and -0.35 to -0.55 at the side, without overlapping.
  const front = art.linear(
    `front${name}`,
    [
      [0, shade(paper, 0.08)],
      [1, shade(paper, -0.3)],
    ],
    down,
  )
  const side = art.linear(
    `side${name}`,
    [
      [0, shade(paper, -0.35)],
      [1, shade(paper, -0.55)],
    ],
    down,
  )
  const top = art.linear(
    `top${name}`,
    [
      [0, shade(paper, 0.35)],
      [1, shade(paper, 0.12)],
    ],
    { x1: 0, y1: 1, x2: 1, y2: 0 },
  )
  // Named after the ribbon's colour and not the box, because the stops depend on nothing else;
  // boxes with equal ribbons can share it.
  const band = art.linear(
    `band${ribbon}`,
    [
      [0, shade(ribbon, -0.35)],
      [0.4, ribbon],
      [0.55, shade(ribbon, 0.35)],
      [0.7, ribbon],
      [1, shade(ribbon, -0.35)],
    ],
    across,
  )
  const wide = 0.13 * width
  // Centres the ribbon: with a width of 132 it is 17.16 wide and starts 57.42 from the left edge.
  const left = x + (width - wide) / 2
  const right = x + width
  // Side and top are slanted shapes that share their edges with the front, and each piece of
  // ribbon follows its face. The bow sits at 0.6 of the width because the top face's middle is
  // half the width plus half the lean, 0.5 + 0.1. Likewise 0.07 of the height is half the rise;
  // the last 2 units lift it a little.
  return `<path d="M${at(right)} ${y}l${at(lean)} ${at(-rise)}v${height}l${at(-lean)} ${at(rise)}z" fill="${side}"/>
    <path d="M${at(right)} ${at(y + 0.42 * height)}l${at(lean)} ${at(-rise)}v${at(wide)}l${at(-lean)} ${at(rise)}z" fill="${shade(ribbon, -0.4)}"/>
    <path d="M${x} ${y}l${at(lean)} ${at(-rise)}h${width}l${at(-lean)} ${at(rise)}z" fill="${top}"/>
    <path d="M${at(left)} ${y}l${at(lean)} ${at(-rise)}h${at(wide)}l${at(-lean)} ${at(rise)}z" fill="${shade(ribbon, 0.25)}"/>
    <rect x="${x}" y="${y}" width="${width}" height="${height}" fill="${front}"/>
    <rect x="${x}" y="${y}" width="${width}" height="${at(0.2 * height)}" fill="${shade(paper, 0.02)}" opacity=".55"/>
    <rect x="${x}" y="${at(y + 0.2 * height)}" width="${width}" height="${at(0.05 * height)}" opacity=".18"/>
    <rect x="${at(left)}" y="${y}" width="${at(wide)}" height="${height}" fill="${band}"/>
    <path d="M${x} ${y + height - 1.5}h${width}" stroke="#000" stroke-opacity=".25" stroke-width="3"/>
    ${satinBow(art, x + 0.6 * width, y - 0.07 * height - 2, width / 165, ribbon)}`
}

export function presents(art: Drawing): string {
  // Listed from back to front: the small box comes last and covers parts of the other two.
  const boxes: Present[] = [
    { name: 'R', x: 158, y: 128, width: 132, height: 120, paper: '#26385a', ribbon: '#e9dfc9' },
    { name: 'L', x: 22, y: 104, width: 140, height: 146, paper: '#b08657', ribbon: '#8f1d2b' },
    { name: 'F', x: 102, y: 186, width: 108, height: 64, paper: '#1d5540', ribbon: '#c6a253' },
  ]
  return art.svg(320, 260, contact(art, 165, 250, 160, 14) + boxes.map((box) => present(art, box)).join(''))
}

/**
 * The opening runs from x 60 to 222 at y 96. The rim's ellipse is centred on 141 with a radius of
 * 81 to meet both corners, so they have to change together.
 */
const MUG = 'M60 96L71 226Q73 246 92 246H190Q209 246 211 226L222 96z'

export function cocoa(art: Drawing): string {
  // Set in the drawing's own units, so all the wisps fade out towards the same height, y 10,
  // however long each one is.
  const vapour = art.linear(
    'steam',
    [
      [0, '#fff', 0],
      [0.45, '#fff', 0.2],
      [1, '#fff', 0.32],
    ],
    { gradientUnits: 'userSpaceOnUse', x1: 0, y1: 10, x2: 0, y2: 84 },
  )
  // Each wisp is one path drawn twice, broad and faint beneath narrow and clearer: a width of 9
  // gives strokes of 19.8 and 6.3. The negative delays start them at different points of the
  // animation.
  const wisps = (
    [
      ['M118 82C104 66 134 54 118 38 108 27 128 20 124 12', 9, 0],
      ['M146 84C160 68 134 56 148 42 158 32 142 24 150 16', 6, -1.3],
      ['M168 82C160 74 176 64 170 52', 5, -2.6],
    ] as const
  ).map(
    ([path, width, delay]) =>
      `<g class="wkSteam" style="animation-delay:${delay}s" fill="none" stroke="${vapour}" stroke-linecap="round"><path d="${path}" stroke-width="${at(2.2 * width)}" opacity=".45"/><path d="${path}" stroke-width="${at(0.7 * width)}" opacity=".8"/></g>`,
  )
  // The lightest stop lies left of the middle, which makes the flat mug look round and lit from
  // the left.
  const glaze = art.linear(
    'glaze',
    [
      [0, '#a99b86'],
      [0.18, '#efe7da'],
      [0.34, '#fbf8f2'],
      [0.62, '#e9e0d1'],
      [1, '#9a8c76'],
    ],
    across,
  )
  const handle = art.linear(
    'handle',
    [
      [0, '#f6f0e6'],
      [1, '#a3957f'],
    ],
    down,
  )
  const drink = art.radial('cocoa', [
    [0, '#7a4a30'],
    [0.6, '#4b2918'],
    [1, '#2a150b'],
  ])
  const puff = art.linear(
    'marshmallow',
    [
      [0, '#fffdf8'],
      [0.7, '#f1e6d6'],
      [1, '#d9c3a5'],
    ],
    down,
  )
  // Has to come before the speckles, which take three numbers each in the order x, y, radius.
  // Another call to random among them would move all that follow.
  art.seed(31)
  const speckles = Array.from({ length: 26 }, () => {
    // x stays from 84 to 202 and y from 118 to 234, which keeps the dots on the mug's body.
    const [x, y, r] = [84 + 118 * art.random(), 118 + 116 * art.random(), 0.6 + 0.9 * art.random()]
    return `<circle cx="${at(x)}" cy="${at(y)}" r="${at(r)}"/>`
  })
  // Each entry is a centre and a turn in degrees. The shading is turned along with its
  // marshmallow, since the fill follows the shape's own coordinates.
  const marshmallows = (
    [
      [112, 95, -8],
      [138, 92, 6],
      [164, 97, -4],
      [126, 101, 12],
    ] as const
  ).map(([x, y, turn]) =>
    place(
      x,
      y,
      1,
      turn,
      `<rect x="-10" y="-7.5" width="20" height="15" rx="5" fill="${puff}"/><rect x="-4.5" y="-5.5" width="9" height="3" rx="1.5" fill="#fff" opacity=".8"/>`,
    ),
  )
  // The handle goes before the mug, which hides its ends. The drink's ellipse is 8 narrower on
  // each side than the light one beneath, and that difference is the visible rim.
  return art.svg(
    280,
    260,
    `${wisps.join('')}${contact(art, 146, 246, 104, 11)}
    <path d="M214 118C254 112 256 180 208 186" fill="none" stroke="${handle}" stroke-width="18" stroke-linecap="round"/><path d="M218 114C244 114 248 146 238 164" fill="none" stroke="#fff" stroke-opacity=".35" stroke-width="3" stroke-linecap="round"/>
    <path d="${MUG}" fill="${glaze}"/><g fill="#5b4a37" opacity=".28">${speckles.join('')}</g>
    <path d="M66 168H216L214.5 186H67.5z" fill="#8f1d2b" opacity=".85"/><path d="M66.5 172H215.5" stroke="#fff" stroke-opacity=".12"/>
    <path d="M78 116L88 222" stroke="#fff" stroke-opacity=".45" stroke-width="7" stroke-linecap="round"/>
    <ellipse cx="141" cy="96" rx="81" ry="17" fill="#f6f1e8"/><ellipse cx="141" cy="98" rx="73" ry="12.5" fill="${drink}"/>
    <path d="M178 103q14-2 22-5" fill="none" stroke="#fff" stroke-opacity=".3" stroke-width="2" stroke-linecap="round"/>${marshmallows.join('')}`,
  )
}

/**
 * Symmetrical about x 0 and without a head, which a circle adds in the same fill.
 */
const GINGERBREAD =
  'M-13-22C-24-20-38-25-45-18-52-10-48 4-37 4-29 4-22 1-18 3-18 16-27 29-33 40-37 50-27 58-18 53-9 46-4 34 0 26 4 34 9 46 18 53 27 58 37 50 33 40 27 29 18 16 18 3 22 1 29 4 37 4 48 4 52-10 45-18 38-25 24-20 13-22z'

export function cookies(art: Drawing): string {
  const china = art.radial(
    'china',
    [
      [0, '#ffffff'],
      [0.75, '#eef2f5'],
      [1, '#b9c3cc'],
    ],
    { cx: 0.5, cy: 0.4, r: 0.6 },
  )
  const baked = art.radial(
    'baked',
    [
      [0, '#e0a865'],
      [0.65, '#b9773c'],
      [1, '#7a4620'],
    ],
    { cx: 0.45, cy: 0.4, r: 0.62 },
  )
  // Drawing units let body and head share one run from y -60 to 55. Measured by each shape's box,
  // it would start afresh in both, and the join would show.
  const ginger = art.linear(
    'ginger',
    [
      [0, '#c6834a'],
      [1, '#86501f'],
    ],
    { gradientUnits: 'userSpaceOnUse', x1: 0, y1: -60, x2: 0, y2: 55 },
  )
  // Both cookies go on taking numbers from this one sequence, so their chips differ, and swapping
  // the two calls would change both.
  art.seed(17)
  const cookie = (x: number, y: number, r: number) => {
    const chips = Array.from({ length: 7 }, (_, number) => {
      // One in the middle and the others round it, so that they never lie in a heap.
      const angle = (number + 0.5 * art.random()) * (Math.PI / 3)
      // Six chips lie 60 degrees apart, each moved on by up to 30, at 0.5 to 0.7 of the radius.
      // The seventh takes no number for its distance.
      const far = number === 6 ? 0 : r * (0.5 + 0.2 * art.random())
      const size = 0.14 * r
      // The chip's path is about two units wide, so the size serves as its scale: 4.76 for a
      // radius of 34. Even the farthest corner stays inside the cookie.
      return place(
        Math.cos(angle) * far,
        Math.sin(angle) * far,
        size,
        art.random() * 90,
        '<path d="M-1-.8L.9-1 1 .9-.8 1z" fill="#3a2013"/>',
      )
    })
    return `<g transform="translate(${x} ${y})"><ellipse cy="${at(r * 0.86)}" rx="${at(r * 0.9)}" ry="${at(r * 0.2)}" fill="#3a2a1c" opacity=".22"/><circle r="${r}" fill="${baked}"/>${chips.join('')}<path d="M${at(-0.7 * r)} ${at(-0.45 * r)}Q0 ${at(-1.1 * r)} ${at(0.7 * r)} ${at(-0.45 * r)}" fill="none" stroke="#fff3dc" stroke-opacity=".25" stroke-width="3" stroke-linecap="round"/></g>`
  }
  const icing = 'M-9-35q9 8 18 0M-45-12q3 8 9 10M45-12q-3 8-9 10M-35 36q8 1 13 7M35 36q-8 1-13 7'
  const man = `<g transform="translate(176 118)">${contact(art, 0, 58, 44, 6, 0.6)}<path d="${GINGERBREAD}" fill="${ginger}"/><circle cy="-40" r="21" fill="${ginger}"/><path d="M-14-52q14-12 28 0" fill="none" stroke="#fff3dc" stroke-opacity=".25" stroke-width="3" stroke-linecap="round"/><g fill="#fbf6ee"><circle cx="-7.5" cy="-43" r="2.4"/><circle cx="7.5" cy="-43" r="2.4"/></g><path d="${icing}" fill="none" stroke="#fbf6ee" stroke-width="2.2" stroke-linecap="round"/><circle cy="-6" r="3" fill="#8f1d2b"/><circle cy="8" r="3" fill="#1d5540"/></g>`
  // The plate comes first, then the cookies, and the gingerbread man stands in front.
  return art.svg(
    340,
    250,
    `${contact(art, 170, 200, 168, 20, 0.7)}<ellipse cx="170" cy="190" rx="160" ry="44" fill="${china}"/><ellipse cx="170" cy="186" rx="116" ry="28" fill="none" stroke="#c8d2dc" stroke-width="3" opacity=".8"/>${cookie(92, 166, 34)}${cookie(250, 170, 32)}${man}`,
  )
}

/**
 * Just the centre line; the stroke's width gives the cane its body. At 30 wide the stem covers x
 * from 45 to 75. Highlights, shade and holly have fixed places and don't follow if it is changed.
 */
export const CANE = 'M60 240V70C60 10 140 10 140 70V84'

export function candyCane(art: Drawing): string {
  // Every 30 units hold a stripe of 12, a gap of 5, a thin stripe of 3 and a gap of 10. They begin
  // far outside the picture so that it's still filled once they are turned.
  const stripes = Array.from({ length: 30 }, (_, number) => {
    const x = number * 30 - 350
    return `<rect x="${x}" y="-50" width="12" height="360"/><rect x="${x + 17}" y="-50" width="3" height="360" opacity=".75"/>`
  })
  // It must have the same width as the body, or the stripes would stop short of its edge or spill
  // over.
  const shape = `<path d="${CANE}" fill="none" stroke="#fff" stroke-width="30" stroke-linecap="round"/>`
  const mask = art.mask('cane', shape, { x: 0, y: 0, width: 200, height: 260 })
  // The dark stroke lies inside the masked group, moved 9 to the right: on the stem it covers x 63
  // to 75 and ends at the cane's edge. In the bend the mask cuts off whatever reaches beyond.
  return art.svg(
    200,
    260,
    `${contact(art, 64, 252, 34, 6, 0.6)}<path d="${CANE}" fill="none" stroke="#f6f0e6" stroke-width="30" stroke-linecap="round"/>
    <g mask="${mask}"><g fill="#ad1f2d" transform="rotate(30 100 130)">${stripes.join('')}</g><path d="${CANE}" transform="translate(9 3)" fill="none" stroke="#3a0a10" stroke-opacity=".28" stroke-width="12"/></g>
    <path d="M52 232V70C52 44 66 28 84 24" fill="none" stroke="#fff" stroke-opacity=".6" stroke-width="5" stroke-linecap="round"/>${hollySprig(art, 70, 96, 0.85, -20)}`,
  )
}

export function lantern(art: Drawing): string {
  const glow = art.radial('glow', [
    [0, '#ffe2a6', 0.9],
    [0.35, '#ffbe62', 0.4],
    [1, '#ff9a2e', 0],
  ])
  // Fixed to x 48 to 132, the width of the base, so that handle, posts, roof and base catch the
  // light at the same place.
  const iron = art.linear(
    'iron',
    [
      [0, '#1c1814'],
      [0.4, '#5a4b3c'],
      [0.6, '#3a3129'],
      [1, '#14110e'],
    ],
    { gradientUnits: 'userSpaceOnUse', x1: 48, y1: 0, x2: 132, y2: 0 },
  )
  // The bright centre lies 0.62 down the pane, at about y 148, to look lit by the candle.
  const pane = art.radial(
    'pane',
    [
      [0, '#fff2c8'],
      [0.35, '#ffc56a'],
      [1, '#9a5a22'],
    ],
    { cx: 0.5, cy: 0.62, r: 0.7 },
  )
  const wax = art.linear(
    'wax',
    [
      [0, '#d8ccb6'],
      [0.4, '#fbf5ea'],
      [1, '#c4b69c'],
    ],
    across,
  )
  // The last stop is transparent, so the flame's edge melts into the pane.
  const flame = art.radial(
    'flame',
    [
      [0, '#ffffff'],
      [0.35, '#fff0b0'],
      [0.75, '#ffb347'],
      [1, '#ff8a1e', 0],
    ],
    { cx: 0.5, cy: 0.7, r: 0.6 },
  )
  // The pane lies behind the candle and flame, with the posts in front. The roof and base then
  // cover the posts' ends, and the snow covers the roof.
  return art.svg(
    180,
    270,
    `${contact(art, 90, 226, 54, 6, 0.7)}<circle class="wkGlow" cx="90" cy="146" r="88" fill="${glow}" opacity=".55"/>
    <path d="M66 54V44C66 20 114 20 114 44V54" fill="none" stroke="${iron}" stroke-width="5"/><circle cx="90" cy="22" r="5" fill="none" stroke="#3a3129" stroke-width="3"/>
    <rect x="60" y="74" width="60" height="120" fill="${pane}" opacity=".92"/><path d="M70 80L84 188M106 80l6 60" stroke="#fff" stroke-opacity=".2" stroke-width="3"/>
    <rect x="82" y="138" width="16" height="44" rx="3" fill="${wax}"/><rect x="74" y="180" width="32" height="6" rx="3" fill="#6b4a28"/><path d="M90 140v-6" stroke="#2a1a10" stroke-width="2"/>
    <path d="M90 106C99 120 102 127 99 133 96 140 84 140 81 133 78 127 81 120 90 106z" fill="${flame}"/>
    <path d="M58 74V194M122 74V194" stroke="${iron}" stroke-width="5"/><path d="M58 134h10M112 134h10M90 74v6M90 188v6" stroke="#2b241d" stroke-width="3.5"/>
    <path d="M50 54H130L120 74H60z" fill="${iron}"/><path d="M48 194H132L124 216H56z" fill="${iron}"/><path d="M52 199H128" stroke="#8a7560" stroke-opacity=".5" stroke-width="2"/>
    <path d="M46 56C46 44 58 42 64 37 74 28 92 28 102 33 112 37 134 42 134 55 134 62 126 60 122 57 116 54 114 66 107 62 100 56 96 58 90 59 82 60 80 68 74 63 68 57 64 58 58 60 52 62 46 62 46 56z" fill="${snowFill(art)}"/>${hollySprig(art, 90, 60, 0.62)}`,
  )
}

export function penguin(art: Drawing): string {
  // Set on a group, but measured by each shape inside it: body and flippers each get their own
  // highlight. The right flipper is mirrored as a whole, its light included.
  const back = art.radial(
    'back',
    [
      [0, '#4a5b75'],
      [0.45, '#222c3d'],
      [1, '#0b0f17'],
    ],
    { cx: 0.35, cy: 0.25, r: 0.85 },
  )
  const belly = art.radial(
    'belly',
    [
      [0, '#ffffff'],
      [0.6, '#eef1f5'],
      [1, '#b7c1cc'],
    ],
    { cx: 0.45, cy: 0.35, r: 0.7 },
  )
  const knit = art.linear(
    'knit',
    [
      [0, '#b8394a'],
      [0.5, '#8f1d2b'],
      [1, '#5c0f1b'],
    ],
    down,
  )
  const wool = art.linear(
    'wool',
    [
      [0, '#f6f1e7'],
      [1, '#c9bfae'],
    ],
    down,
  )
  // Stops at 0.55 and 0.56 make an almost sharp edge between the dark upper part and the orange
  // lower one.
  const beak = art.linear(
    'beak',
    [
      [0, '#2a2a2e'],
      [0.55, '#2a2a2e'],
      [0.56, '#d1843c'],
      [1, '#9c5420'],
    ],
    down,
  )
  const feet = art.linear(
    'feet',
    [
      [0, '#d88d43'],
      [1, '#93531f'],
    ],
    down,
  )
  // The rings stand 19 to either side of the middle, x 110. The glints are both moved to the
  // right, not mirrored, as from one light.
  const eye = (x: number) =>
    `<circle cx="${x}" cy="96" r="6" fill="none" stroke="#eef1f4" stroke-width="1.6"/><circle cx="${x}" cy="96" r="3.9" fill="#07090d"/><circle cx="${x + 1.4}" cy="94.4" r="1.4" fill="#fff"/>`
  // The left one; the matrix below turns each x into 220 - x, so 57 becomes 163 on the right.
  const flipper = 'M57 122C42 138 31 172 33 200 35 210 45 206 50 195 58 172 63 148 64 126z'
  // Attributes for the dashed lines on the scarf, written once for both of its parts.
  const ribs = 'fill="none" stroke="#000" stroke-opacity=".22" stroke-dasharray="2 3.5"'
  // Six tufts, 60 degrees apart, on a circle of 10 round the pompom's centre at 110, 22. With a
  // radius of 3.4 they reach 0.4 past its edge and break the smooth outline.
  const bobbles = Array.from({ length: 6 }, (_, number) => {
    const angle = (number * Math.PI) / 3
    return `<circle cx="${at(110 + 10 * Math.cos(angle))}" cy="${at(22 + 10 * Math.sin(angle))}" r="3.4"/>`
  })
  // The scarf's hanging end comes before the part round the neck, which covers its top. In the
  // same way the brim hides the cap's lower edge, and the pompom is painted last.
  return art.svg(
    220,
    260,
    `${contact(art, 110, 249, 72, 9)}<g fill="${feet}"><ellipse cx="82" cy="244" rx="20" ry="7"/><ellipse cx="138" cy="244" rx="20" ry="7"/></g>
    <g fill="${back}"><path d="${flipper}"/><path d="${flipper}" transform="matrix(-1 0 0 1 220 0)"/>
    <path d="M110 30C142 30 157 62 163 104 172 144 182 192 168 220 156 242 132 246 110 246 88 246 64 242 52 220 38 192 48 144 57 104 63 62 78 30 110 30z"/></g>
    <path d="M110 118C140 118 153 150 156 186 157 220 138 242 110 242 82 242 63 220 64 186 67 150 80 118 110 118z" fill="${belly}"/>
    <path d="M66 84C60 130 50 170 52 204" fill="none" stroke="#fff" stroke-opacity=".08" stroke-width="6" stroke-linecap="round"/>
    ${eye(91)}${eye(129)}<path d="M101 104Q110 100 119 104 117 114 110 121 103 114 101 104z" fill="${beak}"/><path d="M104 106q6-3 12 0" fill="none" stroke="#fff" stroke-opacity=".25"/>
    <path d="M122 150H146L144 206H124z" fill="${knit}"/><path d="M129 152v52M135 152v52M141 152v52" ${ribs}/><path d="M126 206v9M131.5 206v10M137 206v10M142 206v9" stroke="#8f1d2b" stroke-width="2.4" stroke-linecap="round"/>
    <path d="M56 136C80 146 140 146 164 132L163 150C140 165 80 165 57 152z" fill="${knit}"/><path d="M58 142C84 152 138 151 162 139M58 148C84 159 138 158 162 146" ${ribs}/>
    <path d="M66 62C66 22 154 22 154 62z" fill="${wool}"/><path d="M70 46C84 38 136 38 150 46" fill="none" stroke="#8f1d2b" stroke-opacity=".8" stroke-width="5"/>
    <path d="M62 60C84 52 136 52 158 60V70C136 78 84 78 62 70z" fill="${knit}"/><path d="M72 57v15M82 55v19M92 54v21M102 54v21M112 54v21M122 54v21M132 55v19M142 56v17M150 58v14" stroke="#000" stroke-opacity=".22" stroke-width="1.5"/>
    <circle cx="110" cy="22" r="13" fill="${wool}"/><g fill="#f6f1e7">${bobbles.join('')}</g>`,
  )
}
