import { mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { build } from 'esbuild'
import { type Browser, chromium, type Page } from 'playwright-core'
import { serveAlertPages } from '../app/src/alerts/main/overlay-pages.ts'
import type { OverlayAlert } from '../app/src/alerts/overlay-alert.ts'
import { json, OverlayRouter } from '../app/src/core/main/index.ts'
import { createDispatch } from '../app/src/overlay-server/main/dispatch.ts'
import { LocalOverlayServer } from '../app/src/overlay-server/main/local-overlay-server.ts'
import { servePageFiles } from '../app/src/overlay-server/main/page-files.ts'
import { createRequestHandler } from '../app/src/overlay-server/main/request-handler.ts'
import { normalizeOverlayStudioConfig } from '../app/src/overlay-studio/overlay-studio-config.ts'
import { STUDIO_STATE, studioState } from '../app/src/overlay-studio/studio-state.ts'
import { appBundles, root } from './bundles.ts'
import { paintGame } from './game-picture.ts'

/**
 * Takes pictures of stream alerts over a bright and a dark game: `node scripts/look-overlay.ts [scene …]`.
 * They land in .run/look-overlay, with a sheet of all of them for each format.
 */

const folder = join(root, '.run', 'look-overlay')
const files = join(folder, 'page')

const longName = 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerk'
const word = 'Honorificabilitudinitatibusquestionably!'

const scenes: Record<string, Partial<OverlayAlert>> = {
  follow: { platform: 'Twitch', eventType: 'Follow', senderName: 'River', title: 'River followed' },
  'follow-long': { platform: 'Kick', eventType: 'Follow', senderName: longName, title: `${longName} followed` },
  'follow-arabic': { platform: 'TikTok', eventType: 'Follow', senderName: 'نجمة الليل', title: 'نجمة الليل followed' },
  'follow-emoji': {
    platform: 'YouTube',
    eventType: 'Follow',
    senderName: '🦊 夜狐 Fox 🌙',
    title: '🦊 夜狐 Fox 🌙 followed',
  },
  'follow-photo': {
    platform: 'Twitch',
    eventType: 'Follow',
    senderName: 'xX_DarkSniper99_Xx',
    title: 'xX_DarkSniper99_Xx followed',
    profileImageUrl: '/picture',
    visualUrl: '/picture',
  },
  subscription: {
    platform: 'Twitch',
    eventType: 'Subscription',
    senderName: 'mara_codes',
    title: 'mara_codes resubscribed',
    message: 'Seven months already! Thank you for the calm evenings, this is the best place on the internet.',
  },
  giftsub: {
    platform: 'Twitch',
    eventType: 'Gift',
    giftName: 'Gifted Subscription',
    senderName: 'BigHeartBen',
    title: 'BigHeartBen gifted 20 subscriptions',
  },
  bits: {
    platform: 'Twitch',
    eventType: 'Gift',
    giftName: 'Bits',
    senderName: 'Lumen',
    title: 'Lumen cheered 5000 Bits!',
    message: `${word} What a round!`,
  },
  kicks: { platform: 'Kick', eventType: 'KICKs', giftName: 'Kicks', senderName: 'Oda', title: 'Oda sent 100 KICKs' },
  superchat: {
    platform: 'YouTube',
    eventType: 'Super Chat',
    giftName: 'Super Chat',
    senderName: 'Jonas Weber',
    title: 'Jonas Weber sent a $50.00 Super Chat',
    message: 'Great stream!',
  },
  rant: { platform: 'Rumble', eventType: 'Rant', senderName: 'Old Timer', title: 'Old Timer sent a $5.00 Rant' },
  raid: {
    platform: 'Twitch',
    eventType: 'Raid',
    senderName: 'NovaPlays',
    title: 'NovaPlays is raiding with 125 viewers',
  },
  membership: {
    platform: 'YouTube',
    eventType: 'Membership',
    senderName: 'Ana Sofía',
    title: 'Ana Sofía became a member',
  },
  shoutout: {
    platform: 'Twitch',
    eventType: 'Creator Shoutout',
    senderName: 'novaplays',
    title: 'Go and see novaplays.',
    message: 'Find their Twitch channel link in chat.',
    channelUrl: 'https://www.twitch.tv/novaplays',
  },
  ...Object.fromEntries(
    ['classic', 'neon', 'glass', 'spotlight'].map((look) => [
      `points-${look}`,
      {
        platform: 'Twitch',
        eventType: 'Channel Points',
        senderName: 'Pixel Petra',
        title: 'Pixel Petra redeemed Hydrate',
        message: 'Drink something!',
        ...(look !== 'classic' && { graphicStyle: look as 'neon' }),
      },
    ]),
  ),
  purchase: { platform: 'shopify', eventType: 'purchase', senderName: 'Tomasz', title: 'Tomasz bought a mug' },
  wheel: {
    platform: 'QIV Control',
    eventType: 'Points Wheel',
    title: 'The bonus wheel stopped',
    message: 'Double points for everybody',
  },
  test: {
    platform: 'twitch',
    eventType: 'follow',
    title: 'New follower!',
    message: 'Test Viewer triggered a test follow alert.',
  },
  picture: {
    platform: 'Twitch',
    eventType: 'Subscription',
    senderName: 'River',
    title: 'River subscribed',
    visualUrl: '/picture',
    visualMimeType: 'image/jpeg',
  },
  video: {
    platform: 'Twitch',
    eventType: 'Raid',
    senderName: 'NovaPlays',
    title: 'NovaPlays is raiding with 8 viewers',
    visualUrl: '/video',
    visualMimeType: 'video/webm',
  },
}

const canvases = { landscape: { width: 1920, height: 1080 }, portrait: { width: 1080, height: 1920 } }
type Format = keyof typeof canvases

/** A portrait video of a second, recorded from a canvas. */
async function recordVideo(): Promise<number[]> {
  const canvas = Object.assign(document.createElement('canvas'), { width: 360, height: 640 })
  const draw = canvas.getContext('2d')!
  const recorder = new MediaRecorder(canvas.captureStream(30), { mimeType: 'video/webm' })
  const parts: Blob[] = []
  recorder.ondataavailable = ({ data }) => parts.push(data)
  const ended = new Promise((resolve) => {
    recorder.onstop = resolve
  })
  recorder.start()
  for (let frame = 0; frame < 45; frame += 1) {
    draw.fillStyle = `hsl(${frame * 6} 80% 55%)`
    draw.fillRect(0, 0, 360, 640)
    draw.fillStyle = '#fff'
    draw.fillRect(60, 60 + frame * 9, 240, 120)
    await new Promise((resolve) => requestAnimationFrame(resolve))
  }
  recorder.stop()
  await ended
  return [...new Uint8Array(await new Blob(parts).arrayBuffer())]
}

async function startServer(browser: Browser): Promise<{ origin: string; send(alert: Partial<OverlayAlert>): void }> {
  const router = new OverlayRouter()
  const sent: Partial<OverlayAlert>[] = []
  const page = await browser.newPage()
  const video = Buffer.from(await page.evaluate(recordVideo))
  const painted = await page.evaluate(paintGame, { bright: false, width: 640, height: 640 })
  await page.close()
  servePageFiles(router, files)
  serveAlertPages(router)
  router.get(STUDIO_STATE, ({ query }) => {
    const format = query.get('format') as Format
    return json({ config: studioState(normalizeOverlayStudioConfig({}), 'live', format) })
  })
  router.get('/events', ({ query }) => {
    const after = Number(query.get('after'))
    return json({ events: sent.slice(after), nextAfter: sent.length, testAfter: 0, directAfter: 0, providerRead: true })
  })
  router.post('/alert-delivery', () => ({ status: 204 }))
  router.get('/picture', () => ({ type: 'image/jpeg', body: Buffer.from(painted.split(',')[1]!, 'base64') }))
  router.get('/video', () => ({ type: 'video/webm', body: video }))
  const server = new LocalOverlayServer(createRequestHandler(createDispatch(router, {}), []))
  await server.start(0)
  return {
    origin: `http://127.0.0.1:${server.port}`,
    send: (alert) => sent.push({ ...alert, durationSeconds: CARD_SECONDS }),
  }
}

/** Holds every motion still at one moment, or lets it be over. */
function holdStill(moment: number): void {
  for (const motion of document.getAnimations()) {
    motion.pause()
    motion.currentTime = Math.min(moment, Number(motion.effect?.getComputedTiming().endTime))
  }
}

const CARD_SECONDS = 2
const moments = { in: 170, sparks: 480, hold: 4000, out: 110 }

/** The page's clock stands still while its pictures are taken, so that each shows the same moment every time. */
async function takePictures(page: Page, name: string): Promise<void> {
  const take = async (moment: keyof typeof moments) => {
    await page.evaluate(holdStill, moments[moment])
    await page.screenshot({ path: join(folder, `${name}-${moment}.png`) })
  }
  await page.locator('#box[data-phase="in"]').waitFor()
  await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 100)
  await take('in')
  await take('sparks')
  await take('hold')
  while ((await page.locator('#box').getAttribute('data-phase')) === 'in') await page.clock.runFor(100)
  await take('out')
  await page.clock.resume()
  await page.locator('#box').waitFor({ state: 'hidden' })
}

