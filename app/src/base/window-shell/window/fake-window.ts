import { type BridgeStatus, quietStatus } from '../../core/status.ts'
import { createShell, type StartedShell } from './create-shell.ts'

/** For tests: the window with nothing in it but what the test mounts, and snapshots that the test pushes. */
export interface FakeWindow {
  readonly shell: StartedShell
  /** Pushes the last snapshot with these changes, as the main process does. */
  push(change?: Partial<BridgeStatus>): BridgeStatus
}

export function openFakeWindow(): FakeWindow {
  document.body.innerHTML = `<main class="wrap">
    <header class="brand"><div class="brandTitle"><div><h1>QIV Tavrin</h1></div></div></header>
    <nav id="mainNav"></nav>
  </main>`
  let pushed = (_status: BridgeStatus) => {}
  let status = quietStatus()
  const shell = createShell(
    { controlCenterOrigin: 'https://center.example', overlayOrigin: 'http://127.0.0.1:17843' },
    {
      status: async () => status,
      refreshHealth: async () => status,
      onStatus(listener) {
        pushed = listener
      },
    },
  )
  return {
    shell,
    push(change) {
      status = { ...status, ...change }
      pushed(status)
      return status
    },
  }
}
