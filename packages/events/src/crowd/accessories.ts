/*
 * Builds the pieces for what a member wears on its head. `accessoryOn` looks the accessory up in
 * one table of drawing functions and gives an empty list for none, so the caller can spread the
 * result over a finished head. The cap's brim and the glasses shift with `face`; headphones and
 * crown stay where they are.
 */
import { INK } from './faces.ts'
import { blob, flat, line, oval, type Piece, wire } from './pieces.ts'
import type { TavrinAccessory } from './tavrin-looks.ts'

const worn: Record<Exclude<TavrinAccessory, 'none'>, (face: number, robot: boolean) => Piece[]> = {
  cap: (face) => [
    { d: 'M24 38Q24 16 50 15Q76 16 76 38Z', fill: '#3b5bd6' },
    { d: blob(face + 13, 37, 44, 7, 3.5), fill: '#2b44a8' },
    flat(oval(50, 16, 7, 5), '#2b44a8'),
  ],
  headphones: () => [
    wire('M19 48Q19 18 50 18Q81 18 81 48', INK, 4),
    ...[18, 82].flatMap((x): Piece[] => [
      { d: blob(x, 50, 12, 22, 6), fill: INK },
      flat(blob(x, 50, 6, 14, 3), '#ff6fb1'),
    ]),
  ],
  crown: () => [
    { d: 'M31 33L28 14L40 22L50 9L60 22L72 14L69 33Q50 38 31 33Z', fill: '#f2c94c' },
    flat(oval(50, 27, 7), '#e0525a'),
  ],
  glasses: (face, robot) => {
    const colour = robot ? '#f2f4ff' : INK
    // Rims 20 wide, 13 to either side of `face`, end 3 short of it, just where the bridge begins.
    const rim = (x: number) => line(oval(x, 50, 20), colour, 3.4)
    return [rim(face - 13), rim(face + 13), line(`M${face - 3} 49H${face + 3}`, colour, 3.4)]
  },
}

export const isHat = (accessory: TavrinAccessory | undefined) => accessory === 'cap' || accessory === 'crown'

export function accessoryOn(accessory: TavrinAccessory | undefined, face: number, robot: boolean): Piece[] {
  return accessory && accessory !== 'none' ? worn[accessory](face, robot) : []
}
