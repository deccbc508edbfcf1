import { createButton, element, setFlag, setText, show } from '../../../base/page-tools/window/index.ts'
import type { OverlayStudioFormatLayout } from '../../overlay-projects/overlay-project.ts'
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import type { StudioTools } from '../../overlay-studio/window/index.ts'
import { projectTitle } from '../../overlay-widgets/project-outputs.ts'
import type { Sight } from '../../overlay-widgets/window/index.ts'

/** Why viewers don't see a widget now, and what lets them. */
export interface Unseen {
  sight: Sight
  sentence: string
  /** What the button says; nothing where only the next stream shows it. */
  action?: string
  /** Says what came of it, in a few words. */
  mend?(): string
}

/** What a project needs besides a place for the widget, and the fields that give it that. */
export interface WidgetNeeds {
  has(layout: OverlayStudioFormatLayout): boolean
  fields: Partial<OverlayStudioFormatLayout>
}

/** What a widget's own page says of its place on stream. */
export interface WidgetPlace {
  /** While viewers see it on the open project. */
  shown(): string
  needs?: WidgetNeeds
  /** Calls whenever what it says may have changed, beside the project and the creator's switches. */
  follow?(draw: () => void): void
  /** The page has no switch of the feature: while it is off, a button leads to the one in the Feature Library. */
  switchedInLibrary?: true
}

/** Says on a widget's own page whether viewers see it, and offers what lets them. */
export function createWidgetPlace(
  { editing, switches, onStream, shell }: Pick<StudioTools, 'editing' | 'switches' | 'onStream' | 'shell'>,
  id: OverlayStudioWidgetId,
  place: WidgetPlace,
  deeds: { unseen(): Unseen | undefined; arrange(): void },
): HTMLElement {
  const words = element('p', { class: 'help' })
  const mend = createButton('', 'secondary', () => {
    const done = deeds.unseen()?.mend?.()
    if (done) shell.frame.announce(done)
  })
  const arrange = createButton('Arrange your project', 'quiet', deeds.arrange)
  /** The open project need not be the one on stream: it is whichever was edited last. */
  function shown(): string {
    const { project } = editing
    const layout = onStream.layoutFor(id, place.needs?.has)
    if (layout.id === project.id) return place.shown()
    return `Viewers see it on “${projectTitle(layout)}”. Your open project is “${project.name}”.`
  }
  function draw(): void {
    const unseen = deeds.unseen()
    const isOff = unseen?.sight === 'feature off'
    setText(words, unseen?.sentence ?? shown())
    setText(mend, unseen?.action ?? '')
    show(mend, unseen?.action !== undefined && (!isOff || place.switchedInLibrary === true))
    // A press before the projects have come would change nothing.
    setFlag(mend, 'disabled', !editing.ready)
    show(arrange, !isOff && unseen?.sight !== 'no place')
  }
  onStream.onChange(draw)
  switches.onChange(draw)
  place.follow?.(draw)
  draw()
  return element('div', { class: 'actions' }, words, mend, arrange)
}
