import type { Core } from '../../../base/core/main/index.ts'
import { wait } from '../../../base/core/wait.ts'
import { overlayProjectsBridge } from '../bridge.ts'

/** Saving takes a moment. What can't be saved doesn't keep the app open. */
const LONGEST_WAIT = 3000

/** Changes save a moment after the last one. Whoever closes the app within that moment keeps them all the same. */
export function saveOpenEdits({ bridge, quit }: Pick<Core, 'bridge' | 'quit'>): void {
  let open = false
  let settled = () => {}
  bridge.on(overlayProjectsBridge.overlayEditsOpen, (now) => {
    open = now === true
    if (!open) settled()
  })
  quit.beforeQuitSave('overlay edits', {
    needed: () => open && bridge.open,
    async save() {
      const saved = new Promise<void>((resolve) => {
        settled = resolve
      })
      bridge.push(overlayProjectsBridge.onSaveOverlayEdits, undefined)
      await Promise.race([saved, wait(LONGEST_WAIT)])
    },
  })
}
