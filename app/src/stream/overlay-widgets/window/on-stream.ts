import { listText } from '../../../base/core/counted.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { pageStorage } from '../../../base/page-tools/window/index.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import type { Editing } from '../../overlay-projects/editing.ts'
import { FROM_THE_NEXT } from '../../overlay-projects/on-air.ts'
import type { OverlayStudioFormatLayout, OverlayStudioScene } from '../../overlay-projects/overlay-project.ts'
import { showsWidget } from '../../overlay-projects/present-widgets.ts'
import { projectOf, withLayoutFields } from '../../overlay-projects/project-layout.ts'
import {
  canvasFormats,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetId,
} from '../../overlay-projects/widget-placement.ts'
import { type OverlayOutputKind, projectTitle } from '../project-outputs.ts'
import { widgetsOn } from './preview/preview-layers.ts'
import type { StudioWidgets } from './studio-widgets.ts'

const lastStream = pageStorage()
const ownStreamOf = (creator: string) => `qiv-own-stream:${creator}`

const NOT_YET = 'Your streaming software doesn’t show it yet.'
const SWITCHED_OFF = 'Viewers don’t see this while it is switched off.'

const pageOf = (id: OverlayStudioWidgetId): OverlayOutputKind =>
  widgetsOn('alerts').includes(id) ? 'alerts-giveaways' : 'foreground'

export interface OnStreamOptions {
  status: Pick<StatusView, 'current' | 'draw'>
  editing: Editing
  widgets: Pick<StudioWidgets, 'offered'>
}

/**
 * The one answer to "Do viewers see this now?". Viewers see what streaming software has open as a browser source, in any
 * of its scenes, and what the assistant's own stream began with.
 */
export class OnStream {
  readonly #options: OnStreamOptions
  /** Other browser sources are there, or other features are switched on. */
  readonly #changed = new Listeners()

  constructor(options: OnStreamOptions) {
    this.#options = options
    const { editing, status } = options
    editing.onChange(() => {
      if (editing.onAir) lastStream.write(ownStreamOf(editing.creator), true)
    })
    let told = ''
    status.draw(({ openOutputs, widgetModules }) => {
      const news = JSON.stringify([editing.creator, openOutputs, widgetModules])
      if (news === told) return
      told = news
      if (openOutputs.length > 0) lastStream.write(ownStreamOf(editing.creator), null)
      this.#changed.tellNow()
    })
  }

  /** Whether the assistant streams by itself, or did so last: it shows the projects without any browser source. */
  get #isOwn(): boolean {
    const { editing, status } = this.#options
    if (editing.onAir) return true
    return status.current?.openOutputs.length === 0 && lastStream.read(ownStreamOf(editing.creator)) === true
  }

  /** Calls whenever the answers may have changed. */
  onChange(listener: () => void): void {
    this.#changed.add(listener)
    this.#options.editing.onChange(listener)
  }

  /**
   * Where viewers see a widget, or where it has to be for that: on the open layout if they see that one, else on another
   * that they see. Streaming software has the sources of all its scenes open. While they see none, it is wherever it stands
   * already.
   */
  layoutFor(id: OverlayStudioWidgetId): OverlayStudioFormatLayout {
    const { project, config, layout } = this.#options.editing
    const open = this.#open()
    // The projects stand in the order of an evening: the first one is for the game.
    const seen = [project, ...config.scenes].flatMap((scene) => open.filter((other) => other.id === scene.id))
    const all = [layout, ...config.scenes.map((scene) => scene.formatLayouts[scene.canvasFormat])]
    const shows = (other: OverlayStudioFormatLayout) => showsWidget(other, id)
    return seen.find(shows) ?? seen[0] ?? all.find(shows) ?? layout
  }

  /** The same layout, to be changed like the open one. */
  editingFor(id: OverlayStudioWidgetId): Pick<Editing, 'layout' | 'change'> {
    const { editing } = this.#options
    const layout = this.layoutFor(id)
    if (layout.id === editing.layout.id && layout.canvasFormat === editing.layout.canvasFormat) return editing
    return {
      layout,
      change: (edit, ...how) =>
        editing.changeAll((config) => withLayoutFields(config, layout.id, layout.canvasFormat, edit(layout)), ...how),
    }
  }

  /** Which pages of a project streaming software has open; usually of the open one, in the format that is open here. */
  pages(
    { id }: Pick<OverlayStudioFormatLayout, 'id'> = this.#options.editing.project,
    canvasFormat = this.#options.editing.project.canvasFormat,
  ): readonly OverlayOutputKind[] {
    const outputs = this.#options.status.current?.openOutputs ?? []
    return outputs.flatMap(({ kind, project, format }) => (project === id && format === canvasFormat ? [kind] : []))
  }

  /** The formats in which the streaming software shows a project; the open one where it shows none. */
  formatsOf({ id, canvasFormat }: OverlayStudioScene): readonly OverlayStudioCanvasFormat[] {
    const open = this.#open().filter((layout) => layout.id === id)
    return open.length > 0 ? [...new Set(open.map((layout) => layout.canvasFormat))] : [canvasFormat]
  }

  /** Why viewers don't see a widget now, in a sentence; empty while they do, and while nobody knows. */
  unseen(id: OverlayStudioWidgetId): string {
    const { status, editing, widgets } = this.#options
    if (!status.current || !editing.ready) return ''
    if (!widgets.offered(status.current.widgetModules).includes(id)) return SWITCHED_OFF
    const { onAir, config } = editing
    const begun = onAir?.scenes.flatMap(({ formatLayouts }) => canvasFormats.map((format) => formatLayouts[format]))
    const shows = (layout: OverlayStudioFormatLayout) => showsWidget(layout, id)
    if ([...(begun ?? []), ...this.#open(pageOf(id))].some(shows)) return ''
    const comes = config.scenes.some(({ formatLayouts }) => Object.values(formatLayouts).some(shows))
    return comes && this.#isOwn ? FROM_THE_NEXT : NOT_YET
  }

  /** Why viewers don't see the open project as it is now, or what they see in its place; empty while they do. */
  unseenProject(format = this.#options.editing.project.canvasFormat): string {
    const { project } = this.#options.editing
    const open = this.#open()
    if (open.some(({ id, canvasFormat }) => id === project.id && canvasFormat === format)) return ''
    if (this.#isOwn) return FROM_THE_NEXT
    if (open.length === 0 || open.some(({ id }) => id === project.id)) return NOT_YET
    const names = new Set(open.map((layout) => `“${projectTitle(layout)}”`))
    return `Your streaming software shows ${listText([...names])}.`
  }

  /** What the streaming software has open, on one of a project's pages or on any. */
  #open(page?: OverlayOutputKind): OverlayStudioFormatLayout[] {
    const { status, editing } = this.#options
    const { config } = editing
    return (status.current?.openOutputs ?? []).flatMap(({ kind, project, format }) => {
      const isWanted = page === undefined || kind === page
      const isThere = !project || config.scenes.some(({ id }) => id === project)
      return isWanted && isThere ? [projectOf(config, project).formatLayouts[format]] : []
    })
  }
}
