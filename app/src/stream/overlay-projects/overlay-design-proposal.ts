/*
 * Shows a project to a designer in reduced form and turns the JSON that comes back into a changed
 * copy of that project. `prepareOverlayDesignRequest` gives the request and a `baseline`, which
 * has to be kept and passed to `reviewOverlayDesignProposal` with the answer. There the whole
 * proposal is checked against the untouched scene first, and only then written to a clone, entry
 * by entry, so a refusal leaves no half-applied design behind.
 */
import { isRecord, type UnknownRecord, withoutAbsent } from '../../base/core/normalize.ts'
import { type OverlayStudioTheme, overlayStudioThemes, widgetSwitches } from './layout-record.ts'
import { setWidgetVisibility, widgetVisibility } from './overlay-design-visibility.ts'
import { normalizeOverlayBorder, type OverlayBorder, overlayBorderStyles } from './overlay-item-style.ts'
import type { OverlayStudioScene } from './overlay-project.ts'
import { widgetLimits } from './widget-limits.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetId,
  type OverlayStudioWidgetPlacement,
} from './widget-placement.ts'

/** The widgets that a design may place. */
export const designWidgetIds = [
  'creator',
  'chat',
  'events',
  'goal',
  'countdown',
  'alert',
  'wheel',
  'entry',
  'gameplay',
  'camera',
  'sponsor',
  'watermark',
] as const satisfies OverlayStudioWidgetId[]
export type DesignWidgetId = (typeof designWidgetIds)[number]

interface Border {
  style: OverlayBorder['borderStyle']
  width: number
  /** Absent for the creator's accent. */
  color?: string
}

export interface OverlayDesignPlacement {
  id: DesignWidgetId
  /** Only for widgets with a switch. */
  enabled?: boolean
  xPercent: number
  yPercent: number
  widthPercent: number
  /**
   * A fraction of 1, not a percentage. A proposal that leaves it out keeps the item's present
   * opacity.
   */
  opacity?: number
  border?: Border
}

/** All that whoever designs may see of a project. A proposal has the same form; its theme may be absent. */
export interface OverlayDesignRequest {
  version: 1
  canvasFormat: OverlayStudioCanvasFormat
  theme: OverlayStudioTheme
  widgets: OverlayDesignPlacement[]
}

export interface OverlayDesignProposal extends Omit<OverlayDesignRequest, 'theme'> {
  theme?: OverlayStudioTheme
}

export interface OverlayDesignReview {
  /** The project with the proposal, sharing nothing with the original. */
  scene: OverlayStudioScene
  changedWidgetIds: DesignWidgetId[]
  themeChanged: boolean
}

/** A proposal was refused; the message is for the creator. */
export class OverlayDesignProposalError extends Error {}

const LONGEST = 24_576
const SMALLEST_WIDTH = 2
/**
 * The limit is a percentage and a placement's opacity a fraction: a least value of 20 would give
 * 0.2 here.
 */
const FAINTEST = widgetLimits.opacity.least / 100

const refusals = {
  moved: 'The project changed while this design was made. Ask for it again.',
  unreadable: 'The design could not be read.',
  shape: 'The design must contain supported settings only.',
  keys: 'The design contains unsupported settings.',
  range: 'The design contains a position, size or border value outside the supported range.',
  canvas: 'This design is for a different canvas.',
  theme: 'The design names an unknown theme.',
  widgets: 'The design contains an item that can not be placed.',
  locked: 'The design moves a locked item.',
  visibility: 'The design switches an item that has no switch.',
  border: 'The design contains an unknown border.',
} as const

function demand(holds: boolean, otherwise: keyof typeof refusals): asserts holds {
  if (!holds) throw new OverlayDesignProposalError(refusals[otherwise])
}

