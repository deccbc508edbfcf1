import './window-shell/window/tavrin-brand.css'
import './window-shell/window/live-console.css'
import './window-shell/window/workspace-polish.css'
import type { QivBridge } from './bridge-tables.ts'
import { readPageSettings } from './core/page-settings.ts'
import { mountHome } from './home/window/index.ts'
import { createShell } from './window-shell/window/index.ts'

declare global {
  interface Window {
    readonly qivBridge: QivBridge
  }
}

const bridge = window.qivBridge
const shell = createShell(readPageSettings(location.search), bridge)

mountHome(shell, bridge)

shell.start()
