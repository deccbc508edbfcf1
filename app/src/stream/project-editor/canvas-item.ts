import type { CanvasBox } from './canvas-box.ts'

/** Names one thing in the editor: "widget:chat", "asset:…", "layer:…", and what other features bring. */
export type SelectionKey = `${string}:${string}`

/** One thing that stands on the open canvas. */
export interface CanvasItem {
  key: SelectionKey
  kind: 'widget' | 'guide' | 'asset' | 'layer' | 'piece'
  /** A picture's own name; a widget's is its feature's. */
  name: string
  box: CanvasBox & { locked: boolean }
  /** Higher is in front. */
  order: number
  mostHeight: number
  /** How wide it is for its height, where that is known. */
  shape?: number
  /** Only its rim is there to be taken hold of: what it frames lies behind it. */
  hollow?: boolean
}

export function idOf(key: string): string {
  return key.slice(key.indexOf(':') + 1)
}
