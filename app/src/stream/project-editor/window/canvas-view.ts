import type { BoxRules } from '../canvas-box.ts'
import type { CanvasItem } from '../canvas-item.ts'
import type { SelectionKey } from './selection.ts'

/** What the canvas shows at this moment, for those who move things on it. */
export interface CanvasView {
  readonly root: HTMLElement
  /** For a widget that shares a panel, the one in whose box it stands. */
  find(key: SelectionKey | undefined): CanvasItem | undefined
  items(): readonly CanvasItem[]
  rules(item: CanvasItem): BoxRules
  /** In percent of the canvas. */
  height(item: CanvasItem): number
  /** Its box where it is drawn: a widget with much to say is moved off the picture's edge. */
  drawn(item: CanvasItem): CanvasItem['box']
}
