/*
 * Draws the look in which dark stone and ice share one frame, as SVG strings that go into style
 * sheet values. The frame is built from ribs, lines of three points across its width; neighbouring
 * ribs span quads, which are split into triangles and coloured by a rough light. The icon gets a
 * similar, simpler grid of triangles, clipped to its shape. Every irregularity comes from
 * generators with fixed seeds, so the same paint gives the same strings, and an added or removed
 * draw changes all that is drawn after it.
 */
import { emblem, fade, lineThrough, mix, type Point, readable, ring, seeded } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

const WIDE = 640
const HIGH = 260
/**
 * The drawing carries no size of its own, so these numbers have to go with it wherever it is
 * turned into a picture.
 */
export const fireIceSize = { width: WIDE, height: HIGH }
/** How thick the frame is. */
const THICK = 34
/** About as long is one piece of it. */
const PIECE = 27

/** The frame's outside, its ridge and its inside, at one place along it. */
type Rib = readonly [Point, Point, Point]
/**
 * The ridge, a rib's middle point, decides for the whole rib, so no facet is half stone and half
 * ice.
 */
const isIce = ([, [x]]: Rib) => x > WIDE / 2

/** All around the frame, clockwise, and nowhere quite even. */
function ribs(): Rib[] {
  const random = seeded(31)
  const off = (most: number) => (random() - 0.5) * 2 * most
  // One side, from just past its first corner to the diagonal of its second. `place` turns a
  // distance along the side and a depth into a point, so the same code serves all four sides.
  function side(length: number, place: (along: number, deep: number) => Point): Rib[] {
    const count = Math.round((length - 2 * THICK) / PIECE)
    const pieces = Array.from({ length: count + 1 }, (_, index): Rib => {
      const atCorner = index === 0 || index === count
      // Pieces of the upper side are 572 / 21, or about 27.2, long. Two neighbours moved by 7
      // towards each other still stand 13 apart, so the inner edge never folds back. The ribs at
      // both ends stay put, to meet the corners.
      const along = THICK + ((length - 2 * THICK) * index) / count + (atCorner ? 0 : off(7))
      return [
        place(along + off(3), 4 + off(4)),
        place(along + off(9), THICK / 2 + off(5)),
        place(along, THICK - 1 + off(2)),
      ]
    })
    // Depth equals what is left of the side, which puts the three points on the corner's diagonal:
    // on the upper side (636, 4), (623, 17) and (606, 34). The next side then starts 34 past the
    // corner.
    const corner = [length - 4, length - THICK / 2, length - THICK].map((along) => place(along, length - along))
    return [...pieces, corner as unknown as Rib]
  }
  return [
    ...side(WIDE, (along, deep) => [along, deep]),
    ...side(HIGH, (along, deep) => [WIDE - deep, along]),
    ...side(WIDE, (along, deep) => [WIDE - along, HIGH - deep]),
    ...side(HIGH, (along, deep) => [deep, HIGH - along]),
  ]
}

/** How much light falls on a facet, from above and a little from the left: from 0 to 1. */
function lightOn(points: readonly Point[], inner: boolean): number {
  // The middle of the facet, as an average of its points, tells which side of the frame it belongs
  // to.
  const [x, y] = [0, 1].map((axis) => points.reduce((sum, point) => sum + point[axis]!, 0) / points.length) as [
    number,
    number,
  ]
  const upward = y < THICK ? 0.34 : y > HIGH - THICK ? -0.34 : 0
  const leftward = x < THICK ? 0.16 : x > WIDE - THICK ? -0.16 : 0
  // The inner half slopes the other way, so its light is reversed: on the upper side 0.84 outside
  // becomes 0.16 inside. In the upper left corner the two shares add up to 1 and 0.
  return 0.5 + (upward + leftward) * (inner ? -1 : 1)
}

