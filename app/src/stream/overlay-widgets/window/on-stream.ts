import { listText } from '../../../base/core/counted.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { pageStorage } from '../../../base/page-tools/window/index.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import type { Editing, LayoutEdit } from '../../overlay-projects/editing.ts'
import { FROM_THE_NEXT } from '../../overlay-projects/on-air.ts'
import {
  isBetweenGames,
  type OverlayStudioFormatLayout,
  type OverlayStudioScene,
} from '../../overlay-projects/overlay-project.ts'
import type { OverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { showsWidget } from '../../overlay-projects/present-widgets.ts'
import { withLayoutFields } from '../../overlay-projects/project-layout.ts'
import type { OverlayStudioCanvasFormat, OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import { type OverlayOutputKind, projectTitle } from '../project-outputs.ts'
import { widgetsOn } from './preview/preview-layers.ts'
import type { StudioWidgets } from './studio-widgets.ts'

const lastStream = pageStorage()
const ownStreamOf = (creator: string) => `qiv-own-stream:${creator}`

const NOT_YET = 'Your streaming software doesn’t show it yet.'

const GOES_ON = 'Viewers don’t see it: your stream goes on as it began.'
const NOT_LIVE = 'Nobody sees it: your stream hasn’t begun.'

/** Whether viewers see a widget now, and else the first thing that keeps it from them. */
export type Sight = 'seen' | 'feature off' | 'switched off' | 'no place' | 'next stream' | 'no source'

type Layout = OverlayStudioFormatLayout

/** What the assistant's own stream shows: the scenes that were made ready for it, as they were then. */
export interface OnAir {
  projects: OverlayStudioConfig
  formats: readonly OverlayStudioCanvasFormat[]
}

/** One picture that viewers see. */
interface Shown {
  /** As they see it. */
  layout: Layout
  /** The one page of it that a browser source shows; nothing where all of them are shown. */
  page?: OverlayOutputKind
}

/** A layout of the creator's, to be changed like the open one. */
export interface SeenLayout extends Pick<Editing, 'layout' | 'change'> {
  /** What a creator has to know who changes this while their own stream goes on as it began; empty while it arrives. */
  held(read: (layout: Layout) => unknown): string
}

const pageOf = (id: OverlayStudioWidgetId): OverlayOutputKind =>
  widgetsOn('alerts').includes(id) ? 'alerts-giveaways' : 'foreground'

export interface OnStreamOptions {
  status: Pick<StatusView, 'current' | 'draw'>
  editing: Editing
  widgets: Pick<StudioWidgets, 'offered' | 'find'>
}

/**
 * The one answer to "Do viewers see this now?". Viewers see what the assistant's own stream began with or, while there is
 * none, what streaming software has open as a browser source, in any of its scenes.
 */
export class OnStream {
  readonly #options: OnStreamOptions
  readonly #changed = new Listeners()
  #onAir: OnAir | undefined

  constructor(options: OnStreamOptions) {
    this.#options = options
    const { editing, status } = options
    let told = ''
    status.draw(({ openOutputs, widgetModules }) => {
      const news = JSON.stringify([editing.creator, openOutputs, widgetModules])
      if (news === told) return
      told = news
      if (openOutputs.length > 0) lastStream.write(ownStreamOf(editing.creator), null)
      this.#changed.tellNow()
    })
  }

  /** Nothing while the assistant doesn't stream by itself. */
  get onAir(): OnAir | undefined {
    return this.#onAir
  }

  setOnAir(onAir: OnAir | undefined): void {
    if (!onAir && !this.#onAir) return
    this.#onAir = onAir
    if (onAir) lastStream.write(ownStreamOf(this.#options.editing.creator), true)
    this.#changed.tellNow()
  }

  /** Calls whenever the answers may have changed. */
  onChange(listener: () => void): void {
    this.#changed.add(listener)
    this.#options.editing.onChange(listener)
  }

  /** `has` is what a layout needs besides a place for the widget. */
  look(id: OverlayStudioWidgetId, has: (layout: Layout) => boolean = () => true): Sight {
    const { status, editing, widgets } = this.#options
    // Nobody knows yet.
    if (!status.current || !editing.ready) return 'seen'
    if (!widgets.offered(status.current.widgetModules).includes(id)) return 'feature off'
    if (widgets.find(id)?.unseen?.()) return 'switched off'
    const shows = (layout: Layout) => showsWidget(layout, id) && has(layout)
    if (this.#shown(pageOf(id)).some(({ layout }) => shows(layout))) return 'seen'
    if (!shows(this.layoutFor(id, has))) return 'no place'
    return this.#isOwn ? 'next stream' : 'no source'
  }

  /** The same in a sentence; empty while viewers see it. */
  unseen(id: OverlayStudioWidgetId, has?: (layout: Layout) => boolean): string {
    const words: Record<Sight, () => string> = {
      seen: () => '',
      'feature off': () => 'Viewers don’t see this while it is switched off.',
      'switched off': () => this.#options.widgets.find(id)?.unseen?.() ?? '',
      'no place': () => `Viewers don’t see it yet: it isn’t on “${projectTitle(this.layoutFor(id, has))}”.`,
      'next stream': () => FROM_THE_NEXT,
      'no source': () => NOT_YET,
    }
    return words[this.look(id, has)]()
  }

  /** The same of what plays now and is over in a moment. */
  missed(id: OverlayStudioWidgetId, has?: (layout: Layout) => boolean): string {
    if (this.look(id, has) !== 'next stream') return this.unseen(id, has)
    return this.#onAir ? GOES_ON : NOT_LIVE
  }

  /** The same above a page that is about it: `what` is “your alerts”. */
  headline(id: OverlayStudioWidgetId, what: string): string {
    const sight = this.look(id)
    if (sight === 'seen') return `Your stream shows ${what}`
    return sight === 'next stream' ? `Your next stream shows ${what}` : `Put ${what} on stream`
  }

  /**
   * Where a widget has to be for viewers to see it: on a picture that they see, and that shows it already or has its page
   * open, rather on one for the game than on one for between games. While they see none, all projects count.
   */
  layoutFor(id: OverlayStudioWidgetId, has: (layout: Layout) => boolean = () => true): Layout {
    const { project, config, layout } = this.#options.editing
    const own = [layout, ...config.scenes.map((scene) => scene.formatLayouts[scene.canvasFormat])]
    const fitting = this.#shown(pageOf(id))
    const seen = (fitting.length > 0 ? fitting : this.#shown()).flatMap((shown) => this.#saved(shown.layout) ?? [])
    const shows = (each: Layout) => showsWidget(each, id) && has(each)
    const order = [project.id, ...config.scenes.map((scene) => scene.id)]
    const rank = (each: Layout) => (shows(each) ? -1 : Number(isBetweenGames(each.id, each)))
    const [best = layout] = (seen.length > 0 ? seen : own).toSorted(
      (a, b) => rank(a) - rank(b) || order.indexOf(a.id) - order.indexOf(b.id),
    )
    return best
  }

  /** The same layout, to be changed like the open one. */
  editingFor(id: OverlayStudioWidgetId): SeenLayout {
    const { editing } = this.#options
    const layout = this.layoutFor(id)
    const isOpen = layout.id === editing.layout.id && layout.canvasFormat === editing.layout.canvasFormat
    const change = (edit: LayoutEdit, ...how: [words?: string, gesture?: object]) =>
      editing.changeAll((config) => withLayoutFields(config, layout.id, layout.canvasFormat, edit(layout)), ...how)
    return {
      layout,
      change: isOpen ? (...edit) => editing.change(...edit) : change,
      held: (read) => this.held(layout, read),
    }
  }

  /** What a creator has to know who has changed this of a layout; empty while it arrives on stream. */
  held(layout: Layout, read: (layout: Layout) => unknown): string {
    if (!this.#onAir) return ''
    const begun = this.#shown().find((shown) => isSame(shown.layout, layout))?.layout
    return begun && JSON.stringify(read(begun)) === JSON.stringify(read(layout)) ? '' : FROM_THE_NEXT
  }

  /** Which pages of a project streaming software has open; usually of the open one, in the format that is open here. */
  pages(
    { id }: Pick<Layout, 'id'> = this.#options.editing.project,
    canvasFormat = this.#options.editing.project.canvasFormat,
  ): readonly OverlayOutputKind[] {
    const outputs = this.#options.status.current?.openOutputs ?? []
    return outputs.flatMap(({ kind, project, format }) => (project === id && format === canvasFormat ? [kind] : []))
  }

  /** The formats in which viewers see a project; the open one where they don't. */
  formatsOf({ id, canvasFormat }: OverlayStudioScene): readonly OverlayStudioCanvasFormat[] {
    const seen = this.#shown().filter(({ layout }) => layout.id === id)
    return seen.length > 0 ? [...new Set(seen.map(({ layout }) => layout.canvasFormat))] : [canvasFormat]
  }

  /** Why viewers don't see the open project as it is now, or what they see in its place; empty while they do. */
  unseenProject(format = this.#options.editing.project.canvasFormat): string {
    const { project } = this.#options.editing
    const seen = this.#shown().map(({ layout }) => layout)
    const isSeen = seen.some((layout) => isSame(layout, { id: project.id, canvasFormat: format }))
    if (isSeen && !this.#onAir) return ''
    if (isSeen || (seen.length === 0 && this.#isOwn)) return FROM_THE_NEXT
    if (seen.length === 0 || seen.some(({ id }) => id === project.id)) return this.#onAir ? FROM_THE_NEXT : NOT_YET
    const names = listText([...new Set(seen.map((layout) => `“${projectTitle(layout)}”`))])
    return `${this.#onAir ? 'Your stream' : 'Your streaming software'} shows ${names}.`
  }

  /** Whether the assistant streams by itself, or did so last: it shows the projects without any browser source. */
  get #isOwn(): boolean {
    const { editing, status } = this.#options
    if (this.#onAir) return true
    return status.current?.openOutputs.length === 0 && lastStream.read(ownStreamOf(editing.creator)) === true
  }

  /** What viewers see, on one of a project's pages or on any. */
  #shown(page?: OverlayOutputKind): Shown[] {
    if (this.#onAir) {
      const { projects, formats } = this.#onAir
      return projects.scenes.flatMap((scene) => formats.map((format) => ({ layout: scene.formatLayouts[format] })))
    }
    const { status, editing } = this.#options
    const { config } = editing
    return (status.current?.openOutputs ?? []).flatMap(({ kind, project, format }) => {
      const scene = config.scenes.find(({ id }) => id === (project || config.activeScene))
      return scene && (!page || kind === page) ? [{ layout: scene.formatLayouts[format], page: kind }] : []
    })
  }

  /** The same picture as it is saved now; nothing for a project that was deleted. */
  #saved({ id, canvasFormat }: Layout): Layout | undefined {
    return this.#options.editing.config.scenes.find((scene) => scene.id === id)?.formatLayouts[canvasFormat]
  }
}

function isSame(one: Pick<Layout, 'id' | 'canvasFormat'>, other: Pick<Layout, 'id' | 'canvasFormat'>): boolean {
  return one.id === other.id && one.canvasFormat === other.canvasFormat
}
