import { openFeatureSwitch } from '../../../base/feature-switches/window/index.ts'
import { createButton, element, setFlag, setText, show } from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../overlay-projects/editing.ts'
import { heldBack } from '../../overlay-projects/on-air.ts'
import { showsWidget } from '../../overlay-projects/present-widgets.ts'
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import type { StudioTools } from '../../overlay-studio/window/index.ts'
import { projectTitle } from '../../overlay-widgets/project-outputs.ts'
import { projectsShowingWidget } from '../../overlay-widgets/widget-visibility.ts'
import { shownInNote } from '../shown-in.ts'

/** Why viewers don't see a widget now, and what lets them. */
export interface Unseen {
  sentence: string
  /** What the button says; nothing where only the next stream shows it. */
  action?: string
  /** Says what came of it, in a few words. */
  mend?(): string
}

/** What a widget's own page says of its place on the open project. */
export interface WidgetPlace {
  /** While the project shows it. */
  shown(): string
  isShown?(): boolean
  /** With `isShown`: whether viewers see it, on whichever project. */
  isSeen?(): boolean
  /** Calls whenever what it says may have changed, beside the project and the creator's switches. */
  follow?(draw: () => void): void
  missing?: string
  /** What the button says that puts it there. */
  label?: string
  /** What has to change on the project before the widget joins it. */
  prepare?(project: Pick<Editing, 'change'>): void
  /** The page has no switch of the feature: while it is off, a button leads to the one in the Feature Library. */
  switchedInLibrary?: true
}

const switchedOff = 'Viewers don’t see this while it is switched off.'
const notThere = 'Your open project doesn’t show it yet, so viewers don’t see it.'

export interface WidgetPlaceDeeds {
  /** Puts the widget on the open project, where it gets a free place. The page stays: a stream may be running. */
  put(): void
  arrange(): void
  unseen(): Unseen | undefined
}

/** Says on a widget's own page whether viewers see it, and offers what lets them. */
export function createWidgetPlace(
  {
    editing,
    widgets,
    switches,
    shell,
    onStream,
  }: Pick<StudioTools, 'editing' | 'widgets' | 'switches' | 'shell' | 'onStream'>,
  id: OverlayStudioWidgetId,
  place: WidgetPlace,
  deeds: WidgetPlaceDeeds,
): HTMLElement {
  const { label = 'Put it on your open project' } = place
  function isShown(): boolean {
    const { project } = editing
    if (place.isShown) return place.isShown()
    return onStream.formatsOf(project).some((format) => showsWidget(project.formatLayouts[format], id))
  }
  /** The open project need not be the one on stream: it is whichever was edited last. */
  function missing(): string {
    const { config, project } = editing
    let elsewhere = ''
    if (place.isSeen?.()) elsewhere = `Viewers see it on “${projectTitle(onStream.layoutFor(id))}”`
    else if (!place.isShown && projectsShowingWidget(config, id).length > 0) elsewhere = shownInNote(config, id)
    return elsewhere ? `${elsewhere}. Not yet in your open project, “${project.name}”.` : (place.missing ?? notThere)
  }
  /** Viewers may see it on another project than the open one. */
  function shown(): string {
    const { config, project } = editing
    if (onStream.layoutFor(id).id === project.id) return place.shown()
    const there = onStream.unseenProject()
    return place.isShown ? there : `${shownInNote(config, id)}. ${there}`
  }
  const words = element('p', { class: 'help' })
  const button = createButton(label, 'secondary', () => {
    place.prepare?.(editing)
    deeds.put()
  })
  const arrange = createButton('Arrange your project', 'quiet', deeds.arrange)
  const library = createButton('Open Feature Library', 'secondary', () => {
    const [feature] = widgets.find(id)?.modules ?? []
    if (feature) openFeatureSwitch(shell, feature)
  })
  const mend = createButton('', 'secondary', () => {
    place.prepare?.(onStream.editingFor(id))
    deeds.unseen()?.mend?.()
  })
  function draw(): void {
    const isOff = !widgets.offered(switches.list).includes(id)
    const isThere = isShown()
    const unseen = isThere && !isOff ? deeds.unseen() : undefined
    const standing = isThere ? (unseen?.sentence ?? shown()) : missing()
    setText(words, isOff ? switchedOff : heldBack(editing, id) || standing)
    show(button, !isOff && !isThere)
    // A press before the projects have come would change nothing.
    setFlag(button, 'disabled', !editing.ready)
    setText(mend, unseen?.action ?? '')
    show(mend, unseen?.action !== undefined)
    show(arrange, !isOff && isThere)
    show(library, isOff && place.switchedInLibrary === true)
  }
  onStream.onChange(draw)
  switches.onChange(draw)
  place.follow?.(draw)
  draw()
  return element('div', { class: 'actions' }, words, button, mend, arrange, library)
}
