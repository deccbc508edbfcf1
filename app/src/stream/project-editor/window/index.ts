import { openFeatureSwitch } from '../../../base/feature-switches/window/index.ts'
import { FROM_THE_NEXT } from '../../overlay-projects/on-air.ts'
import { addWidgetToOverlayFormats } from '../../overlay-projects/overlay-formats.ts'
import { projectOf, withFields } from '../../overlay-projects/project-layout.ts'
import { withProject } from '../../overlay-projects/project-list.ts'
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import { type Studio, sharedPlaceNote } from '../../overlay-studio/window/index.ts'
import { projectTitle } from '../../overlay-widgets/project-outputs.ts'
import type { Sight } from '../../overlay-widgets/window/index.ts'
import type { DesignScope } from '../../scene-library/library-designs.ts'
import type { DesignParts } from '../../scene-library/window/index.ts'
import type { DesignCollectionId } from '../../stream-design/design-collections.ts'
import { hostedEditorOfRoute } from '../hosted-editors.ts'
import { createEditorPage, type EditorPage } from './editor-page.ts'
import type { HostedTasks } from './hosted-editor-card.ts'
import type { Selection } from './selection.ts'
import { createWidgetPlace, type Unseen, type WidgetNeeds, type WidgetPlace } from './widget-place.ts'

export type { Selection, Unseen }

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

export interface ProjectEditor {
  /**
   * Puts a widget on the open project, in the formats that viewers see, and opens the editor on it, unless the creator is
   * beside their game. Says why it can't, and answers false.
   */
  addWidget(id: OverlayStudioWidgetId): boolean
  /** Opens the editor on a widget's settings, whether or not the project shows it. */
  openWidget(id: OverlayStudioWidgetId): void
  /** Opens the editor on the design of the project, or of one widget, which begins with the preferred collection. */
  openDesign(scope: DesignScope, preferred?: DesignCollectionId): void
  /** What a feature has for the designs of a collection, among their settings. */
  designParts: DesignParts
  /** For a widget's own page: whether viewers see it now, and else what lets them. */
  createPlace(id: OverlayStudioWidgetId, place: string | WidgetPlace): HTMLElement
  /** The same, told where there is no room for `createPlace`: nothing while viewers see it. */
  unseen(id: OverlayStudioWidgetId): Unseen | undefined
}

const ARRANGE = 'Drag its outline or resize its corner. Existing positions are preserved.'
const SAMPLE_SCORES = ' This is a private sample. Enable Show top 5 in Community Points to show real scores.'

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
    const { editing, onStream, widgets, switches } = tools
    if (!editing.ready) {
      frame.announce('Connect this computer and load a project before adding a widget.')
      return false
    }
    if (!widgets.offered(switches.list).includes(id)) {
      frame.announce('Enable this module in Feature Library before adding it to your project.')
      return false
    }
    const project = widgets.joined(id, editing.project)
    if (!project) return false
    const seen = onStream.formatsOf(project)
    // The editor, which opens on it, shows the open format.
    const formats = stay ? seen : [project.canvasFormat, ...seen]
    const shares = sharedPlaceNote(tools, editing.layout, id)
    editing.changeAll((config) => withProject(config, addWidgetToOverlayFormats(project, id, formats)))
    if (stay) return true
    openWidget(id)
    navigation.focusFoundControl('#overlayDesignCanvas')
    const name = widgets.nameOf(id, switches.list)
    frame.announce(`${name} selected. ${ARRANGE}${id === 'monthly' ? SAMPLE_SCORES : ''}${shares}`)
    return true
  }

  function openWidget(id: OverlayStudioWidgetId): void {
    navigation.openSidebarRoute('overlay-editor')
    page?.selection.select(`widget:${id}`)
  }

  /** Puts a widget where viewers see it, and says what came of it. */
  function putOnStream(id: OverlayStudioWidgetId, fields: WidgetNeeds['fields'] = {}): string {
    const { editing, onStream } = tools
    const layout = onStream.layoutFor(id)
    const project = tools.widgets.joined(id, projectOf(editing.config, layout.id))
    if (!project) return ''
    const shares = sharedPlaceNote(tools, layout, id)
    const formats = onStream.formatsOf(project)
    const placed = addWidgetToOverlayFormats(project, id, formats)
    const complete = formats.reduce((scene, format) => withFields(scene, format, fields), placed)
    editing.changeAll((config) => withProject(config, complete))
    const held = onStream.onAir ? ` ${FROM_THE_NEXT}` : ''
    return `Placed on “${projectTitle(layout)}”.${held}${shares}`
  }

  function mendOf(sight: Sight, id: OverlayStudioWidgetId, needs?: WidgetNeeds): Pick<Unseen, 'action' | 'mend'> {
    const leadTo = (action: string, open: () => void) => ({
      action,
      mend() {
        open()
        return ''
      },
    })
    if (sight === 'no place') return { action: 'Put it on stream', mend: () => putOnStream(id, needs?.fields) }
    if (sight === 'no source') return leadTo('Broadcaster links', () => navigation.openSidebarRoute('overlay-output'))
    const [feature] = tools.widgets.find(id)?.modules ?? []
    if (sight !== 'feature off' || !feature) return {}
    return leadTo('Open Feature Library', () => openFeatureSwitch(tools.shell, feature))
  }

  function unseen(id: OverlayStudioWidgetId, needs?: WidgetNeeds): Unseen | undefined {
    const sight = tools.onStream.look(id, needs?.has)
    if (sight === 'seen') return undefined
    return { sight, sentence: tools.onStream.unseen(id, needs?.has), ...mendOf(sight, id, needs) }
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
      const deeds = { unseen: () => unseen(id, told.needs), arrange: () => openWidget(id) }
      return createWidgetPlace(tools, id, told, deeds)
    },
    unseen,
  }
}
