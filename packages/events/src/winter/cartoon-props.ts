/*
 * Draws six winter props as SVG text in the flat, inked manner: presents, cocoa, cookies, a candy
 * cane, a lantern and a penguin. Each exported function puts its shapes together as one string and
 * hands it to art.svg with the size of its view box. Later shapes cover earlier ones, so the order
 * inside a string is the order of depth. Gradients and masks have to be asked of art before
 * art.svg runs, because that call writes out the definitions gathered so far.
 */
import { shade } from '../colour-mix.ts'
import { bow, GOLD, holly, ink, outline, RED, SNOW, thin } from './cartoon.ts'
import { at, type Drawing, place } from './drawing.ts'
import { CANE } from './polished-props.ts'

/**
 * The lid stands 6 units out on both sides and takes 22% of the height. A box at 150, 120 of 150
 * by 130 gets a lid from x 144, 162 wide and 28.6 high. Its ribbon starts 4 above the box and is 4
 * longer, so that both end at y 250.
 */
function present(x: number, y: number, width: number, height: number, colour: string, ribbon: string): string {
  const middle = x + width / 2
  return `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="6" fill="${colour}" ${outline}/><rect x="${x - 6}" y="${y - 4}" width="${width + 12}" height="${at(0.22 * height)}" rx="5" fill="${shade(colour, 0.12)}" ${outline}/><rect x="${middle - 8}" y="${y - 4}" width="16" height="${height + 4}" fill="${ribbon}" ${thin}/><path d="M${x + 9} ${at(y + 0.34 * height)}v${at(0.34 * height)}" stroke="#fff" stroke-opacity=".5" stroke-width="5" stroke-linecap="round"/>${bow(middle, y - 8, width / 150, ribbon)}`
}

export function presents(art: Drawing): string {
  // From back to front: the red box overlaps the blue one between x 150 and 170, and the low green
  // one stands before both.
  return art.svg(
    320,
    260,
    present(150, 120, 150, 130, '#3f8fe0', GOLD) +
      present(20, 90, 150, 160, RED, SNOW) +
      present(95, 175, 120, 80, '#43b86a', RED),
  )
}

export function cocoa(art: Drawing): string {
  // Negative delays of 0, 0.8 and 1.6 seconds start each wisp at another point of the same
  // animation, so they don't rise in step.
  const steam = [110, 136, 162].map(
    (x, number) =>
      `<path class="wkSteam" style="animation-delay:${at(-0.8 * number)}s" d="M${x} 70C${x - 16} 54 ${x + 16} 42 ${x} 28 ${x - 6} 22 ${x} 18 ${x + 2} 14" fill="none" stroke="#fff" stroke-width="7" stroke-linecap="round" opacity=".7"/>`,
  )
  // These are centres; half of the 22 by 18 size is taken off below to get each corner.
  const marshmallows = (
    [
      [110, 92],
      [140, 86],
      [168, 94],
      [126, 100],
      [154, 101],
    ] as const
  ).map(([x, y]) => `<rect x="${x - 11}" y="${y - 9}" width="22" height="18" rx="5" fill="#fff6ef" ${thin}/>`)
  // Stroked twice along one path: ink 26 wide, then red 16 wide, which leaves 5 units of ink on
  // either side. The mug is painted afterwards and hides the open ends.
  const handle = 'M210 110C262 104 262 184 206 186'
  return art.svg(
    280,
    260,
    `${steam.join('')}<path d="${handle}" fill="none" stroke="${ink}" stroke-width="26" stroke-linecap="round"/><path d="${handle}" fill="none" stroke="${RED}" stroke-width="16" stroke-linecap="round"/>
    <path d="M60 96L71 226Q73 246 92 246H190Q209 246 211 226L222 96z" fill="${RED}" ${outline}/><path d="M78 122L86 214" stroke="#fff" stroke-opacity=".55" stroke-width="8" stroke-linecap="round"/>
    <ellipse cx="141" cy="96" rx="81" ry="18" fill="#6b3a22" ${outline}/>${marshmallows.join('')}
    <g fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity=".9"><path d="M141 140v44M119 162h44M125 146l32 32M157 146l-32 32"/></g><path d="M141 148l8 14-8 14-8-14z" fill="#fff"/>`,
  )
}

