import type { BrowserWindow } from 'electron'
import type { Core } from '../../core/main/index.ts'
import { pageQuery } from '../../core/page-settings.ts'
import { createRendererRecovery } from '../renderer-recovery.ts'

const START_CHECK_MS = 3000
/** The shell's error code for a load that was replaced by a newer one. */
const REPLACED = -3

const notStarted = {
  type: 'error',
  title: 'QIV Tavrin Needs Attention',
  message: 'The desktop interface could not finish starting.',
  detail:
    'Your account and settings are safe. Reopen QIV Tavrin. If this message returns, install the newest version from Orvale.',
} as const

const keepsFailing = {
  type: 'error',
  title: 'QIV Tavrin Needs Attention',
  message: "Tavrin's window keeps stopping.",
  detail:
    'Chat readers and your stream session are still running. Choose Reload in the View menu, or reopen QIV Tavrin after your stream.',
} as const

/** Loads the main window's page, makes sure that it starts, and brings it back when it crashes or hangs. */
export function runMainPage(core: Core, window: BrowserWindow): void {
  const query = pageQuery({ controlCenterOrigin: core.apiBase, overlayOrigin: core.overlayOrigin })
  // The start check notices a page that could not be loaded.
  const load = () => void window.loadURL(`${core.appPageUrl}?${new URLSearchParams(query)}`).catch(() => {})
  core.bridge.pageLoads()
  window.webContents.on('did-navigate', () => core.bridge.pageLoads())
  window.webContents.on('render-process-gone', () => core.bridge.pageLoads())
  recoverPage(core, window, load)
  checkEachStart(core, window)
  load()
}

function recoverPage(core: Core, window: BrowserWindow, load: () => void): void {
  const recovery = createRendererRecovery({
    now: () => performance.now(),
    reload() {
      if (core.quit.quitting || window.isDestroyed()) return
      core.status.say(
        "Tavrin's window stopped responding and was reloaded. Chat readers and your stream session kept running.",
      )
      load()
    },
    restartUnresponsive: () => window.webContents.forcefullyCrashRenderer(),
    giveUp: () => void core.showDialog(keepsFailing),
    setTimer: setTimeout,
    clearTimer: (timer) => clearTimeout(timer as NodeJS.Timeout),
  })
  window.webContents.on('render-process-gone', (_event, { reason }) => recovery.crashed(reason))
  window.on('unresponsive', () => recovery.unresponsive())
  window.on('responsive', () => recovery.responsive())
  window.on('closed', () => recovery.dispose())
}

function checkEachStart(core: Core, window: BrowserWindow): void {
  let check: NodeJS.Timeout | undefined

  function loaded(): void {
    core.status.startOver()
    core.status.emit()
    clearTimeout(check)
    check = setTimeout(() => void verifyRendererStarted(core), START_CHECK_MS)
  }

  window.webContents.on('did-finish-load', loaded)
  window.webContents.on('did-fail-load', (_event, code, _description, _address, isMainFrame) => {
    if (isMainFrame && code !== REPLACED) loaded()
  })
  // A page that crashed is brought back and checked again, or given up with a message of its own.
  window.webContents.on('render-process-gone', () => clearTimeout(check))
  window.on('closed', () => clearTimeout(check))
}

async function verifyRendererStarted(core: Core): Promise<void> {
  const window = core.usableWindow()
  // A page that is being loaded again gets its own check.
  if (!window || window.webContents.isLoadingMainFrame()) return
  const question = 'document.documentElement.dataset.qivRendererReady'
  const flag = await window.webContents.executeJavaScript(question).catch(() => '')
  if (flag === 'booted' || flag === 'true') return
  // A page that never drew itself has left the window hidden, and would hide the message with it.
  core.usableWindow()?.show()
  await core.showDialog(notStarted)
}
