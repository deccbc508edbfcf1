/*
 * Lets the creator try another look on a copy of the project and then applies it in a fixed order:
 * restore point, change, save. The creator and the project are noted at the start and compared
 * again after the waits, so that a look made for one project doesn't land on another. The status
 * line tells how far it got.
 */
import { createButton, createStatusLine, setFlag } from '../../../base/page-tools/window/index.ts'
import type { OverlayProjectsBridge } from '../../overlay-projects/bridge.ts'
import { showsWidget } from '../../overlay-projects/present-widgets.ts'
import { overlayWidgetIds } from '../../overlay-projects/widget-placement.ts'
import { withLook } from '../../overlay-projects/with-theme.ts'
import { previewOverlayTheme } from '../../overlay-widgets/window/index.ts'
import type { StudioTools } from './studio-card.ts'

const texts = {
  busy: 'Wait for this project to finish saving before trying a look.',
  moved: 'The project or account changed. Preview the look again.',
  nobody: 'Sign in before applying a look so your current design can be recovered.',
  noWayBack: 'Recovery was not confirmed. The look was not applied.',
  notKept: 'Could not preserve your previous design. The look was not applied.',
  unconfirmed: 'Design save unconfirmed. Use Restore before design change if needed.',
  applied: 'Your new look is saved.',
} as const

/** Opens the try-on of another look, and applies what the creator chooses once the way back is kept. */
export function createLookTryOn(
  { editing, widgets, shell }: StudioTools,
  bridge: Pick<OverlayProjectsBridge, 'overlayRestorePoint'>,
): HTMLElement[] {
  const status = createStatusLine()
  const button = createButton('Try another look', 'secondary', () => void tryOn())
  // The latest try-on, with the creator it was opened for. It stays set after the end, when
  // aborting it no longer matters.
  let open: { creator: string; cancel: AbortController } | undefined

  async function tryOn(): Promise<void> {
    // Taken before any wait. `isCurrent` later compares these with what `editing` holds by then.
    const { creator, project, assets, config, state } = editing
    status.say('')
    if (!editing.ready || state.dirty || state.saving) {
      status.say(texts.busy, 'waiting')
      return
    }
    // A second press ends the earlier try-on, so at most one is open.
    open?.cancel.abort()
    const cancel = new AbortController()
    open = { creator, cancel }
    // Limited to widgets that are provided and that the open layout shows.
    const enabledWidgetIds = overlayWidgetIds.filter((id) => widgets.find(id) && showsWidget(editing.layout, id))
    const look = await previewOverlayTheme({
      scene: structuredClone(project),
      enabledWidgetIds,
      widgetLabels: Object.fromEntries(enabledWidgetIds.map((id) => [id, widgets.find(id)?.label])),
      assets,
      accentColor: config.accentColor,
      origin: shell.settings.overlayOrigin,
      signal: cancel.signal,
    })
    // A try-on that ends without a look leaves the project and the status line alone.
    if (!look) return
    /** What didn't change keeps its identity. */
    const isCurrent = () => editing.creator === creator && editing.project === project
    if (!isCurrent()) {
      status.say(texts.moved, 'waiting')
      return
    }
    // Asked after the preview, so a look can be tried without an account. Applying needs one,
    // because the restore point is kept for a creator.
    if (!creator) {
      status.say(texts.nobody, 'waiting')
      return
    }
    // Off from here until the `finally`, which also runs on the early return below, so no other
    // try-on starts while this look is being applied.
    setFlag(button, 'disabled', true)
    const request = { action: 'save', projectId: project.id, kind: 'starter', expectedCreatorId: creator } as const
    try {
      // The way back must be confirmed before the project is touched. If it isn't, the look is
      // dropped.
      const kept = await bridge.overlayRestorePoint(request)
      if (!isCurrent()) return
      if (!kept) status.say(texts.noWayBack, 'bad')
      else if (editing.changeAll((now) => withLook(now, look), 'Applying the reviewed look…')) {
        const saved = await editing.save('Saving your new look…')
        // `isCurrent` would no longer do here, since applying the look is itself a change of the
        // project. What still counts is whether the message reaches the same creator.
        if (editing.creator === creator) status.say(saved ? texts.applied : texts.unconfirmed, saved ? 'good' : 'bad')
      }
    } catch {
      if (editing.creator === creator) status.say(texts.notKept, 'bad')
    } finally {
      setFlag(button, 'disabled', false)
    }
  }

  // A change of project doesn't end the preview; `isCurrent` catches that once a look has been
  // chosen.
  editing.onChange(() => {
    if (open && open.creator !== editing.creator) open.cancel.abort()
  })
  return [button, status.root]
}
