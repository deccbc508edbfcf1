import { widgetOf } from '../../overlay-projects/layout-items.ts'
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import { keptInside } from '../../overlay-widgets/kept-inside.ts'
import type { PreviewStatus } from '../../overlay-widgets/preview-messages.ts'
import { streamPanelHost } from '../../stream-panels/stream-panels.ts'
import { type BoxRules, drawnHeight, riseOf } from '../canvas-box.ts'
import type { CanvasItem } from '../canvas-item.ts'
import { canvasItems } from '../canvas-items.ts'
import type { EditorTools } from './editor-tools.ts'
import type { SelectionKey } from './selection.ts'
import { Shapes } from './shapes.ts'

/** What stands on the open canvas, and where the preview draws it. */
export class CanvasPlaces {
  readonly #editor: EditorTools
  readonly #shapes: Shapes
  #items: readonly CanvasItem[] = []
  #edges: PreviewStatus['edges'] = {}

  /** `changed` hears of a picture whose proportions are known by now. */
  constructor(editor: EditorTools, changed: () => void) {
    this.#editor = editor
    this.#shapes = new Shapes(editor.widgets, editor.shell.settings.overlayOrigin, changed)
  }

  items(): readonly CanvasItem[] {
    return this.#items
  }

  find(key: SelectionKey | undefined): CanvasItem | undefined {
    return this.#items.find((item) => item.key === key)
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
    // What is grouped into a panel stands in the box of another widget.
    const hasOwnBox = (id: OverlayStudioWidgetId) => streamPanelHost(id, editing.layout, switches.list) === id
    this.#items = canvasItems(editing.config, widgets.offered(switches.list).filter(hasOwnBox))
  }

  protected takeDrawn({ bounds, edges }: PreviewStatus): void {
    this.#shapes.takeDrawn(bounds)
    this.#edges = edges
  }
}