const basalt = (light: number) => mix('#060508', '#7d7a80', light ** 1.6 * 0.8)
/**
 * Below 0.55 the colour rises from a dark blue towards `two`, at most 0.825 of the way. Above it,
 * it goes on to white, and from about 0.96 the share would pass 1, hence the limit.
 */
const frozenLight = (two: string, light: number) =>
  light > 0.55
    ? mix(two, '#ffffff', Math.min(1, 0.3 + (light - 0.55) * 1.7))
    : mix(mix(two, '#04223f', 0.62), two, light * 1.5)

/** Facets of stone on the left and of ice on the right, with heat in the cracks of the stone. */
export function fireIceEdge(one: string, two: string, glow: number): string {
  const random = seeded(8)
  // Only the inner slopes take on heat, and dark facets the most: with a glow of 1, a light of
  // 0.04 gives a share of about 0.27, and full light just 0.06.
  const stone = (light: number, inner: boolean) => mix(basalt(light), one, inner ? 0.06 + glow * 0.22 * (1 - light) : 0)

  const all = ribs()
  const cracks: string[] = []
  const facets = all.flatMap((rib, index) => {
    const [outside, ridge, inside] = rib
    const next = all[(index + 1) % all.length]!
    const frozen = isIce(rib)
    // `at(-1)` closes the circle for the first rib. Where stone and ice change, the whole rib
    // becomes a crack from the outside to the inside. Other cracks need stone on both ribs, as
    // they may lead to the next ridge.
    if (frozen !== isIce(all.at(index - 1)!)) cracks.push(lineThrough(rib))
    else if (!frozen && !isIce(next) && random() > 0.4) {
      // Beside the panel they run along the frame, which can be pressed very low.
      const across = random() > 0.5 ? [inside, ridge, next[1]] : [inside, ridge, outside]
      cracks.push(lineThrough(ridge[0] < THICK ? [ridge, next[1]] : across))
    }
    // The four points have to go around the quad in order, since either diagonal may split it. The
    // next rib's points are the very same ones its own facets use, so no gap opens between them.
    const halves = (a: Point, b: Point, c: Point, d: Point, inner: boolean) => {
      const triangles =
        random() > 0.5 ? [[a, b, c] as const, [a, c, d] as const] : [[a, b, d] as const, [b, c, d] as const]
      return triangles.map((points) => {
        const light = Math.min(1, Math.max(0.04, lightOn(points, inner) + (random() - 0.5) * 0.42))
        const colour = frozen ? frozenLight(two, light) : stone(light, inner)
        // The stroke in the facet's own colour covers the hairlines that smoothed edges would
        // leave between neighbours.
        return `<path d="${lineThrough(points)}Z" fill="${colour}" stroke="${colour}"/>`
      })
    }
    return [...halves(outside, next[0], next[1], ridge, false), ...halves(ridge, next[1], next[2], inside, true)]
  })
  // The same cracks three times, from a wide, faint glow to a thin, pale core. The order matters,
  // as later strokes lie on top.
  const heat = [
    [7, fade(one, 0.2 + glow * 0.3)],
    [2.6, one],
    [1, mix(one, '#fff0b8', 0.8)],
  ].map(([width, colour]) => `<path d="${cracks.join('')}" stroke="${colour}" stroke-width="${width}"/>`)
  return `<g stroke-width=".7">${facets.join('')}</g><g fill="none" stroke-linejoin="round" stroke-linecap="round">${heat.join('')}</g>`
}

