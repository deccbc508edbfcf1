import { record } from '../../base/core/normalize.ts'
import { shared } from '../widget-places/area.ts'
import { areaOf } from '../widget-places/boxes.ts'
import { widgetSwitch } from './layout-record.ts'
import type { OverlayStudioFormatLayout } from './overlay-project.ts'
import { layerOf, type OverlayStudioAsset } from './overlay-studio-asset.ts'
import { assetsIn, type OverlayStudioConfig } from './overlay-studio-config.ts'
import { lastingWidgets, showsWidget, sponsorsIn } from './present-widgets.ts'
import { projectOf, withFields } from './project-layout.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetId,
  type OverlayStudioWidgetPlacement,
  overlayWidgetIds,
} from './widget-placement.ts'
import { firstPlacement } from './widget-places.ts'
import { isSame } from './with-edit.ts'

/** Names one thing on the canvas: a widget, or a picture or video. */
export type ItemKey = `widget:${OverlayStudioWidgetId}` | `asset:${string}`

export type LayoutItem = OverlayStudioWidgetPlacement | OverlayStudioAsset

export function widgetOf(key: string | undefined): OverlayStudioWidgetId | undefined {
  return overlayWidgetIds.find((id) => key === `widget:${id}`)
}

export function isAsset(item: LayoutItem): item is OverlayStudioAsset {
  return 'fileName' in item
}

/** The item as the open layout has it; nothing for a widget that was never placed, or a picture that is gone. */
export function layoutItem(config: OverlayStudioConfig, key: string | undefined): LayoutItem | undefined {
  const widget = widgetOf(key)
  if (widget) return config.widgets.find(({ id }) => id === widget)
  return config.assets.find(({ id }) => key === `asset:${id}`)
}

/** What to save so that an item has these fields in the open layout. */
export function withItemFields(
  config: OverlayStudioConfig,
  key: string,
  fields: Partial<LayoutItem>,
): Partial<OverlayStudioConfig> {
  const item = layoutItem(config, key)
  if (!item) return {}
  const format = projectOf(config, config.activeScene).canvasFormat
  const edited = { ...item, ...fields } as LayoutItem
  if (isAsset(edited)) return withMedia(config, edited, format)
  const widgets = config.widgets.map((widget) => (widget.id === edited.id ? edited : widget))
  return withLayout(config, format, { widgets })
}

function withLayout(
  { scenes, activeScene }: OverlayStudioConfig,
  format: OverlayStudioCanvasFormat,
  fields: Partial<OverlayStudioFormatLayout>,
): Partial<OverlayStudioConfig> {
  return { scenes: scenes.map((scene) => (scene.id === activeScene ? withFields(scene, format, fields) : scene)) }
}

/** A picture has its place in each layout, and the rest of its look everywhere. */
function withMedia(
  config: OverlayStudioConfig,
  asset: OverlayStudioAsset,
  format: OverlayStudioCanvasFormat,
): Partial<OverlayStudioConfig> {
  const { layers } = projectOf(config, config.activeScene).formatLayouts[format]
  const layer = layerOf(asset)
  const known = layers.some(({ id }) => id === asset.id)
  return {
    assets: config.assets.map((other) => (other.id === asset.id ? asset : other)),
    ...withLayout(config, format, {
      layers: known ? layers.map((other) => (other.id === asset.id ? layer : other)) : [...layers, layer],
    }),
  }
}

const showFlag = { landscape: 'showLandscape', portrait: 'showPortrait' } as const

/** The pictures and videos that the open project shows in one of its formats. */
export function shownMedia(config: OverlayStudioConfig, format: OverlayStudioCanvasFormat): ReadonlySet<string> {
  const { layers } = projectOf(config, config.activeScene).formatLayouts[format]
  return new Set(layers.filter((layer) => layer.visible && layer[showFlag[format]]).map(({ id }) => id))
}

/** Whether a picture or video that one format of the open project doesn't show has its place there. */
export function isRemovedMedia(config: OverlayStudioConfig, id: string, format: OverlayStudioCanvasFormat): boolean {
  const { layers } = projectOf(config, config.activeScene).formatLayouts[format]
  return layers.some((layer) => layer.id === id && layer[showFlag[format]])
}

