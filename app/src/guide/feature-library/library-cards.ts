import type { WidgetModulePreference } from '../../base/core/service-contract.ts'
import { isSwitchedOff } from '../../base/feature-switches/widget-modules.ts'
import type { OverlayStudioWidgetId } from '../../stream/overlay-projects/widget-placement.ts'
import { featureLibrary } from './feature-library.ts'
import { canvasBoxOf, type LibraryItem, type LibraryKind, type LibraryWidget } from './library-item.ts'

export type LibraryCategory = LibraryKind | 'All'

export function libraryMatches(
  { kind, name, description }: LibraryItem,
  category: LibraryCategory,
  search: string,
): boolean {
  const listed = category === 'All' || category === kind
  return listed && `${name} ${description}`.toLowerCase().includes(search.trim().toLowerCase())
}

/** What a card stands for beside itself. */
export function libraryParts({ id }: LibraryItem, items: readonly LibraryItem[] = featureLibrary): LibraryItem[] {
  return items.filter(({ partOf }) => partOf === id)
}

/** The cards of which the item itself or one of its parts is looked for. */
export function libraryCards(
  category: LibraryCategory,
  search: string,
  items: readonly LibraryItem[] = featureLibrary,
): LibraryItem[] {
  const isWanted = (item: LibraryItem) => libraryMatches(item, category, search)
  return items.filter((item) => !item.partOf && [item, ...libraryParts(item, items)].some(isWanted))
}

/** The cards of widgets that appear on a canvas. */
export function libraryWidgets(search = ''): LibraryWidget[] {
  return libraryCards('Widgets', search).filter(
    (item): item is LibraryWidget => item.kind === 'Widgets' && canvasBoxOf(item) !== undefined,
  )
}

/** What can be added to a scene: also the parts of a card that have boxes of their own, such as a giveaway's wheel. */
export function sceneWidgets(search = ''): LibraryWidget[] {
  const hasBox = (item: LibraryItem): item is LibraryWidget => item.kind === 'Widgets' && item.canvasId !== undefined
  return libraryWidgets(search).flatMap((card) => [card, ...libraryParts(card).filter(hasBox)])
}

export function firstSentence(text: string): string {
  const whole = text.trim()
  return /^.+?[.!?](?=\s|$)/.exec(whole)?.[0].trim() ?? whole
}

/** The widget's box on the canvas that a page is about; nothing for a page about anything else. */
export function widgetOfRoute(route: string): OverlayStudioWidgetId | undefined {
  const item = featureLibrary.find((known) => (known.navigationRoute ?? known.route) === route && canvasBoxOf(known))
  return item && canvasBoxOf(item)
}

/** Whether the sidebar offers the page of a widget: not while the feature behind it is switched off. */
export function widgetNavigationAvailable(
  route: string,
  items: readonly LibraryItem[] = featureLibrary,
  modules: readonly WidgetModulePreference[] = [],
): boolean {
  const item = items.find((known) => known.kind === 'Widgets' && (known.navigationRoute ?? known.route) === route)
  return !isSwitchedOff(modules, item?.moduleId ?? '')
}
