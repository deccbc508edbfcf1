/*
 * Builds small functions that each turn one overlay item into a changed copy and leave the item
 * itself alone. Because they share the ItemChange type, a caller can hold or chain them without
 * knowing what they change. Moving and resizing pass through fitBox with the canvas format; border
 * and visibility changes ignore the format.
 */
import type { OverlayDesignPlacement } from '../overlay-projects/overlay-design-proposal.ts'
import type { overlayBorderStyles } from '../overlay-projects/overlay-item-style.ts'
import { widgetLimits } from '../overlay-projects/widget-limits.ts'
import { defaultOverlayWidgetPlacement, type OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
import { fitBox } from './fit-box.ts'

export type Look = (typeof overlayBorderStyles)[number]

/** What becomes of one item. */
export type ItemChange = (item: OverlayDesignPlacement, format: OverlayStudioCanvasFormat) => OverlayDesignPlacement

/** Where an item's centre goes, in percent; what is absent stays. */
export interface AreaCentre {
  xPercent?: number
  yPercent?: number
}

export const areas = {
  left: { xPercent: 25 },
  right: { xPercent: 75 },
  top: { yPercent: 23 },
  bottom: { yPercent: 77 },
  center: { xPercent: 50, yPercent: 50 },
  'top-left': { xPercent: 25, yPercent: 23 },
  'top-right': { xPercent: 75, yPercent: 23 },
  'bottom-left': { xPercent: 25, yPercent: 77 },
  'bottom-right': { xPercent: 75, yPercent: 77 },
} as const
export type Area = keyof typeof areas

/** By how much of its width an item changes, or of the width that it usually has. */
export const sizes = {
  smaller: { of: 'own', share: 0.8 },
  larger: { of: 'own', share: 1.25 },
  small: { of: 'usual', share: 0.7 },
  medium: { of: 'usual', share: 1 },
  large: { of: 'usual', share: 1.4 },
} as const
export type Size = keyof typeof sizes

/**
 * Stands in for an item without a border, so that setting a colour alone still gives a complete
 * border, with style off and width 4.
 */
const usualBorder = { style: 'off', width: 4 } as const

/**
 * Spreads the area over the item, so "left" sets xPercent to 25 and keeps the height at which the
 * item stands.
 */
export const moved =
  (area: Area): ItemChange =>
  (item, format) =>
    fitBox({ ...item, ...areas[area] }, format)

/**
 * Multiplies the present width, but not below the least one allowed: 40 percent with a share of
 * 0.8 becomes 32.
 */
export const scaled =
  (share: number): ItemChange =>
  (item, format) =>
    fitBox({ ...item, widthPercent: Math.max(widgetLimits.width.least, item.widthPercent * share) }, format)

/**
 * "Smaller" and "larger" build on the present width and add up when repeated; one of each cancels
 * out, as 0.8 times 1.25 is 1. The other sizes start from the item's default width in this format,
 * so repeating them changes nothing more: with a default of 30, "small" gives 21 however wide the
 * item is now.
 */
export function resized(size: Size): ItemChange {
  const { of, share } = sizes[size]
  if (of === 'own') return scaled(share)
  return (item, format) => {
    const { widthPercent } = defaultOverlayWidgetPlacement(item.id, format)
    return scaled(share)({ ...item, widthPercent }, format)
  }
}

export const withLook =
  (style: Look): ItemChange =>
  (item) => ({ ...item, border: { ...(item.border ?? usualBorder), style } })

/** Without a colour, the border follows the creator's own. */
export const withColour =
  (color: string | undefined): ItemChange =>
  (item) => {
    // Takes over style and width only, so an earlier colour is gone unless a new one is given.
    const { style, width } = item.border ?? usualBorder
    return { ...item, border: { style, width, ...(color && { color }) } }
  }

/** What was invisible can be seen again. */
export const shown =
  (enabled: boolean): ItemChange =>
  (item) => ({ ...item, enabled, ...(enabled && { opacity: item.opacity ?? 1 }) })