/** Puts a picture or video on one format of the open project, or takes it off. It comes back where it was. */
export function withMediaShown(
  config: OverlayStudioConfig,
  id: string,
  format: OverlayStudioCanvasFormat,
  shown: boolean,
): Partial<OverlayStudioConfig> {
  const { layers } = projectOf(config, config.activeScene).formatLayouts[format]
  const asset = assetsIn(layers, config.assets).find((known) => known.id === id)
  if (!asset) return {}
  const layer = { ...layerOf(asset), visible: shown, ...(shown && { [showFlag[format]]: true }) }
  const others = layers.filter((known) => known.id !== id)
  const place = layers.findIndex((known) => known.id === id)
  return withLayout(config, format, { layers: place < 0 ? [...others, layer] : layers.with(place, layer) })
}

/** In percent of the canvas: the middle across, the top edge and the size. */
export interface CanvasArea {
  x: number
  y: number
  w: number
  h: number
}

/** Whether something there would hide a widget or a sponsor of the layout, or stand behind them. */
export function hidesWidget(layout: OverlayStudioFormatLayout, { x, y, w, h }: CanvasArea): boolean {
  const area = { left: x - w / 2, right: x + w / 2, top: y, bottom: y + h }
  const standing = [...lastingWidgets(layout), ...sponsorsIn(layout)]
  return standing.some((widget) => shared(area, areaOf(widget, layout.canvasFormat)) > 0)
}

/** Whether donors are named belongs to the fundraiser that they gave to. */
function withDonorsShown({ charityGoal }: OverlayStudioFormatLayout, enabled: boolean) {
  const goal = { kind: 'manual', ...record(charityGoal) }
  const display = record(record(charityGoal).display)
  const donorScroller = { ...record(display.donorScroller), enabled }
  return { charityGoal: { ...goal, display: { ...display, donorScroller } } }
}

/** What else shows a widget, where its box alone doesn't: names roll and donors are named only when that is switched on. */
function switchOf(layout: OverlayStudioFormatLayout, id: OverlayStudioWidgetId, shown: boolean) {
  if (id === 'donor-scroller') return withDonorsShown(layout, shown)
  if (id === 'credits') return shown && { credits: { ...record(layout.credits), enabled: true } }
  const name = widgetSwitch(id)
  return name && { [name]: shown }
}

/** A blank canvas has a box for every widget, which nobody has ever seen, arranged or dressed. */
function isUnused({ canvasFormat, hiddenWidgetIds }: OverlayStudioFormatLayout, widget: OverlayStudioWidgetPlacement) {
  const blank = { ...defaultOverlayWidgetPlacement(widget.id, canvasFormat), opacity: 0 }
  return hiddenWidgetIds.includes(widget.id) && isSame(widget, blank)
}

/** Whether the layout's creator has taken a widget off: its box waits there. */
export function wasTakenOff(layout: OverlayStudioFormatLayout, id: OverlayStudioWidgetId): boolean {
  const placed = layout.widgets.find((widget) => widget.id === id)
  return placed !== undefined && !showsWidget(layout, id) && !isUnused(layout, placed)
}

/**
 * The layout's fields with a widget shown or not: whatever lets viewers see one, or takes it off, does it by this. It comes
 * back where it was.
 */
export function withWidgetShown(
  layout: OverlayStudioFormatLayout,
  id: OverlayStudioWidgetId,
  shown: boolean,
): Partial<OverlayStudioFormatLayout> {
  const others = layout.hiddenWidgetIds.filter((hidden) => hidden !== id)
  const field = switchOf(layout, id, shown)
  if (!shown) return field || { hiddenWidgetIds: [...others, id] }
  const { widgets } = layout
  const known = widgets.find((widget) => widget.id === id)
  const box = known && !isUnused(layout, known) ? { ...known, opacity: known.opacity || 1 } : firstPlacement(layout, id)
  return {
    ...field,
    hiddenWidgetIds: others,
    widgets: known ? widgets.map((widget) => (widget === known ? box : widget)) : [...widgets, box],
  }
}

/** A sponsor's picture stands among the widgets, where the layout has its place for sponsors. */
export function sponsorFields(
  { widgets }: Pick<OverlayStudioConfig, 'widgets'>,
  sponsor: boolean,
): Partial<OverlayStudioAsset> {
  if (!sponsor) return { sponsor }
  const box = widgets.find(({ id }) => id === 'sponsor')
  const place = box && { xPercent: box.xPercent, yPercent: box.yPercent, widthPercent: box.widthPercent }
  return { sponsor, plane: 'foreground', ...place }
}
