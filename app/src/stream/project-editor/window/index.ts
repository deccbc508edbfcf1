import { heldBack } from '../../overlay-projects/on-air.ts'
import { addWidgetToOverlayFormats } from '../../overlay-projects/overlay-formats.ts'
import { withProject } from '../../overlay-projects/project-list.ts'
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import type { Studio } from '../../overlay-studio/window/index.ts'
import { projectsShowingWidget } from '../../overlay-widgets/widget-visibility.ts'
import type { DesignScope } from '../../scene-library/library-designs.ts'
import type { DesignParts } from '../../scene-library/window/index.ts'
import type { DesignCollectionId } from '../../stream-design/design-collections.ts'
import { hostedEditorOfRoute } from '../hosted-editors.ts'
import { createEditorPage, type EditorPage } from './editor-page.ts'
import type { HostedTasks } from './hosted-editor-card.ts'
import type { Selection } from './selection.ts'
import { createWidgetPlace, type WidgetPlace } from './widget-place.ts'

export type { Selection }

export interface ProjectEditorOptions {
  /** Whether the window is the narrow one beside a game, which the editor would make large, in place of the chats. */
  besideGame(): boolean
  /** The widget that an older page was about, by that page's key. */
  widgetOf(route: string): OverlayStudioWidgetId | undefined
  /** The control center's pages, of which some are settings of the project. */
  hosted: HostedTasks
  /** Makes the button with which a creator describes a change. */
  createDescribe?(selection: Selection): HTMLElement
}

/** What a widget needs before viewers can see it, told where there is no room for `createPlace`. */
export interface PlaceOnStream {
  /** Whether any project shows it. */
  isThere(): boolean
  /** Whether viewers can see it on the stream that runs now. */
  isSeen(): boolean
  /** Puts it on the open project, and says in a few words on which, or since when viewers see it there. */
  put(): string
}

export interface ProjectEditor {
  /**
   * Puts a widget on the open project, in both of its formats, and opens the editor on it, unless the creator is beside
   * their game. Says why it can't, and answers false.
   */
  addWidget(id: OverlayStudioWidgetId): boolean
  /** Opens the editor on a widget's settings, whether or not the project shows it. */
  openWidget(id: OverlayStudioWidgetId): void
  /** Opens the editor on the design of the project, or of one widget, which begins with the preferred collection. */
  openDesign(scope: DesignScope, preferred?: DesignCollectionId): void
  /** What a feature has for the designs of a collection, among their settings. */
  designParts: DesignParts
  /** For a widget's own page: whether viewers see it on the open project, and else what lets them. */
  createPlace(id: OverlayStudioWidgetId, place: string | WidgetPlace): HTMLElement
  placeOnStream(id: OverlayStudioWidgetId): PlaceOnStream
}

/** The page on which the creator lays out what viewers see. */
export function mountProjectEditor(
  { tools, panel, headline, place, chooseMedia }: Studio,
  { besideGame, widgetOf, hosted, createDescribe }: ProjectEditorOptions,
): ProjectEditor {
  const { navigation, frame } = tools.shell
  let page: EditorPage | undefined
  const designParts: DesignParts = new Map()
  place(
    () => (page = createEditorPage(tools, { hosted, chooseMedia, designParts, createDescribe })),
    ['overlay-editor'],
    3,
  )
  // Its style sheet gives the whole panel to the canvas.
  navigation.onRoute((route) => {
    frame.panel(panel).dataset.projectEditor = route === 'overlay-editor' ? 'open' : ''
  })
  navigation.provide('overlay-editor', {
    panel,
    headline,
    opened(asked) {
      const settings = hostedEditorOfRoute(asked)
      const widget = widgetOf(asked)
      if (settings) page?.openSettings(settings)
      else if (widget && tools.widgets.find(widget)) page?.selection.select(`widget:${widget}`)
    },
  })

  function addWidget(id: OverlayStudioWidgetId, stay = besideGame()): boolean {
    const { editing, widgets, switches } = tools
    if (!editing.ready) {
      frame.announce('Connect this computer and load a project before adding a widget.')
      return false
    }
    if (!widgets.offered(switches.list).includes(id)) {
      frame.announce('Enable this module in Feature Library before adding it to your project.')
      return false
    }
    editing.changeAll((config) => withProject(config, addWidgetToOverlayFormats(editing.project, id)))
    if (!stay) openWidget(id)
    return true
  }

  function openWidget(id: OverlayStudioWidgetId): void {
    navigation.openSidebarRoute('overlay-editor')
    page?.selection.select(`widget:${id}`)
  }

  return {
    addWidget,
    openWidget,
    openDesign(scope, preferred) {
      navigation.openSidebarRoute('overlay-editor')
      page?.openDesign(scope, preferred)
    },
    designParts,
    createPlace(id, place) {
      const told = typeof place === 'string' ? { shown: () => place } : place
      return createWidgetPlace(tools, id, told, { put: () => addWidget(id, true), arrange: () => openWidget(id) })
    },
    placeOnStream(id) {
      const { editing } = tools
      const isIn = (config = editing.config) => projectsShowingWidget(config, id).length > 0
      const isThere = () => !editing.ready || isIn()
      return {
        isThere,
        isSeen: () => isThere() && isIn(editing.onAir),
        put() {
          addWidget(id, true)
          // A tile has room for a few words.
          return heldBack(editing, id) ? 'Seen from your next stream.' : `Placed on “${editing.project.name}”.`
        },
      }
    },
  }
}
