/*
 * Puts the feature library into the studio window and ties it to navigation, switches and the
 * project editor. One `LibraryDialog` serves both as the page and as the dialog for adding a
 * widget; it is built when either is first asked for, and until then a refresh does nothing.
 * Changes of switches, project or creator redraw it. `followFeatures` is mounted separately: it
 * takes pages of features that are off out of the navigation and offers search entries that lead
 * to their switches.
 */
import './feature-library.css'
import { openFeatureSwitch } from '../../../base/feature-switches/window/index.ts'
import { element, pageStorage } from '../../../base/page-tools/window/index.ts'
import type { StreamTools } from '../../../evening/stream-tools/window/index.ts'
import type { OverlayStudioWidgetId } from '../../../stream/overlay-projects/widget-placement.ts'
import type { Studio } from '../../../stream/overlay-studio/window/index.ts'
import { featureLibrary } from '../feature-library.ts'
import { hiddenFeatureIds } from '../feature-menu.ts'
import { libraryParts, widgetNavigationAvailable } from '../library-cards.ts'
import { canvasBoxOf, type LibraryItem } from '../library-item.ts'
import type { ArcadeGroup } from './arcade-window.ts'
import { isEditedOnCanvas } from './library-card.ts'
import { LibraryDialog } from './library-dialog.ts'

const ROUTE = 'feature-library'
const EDITOR = 'overlay-editor'
/** These pages belong to the giveaways, and leave the menu with them. */
const withGiveaways = ['community-points', 'community-rewards']

/** The project editor, as far as the library leads there. */
export interface WidgetEditor {
  openWidget(id: OverlayStudioWidgetId): void
  addWidget(id: OverlayStudioWidgetId): boolean
}

export interface MountedFeatureLibrary {
  /** Brings the arcade's games, which stand in a window of their own. */
  provideArcade(group: ArcadeGroup): void
}

/** The page that lists everything that a creator can find, switch on and open. */
export function mountFeatureLibrary(
  { tools, panel }: Pick<Studio, 'tools' | 'panel'>,
  editor: WidgetEditor,
): MountedFeatureLibrary {
  const { navigation, frame, status } = tools.shell
  const storage = pageStorage()
  const place = element('div')

  function syncFeatureLibraryMenu(): void {
    const hidden = hiddenFeatureIds(storage, status.connected ? status.creator : '')
    // A hidden feature without a route adds nothing to the list.
    const routes = featureLibrary.flatMap(({ id, route }) => (route && hidden.includes(id) ? route : []))
    navigation.hideRoutes(hidden.includes('giveaways') ? [...routes, ...withGiveaways] : routes)
  }

  // Leads to where an item is set up. The order of the cases matters: an item with both a box on
  // the canvas and a page of its own goes to the canvas if it is edited there, and what has
  // neither ends at the design packs.
  function open(item: LibraryItem): void {
    const box = canvasBoxOf(item)
    if (box && isEditedOnCanvas(item)) editor.openWidget(box)
    else if (item.route) navigation.openSidebarRoute(item.route)
    else {
      // The page has to be open before a button on it can take the focus.
      navigation.openSidebarRoute(ROUTE)
      navigation.focusFoundControl('#designPacks button')
    }
  }

  function addWidget(item: LibraryItem): void {
    // An item without a box on the canvas has nothing to add and is passed over.
    const box = canvasBoxOf(item)
    if (box) editor.addWidget(box)
  }

  // Looked up anew at each call, so cards that arrive later are found too. `place` needs its
  // parent by then, and `:scope >` keeps nested cards out.
  const groups = () =>
    place.parentElement!.querySelectorAll<HTMLElement>(`:scope > .card[data-local-sections="${ROUTE}"]`)

  // What has a page of its own is found by that.
  navigation.provideControls(() =>
    featureLibrary.flatMap((item) => {
      const { id, name, description, route, moduleId } = item
      // An item without a module has no switch and so never counts as off.
      const isOff = moduleId !== undefined && tools.switches.isOff(moduleId)
      // A route that ends in the project editor is no page of its own, so such an item still gets
      // an entry here.
      const hasPage = route !== undefined && navigation.destinationOf(route) !== EDITOR
      if (isOff || hasPage || !canvasBoxOf(item)) return []
      return {
        id: `widget-${id}`,
        label: name,
        keywords: [],
        description,
        route: EDITOR,
        state: 'ready',
        open: () => open(item),
      }
    }),
  )

  // The dialog takes the arcade only while it is being built, so the group has to be provided
  // before the library is first shown.
  let arcade: ArcadeGroup | undefined
  let library: LibraryDialog | undefined
  const getLibrary = () => {
    library ??= new LibraryDialog({
      tools,
      storage,
      open,
      addWidget,
      refreshMenu: syncFeatureLibraryMenu,
      groups,
      arcade,
    })
    return library
  }
  frame.place(place, { panel, routes: [ROUTE], order: 0 })
  navigation.provide(ROUTE, { panel, ownHeading: true, opened: () => getLibrary().showPage(place) })
  tools.libraryAsked.add(() => getLibrary().show('Widgets', 'add'))
  const refresh = () => library?.refresh()
  tools.switches.onChange(refresh)
  tools.editing.onChange(refresh)
  // The menu is kept for each creator, so draws of the status that leave the creator the same need
  // no work here.
  status.draw((_, { creatorChanged }) => {
    if (!creatorChanged) return
    syncFeatureLibraryMenu()
    refresh()
  }, 'menu')
  return {
    provideArcade(group) {
      arcade = group
      navigation.provideControls(() => [
        {
          id: 'arcade',
          label: 'QIV Arcade',
          keywords: group.findBy.split(' '),
          description: 'Games that your viewers play from chat.',
          route: ROUTE,
          state: 'ready',
          open() {
            navigation.openSidebarRoute(ROUTE)
            // The selector finds the entry that `ArcadeWindow` builds. The route is opened first
            // because showing the page is what builds the dialog around it.
            navigation.focusFoundControl('.libraryArcade button')
          },
        },
      ])
    },
  }
}

/** Takes the pages of features that are switched off out of sidebar, search and pins. The search leads to the switch. */
export function followFeatures({ tools: { shell, switches } }: Pick<Studio, 'tools'>, { serves }: StreamTools): void {
  const { navigation } = shell
  // The test is handed over at each change of a switch, so the navigation judges its features by
  // the present state.
  switches.onChange(() => navigation.offerFeatures((feature) => switches.isOff(feature)))
  navigation.provideControls(() =>
    featureLibrary.flatMap((item) => {
      const { id, name, description, route, moduleId, partOf } = item
      // Passes over what has no page, no switch, belongs to another item, or has its module served
      // by the stream tools.
      if (!route || !moduleId || partOf || serves(moduleId)) return []
      // Without this a feature whose page can be reached would be found twice, once by its page
      // and once as disabled.
      if (widgetNavigationAvailable(route, featureLibrary, switches.list)) return []
      return {
        id: `feature-${id}`,
        label: name,
        keywords: libraryParts(item).map((part) => part.name),
        description,
        route: 'feature-library',
        state: 'disabled',
        open: () => openFeatureSwitch(shell, moduleId),
      }
    }),
  )
}
