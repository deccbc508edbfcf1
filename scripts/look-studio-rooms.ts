import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { type BridgeStatus, quietStatus } from '../app/src/base/core/status.ts'
import { emptyBroadcastMixer } from '../app/src/broadcast/devices/mixer.ts'
import { readyStatus } from '../app/src/broadcast/studio/window/ready-status.ts'
import { normalizeOverlayStudioConfig } from '../app/src/stream/overlay-projects/overlay-studio-config.ts'
import { newTimer } from '../app/src/support/subathon/subathon-timer.ts'
import { normalizeTimerDisplay } from '../app/src/support/subathon/timer-display.ts'
import { root } from './bundles.ts'
import { chosen } from './look/chosen.ts'
import { buildWindowPage, installBridge, openWindowBrowser, quietAnswers } from './look/window-page.ts'

/**
 * Takes pictures of the Broadcast Studio in windows of every size, without the main process:
 * `npm run script look-studio-rooms.ts [scene …]`. They land in .run/look-studio-rooms/pictures.
 */

const folder = join(root, '.run', 'look-studio-rooms')
const twitch = { id: 'primary', name: 'Twitch', canvas: 'landscape', enabled: true, platform: 'twitch' } as const
const kick = { ...twitch, id: 'kick', name: 'Kick', platform: 'kick' } as const
const ready = readyStatus({
  routes: [twitch, kick].map((route) => ({ ...route, server: 'rtmps://a.example/app', bandwidthTest: false })),
})
/**
 * Kept as a reference, because the loop compares a scene's `live` with this very object to tell
 * whether it is streaming. Spreading `ready` copies the reference, so the comparison holds for
 * `new` and `ready`. A copy of `idle` would count as live.
 */
const idle = ready.live

/**
 * `change` is spread last and just one level deep. Whoever passes a `diagnostic` replaces the
 * whole object and must bring the other fields along, as `lost` does.
 */
function output(route: typeof twitch | typeof kick, change: object = {}) {
  const performance = { sampleAtMs: 1, fps: 60, speed: 1, droppedFrames: 0, duplicatedFrames: 0, encodedMbps: 6.1 }
  const diagnostic = {
    performance,
    stage: 'live',
    failure: null,
    elapsedMs: 1,
    progressEvents: 9,
    videoFrames: 9,
    muxBytes: 9,
  }
  const videoProfile = { width: 1920, height: 1080, fps: 60, videoKbps: 6000, audioKbps: 160, quality: 'balanced' }
  // The start lies 3_725_000 ms back, so the stream has been running for 1 hour, 2 minutes and 5
  // seconds when the script starts. The moment is fixed then, and later scenes show a slightly
  // longer time.
  const started = { phase: 'live', live: true, liveStartedAt: Date.now() - 3_725_000, attempt: 1 }
  return { ...route, ...started, videoProfile, maximumSeconds: null, diagnostic, reconnect: null, ...change }
}

/**
 * The drawing has to be encoded, because a bare `#` in the colour would begin the fragment of the
 * address and cut the picture off there.
 */
