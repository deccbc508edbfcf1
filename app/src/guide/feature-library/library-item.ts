import type { ModuleId } from '../../base/core/service-contract.ts'
import type { OverlayStudioWidgetId } from '../../stream/overlay-projects/widget-placement.ts'

export const libraryKinds = ['Widgets', 'Features', 'Design Packs'] as const
export type LibraryKind = (typeof libraryKinds)[number]

interface AnyLibraryItem {
  id: string
  name: string
  /** The first sentence says it all; the search finds every word. */
  description: string
  /** The page of the window that belongs to it. */
  route?: string
  /** The sidebar's entry, where that is not the route's own. */
  navigationRoute?: string
  /** What a private sample of it says. */
  preview: string
  /** It is planned, and can't be used yet. */
  future?: true
  /** The switch that governs it. Without one it is always on. */
  moduleId?: ModuleId
  /** It is set up in the Project Editor and has no settings elsewhere. */
  editorHome?: true
  /** The card that lists it. Parts have no card of their own. */
  partOf?: string
  /** The search finds it under its card, which doesn't list it: the card's main button leads there already. */
  searchOnly?: true
}

/** An optional feature whose page the creator may hide from the sidebar, or a pack of designs. */
export interface LibraryFeature extends AnyLibraryItem {
  kind: 'Features' | 'Design Packs'
}

interface AnyLibraryWidget extends AnyLibraryItem {
  kind: 'Widgets'
  /** The browser source that shows it: "Alerts & Giveaways" or "Foreground & Sponsors". */
  sharedSource: 'alerts' | 'foreground'
  /** The panel that it can share with others. */
  groupedHost?: 'charity' | 'goal' | 'community'
}

/** Something that viewers see. It has a box of its own on the canvas, or appears in that of another widget. */
export type LibraryWidget = AnyLibraryWidget &
  ({ canvasId: OverlayStudioWidgetId; editorVia?: never } | { editorVia: OverlayStudioWidgetId; canvasId?: never })

export type LibraryItem = LibraryWidget | LibraryFeature

/** The box on the canvas in which an item appears. */
export function canvasBoxOf(item: LibraryWidget): OverlayStudioWidgetId
export function canvasBoxOf(item: LibraryItem): OverlayStudioWidgetId | undefined
export function canvasBoxOf(item: LibraryItem): OverlayStudioWidgetId | undefined {
  return item.kind === 'Widgets' ? (item.canvasId ?? item.editorVia) : undefined
}
