import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import * as electron from 'electron'
import { startAccount } from './account/main/index.ts'
import { startAlerts } from './alerts/main/index.ts'
import { installApplicationMenu, startAppWindow, unpublishedUpdates } from './app-window/main/index.ts'
import { startChatWidget } from './chat/main/index.ts'
import { startChatReaders } from './chat-readers/main/index.ts'
import { createCore, dataFolderFault, type LaunchProfile, resolveTavrinLaunchProfile } from './core/main/index.ts'
import { hostedPageRules, startHostedPages } from './hosted-pages/main/index.ts'
import { startLocalOverlayServer } from './overlay-server/main/index.ts'
import { startOverlayStudio, startWidgetModules } from './overlay-studio/main/index.ts'
import { startSpeech } from './speech/main/index.ts'
import { startStreamSession } from './stream-session/main/index.ts'
import { startUpdates } from './updates/main/index.ts'
import { startVoices } from './voices/main/index.ts'

// A terminal that was closed, or a log on a full disk, must not end the app.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {})

const { app, dialog } = electron

/** The shell lives on without a window when its program fails at the start, so this ends it with a sentence. */
function endWith(sentence: string): never {
  dialog.showErrorBox('QIV Tavrin Needs Attention', sentence)
  process.exit(1)
}

function launchProfile(): LaunchProfile {
  try {
    return resolveTavrinLaunchProfile(app.getPath('appData'), app.isPackaged, process.argv)
  } catch (error) {
    return endWith((error as Error).message)
  }
}

const service = URL.parse(process.env.QIV_API_BASE ?? '')
if (service?.protocol !== 'https:') endWith('QIV_API_BASE must name the control center by its https address.')
const profile = launchProfile()
if (!app.isPackaged && process.env.QIV_OVERLAY_PORT) profile.overlayPort = Number(process.env.QIV_OVERLAY_PORT)
app.setPath('userData', profile.userData)
app.setPath('sessionData', join(profile.userData, 'browser-session'))
const fault = dataFolderFault(profile.userData)
if (fault) endWith(fault)

const core = createCore({
  desktop: electron,
  profile,
  apiBase: service.origin,
  appFolder: dirname(fileURLToPath(import.meta.url)),
  reopenWindow: () => appWindow.reopenWindowAfterCancelledQuit(),
})
const appWindow = startAppWindow(core, { navigationRules: hostedPageRules(core) })
const account = startAccount(core)
const modules = startWidgetModules(core, account)
const studio = startOverlayStudio(core, account)
const chat = startChatReaders(core, account)
startChatWidget(core, studio, chat, modules)
startVoices(core, account)
const alerts = startAlerts(core, account, modules)
startSpeech(core, account, chat, alerts)
startStreamSession(core, chat)
startUpdates(core)

async function start(): Promise<void> {
  await app.whenReady()
  await account.loadSaved()
  await modules.restore()
  installApplicationMenu(core, unpublishedUpdates(core))
  startHostedPages(core)
  appWindow.open()
  account.startChecks()
  await startLocalOverlayServer(core)
}

if (app.requestSingleInstanceLock()) void start()
else app.quit()
