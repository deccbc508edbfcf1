/*
 * Moves the items of an overlay into one of three ready arrangements, each with positions for both
 * canvas formats. Items named in the arrangement get their box from it; lasting ones it doesn't
 * name are then moved clear of the others. The results are new lists, and the given list isn't
 * changed.
 */
import type { OverlayDesignPlacement } from '../overlay-projects/overlay-design-proposal.ts'
import { type OverlayStarter, overlayStarters } from '../overlay-projects/overlay-starters.ts'
import type { OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
import { clearOf, isLasting } from './clear-place.ts'
import { fitBox } from './fit-box.ts'

export const layouts = ['gameplay', 'conversation', 'sidebar'] as const
export type Layout = (typeof layouts)[number]

/** How much of its width an item has in an arrangement. */
export const spacings = { compact: 1, roomy: 0.9 } as const
export type Spacing = keyof typeof spacings

type Positions = OverlayStarter['positions']

/**
 * Looked up while the module loads, so an id that is missing from the starters fails right then
 * and not when a layout is chosen.
 */
const starter = (id: string) => overlayStarters.find((known) => known.id === id)!.positions

/**
 * A row holds the id, the x and y position and the width, in percent.
 */
const arrangements: Readonly<Record<Layout, Record<OverlayStudioCanvasFormat, Positions>>> = {
  gameplay: { landscape: starter('gameplay-focus'), portrait: starter('vertical-gaming') },
  conversation: {
    landscape: starter('camera-focus'),
    portrait: [
      ['creator', 50, 6, 72],
      ['camera', 50, 29, 84],
      ['chat', 50, 62, 82],
      ['sponsor', 50, 80, 60],
      ['gameplay', 50, 90, 44],
      ['alert', 50, 18, 76],
      ['wheel', 50, 50, 78],
      ['entry', 50, 80, 74],
    ],
  },
  sidebar: {
    landscape: starter('gameplay-sidebar'),
    portrait: [
      ['creator', 50, 6, 72],
      ['gameplay', 50, 25, 92],
      ['sponsor', 50, 43, 72],
      ['camera', 26, 57, 44],
      ['chat', 74, 63, 44],
      ['alert', 50, 18, 76],
      ['wheel', 50, 61, 78],
      ['entry', 50, 88, 74],
    ],
  },
}
const withChat: readonly Layout[] = ['conversation', 'sidebar']

/** Finds room for what an arrangement has no place for, but the stream shows. */
function besideOthers(
  items: readonly OverlayDesignPlacement[],
  placed: ReadonlySet<string>,
  canvasFormat: OverlayStudioCanvasFormat,
): OverlayDesignPlacement[] {
  // Grows in the loop: each item that finds a place is added, so the next one keeps clear of it
  // too.
  const settled = items.filter(({ id }) => placed.has(id))
  return items.map((item) => {
    if (placed.has(item.id) || !isLasting(item)) return item
    const beside = clearOf(settled, item, canvasFormat)
    settled.push(beside)
    return beside
  })
}

/** The items in one of the ready arrangements. */
export function arranged(
  items: readonly OverlayDesignPlacement[],
  layout: Layout,
  format: OverlayStudioCanvasFormat,
  spacing: Spacing = 'compact',
): OverlayDesignPlacement[] {
  const positions = arrangements[layout][format]
  const share = spacings[spacing]
  const placed = items.map((item) => {
    const position = positions.find(([id]) => id === item.id)
    if (!position) return item
    const [, xPercent, yPercent, width] = position
    // Chat in the portrait sidebar has a width of 44; with roomy spacing it asks for 44 * 0.9 =
    // 39.6, at the same position.
    const box = fitBox({ ...item, xPercent, yPercent, widthPercent: width * share }, format)
    // These layouts keep a place for chat, so it is switched on even if it was off. Other items
    // keep their state.
    return item.id === 'chat' && withChat.includes(layout) ? { ...box, enabled: true } : box
  })
  return besideOthers(placed, new Set(positions.map(([id]) => id)), format)
}
