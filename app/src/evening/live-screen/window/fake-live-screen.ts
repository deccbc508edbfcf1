import { memoryStorage } from '../../../base/core/fake-page-storage.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { type LiveScreen, type LiveScreenOptions, mountLiveScreen } from './index.ts'

/** For tests: the Live screen without a main process or a session. */
export function fakeLiveScreen(shell: Shell, options: Partial<LiveScreenOptions> = {}): LiveScreen {
  return mountLiveScreen(shell, {
    bridge: { compactMode: async () => {} },
    stream: { atStart() {}, atEnd() {}, end() {} },
    storage: memoryStorage(),
    ...options,
  })
}
