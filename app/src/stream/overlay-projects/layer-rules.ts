import type { UnknownRecord } from '../../base/core/normalize.ts'

/** What holds for all that a broadcast draws into a project: cameras, displays and clips. */
const LONGEST_NAME = 60
const LONGEST_DEVICE_ID = 2048

export interface LayerBox {
  /** The centre, in percent of the canvas, as are the sizes. */
  xPercent: number
  yPercent: number
  widthPercent: number
  heightPercent: number
  /** From 0 to 1. */
  opacity: number
}

function hasControlCharacters(words: string): boolean {
  return /[\u0000-\u001f\u007f]/.test(words)
}

export function isDeviceId(value: unknown): value is string {
  return typeof value === 'string' && value !== '' && value.length <= LONGEST_DEVICE_ID && !hasControlCharacters(value)
}

/** The name as it is kept; nothing for one that isn't allowed. */
export function layerName(value: unknown): string | undefined {
  if (typeof value !== 'string' || value.length > LONGEST_NAME || hasControlCharacters(value)) return undefined
  return value.trim() || undefined
}

export function hasNumbers<Name extends string>(
  entry: UnknownRecord,
  names: readonly Name[],
): entry is UnknownRecord & Record<Name, number> {
  return names.every((name) => Number.isFinite(entry[name]))
}

export function isShare(value: number): boolean {
  return value >= 0 && value <= 1
}

/** No part of the box may leave the picture. */
export function isInsideCanvas({
  xPercent,
  yPercent,
  widthPercent,
  heightPercent,
}: Omit<LayerBox, 'opacity'>): boolean {
  const fits = (centre: number, size: number) =>
    size > 0 && size <= 100 && centre >= size / 2 && centre + size / 2 <= 100
  return fits(xPercent, widthPercent) && fits(yPercent, heightPercent)
}

export const boxFields = ['xPercent', 'yPercent', 'widthPercent', 'heightPercent', 'opacity'] as const