/** The project as text, which stays here, and what may be shown to whoever designs. */
export function prepareOverlayDesignRequest(scene: OverlayStudioScene): {
  baseline: string
  request: OverlayDesignRequest
} {
  const { canvasFormat, theme, widgets } = scene
  const switched = Object.keys(widgetSwitches) as OverlayStudioWidgetId[]
  const absent = switched.filter((id) => widgets.every((widget) => widget.id !== id))
  // A widget with a switch but no box is offered at its default place, so that a design can switch
  // it on.
  const offered = [...widgets, ...absent.map((id) => defaultOverlayWidgetPlacement(id, canvasFormat))]
  const entries = offered
    .filter(({ id, locked }) => !locked && designWidgetIds.includes(id as DesignWidgetId))
    .map((placement) => designPlacement(scene, placement))
  return { baseline: JSON.stringify(scene), request: { version: 1, canvasFormat, theme, widgets: entries } }
}

function designPlacement(scene: OverlayStudioScene, placement: OverlayStudioWidgetPlacement): OverlayDesignPlacement {
  const { xPercent, yPercent, widthPercent, opacity } = placement
  const { borderStyle, borderWidth, borderUseAccent, borderColor } = normalizeOverlayBorder(placement)
  // The border was normalized first, so a placement without border fields still gives a style and
  // a width. `withoutAbsent` drops `enabled` for widgets that have no switch.
  return withoutAbsent({
    id: placement.id as DesignWidgetId,
    enabled: widgetVisibility(scene, placement.id),
    xPercent,
    yPercent,
    widthPercent,
    // An invisible item stays so: no proposal may make one invisible, so none could repeat it.
    opacity: opacity >= FAINTEST ? opacity : undefined,
    border: withoutAbsent({
      style: borderStyle,
      width: borderWidth,
      color: borderUseAccent ? undefined : borderColor,
    }),
  })
}

/** Refuses whatever isn't exactly what a design may say; nothing is brought into form. */
export function reviewOverlayDesignProposal(
  raw: string,
  scene: OverlayStudioScene,
  baseline: string,
): OverlayDesignReview {
  // Compared as text, so any edit since the request, even to a part that the designer never saw,
  // refuses the proposal before it is read.
  demand(JSON.stringify(scene) === baseline, 'moved')
  const proposal = readProposal(raw, scene)
  const draft = structuredClone(scene)
  // Whoever names a theme alone wants to see it, also where a design covers it.
  const uncovers = scene.design !== undefined && proposal.widgets.length === 0
  // Naming the present theme counts as a change only if a design covers it and no widgets come
  // along. With a design set, the same theme and an empty `widgets` removes the design, while the
  // same theme with one entry leaves it in place.
  const themeChanged = proposal.theme !== undefined && (proposal.theme !== scene.theme || uncovers)
  if (themeChanged) {
    draft.theme = proposal.theme!
    delete draft.design
  }
  for (const entry of proposal.widgets) apply(entry, draft)
  // Box and visibility together, as text. A missing box becomes `null`, so a widget that gains one
  // is reported even if it was visible before.
  const look = (of: OverlayStudioScene, id: DesignWidgetId) =>
    JSON.stringify([of.widgets.find((widget) => widget.id === id), widgetVisibility(of, id)])
  const changed = proposal.widgets.filter(({ id }) => look(scene, id) !== look(draft, id))
  return { scene: draft, changedWidgetIds: changed.map(({ id }) => id), themeChanged }
}

/**
 * `id`, `enabled` and `border` are taken out so that only position, width and opacity overwrite
 * the box. What the entry leaves out keeps its value, since an absent key overwrites nothing.
 */
function withEntry(
  placement: OverlayStudioWidgetPlacement,
  { id, enabled, border, ...place }: OverlayDesignPlacement,
): OverlayStudioWidgetPlacement {
  if (!border) return { ...placement, ...place }
  const { style: borderStyle, width: borderWidth, color } = border
  // Without a color the border follows the accent, but the box keeps its former `borderColor`.
  // Lower case keeps `#FF8800` from counting as a change to a stored `#ff8800`.
  const borderColor = color?.toLowerCase() ?? placement.borderColor
  return { ...placement, ...place, borderStyle, borderWidth, borderUseAccent: color === undefined, borderColor }
}

/**
 * An existing box is overwritten. Without one, a box is made from the defaults only if the entry
 * switches the widget on; `enabled: false` adds none and leaves just the switch to be written.
 */
