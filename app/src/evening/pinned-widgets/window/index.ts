/*
 * Puts the row of pinned widgets on the Live screen and decides where a press on one leads. A pin
 * is tried first as a stream tool's window, then as settings in a drawer over the screen, and at
 * last as a page or a place in the project editor. The drawer, the inspector in it and the button
 * back to Live are shared by all pins. A change of creator closes the drawer and hides that
 * button.
 */
import './pinned-widgets.css'
import type { PageStorage } from '../../../base/core/page-storage.ts'
import { whenNeeded } from '../../../base/core/when-needed.ts'
import { createButton, pageStorage, show } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { featureLibrary } from '../../../guide/feature-library/feature-library.ts'
import { canvasBoxOf, type LibraryItem } from '../../../guide/feature-library/library-item.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { OverlayStudioWidgetId } from '../../../stream/overlay-projects/widget-placement.ts'
import { createSaveControl } from '../../../stream/overlay-projects/window/index.ts'
import type { OnStream, StudioWidgets, WidgetInspector } from '../../../stream/overlay-widgets/window/index.ts'
import type { ProjectEditor } from '../../../stream/project-editor/window/index.ts'
import type { LiveScreen } from '../../live-screen/window/index.ts'
import type { StreamToolId, StreamTools } from '../../stream-tools/window/index.ts'
import { isOpenedInPlace } from '../widget-pins.ts'
import { PinRow } from './pin-row.ts'
import { LiveWidgetDrawer } from './widget-drawer.ts'

export interface PinnedWidgetsOptions {
  live: Pick<LiveScreen, 'place'>
  tools: Pick<StreamTools, 'openWindow'>
  editing: Editing
  onStream: OnStream
  widgets: StudioWidgets
  editor: Pick<ProjectEditor, 'openWidget' | 'createPlace'>
  storage?: PageStorage
}

/**
 * A widget that isn't listed yields undefined, and `open` goes on to the other ways.
 */
const toolOfWidget: Readonly<Partial<Record<string, StreamToolId>>> = {
  'shared-poll': 'poll',
  'game-queue': 'queue',
  subathon: 'subathon',
  'giveaway-reveal': 'giveaway',
}

const SEEN = 'Viewers see it on your open project.'

/** Lets a creator reach the widgets that they need tonight without leaving the Live screen. */
export function mountPinnedWidgets(
  { status, navigation, frame }: Shell,
  { live, tools, editing, onStream, widgets, editor, storage = pageStorage() }: PinnedWidgetsOptions,
): void {
  const drawer = new LiveWidgetDrawer()
  const back = createButton('Back to Live', 'secondary', () => navigation.openSidebarRoute('live'), {
    id: 'returnToLive',
    hidden: true,
  })

  // The inspector that the drawer was last filled with, or undefined when it shows a card or a
  // place. Edits to the project reach it through this variable, so replacing it is enough to stop
  // updates to the earlier one.
  let inspector: WidgetInspector | undefined
  editing.onChange(() => inspector?.update())

  /** Whether what is changed there is saved, and seen: a broadcast keeps what it began with. */
  const saving = whenNeeded(() => createSaveControl(editing, onStream))
  // Each box gets its place built once, at the first need; later openings show the same element
  // again.
  const places = new Map<OverlayStudioWidgetId, HTMLElement>()
  function placeOf(box: OverlayStudioWidgetId): HTMLElement {
    const place = places.get(box) ?? editor.createPlace(box, SEEN)
    places.set(box, place)
    return place
  }

  /** Answers whether the widget has settings that fit into the drawer. */
  function openSettings(item: LibraryItem): boolean {
    // A widget's own card wins over an inspector, and the bare place comes last, only for widgets
    // that open over the Live screen. On false the drawer is left as it was.
    const box = canvasBoxOf(item)
    const card = box && widgets.find(box)?.card?.()
    inspector = box && !card ? widgets.inspector(box, editing) : undefined
    if (card) drawer.show(item.name, card)
    else if (inspector) drawer.show(item.name, inspector.root, saving())
    // One without settings of its own is shown and taken away.
    else if (box && isOpenedInPlace(item.id)) drawer.show(item.name, placeOf(box))
    else return false
    // `onChange` only reports later edits, so a fresh inspector is filled in here.
    inspector?.update()
    return true
  }

  // The order matters, as the first way that works ends the search. A pin whose route is offered,
  // like 'sponsors' with 'widget-sponsors', gets its page; one without an offered route, like
  // 'monthly-standings', falls through to the editor with its box 'monthly'.
  function open(item: LibraryItem): void {
    const tool = toolOfWidget[item.id]
    if (tool && tools.openWindow(tool)) return
    if (isOpenedInPlace(item.id) && openSettings(item)) return
    if (!item.route && openSettings(item)) return
    const box = canvasBoxOf(item)
    // Some have no page but their place in the project.
    if (item.route && navigation.offers(item.route)) navigation.openSidebarRoute(item.route)
    else if (box) editor.openWidget(box)
    // The earlier returns stay over the Live screen and need no way back; only what gets this far
    // shows the button.
    show(back, true)
  }

  const row = new PinRow({ items: featureLibrary, storage, creator: () => status.creator, open })
  frame.topActions.prepend(back)
  live.place('pinned-widgets', row.root)
  navigation.onRoute((route) => route === 'live' && show(back, false))
  // `refresh` may run at every draw because it returns at once while the creator is the same.
  status.draw((_, { creatorChanged }) => {
    if (creatorChanged) {
      show(back, false)
      drawer.close()
    }
    row.refresh()
  })
}