/** The same stone and ice within an icon, which stands 4.6 times as large in a square of 120. */
function facets(one: string, two: string, icon: string): string {
  const random = seeded(19)
  // Seven by seven points, 18 apart, each moved by -5 to 6. Neighbours in a row thus stay at least
  // 7 apart and keep their order.
  const corners = Array.from({ length: 7 }, (_, row) =>
    Array.from(
      { length: 7 },
      (__, column): Point => [column * 18 + 6 + random() * 11 - 5, row * 18 + 6 + random() * 11 - 5],
    ),
  )
  const shapes = corners.slice(1).flatMap((below, row) =>
    below.slice(1).flatMap((far, column) => {
      // Both `slice(1)` calls shift the index by one, so `row` and `column` name the upper left
      // point of the cell, while `below` and `far` are already one further.
      const [near, right, left] = [corners[row]![column]!, corners[row]![column + 1]!, below[column]!]
      return [
        [near, right, left],
        [right, far, left],
      ].map((points) => {
        const light = 0.25 + random() * 0.6
        const colour = column > 2 ? frozenLight(two, Math.min(1, light + 0.15)) : basalt(light)
        return `<path d="${lineThrough(points as Point[])}Z" fill="${colour}" stroke="${colour}" stroke-width=".7"/>`
      })
    }),
  )
  // The fourth point of each row is the border between columns 2 and 3, where stone turns into
  // ice, so the seam runs exactly along the facets.
  const seam = lineThrough(corners.map((row) => row[3]!))
  // The clip repeats the place `emblem` gives an icon at 4.6: 60 - 12 * 4.6 = 4.8. Change one and
  // the outline no longer fits its filling. The gradient `e` is defined here but used by that
  // outline, which works because both end up in one SVG.
  return `<defs><clipPath id="c"><path d="${icon}" transform="translate(4.8 4.8) scale(4.6)"/></clipPath><linearGradient id="e"><stop offset=".45" stop-color="${one}"/><stop offset=".55" stop-color="#fff"/></linearGradient></defs><g clip-path="url(#c)">${shapes.join('')}<path d="${seam}" fill="none" stroke="${one}" stroke-width="5"/><path d="${seam}" fill="none" stroke="#fff0b8" stroke-width="1.5"/></g>`
}

/** A frame of basalt and ice, which meet in a jagged seam above and below the words. */
export const fireIce: DrawLook = ({ one, two, ground, glow, scale }) => {
  // A ground chosen by the creator replaces both halves, and `between` is then that same colour.
  // Otherwise it is the middle of the two, against which the letters are made readable.
  const rock = ground ?? '#17100d'
  const ice = ground ?? mix(two, '#06131f', 0.84)
  const between = mix(rock, ice, 0.5)
  return {
    letters: "'Oswald Variable'",
    titles: "'Anton'",
    ground: between,
    bothShine: true,
    text: '#ffffff',
    name: mix(one, '#ffffff', 0.62),
    shine: `linear-gradient(97deg, ${readable(mix(one, '#ffffff', 0.35), between, 6)} 10%, ${mix(one, '#ffffff', 0.75)} 49%, ${mix(two, '#ffffff', 0.8)} 51%, ${readable(mix(two, '#ffffff', 0.35), between, 6)} 90%)`,
    panel: `radial-gradient(60% 90% at 0 100%, ${fade(one, 0.12 + glow * 0.4)}, transparent), radial-gradient(60% 90% at 100% 0, ${fade(two, 0.12 + glow * 0.4)}, transparent), linear-gradient(95deg, ${rock} 35%, ${ice} 65%)`,
    ...ring({ ...fireIceSize, slice: 60, outside: 27, scale, drawing: fireIceEdge(one, two, glow) }),
    emblem: (icon) =>
      emblem(
        facets(one, two, icon),
        4.6,
        `<path d="${icon}" fill="none" stroke="url(#e)" stroke-width="1.1" stroke-linejoin="round"/>`,
      ),
    radius: '0',
    shadow: `-0.6em 0 1.4em ${fade(one, glow * 0.6)}, 0.6em 0 1.4em ${fade(two, glow * 0.6)}`,
    filled: `linear-gradient(90deg, ${one}, ${mix(one, '#ffffff', 0.7)} 55%, ${two})`,
    barRadius: '0',
    light: `radial-gradient(50% 90% at 0 100%, ${fade(one, 0.4)}, transparent), radial-gradient(50% 90% at 100% 0, ${fade(two, 0.35)}, transparent)`,
  }
}
