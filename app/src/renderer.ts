import './base/window-shell/window/tavrin-brand.css'
import './base/page-tools/window/live-console.css'
import './base/window-shell/window/workspace-polish.css'
import { restoreAppAppearance } from '@qiv/events/app-appearance'
import { mountAccount } from './base/account/window/index.ts'
import { readPageSettings } from './base/core/page-settings.ts'
import { mountUpdates } from './base/updates/window/index.ts'
import { createShell, followStorage } from './base/window-shell/window/index.ts'
import type { QivBridge } from './bridge-tables.ts'
import { SetupRecord } from './guide/first-setup/setup-record.ts'
import { mountHome } from './guide/home/window/index.ts'
import { restoreAccent } from './stream/overlay-studio/window/creator-accent.ts'

declare global {
  interface Window {
    readonly qivBridge: QivBridge
  }
}

restoreAppAppearance()
restoreAccent()
const bridge = window.qivBridge
followStorage(bridge.storageChanged)
const shell = createShell(readPageSettings(location.search), bridge)

// Whatever was written, chosen or opened on this page goes with its creator.
shell.status.arrive((_, { creatorLeft }) => {
  if (!creatorLeft) return
  // It can be seen for a moment more. What is pressed there would begin for the next creator and break off with the page.
  document.body.inert = true
  location.reload()
})

const account = mountAccount(shell, bridge)
const setup = new SetupRecord()
shell.status.draw((status) => void setup.follow(status), 'setup')
mountHome(shell, account, setup)
const requiredUpdate = mountUpdates(shell, bridge)

// The first page is on screen before the others are read. What is pressed meanwhile waits for them, and so does news.
void shell
  .start(async () => {
    const { mountFeatures } = await import('./window-features.ts')
    return () => mountFeatures(shell, bridge, { account, setup, requiredUpdate })
  })
  .then(bridge.pageListens)
