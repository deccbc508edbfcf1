import { shade } from '../colour-mix.ts'
import { glint, line, lit, type Piece } from './pieces.ts'
import type { Stance } from './rig.ts'
import type { TavrinFinish } from './tavrin-looks.ts'

/** What a design draws with: the viewer's colour or its own, and how it stands in this frame. */
export interface Drawing extends Stance {
  colour: string
  /** Where the face is, since it looks ahead while walking. */
  face: number
  /** A hat of the viewer's own takes the place of the design's. */
  bareheaded: boolean
  finish?: TavrinFinish | undefined
}

/** How much light each finish throws back; the usual one lies between matte and polished. */
const lights: Readonly<Record<TavrinFinish, number>> = { matte: 0, polished: 0.75, metal: 0.9 }

/** A head or body of the figure's own colour and finish. */
export function finished(
  { colour, finish }: Drawing,
  x: number,
  y: number,
  width: number,
  height: number,
  radius: number,
): Piece[] {
  const light = finish ? lights[finish] : 0.5
  const right = x + width / 2 - 6
  return [
    ...lit(x, y, width, height, radius, finish === 'metal' ? shade(colour, -0.08) : colour),
    ...(light > 0 ? [glint(x, y, width, height, radius, shade(colour, light))] : []),
    ...(finish === 'metal'
      ? [
          line(
            `M${right} ${y + height * 0.1}Q${right} ${y + height / 2 - 6} ${right - 8} ${y + height / 2 - 5}`,
            shade(colour, 0.6),
            3,
          ),
        ]
      : []),
  ]
}

/** Everything is drawn where it is on a figure that stands: head around (50, 48), body around (50, 86), hand at (69, 95). */
export interface Design {
  colour: string
  head(drawing: Drawing): Piece[]
  /** Behind everything: a tail, a bag. */
  back?(drawing: Drawing): Piece[]
  /** On the body. */
  front?(drawing: Drawing): Piece[]
  /** In the right hand, which it follows. */
  tool?(drawing: Drawing): Piece[]
  /** Arms and legs of another colour than the body. */
  limbs?: string
  hands?: string
  /** What it stands on in place of legs; it has no arms either. */
  coiled?(drawing: Drawing): Piece[]
  /** Its glasses are light. */
  robot?: true
}