function cookie(x: number, y: number, r: number): string {
  // Places are fractions of the radius, so the chips keep their pattern at any size. With a radius
  // of 34 the first lies at -13.6, -10.2 and is 4.08 in radius.
  const chips = [
    [-0.4, -0.3],
    [0.3, -0.1],
    [-0.1, 0.35],
    [0.4, 0.4],
  ].map(([left, top]) => `<circle cx="${at(left! * r)}" cy="${at(top! * r)}" r="${at(0.12 * r)}" fill="#5b3420"/>`)
  return place(
    x,
    y,
    1,
    0,
    `<circle r="${r}" fill="#d79a52" ${outline}/>${chips.join('')}<path d="M${at(-0.65 * r)} ${at(-0.35 * r)}Q${at(-0.4 * r)} ${at(-0.75 * r)} ${at(0.1 * r)} ${at(-0.72 * r)}" fill="none" stroke="#fff" stroke-opacity=".6" stroke-width="4" stroke-linecap="round"/>`,
  )
}

export function cookies(art: Drawing): string {
  // The outline is symmetrical about x 0 and has no head; a circle painted over its top adds that.
  // The group's translate then sets the middle at x 176.
  const body =
    'M-14-20C-26-18-38-24-46-17-54-8-48 7-36 6-28 6-24 4-20 5-20 18-28 30-34 42-38 52-28 60-18 55-9 48-4 36 0 28 4 36 9 48 18 55 28 60 38 52 34 42 28 30 20 18 20 5 24 4 28 6 36 6 48 7 54-8 46-17 38-24 26-18 14-20z'
  // Four separate zigzags, in two mirrored pairs, for the ends of the arms and legs.
  const icing = 'M-42-14l4 6-4 5M42-14l-4 6 4 5M-33 40l6-2 2 6 6-2M33 40l-6-2-2 6-6-2'
  return art.svg(
    340,
    250,
    `<ellipse cx="170" cy="190" rx="160" ry="44" fill="#eef3f8" ${outline}/><ellipse cx="170" cy="184" rx="118" ry="28" fill="none" stroke="#c7d3e0" stroke-width="5"/>${cookie(92, 168, 34)}${cookie(250, 170, 32)}
    <g transform="translate(176 120)"><path d="${body}" fill="#c9803f" ${outline}/><circle cy="-40" r="22" fill="#c9803f" ${outline}/><path d="M-8-40h.1M8-40h.1" stroke="${ink}" stroke-width="6" stroke-linecap="round"/><g fill="none" stroke="#fff" stroke-width="3" stroke-linecap="round" stroke-linejoin="round"><path d="M-8-32q8 8 16 0"/><path d="${icing}"/></g><circle cy="-4" r="4" fill="#e3404b"/><circle cy="10" r="4" fill="#43b86a"/></g>`,
  )
}

export function candyCane(art: Drawing): string {
  // Ink, body and mask all follow the same centre line and differ in colour and width alone: 38
  // under 30 leaves an edge of 4.
  const stroke = (colour: string, width: number) =>
    `<path d="${CANE}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round"/>`
  // White parts of a mask let the stripes through, so they end exactly at the cane's edge. The
  // mask's region has to cover the whole view box, or the cane's stripes would be cut off.
  const mask = art.mask('cane', stroke('#fff', 30), { x: 0, y: 0, width: 200, height: 260 })
  // The stripes start at x -350 and run to 534, far beyond the picture, because they are turned by
  // 30 degrees about its middle. The corners lie 164 units from there, so x from -64 to 264 must
  // be filled.
  const stripes = Array.from(
    { length: 30 },
    (_, number) => `<rect x="${number * 30 - 350}" y="-50" width="14" height="360"/>`,
  )
  return art.svg(
    200,
    260,
    `${stroke(ink, 38)}${stroke('#fbfbff', 30)}<g mask="${mask}"><g fill="${RED}" transform="rotate(30 100 130)">${stripes.join('')}</g></g><path d="M53 226V72" stroke="#fff" stroke-opacity=".75" stroke-width="5" stroke-linecap="round"/>${holly(72, 96, 0.9)}`,
  )
}

