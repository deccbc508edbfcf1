import { widgetOf } from '../../overlay-projects/layout-items.ts'
import { enabledOverlayWidgetIds } from '../../overlay-projects/present-widgets.ts'
import type { OverlayStudioCanvasFormat, OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import { keptInside } from '../../overlay-widgets/kept-inside.ts'
import type { PreviewStatus } from '../../overlay-widgets/preview-messages.ts'
import { streamPanelHost, streamPanelPolicy } from '../../stream-panels/stream-panels.ts'
import { type BoxRules, drawnHeight, riseOf } from '../canvas-box.ts'
import type { CanvasItem } from '../canvas-item.ts'
import { canvasItems } from '../canvas-items.ts'
import type { EditorTools } from './editor-tools.ts'
import type { SelectionKey } from './selection.ts'
import { Shapes } from './shapes.ts'

/** A panel in which widgets take turns is as high as the project's way to group them says, whatever their own heights. */
function asPanel(item: CanvasItem, height: number, format: OverlayStudioCanvasFormat): CanvasItem {
  const { heightPercent: _, ...box } = item.box
  return { ...item, box, shape: (box.widthPercent * riseOf(1, format)) / height }
}

/** What stands on the open canvas, and where the preview draws it. */
export class CanvasPlaces {
  readonly #editor: EditorTools
  readonly #shapes: Shapes
  #items: readonly CanvasItem[] = []
  #edges: PreviewStatus['edges'] = {}
  /** In whose box each widget stands: its own, or that of the panel which it shares. */
  #hosts = new Map<OverlayStudioWidgetId, OverlayStudioWidgetId>()

  /** `changed` hears of a picture whose proportions are known by now. */
  constructor(editor: EditorTools, changed: () => void) {
    this.#editor = editor
    this.#shapes = new Shapes(editor.widgets, editor.shell.settings.overlayOrigin, changed)
  }

  items(): readonly CanvasItem[] {
    return this.#items
  }

  find(key: SelectionKey | undefined): CanvasItem | undefined {
    const widget = widgetOf(key)
    const host = widget && this.#hosts.get(widget)
    const standsAt = host ? `widget:${host}` : key
    return this.#items.find((item) => item.key === standsAt)
  }

  rules(item: CanvasItem): BoxRules {
    const { editing } = this.#editor
    const shape = item.shape ?? this.#shapes.of(item, editing.assets)
    return {
      shape,
      steady: item.kind !== 'widget',
      mostHeight: item.mostHeight,
      whole: item.kind === 'layer',
      ...(item.kind === 'piece' && { rise: riseOf(shape, editing.config.canvasFormat) }),
    }
  }

  height(item: CanvasItem): number {
    return drawnHeight(item.box, this.rules(item).shape, this.#editor.editing.config.canvasFormat)
  }

  drawn(item: CanvasItem): CanvasItem['box'] {
    const { key, kind, box } = item
    if (kind !== 'widget') return box
    const size = { width: box.widthPercent, height: this.height(item) }
    return { ...box, ...keptInside(box, size, this.#edges[widgetOf(key)!] ?? { y: 0 }) }
  }

  /** Looks anew at what the open layout has. */
  protected readLayout(): void {
    const { editing, widgets, switches } = this.#editor
    const { config, layout } = editing
    const offered = widgets.offered(switches.list)
    const shown = enabledOverlayWidgetIds(layout).filter((id) => offered.includes(id))
    this.#hosts = new Map(shown.map((id) => [id, streamPanelHost(id, layout, switches.list)]))
    const { communityHost, communityHeightPercent } = streamPanelPolicy(layout, switches.list)
    const hosts = shown.filter((id) => this.#hosts.get(id) === id)
    this.#items = canvasItems(config, hosts).map((item) =>
      item.key === `widget:${communityHost}` ? asPanel(item, communityHeightPercent, config.canvasFormat) : item,
    )
  }

  /** The widgets that stand in the box of this one. */
  protected standingIn(box: OverlayStudioWidgetId): OverlayStudioWidgetId[] {
    return [...this.#hosts].flatMap(([id, host]) => (host === box ? [id] : []))
  }

  protected takeDrawn({ bounds, edges }: PreviewStatus): void {
    this.#shapes.takeDrawn(bounds)
    this.#edges = edges
  }
}
