/** How far from the canvas's edge an aligned box stands, in percent. */
const INSET = 2

export const alignments = ['left', 'center', 'right', 'top', 'middle', 'bottom'] as const
export type Alignment = (typeof alignments)[number]

/** A box that leaves no room for the inset is centred. */
function inset(size: number): number {
  return Math.min(50, (Number.isFinite(size) ? Math.max(0, size) : 0) / 2 + INSET)
}

/** Where the centre of a box goes that is aligned; its size is in percent of the canvas. */
export function overlayAlignedCenter(
  alignment: Alignment,
  widthPercent: number,
  heightPercent: number,
): { xPercent?: number; yPercent?: number } {
  const centres = {
    left: { xPercent: inset(widthPercent) },
    center: { xPercent: 50 },
    right: { xPercent: 100 - inset(widthPercent) },
    top: { yPercent: inset(heightPercent) },
    middle: { yPercent: 50 },
    bottom: { yPercent: 100 - inset(heightPercent) },
  }
  return centres[alignment]
}