async function takeSheet(browser: Browser, format: Format, names: string[]): Promise<void> {
  const { width, height } = canvases[format]
  const across = format === 'landscape' ? 3 : 6
  const page = await browser.newPage({ viewport: { width: 1920, height: 400 } })
  const pictures = await Promise.all(
    names.map(async (name) => {
      const data = await readFile(join(folder, `${name}-hold.png`), 'base64')
      return `<img src="data:image/png;base64,${data}" style="width:${100 / across}%;aspect-ratio:${width}/${height}">`
    }),
  )
  await page.setContent(`<body style="margin:0;display:flex;flex-wrap:wrap">${pictures.join('')}`)
  await writeFile(join(folder, `sheet-${format}.png`), await page.screenshot({ fullPage: true }))
  await page.close()
}

await rm(folder, { recursive: true, force: true })
await mkdir(files, { recursive: true })
const pages = (await appBundles()).find(({ outdir }) => outdir?.endsWith('overlay'))!
await build({ ...pages, outdir: files })

const wanted = Object.keys(scenes).filter((name) => process.argv.length < 3 || process.argv.includes(name))
const browser = await chromium.launch({
  executablePath: process.env.QIV_CHROMIUM ?? '/usr/bin/chromium',
  args: ['--autoplay-policy=no-user-gesture-required'],
})
const server = await startServer(browser)
const sources = await Promise.all(
  (['landscape', 'portrait'] as const).flatMap((format) =>
    [true, false].map(async (bright) => {
      const context = await browser.newContext({ viewport: canvases[format] })
      const page = await context.newPage()
      await page.clock.install()
      page.on('pageerror', (error) => console.error(error))
      await page.goto(`${server.origin}/browser/alerts-giveaways/live?format=${format}`)
      const game = await page.evaluate(paintGame, { bright, ...canvases[format] })
      await page.addStyleTag({ content: `html { background: url(${game}) }` })
      return { page, format, name: `${format}-${bright ? 'bright' : 'dark'}` }
    }),
  ),
)
await sources[0]!.page.waitForTimeout(1500)
for (const scene of wanted) {
  server.send(scenes[scene]!)
  await Promise.all(sources.map(({ page, name }) => takePictures(page, `${name}-${scene}`)))
}
for (const format of ['landscape', 'portrait'] as const) {
  const shown = sources.filter((source) => source.format === format)
  await takeSheet(
    browser,
    format,
    wanted.flatMap((scene) => shown.map(({ name }) => `${name}-${scene}`)),
  )
}
await browser.close()
console.log(`The pictures are in ${folder}.`)
process.exit(0)