function apply(entry: OverlayDesignPlacement, draft: OverlayStudioScene): void {
  const { id, enabled } = entry
  const at = draft.widgets.findIndex((widget) => widget.id === id)
  if (at >= 0) {
    draft.widgets[at] = withEntry(draft.widgets[at]!, entry)
  } else if (enabled) {
    const usual = defaultOverlayWidgetPlacement(id, draft.canvasFormat)
    const placed = withEntry(usual, entry)
    // One that is on without a box stands there already.
    const same = widgetVisibility(draft, id) && JSON.stringify(placed) === JSON.stringify(usual)
    if (!same) draft.widgets.push(placed)
  }
  // Asked after the box is in the draft, so the switch is written only where it still differs.
  // `checkEntry` has refused `enabled` for widgets without a switch, for which
  // `setWidgetVisibility` would throw a plain `Error`.
  if (enabled !== undefined && enabled !== widgetVisibility(draft, id)) setWidgetVisibility(draft, id, enabled)
}

function closed(value: unknown, keys: readonly string[]): UnknownRecord {
  demand(isRecord(value), 'shape')
  demand(
    Object.keys(value).every((key) => keys.includes(key)),
    'keys',
  )
  return value
}

/**
 * Both bounds belong to the range. `undefined` and the string '50' fail, which makes position and
 * width required.
 */
function within(value: unknown, least: number, most: number): boolean {
  return typeof value === 'number' && value >= least && value <= most
}

function parsed(raw: string): unknown {
  demand(raw.length <= LONGEST, 'unreadable')
  try {
    return JSON.parse(raw)
  } catch {
    throw new OverlayDesignProposalError(refusals.unreadable)
  }
}

function readProposal(raw: string, scene: OverlayStudioScene): OverlayDesignProposal {
  const proposal = closed(parsed(raw), ['version', 'canvasFormat', 'theme', 'widgets'])
  const { version, canvasFormat, theme, widgets } = proposal
  demand(version === 1, 'unreadable')
  demand(canvasFormat === scene.canvasFormat, 'canvas')
  demand(theme === undefined || overlayStudioThemes.includes(theme as OverlayStudioTheme), 'theme')
  demand(Array.isArray(widgets) && widgets.length <= designWidgetIds.length, 'widgets')
  for (const entry of widgets) checkEntry(entry, scene)
  // Has to follow the loop: only then is each entry known to be a record with a valid `id`. A
  // second entry for one widget would overwrite the first in `apply`.
  demand(new Set(widgets.map(({ id }) => id)).size === widgets.length, 'widgets')
  return proposal as unknown as OverlayDesignProposal
}

function checkEntry(value: unknown, scene: OverlayStudioScene): void {
  const keys = ['id', 'enabled', 'xPercent', 'yPercent', 'widthPercent', 'opacity', 'border']
  const { id, enabled, xPercent, yPercent, widthPercent, opacity, border } = closed(value, keys)
  demand(designWidgetIds.includes(id as DesignWidgetId), 'widgets')
  const placed = scene.widgets.find((widget) => widget.id === id)
  demand(!placed?.locked, 'locked')
  // An item without a box must say `enabled`, or `apply` would do nothing for it. As the check
  // below allows `enabled` only with a switch, a widget without one can be rearranged but not
  // added.
  demand(placed !== undefined || enabled !== undefined, 'widgets')
  const switchable = widgetVisibility(scene, id as DesignWidgetId) !== undefined
  demand(enabled === undefined || (typeof enabled === 'boolean' && switchable), 'visibility')
  demand(within(xPercent, 0, 100) && within(yPercent, 0, 100), 'range')
  demand(within(widthPercent, SMALLEST_WIDTH, 100), 'range')
  demand(opacity === undefined || within(opacity, FAINTEST, 1), 'range')
  if (border !== undefined) checkBorder(border)
}

function checkBorder(value: unknown): void {
  const { style, width, color } = closed(value, ['style', 'width', 'color'])
  demand(overlayBorderStyles.includes(style as Border['style']), 'border')
  // Refuses what `normalizeOverlayBorder` would round or clamp, such as a width of 2.5.
  demand(Number.isInteger(width) && within(width, widgetLimits.border.least, widgetLimits.border.most), 'range')
  demand(color === undefined || (typeof color === 'string' && /^#[0-9a-f]{6}$/i.test(color)), 'border')
}
