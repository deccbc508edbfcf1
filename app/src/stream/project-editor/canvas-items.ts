import { type LayoutItem, withItemFields } from '../overlay-projects/layout-items.ts'
import type { OverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { enabledOverlayWidgetIds } from '../overlay-projects/present-widgets.ts'
import { projectLayout, withLayoutFields } from '../overlay-projects/project-layout.ts'
import { aspectUnlockWidgetIds, type OverlayStudioWidgetId } from '../overlay-projects/widget-placement.ts'
import { normalizeSceneKit, withPiece } from '../scenes/scene-kit.ts'
import { type CanvasItem, idOf, type SelectionKey } from './canvas-item.ts'
import { pieceItems, withPieceBox } from './canvas-pieces.ts'
import { sceneMediaOf, withSceneMedia } from './scene-media.ts'

/** Only their places are kept free: what shows there is the streaming software's. */
const guides: readonly OverlayStudioWidgetId[] = ['gameplay', 'camera']
/** Behind all that a creator arranges; the sponsors' place too, until there is a sponsor. */
const behind: readonly OverlayStudioWidgetId[] = [...guides, 'sponsor']

/** What the open layout has on its canvas, the widgets among it that are `offered`. */
export function canvasItems(
  config: OverlayStudioConfig,
  offered: readonly OverlayStudioWidgetId[],
): readonly CanvasItem[] {
  const { canvasFormat, activeScene, widgets, assets } = config
  const layout = { ...projectLayout(config, activeScene, canvasFormat), widgets }
  const flag = canvasFormat === 'portrait' ? 'showPortrait' : 'showLandscape'
  const hasSponsors = assets.some((asset) => asset.sponsor && asset.visible && asset[flag])
  const shown = enabledOverlayWidgetIds(layout).filter((id) => offered.includes(id))
  const placed = shown.flatMap((id, place): CanvasItem[] => {
    const box = widgets.find((widget) => widget.id === id)
    if (!box || box.opacity === 0) return []
    const kind = guides.includes(id) ? 'guide' : 'widget'
    const isBehind = behind.includes(id) && !(id === 'sponsor' && hasSponsors)
    const order = isBehind ? behind.indexOf(id) : 1000 - place
    const mostHeight = box.aspectRatioLocked === false ? 100 : 60
    return [{ key: `widget:${id}`, kind, name: '', box, order, mostHeight }]
  })
  // Sponsors take turns in a place of their own.
  const media = assets.filter((asset) => asset.visible && asset[flag] && !asset.sponsor)
  return [
    ...placed,
    ...pieceItems(config),
    ...media.map((box): CanvasItem => {
      const order = (box.plane === 'backdrop' ? 100 : 400) + box.zIndex
      return { key: `asset:${box.id}`, kind: 'asset', name: box.name, box, order, mostHeight: 100 }
    }),
    ...sceneMediaOf(layout)
      .filter(({ visible }) => visible)
      .map((box, place): CanvasItem => {
        return { key: `layer:${box.id}`, kind: 'layer', name: box.name, box, order: 250 + place, mostHeight: 100 }
      }),
  ]
}

/** What to save so that one thing on the open canvas has these fields. */
export function withCanvasFields(
  config: OverlayStudioConfig,
  key: SelectionKey,
  fields: Partial<LayoutItem>,
): Partial<OverlayStudioConfig> {
  if (!/^(?:layer|kit):/.test(key)) return withItemFields(config, key, fields)
  const { activeScene, canvasFormat } = config
  const layout = projectLayout(config, activeScene, canvasFormat)
  const kit = normalizeSceneKit(layout.sceneKit)
  const changed = key.startsWith('layer:')
    ? withSceneMedia(layout, idOf(key), fields)
    : kit && { sceneKit: withPiece(kit, idOf(key), (piece) => withPieceBox(piece, canvasFormat, fields)) }
  return withLayoutFields(config, activeScene, canvasFormat, changed ?? {})
}

/** Boxes that the creator may give any proportions. */
export function canBeReshaped(key: string | undefined): boolean {
  return aspectUnlockWidgetIds.some((id) => key === `widget:${id}`)
}
