/*
 * The window's page runs in a browser with a bridge that answers from fixed data, and each scene
 * is a status spread over the quiet one. A scene gets a page of its own, whose answers are
 * installed before it loads, and is taken at each window size once the page says it is ready. The
 * small window of an update at the start has no status of this kind, so it takes a separate path
 * with its own document.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { type BridgeStatus, quietStatus } from '../app/src/base/core/status.ts'
import { startupDrawing, startupUpdateDocument } from '../app/src/base/updates/startup-update.ts'
import { SESSION_UPDATE_BLOCK } from '../app/src/evening/stream-session/stream-session-activity.ts'
import { normalizeOverlayStudioConfig } from '../app/src/stream/overlay-projects/overlay-studio-config.ts'
import { root } from './bundles.ts'
import { chosen } from './look/chosen.ts'
import { buildWindowPage, installBridge, openWindowBrowser, quietAnswers, windowSizes } from './look/window-page.ts'

/**
 * Takes pictures of the main window without the main process: `npm run script look-window.ts [scene …]`.
 * They land in .run/look-window/pictures.
 */

/** The small window before the app opens, in place of a status. */
const UPDATING = 'starting-with-an-update'

const folder = join(root, '.run', 'look-window')
const pictures = join(folder, 'pictures')

/**
 * The base of the scenes with a connected account. They spread it first and then replace single
 * fields, so a change here shows in nearly all pictures.
 */
const paired: Partial<BridgeStatus> = {
  paired: true,
  serverOnline: true,
  creatorId: 'nina',
  accountDisplayName: 'Neon Nina',
  deviceName: 'My streaming computer',
  connectedPlatforms: ['twitch', 'youtube', 'kick'],
  installedVersion: '1.0.0',
  latestVersion: '1.0.0',
  updateStatus: 'Up to date',
  detail: 'QIV Tavrin is connected.',
}

/**
 * Fields that a scene leaves out come from `quietStatus`. `dark-accent` has the same status as
 * `online` and differs by the accent colour that the loop gives it. In `updating` the percentage
 * and the text have to be kept in step by hand: 118 of 280 MB is 42 percent.
 */
const scenes: Record<string, Partial<BridgeStatus>> = {
  'first-start': { installedVersion: '1.0.0' },
  online: paired,
  reading: {
    ...paired,
    activePlatforms: ['twitch', 'youtube', 'kick', 'tiktok'],
    desktopVoiceName: 'natural:af_heart',
  },
  offline: {
    ...paired,
    serverOnline: false,
    detail: 'The QIV service is temporarily unavailable. Your account connection is saved.',
  },
  'long-names': {
    ...paired,
    accountDisplayName: 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunterbeamtengesellschaft',
    deviceName: 'The computer in the small room behind the kitchen that nobody else is allowed to touch',
    detail: 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerk '.repeat(6),
  },
  update: {
    ...paired,
    updateAvailable: true,
    latestVersion: '1.1.0',
    updateStatus: 'Update available',
    updateReleaseNotes: 'Alerts start faster.\nChat keeps its place while you read.\n'.repeat(20),
  },
  updating: {
    ...paired,
    latestVersion: '1.1.0',
    updateInProgress: true,
    updateProgressPercent: 42,
    updateStatus: 'Downloading update… 42% (118 of 280 MB)',
  },
  'update-held': {
    ...paired,
    updateAvailable: true,
    latestVersion: '1.1.0',
    updateStatus: 'Ready for next launch',
    updateBlockedBySession: true,
    updateFailureDetail: SESSION_UPDATE_BLOCK,
  },
  'update-required': { ...paired, upgradeRequired: true, minimumSupportedVersion: '1.1.0' },
  'permission-gone': {
    ...paired,
    activePlatforms: ['rumble'],
    platformHealth: { twitch: { chat: 'reconnect_needed', authorization: 'reconnect_needed' } },
    detail: 'Your overlay is ready.',
  },
  message: {
    ...paired,
    appMessages: [
      {
        id: '00000000-0000-0000-0000-000000000001',
        title: 'Twitch asks for your sign-in',
        body: 'Reconnect Twitch in Connection Center, so that your chat can be read again tonight.',
        tone: 'warning',
        action: 'connections',
      },
    ],
  },
  'dark-accent': paired,
  administrator: { ...paired, accountEntitlement: { serviceAdministrator: true } },
}

/**
 * The file name holds just the width, as in `online-1280.png` for a width of 1280. Two sizes of
 * the same width would overwrite each other.
 */
async function picture(page: Page, name: string): Promise<void> {
  for (const size of windowSizes) {
    await page.setViewportSize(size)
    await page.screenshot({ path: join(pictures, `${name}-${size.width}.png`) })
  }
}

/**
 * The document is put straight into the page, with its mascot handed over as base64. The first
 * picture shows it before any progress, and the second after the drawing code has run in the same
 * page with 42 percent.
 */
async function pictureOfStart(page: Page): Promise<void> {
  const mascot = await readFile(join(root, 'app/assets/qiv-mascot-transparent.png'), 'base64')
  await page.setViewportSize({ width: 540, height: 390 })
  await page.setContent(startupUpdateDocument(mascot))
  await page.screenshot({ path: join(pictures, `${UPDATING}.png`) })
  const updateStatus = 'Downloading update… 42% (118 of 280 MB)'
  await page.evaluate(startupDrawing({ updateStatus, updateInProgress: true, updateProgressPercent: 42 }))
  await page.screenshot({ path: join(pictures, `${UPDATING}-42.png`) })
}

/**
 * `UPDATING` can be chosen like a scene but has no entry in `scenes`, so it is added here and
 * filtered out again before the loop.
 */
const wanted = chosen([...Object.keys(scenes), UPDATING])
const address = await buildWindowPage(folder)
const browser = await openWindowBrowser()
if (wanted.includes(UPDATING)) await pictureOfStart(await browser.newPage())
for (const name of wanted.filter((one) => one !== UPDATING)) {
  const page = await browser.newPage()
  // Errors in the page are printed with the scene's name and don't end the run.
  page.on('pageerror', (error) => console.error(name, error))
  page.on('console', (line) => line.type() === 'error' && console.error(name, line.text()))
  // This has to come before `goto`, because the page's scripts find the bridge only if it was
  // installed ahead of them. `first-start` has no `creatorId`, so its quiet answers are made
  // without one.
  await page.addInitScript(installBridge, {
    status: { ...quietStatus(), ...scenes[name] },
    overlayStudioConfig: normalizeOverlayStudioConfig(name === 'dark-accent' ? { accentColor: '#14161f' } : {}),
    ...quietAnswers(scenes[name]?.creatorId),
  })
  await page.goto(address)
  // Without this wait the picture could show a page that is still starting.
  await page.locator('[data-qiv-renderer-ready="true"]').waitFor({ state: 'attached' })
  await picture(page, name)
  await page.close()
}
await browser.close()
console.log(`The pictures are in ${pictures}.`)
