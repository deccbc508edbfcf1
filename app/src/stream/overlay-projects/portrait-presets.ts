/*
 * Holds fixed arrangements for portrait layouts and applies one of them to the widgets that a
 * layout already has. `applyPortraitPreset` looks the arrangement up by its id, then overwrites
 * the centre and width of the unlocked widgets that have a slot in it. It adds, removes and
 * reorders nothing, and returns a deep copy even when nothing changes.
 */
import type { ProjectLayout } from './layout-record.ts'
import type { OverlayStudioWidgetId } from './widget-placement.ts'

/** Centre and width, in percent of the canvas. */
type Slot = readonly [x: number, y: number, width: number]

interface PortraitPreset {
  id: string
  name: string
  description: string
  /**
   * A widget without a slot here keeps its place when the preset is applied.
   */
  slots: Partial<Record<OverlayStudioWidgetId, Slot>>
  /** In percent of the canvas. The other widgets are as high as their content. */
  panelHeights: { chat: number; events: number }
}

/**
 * Each preset spreads these slots before its own, so a slot that it names itself would win over
 * the one from here.
 */
const everywhere = {
  creator: [50, 5, 82],
  goal: [50, 91, 86],
  watermark: [50, 98, 45],
  alert: [50, 45, 84],
  entry: [50, 88, 84],
  wheel: [50, 50, 84],
  credits: [50, 50, 90],
} as const

/** Ready-made arrangements for a tall stream with the game and the camera above each other. */
export const portraitPresets: readonly PortraitPreset[] = [
  {
    id: 'game-first',
    name: 'Gameplay first',
    description: 'Wide gameplay above a compact camera, with chat and the timer side by side below.',
    slots: {
      ...everywhere,
      gameplay: [50, 24, 92],
      camera: [50, 53, 42],
      chat: [27, 75, 44],
      events: [75, 67.5, 40],
      subathon: [75, 78, 40],
      countdown: [77, 83, 32],
      sponsor: [50, 41, 64],
    },
    panelHeights: { chat: 20, events: 9 },
  },
  {
    id: 'camera-first',
    name: 'Camera first',
    description: 'A larger camera above gameplay, with support and timer space below.',
    slots: {
      ...everywhere,
      gameplay: [50, 55, 90],
      camera: [50, 22.5, 62],
      chat: [27, 78, 44],
      events: [75, 73.4, 40],
      subathon: [75, 82.7, 32],
      countdown: [75, 66, 32],
      sponsor: [50, 38.5, 60],
    },
    panelHeights: { chat: 17, events: 8 },
  },
  {
    id: 'balanced',
    name: 'Balanced',
    description: 'Gameplay and camera stacked at medium size, leaving more room for community widgets.',
    slots: {
      ...everywhere,
      gameplay: [50, 22, 80],
      camera: [50, 50, 44],
      chat: [27, 76, 44],
      events: [75, 66, 40],
      subathon: [75, 78, 40],
      countdown: [77, 83, 32],
      sponsor: [50, 37, 64],
    },
    panelHeights: { chat: 20, events: 10 },
  },
]

/** Moves the widgets that a portrait layout has and that aren't locked. Pictures and everything else stay. */
export function applyPortraitPreset<Layout extends Pick<ProjectLayout, 'canvasFormat' | 'widgets'>>(
  layout: Layout,
  presetId: string,
): Layout {
  const preset = portraitPresets.find(({ id }) => id === presetId)
  if (!preset || layout.canvasFormat !== 'portrait') return structuredClone(layout)
  const widgets = layout.widgets.map((widget) => {
    const slot = preset.slots[widget.id]
    // A lock wins over the preset, even if the others are then moved onto the locked widget.
    if (widget.locked || !slot) return widget
    // Slots hold centres: chat at 27 with a width of 44 reaches from 5 to 49, which leaves the
    // right half to events at 75 with a width of 40, from 55 to 95.
    const [xPercent, yPercent, widthPercent] = slot
    // For other widgets nothing is spread, so a height that one already has stays, rather than
    // being overwritten with `undefined`.
    const height =
      widget.id === 'chat' || widget.id === 'events' ? { heightPercent: preset.panelHeights[widget.id] } : {}
    return { ...widget, xPercent, yPercent, widthPercent, ...height }
  })
  // Widgets that were not moved are still the caller's own objects at this point. The clone keeps
  // later edits of the result from reaching the old layout.
  return structuredClone({ ...layout, widgets })
}
