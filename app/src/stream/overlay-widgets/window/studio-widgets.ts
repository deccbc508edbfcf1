import type { ModuleId, WidgetModulePreference } from '../../../base/core/service-contract.ts'
import type { Editing } from '../../overlay-projects/editing.ts'
import type { OverlayStudioScene } from '../../overlay-projects/overlay-project.ts'
import type { OverlayStudioAsset } from '../../overlay-projects/overlay-studio-asset.ts'
import { type OverlayStudioWidgetId, overlayWidgetIds } from '../../overlay-projects/widget-placement.ts'
import type { ProjectDraft } from '../preview-messages.ts'

/** A widget's own settings, beside the canvas. Its place, size and border are the canvas' own. */
export interface WidgetInspector {
  readonly root: HTMLElement
  /** Shows the open layout. Runs when the widget is selected, and with every change as long as it is. */
  update(): void
}

/** A sample that nobody but the creator sees and hears. */
export interface WidgetTest {
  /** The widget within a sentence: "alert box". */
  name: string
  /** What can be chosen for the sample. Made with the editor's page. */
  createOptions?(): HTMLElement
  /** What is played, and a sentence about it. It may ask the service, and may throw a sentence for the creator. */
  sample?(): Promise<{ alert?: unknown; revealStyle?: string; words?: string }>
}

/** The settings on a widget's own page. They exist once, and the project editor shows them while the widget is selected. */
export interface WidgetPage {
  /** `preview` shows fields of the draft that only the settings know, such as the sponsor that is being edited. */
  lendTo(place: HTMLElement, preview: (fields: ProjectDraft) => void): void
  takeBack(): void
}

/** What the window knows of a widget. Its feature provides it. */
export interface StudioWidget {
  /** "Live chat" */
  label: string
  /** Its name where not all of its features are on; nothing for the usual one. */
  labelWhile?(isOn: (id: ModuleId) => boolean): string | undefined
  /** What viewers see of it, in one line. */
  help: string
  /** The features that show something in it. It is offered as long as one of them is on. */
  modules?: readonly ModuleId[]
  /** Why viewers don't see it on a project that shows it; nothing while they do. */
  unseen?(): string | undefined
  /**
   * The project with what the widget can't do without, before viewers see it there. Nothing where the creator has to say that
   * first: they have been led to it.
   */
  joins?(project: OverlayStudioScene): OverlayStudioScene | undefined
  /** Lets the creator choose a file that takes turns in it; nothing when they choose none. */
  addMedia?(): Promise<OverlayStudioAsset | undefined>
  /** How wide it is for its height, as long as the preview doesn't show it. */
  shape?: number
  /** The creator can play a sample of it for themselves. */
  test?: WidgetTest
  /** Made when the widget is first selected. It changes the project through `editing`. */
  inspector?(editing: Editing): WidgetInspector
  /** All that the creator can set, as a card of another page. The Live screen borrows it in place of the inspector. */
  card?(): HTMLElement
  /** The editor shows the settings of the widget's own page as well. */
  page?: WidgetPage
}

/** What a creator hears who wants to add or arrange a widget whose feature is off. */
export const WIDGET_OFF = 'Turn it on in Feature Library first. Its settings are kept.'

/** A feature that the list doesn't name counts as on. */
function isOnIn(modules: readonly WidgetModulePreference[]): (id: ModuleId) => boolean {
  return (id) => modules.find((module) => module.id === id)?.enabled !== false
}

export class StudioWidgets {
  readonly #widgets = new Map<OverlayStudioWidgetId, StudioWidget>()
  readonly #inspectors = new Map<OverlayStudioWidgetId, WidgetInspector>()

  provide(id: OverlayStudioWidgetId, widget: StudioWidget): void {
    this.#widgets.set(id, widget)
  }

  /** Nothing for a widget whose feature isn't there. */
  find(id: OverlayStudioWidgetId): StudioWidget | undefined {
    return this.#widgets.get(id)
  }

  /** See `StudioWidget.joins`. Whatever puts a widget on a project asks this first. */
  joined(id: OverlayStudioWidgetId, project: OverlayStudioScene): OverlayStudioScene | undefined {
    const widget = this.#widgets.get(id)
    return widget?.joins ? widget.joins(project) : project
  }

  /** The widget's settings. There is one form of them, which stands wherever it was opened last. */
  inspector(id: OverlayStudioWidgetId, editing: Editing): WidgetInspector | undefined {
    const inspector = this.#inspectors.get(id) ?? this.#widgets.get(id)?.inspector?.(editing)
    if (!inspector) return undefined
    this.#inspectors.set(id, inspector)
    inspector.root.classList.add('inspectorFields')
    return inspector
  }

  /** What the creator reads, with these features on. */
  nameOf(id: OverlayStudioWidgetId, modules: readonly WidgetModulePreference[]): string {
    const widget = this.#widgets.get(id)
    return widget?.labelWhile?.(isOnIn(modules)) ?? widget?.label ?? id
  }

  /** What the creator can place with these features on. */
  offered(modules: readonly WidgetModulePreference[]): OverlayStudioWidgetId[] {
    const isOn = isOnIn(modules)
    return overlayWidgetIds.filter((id) => {
      const widget = this.#widgets.get(id)
      return widget !== undefined && (!widget.modules || widget.modules.some(isOn))
    })
  }
}
