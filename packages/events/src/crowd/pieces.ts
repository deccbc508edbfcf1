import { shade } from '../colour-mix.ts'

/** One flat shape of a figure, in units of which a figure is 100 wide. */
export interface Piece {
  d: string
  fill: string
  /** Lies on another piece: no outline of its own. */
  flat?: true
  /** A line of this width in place of an area. */
  line?: number
  /** SVG transforms, from the outside in. */
  at?: string
}

const short = (value: number) => String(Math.round(value * 10) / 10)

/** A rectangle with round corners; without a radius, as round as it can be. */
export function blob(x: number, y: number, width: number, height = width, radius = Infinity): string {
  const r = Math.min(radius, width / 2, height / 2)
  const turn = (toX: number, toY: number) => `A${short(r)} ${short(r)} 0 0 1 ${short(toX)} ${short(toY)}`
  return [
    `M${short(x - width / 2 + r)} ${short(y - height / 2)}H${short(x + width / 2 - r)}`,
    `${turn(x + width / 2, y - height / 2 + r)}V${short(y + height / 2 - r)}`,
    `${turn(x + width / 2 - r, y + height / 2)}H${short(x - width / 2 + r)}`,
    `${turn(x - width / 2, y + height / 2 - r)}V${short(y - height / 2 + r)}`,
    `${turn(x - width / 2 + r, y - height / 2)}Z`,
  ].join('')
}

export function oval(x: number, y: number, width: number, height = width): string {
  const [rx, ry] = [short(width / 2), short(height / 2)]
  return `M${short(x - width / 2)} ${short(y)}a${rx} ${ry} 0 1 1 ${short(width)} 0a${rx} ${ry} 0 1 1 ${short(-width)} 0Z`
}

/** Lies on what is drawn before it. */
export const flat = (d: string, fill: string): Piece => ({ d, fill, flat: true })
export const line = (d: string, fill: string, width = 3): Piece => ({ d, fill, flat: true, line: width })

export const moved = (at: string, pieces: readonly Piece[]): Piece[] =>
  pieces.map((piece) => ({ ...piece, at: piece.at ? `${at} ${piece.at}` : at }))

export const mirrored = (pieces: readonly Piece[]): Piece[] => moved('translate(100 0) scale(-1 1)', pieces)

/** A round body lit from the upper left. */
export function lit(x: number, y: number, width: number, height: number, radius: number, colour: string): Piece[] {
  return [
    { d: blob(x, y, width, height, radius), fill: shade(colour, -0.2) },
    flat(blob(x - width * 0.035, y - height * 0.055, width * 0.92, height * 0.88, radius * 0.92), colour),
  ]
}

/** The edge that catches the light on such a body. */
export function glint(x: number, y: number, width: number, height: number, radius: number, colour: string): Piece {
  const [left, top] = [x - width / 2 + 5, y - height / 2 + 5]
  const far = Math.max(6, radius * 0.75)
  return line(`M${left} ${top + far}Q${left + 0.5} ${top + 0.5} ${left + far} ${top}`, colour, 3.2)
}

/** A line that is a part of the figure itself, such as a ring or a thin tail. */
export const wire = (d: string, fill: string, width: number): Piece => ({ d, fill, line: width })

const place = ({ at }: Piece) => (at ? ` transform="${at}"` : '')

/** The figure with a dark outline and, around that, a thin light one: it stands before snow and before night. */
export function figure(pieces: readonly Piece[], dark: string, glow: string): string {
  const solid = pieces.filter((piece) => !piece.flat)
  const around = (colour: string, width: number, opacity = 1) => {
    const drawn = solid.map((piece) =>
      piece.line
        ? `<path d="${piece.d}" fill="none" stroke-width="${piece.line + width}"${place(piece)}/>`
        : `<path d="${piece.d}"${place(piece)}/>`,
    )
    return `<g fill="${colour}" stroke="${colour}" stroke-width="${width}" opacity="${opacity}">${drawn.join('')}</g>`
  }
  const drawn = pieces.map((piece) => {
    const { d, fill, line: width } = piece
    if (width) {
      const edge = piece.flat
        ? ''
        : `<path d="${d}" fill="none" stroke="${dark}" stroke-width="${width + 3}"${place(piece)}/>`
      return `${edge}<path d="${d}" fill="none" stroke="${fill}" stroke-width="${width}"${place(piece)}/>`
    }
    const edge = piece.flat ? '' : ` stroke="${dark}" stroke-width="2.4"`
    return `<path d="${d}" fill="${fill}"${edge}${place(piece)}/>`
  })
  const halo = glow ? around(glow, 20, 0.22) + around(glow, 15, 0.4) : ''
  return `${halo}${around('#fffdf6', 10.4)}${around(dark, 7.4)}${drawn.join('')}`
}
