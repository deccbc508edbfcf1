import type { AccountSession } from '../../../base/account/main/index.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { wait } from '../../../base/core/wait.ts'
import { overlayProjectsBridge } from '../bridge.ts'

/** Saving takes a moment. What can't be saved keeps neither the app open nor its creator signed in. */
const LONGEST_WAIT = 3000

/**
 * Changes save a moment after the last one. Whoever closes the app or signs out within that moment keeps them all the
 * same.
 */
export function saveOpenEdits(
  { bridge, quit }: Pick<Core, 'bridge' | 'quit'>,
  { leaving }: Pick<AccountSession, 'leaving'>,
): void {
  let open = false
  let settled = () => {}
  bridge.on(overlayProjectsBridge.overlayEditsOpen, (now) => {
    open = now === true
    if (!open) settled()
  })
  const needed = () => open && bridge.open
  async function save(): Promise<void> {
    const saved = new Promise<void>((resolve) => {
      settled = resolve
    })
    bridge.push(overlayProjectsBridge.onSaveOverlayEdits, undefined)
    await Promise.race([saved, wait(LONGEST_WAIT)])
  }
  quit.beforeQuitSave('overlay edits', { needed, save })
  leaving.add(() => (needed() ? save() : undefined))
}