const picture = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="1920" height="1080"><rect width="1920" height="1080" fill="#4a7"/></svg>',
)}`
const paintPerformance = { paintFps: 59.94, frameAgeMs: 12, bitmapTransferMaxMs: 3.2 }
const frame = {
  paintPerformance,
  image: picture,
  mode: 'landscape',
  sceneIds: ['live'],
  sceneId: 'live',
  canvasScenes: {},
  levels: [],
}
const liveSince = Date.now() - 3_725_000
const live = { ...idle, phase: 'live', live: true, liveSince, outputs: [output(twitch), output(kick)] }
const lost = output(kick, {
  phase: 'failed',
  live: false,
  diagnostic: { ...output(kick).diagnostic, failure: 'encoder-exit', encoderCause: 'network' },
})

/** As many outputs as can be, with long names, on a computer that can't keep up. */
const overload = {
  state: 'overloaded',
  events: 2,
  skippedVideoFrames: 190,
  syncDroppedAudioMs: 3100,
  silenceFilledAudioMs: 0,
  maxDebtMs: 900,
  longestOverloadMs: 4000,
  recoveries: 1,
  halfRateMs: 0,
}
/**
 * The order matters: the entry at place 1 becomes the output that reconnects, and the one at place
 * 2 the output that failed. The long name at place 0 tests the room for text.
 */
const names = ['Die Freitagabendunterhaltungsgesellschaft der Nacht', 'Kick', 'YouTube', 'Rumble', 'TikTok', 'Spare']
const waiting = { state: 'waiting', attempt: 2, maxAttempts: 4, retryInMs: 4200 }
/**
 * Each output starts as a copy of the Kick one, and gets its own id and name. A condition that is
 * false spreads nothing, so place 0 and places 3 to 5 stay live, though overloaded. Place 1 waits
 * for attempt 2 of 4, and place 2 has lost its network.
 */
const crowd = names.map((name, place) => {
  const own = output(kick)
  const diagnostic = {
    ...own.diagnostic,
    overload,
    ...(place === 2 && { failure: 'encoder-exit', encoderCause: 'network' }),
  }
  const reconnects = place === 1 && { phase: 'starting', live: false, reconnect: waiting }
  return {
    ...own,
    id: `output-${place}`,
    name,
    diagnostic,
    ...reconnects,
    ...(place === 2 && { phase: 'failed', live: false }),
  }
})

const devices = [
  { id: 'mic', kind: 'audio-input', label: 'Microphone (USB)' },
  { id: 'desktop', kind: 'audio-input', label: 'Everything that the computer plays' },
  { id: 'screen', kind: 'display', label: 'Display 1 · 2560 × 1440' },
  { id: 'camera', kind: 'camera', label: 'Camera' },
]
const mixer = { ...emptyBroadcastMixer(), selectedIds: ['mic', 'desktop'] }

/**
 * Each value is handed to the page as its `broadcastOutputStatus`. `crowded` derives its routes
 * from the same list as its outputs, so that their ids agree. `bright` holds the same data as
 * `live`, and the loop gives it other colours by its name.
 */
const scenes: Record<string, Record<string, unknown>> = {
  new: {
    ...ready,
    videoSettings: null,
    runtimeReady: false,
    encoder: null,
    routes: [],
    destination: { configured: false },
  },
  ready: { ...ready },
  live: { ...ready, live },
  trouble: { ...ready, live: { ...live, outputs: [output(twitch), lost] } },
  crowded: {
    ...ready,
    live: { ...live, outputs: crowd },
    routes: crowd.map(({ id, name }) => ({ ...ready.routes![0], id, name })),
  },
  bright: { ...ready, live },
}

const connected: BridgeStatus = {
  ...quietStatus(),
  paired: true,
  serverOnline: true,
  creatorId: 'nina',
  accountDisplayName: 'Neon Nina',
  connectedPlatforms: ['twitch', 'kick'],
  installedVersion: '1.1.0-beta.2',
  installedReleaseChannel: 'beta',
  detail: 'Your overlay is ready.',
}

const brightStyle = { customColors: true, background: '#f2f3f7', panel: '#ffffff', accent: '#b3261e', text: '#15161c' }

const sizes = [
  { width: 760, height: 680 },
  { width: 1000, height: 800 },
  { width: 1280, height: 728 },
  { width: 1280, height: 800 },
  { width: 1440, height: 900 },
  { width: 1920, height: 1080 },
]

/**
 * The page isn't loaded again between sizes, so what was opened or chosen stays. The short wait
 * gives the layout time to settle. `live` at the first size becomes `live-760x680.png`.
 */
async function take(page: Page, name: string): Promise<void> {
  for (const size of sizes) {
    await page.setViewportSize(size)
    await page.waitForTimeout(300)
    await page.screenshot({ path: join(folder, 'pictures', `${name}-${size.width}x${size.height}.png`) })
  }
}

const wanted = chosen(Object.keys(scenes))
const address = await buildWindowPage(folder)
const browser = await openWindowBrowser()
for (const name of wanted) {
  const page = await browser.newPage()
  // Errors inside the page are printed with the scene's name, but they don't stop the run, so read
  // the output as well as the pictures.
  page.on('pageerror', (error) => console.error(name, error))
  page.on('console', (line) => line.type() === 'error' && console.error(name, line.text()))
  const config = normalizeOverlayStudioConfig(name === 'bright' ? { accentColor: '#ffe14d' } : {})
  if (name === 'bright') {
    // An init script runs before the page's own scripts, so the style is already stored when they
    // start. The function is sent to the browser as text and can't see variables from here, which
    // is why the style is passed as an argument.
    await page.addInitScript((style) => localStorage.setItem('qiv-app-style', style), JSON.stringify(brightStyle))
  }
  const outputs = scenes[name]!
  const update: Partial<BridgeStatus> = {
    updateAvailable: true,
    latestVersion: '1.2.0',
    updateStatus: 'Update available',
  }
  // `bright` also carries the update notice, so that it is seen in light colours. The platforms
  // count as active as soon as `live` is no longer the idle object.
  const status: BridgeStatus = {
    ...connected,
    ...(name === 'bright' && { ...update, updateReleaseNotes: 'Alerts start faster.' }),
    activePlatforms: outputs.live === idle ? [] : ['twitch', 'kick'],
    overlayTrouble: name === 'trouble' ? "Your overlays can't be shown because another program uses port 17841." : '',
  }
  // Answers listed after `quietAnswers` replace those of the same name. They have to be plain
  // data, because they are copied into the browser.
  await page.addInitScript(installBridge, {
    status,
    overlayStudioConfig: config,
    ...quietAnswers('nina'),
    broadcastWorkspace: { creatorId: 'nina', origin: 'http://127.0.0.1:17841', config },
    broadcastOutputStatus: outputs,
    broadcastProgramFrame: frame,
    broadcastMedia: [],
    subathonStatus: { creatorId: 'nina', state: newTimer(), display: normalizeTimerDisplay({}), moduleEnabled: true },
    sharedPoll: false,
    broadcastMixer: { creatorId: 'nina', state: mixer },
    listBroadcastDevices: { revision: '1', devices },
    liveViewers: { creatorId: 'nina', readings: [], platforms: [] },
  })
  const stage = { contentType: 'text/html', body: '<body style="background: #3a5a4a">' }
  // Requests to the overlay address are answered here with an empty green page, so nothing needs
  // to listen on that port. The address must agree with `origin` above and with `overlayOrigin`
  // below.
  await page.route('http://127.0.0.1:17841/**', (route) => route.fulfill(stage))
  await page.goto(`${address}?overlayOrigin=http://127.0.0.1:17841`)
  await page.locator('[data-qiv-renderer-ready="true"]').waitFor({ state: 'attached' })
  await page.getByRole('button', { name: 'Broadcast Studio' }).first().click()
  await page.waitForTimeout(1000)
  await take(page, name)
  // These steps build on each other: `arranging` is taken with `Both` still chosen. `take` leaves
  // the window at its last size, 1920 by 1080, so the size is set back to 1280 by 728 before the
  // tabs are taken.
  if (name === 'ready') {
    await page.getByText('Both', { exact: true }).click()
    await take(page, 'both')
    await page.getByRole('button', { name: 'Arrange' }).click()
    await take(page, 'arranging')
    await page.setViewportSize(sizes[2]!)
    for (const tab of ['Chat and events', 'Sound']) {
      await page.getByRole('tab', { name: tab }).click()
      await page.waitForTimeout(300)
      await page.screenshot({ path: join(folder, 'pictures', `${tab}.png`) })
    }
  }
  await page.close()
}
await browser.close()
console.log(`The pictures are in ${folder}/pictures.`)
