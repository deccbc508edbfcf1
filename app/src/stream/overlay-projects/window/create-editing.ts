import { pageStorage } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { OverlayProjectsBridge } from '../bridge.ts'
import { Editing, type EditingStore } from '../editing.ts'

/** What stands in the window's name outlasts the reload for the next creator, and is never written to disk. */
const named = (): Record<string, string> => JSON.parse(window.name || '{}')
const windowMemory = pageStorage(() => ({
  getItem: (key) => named()[key] ?? null,
  setItem: (key, text) => {
    window.name = JSON.stringify({ ...named(), [key]: text })
  },
}))

/** The one place in the window where the creator's overlay projects are changed. It follows who is connected. */
export function createEditing({ status }: Pick<Shell, 'status'>, store: EditingStore): Editing {
  const editing = new Editing(store, windowMemory)
  status.arrive((_, { creator }) => editing.creatorChanged(creator))
  if (status.current) editing.creatorChanged(status.creator)
  return editing
}

/** Whoever closes the app right after a change keeps it. */
export function saveBeforeQuit(
  editing: Editing,
  bridge: Pick<OverlayProjectsBridge, 'overlayEditsOpen' | 'onSaveOverlayEdits'>,
): void {
  let open: boolean | undefined
  function tell(): void {
    const { dirty, restoredDraft } = editing.state
    const now = dirty && !restoredDraft
    if (now !== open) bridge.overlayEditsOpen(now)
    open = now
  }
  editing.onChange(tell)
  tell()
  bridge.onSaveOverlayEdits(async () => {
    await editing.save()
    // Also when they could not be saved: the app doesn't wait any longer.
    open = false
    bridge.overlayEditsOpen(open)
  })
}
