import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import * as electron from 'electron'
import { startAccount } from './account/main/index.ts'
import { startAlerts } from './alerts/main/index.ts'
import { installApplicationMenu, startAppWindow, unpublishedUpdates } from './app-window/main/index.ts'
import { startChatWidget } from './chat/main/index.ts'
import { startChatReaders } from './chat-readers/main/index.ts'
import { createCore, endWith, prepareLaunch } from './core/main/index.ts'
import { hostedPageRules, startHostedPages } from './hosted-pages/main/index.ts'
import { startLocalOverlayServer } from './overlay-server/main/index.ts'
import { startOverlayStudio, startWidgetModules } from './overlay-studio/main/index.ts'
import { startSpeech } from './speech/main/index.ts'
import { startStreamSession } from './stream-session/main/index.ts'
import { startUpdates } from './updates/main/index.ts'
import { startVoices } from './voices/main/index.ts'

const core = createCore({
  ...prepareLaunch(electron),
  desktop: electron,
  appFolder: dirname(fileURLToPath(import.meta.url)),
  reopenWindow: () => appWindow.reopenWindowAfterCancelledQuit(),
})
const appWindow = startAppWindow(core, { navigationRules: hostedPageRules(core) })
const account = startAccount(core)
const modules = startWidgetModules(core, account)
const studio = startOverlayStudio(core, account)
const chat = startChatReaders(core, account)
startStreamSession(core, account, chat)
startChatWidget(core, studio, chat, modules)
startVoices(core, account)
const alerts = startAlerts(core, account, modules)
startSpeech(core, account, chat, alerts)
startUpdates(core)

async function start(): Promise<void> {
  await electron.app.whenReady()
  await account.loadSaved()
  await modules.restore()
  installApplicationMenu(core, unpublishedUpdates(core))
  startHostedPages(core, chat)
  appWindow.open()
  account.startChecks()
  await startLocalOverlayServer(core)
}

if (electron.app.requestSingleInstanceLock()) start().catch((error) => endWith(electron, error))
else electron.app.quit()