export function lantern(art: Drawing): string {
  // The last stop is fully transparent, so the circle shows no rim.
  const glow = art.radial('glow', [
    [0, '#fff2b8', 1],
    [0.45, '#ffc861', 0.55],
    [1, '#ff9a2e', 0],
  ])
  const wood = '#3a2d26'
  // The glow lies at the back and the snow covers the roof's upper edge, with the holly on top.
  return art.svg(
    180,
    270,
    `<circle class="wkGlow" cx="90" cy="150" r="88" fill="${glow}" opacity=".55"/><path d="M60 54V40C60 13 120 13 120 40V54" fill="none" stroke="${ink}" stroke-width="7"/>
    <rect x="56" y="74" width="68" height="120" rx="6" fill="#ffd57a" ${outline}/><path d="M90 136C100 150 104 156 102 162 99 170 81 170 78 162 76 156 80 150 90 136z" fill="#fff6d0"/><path d="M90 76v116M58 134h64" stroke="${ink}" stroke-width="5"/><path d="M66 86v34" stroke="#fff" stroke-opacity=".7" stroke-width="5" stroke-linecap="round"/>
    <path d="M48 52H132L120 74H60z" fill="${wood}" ${outline}/><path d="M46 194H134L124 220H56z" fill="${wood}" ${outline}/>
    <path d="M44 54C44 40 60 42 68 35 80 26 104 28 112 36 120 42 136 41 136 54 136 64 126 62 122 57 114 68 108 64 104 58 96 62 84 62 78 58 72 68 64 66 60 58 54 64 44 62 44 54z" fill="${SNOW}" ${thin}/>${holly(90, 56, 0.7)}`,
  )
}

export function penguin(art: Drawing): string {
  // The pupil has its own x because both eyes look inwards: 80 has its pupil at 83, 140 at 137.
  // The glint is 2 to the right in both, as from one light.
  const eye = (x: number, pupil: number) =>
    `<ellipse cx="${x}" cy="128" rx="13" ry="15" fill="#fff" ${thin}/><circle cx="${pupil}" cy="131" r="7" fill="${ink}"/><circle cx="${pupil + 2}" cy="128" r="2.5" fill="#fff"/>`
  // The cap's tail is split round its dome: the ink stroke goes beneath and the red one above, so
  // that no outline cuts the tail off from the cap. The white ball and brim come last and hide the
  // loose ends.
  return art.svg(
    220,
    260,
    `<g fill="#f5a23a" ${thin}><ellipse cx="80" cy="246" rx="22" ry="9"/><ellipse cx="140" cy="246" rx="22" ry="9"/></g>
    <ellipse cx="110" cy="160" rx="78" ry="88" fill="#24304a" ${outline}/><ellipse cx="110" cy="176" rx="54" ry="66" fill="#f6f8ff" ${outline}/>
    <g fill="#ff9fb0" opacity=".7"><ellipse cx="66" cy="156" rx="10" ry="6"/><ellipse cx="154" cy="156" rx="10" ry="6"/></g>
    ${eye(80, 83)}${eye(140, 137)}<path d="M98 146H122L110 162z" fill="#f5a23a" ${thin}/>
    <path d="M126 192H150V236H126z" fill="${RED}" ${outline}/><path d="M54 178C84 194 136 194 166 178L164 196C138 210 82 210 56 196z" fill="${RED}" ${outline}/>
    <path d="M150 72C180 70 192 84 196 104" fill="none" stroke="${ink}" stroke-width="24" stroke-linecap="round"/><path d="M48 100C48 44 172 44 172 100z" fill="${RED}" ${outline}/><path d="M156 78C180 76 192 88 196 104" fill="none" stroke="${RED}" stroke-width="16" stroke-linecap="round"/><path d="M70 80C78 68 92 64 104 64" fill="none" stroke="#fff" stroke-opacity=".5" stroke-width="5" stroke-linecap="round"/>
    <circle cx="198" cy="110" r="14" fill="#fff" ${thin}/><rect x="42" y="88" width="136" height="20" rx="10" fill="#fff" ${thin}/>`,
  )
}
