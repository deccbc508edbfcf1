/*
 * Plays made-up alerts one after another to real alert pages and photographs each at fixed moments
 * of its entrance, its stay and its exit. The pages ask the routes of `serve` for their design and
 * for new alerts, and those routes read `design` and `sent`, which the main loop changes before
 * each scene. Time in the pages moves only when the script turns their clocks, so a scene is a
 * fixed sequence: set the design, let it be read, send the alert, take the pictures, wait until
 * the card is gone. The sheets are put together at the end from the pictures already written.
 */
import type { Browser, Page } from 'playwright-core'
import { json, type OverlayRouter } from '../app/src/base/core/main/index.ts'
import { overlayPage } from '../app/src/base/overlay-server/main/index.ts'
import { readProjects } from '../app/src/stream/overlay-projects/placed-projects.ts'
import { canvasFormats } from '../app/src/stream/overlay-projects/widget-placement.ts'
import { STUDIO_STATE, studioState } from '../app/src/stream/overlay-widgets/studio-state.ts'
import { streamDesignCollections } from '../app/src/stream/stream-design/design-collections.ts'
import { normalizeStreamDesign } from '../app/src/stream/stream-design/stream-design.ts'
import type { OverlayAlert } from '../app/src/support/alerts/overlay-alert.ts'
import { chosen } from './look/chosen.ts'
import { paintGame } from './look/game-picture.ts'
import { startPictureStage } from './look/picture-stage.ts'

/**
 * Takes pictures of stream alerts over a bright and a dark game: `npm run script look-overlay.ts [scene …]`.
 * They land in .run/look-overlay, with a sheet of all of them for each format.
 */

const longName = 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerk'
/**
 * Six times 18 characters make a name of 108 without a single space at which a line could break.
 */
const gyp = 'gypsyqueen_jpgqyj_'.repeat(6)
const word = 'Honorificabilitudinitatibusquestionably!'

/**
 * The key is both the word to choose a scene by and a part of its picture's file name. An entry
 * holds only what differs between alerts; how long the card stays is added when it is sent.
 * Addresses such as /picture, /icon and /video are answered by `serve`, while /nowhere has no
 * route there, so that video cannot load.
 */
const scenes: Record<string, Partial<OverlayAlert>> = {
  follow: { platform: 'Twitch', eventType: 'Follow', senderName: 'River', title: 'River followed' },
  'follow-long': { platform: 'Kick', eventType: 'Follow', senderName: longName, title: `${longName} followed` },
  'follow-longest': { platform: 'Twitch', eventType: 'Follow', senderName: gyp, title: `${gyp} followed` },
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
  'gift-two-words': {
    platform: 'TikTok',
    eventType: 'Gift',
    giftName: 'Finger Heart',
    senderName: 'Max',
    title: 'Max sent 5 Finger Heart',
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
  'superchat-long': {
    platform: 'YouTube',
    eventType: 'Super Chat',
    giftName: 'Super Chat',
    senderName: 'Jonas Weber',
    title: 'Jonas Weber sent a $50.00 Super Chat',
    message: 'I have watched every evening since the first one in your kitchen. '.repeat(4),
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
  'shoutout-two': {
    platform: 'Twitch and Kick',
    eventType: 'Creator Shoutout',
    senderName: 'an',
    title: 'Go and see an.',
    message: 'Find their Twitch and Kick channel links in chat.',
  },
  ...Object.fromEntries(
    ['classic', 'neon', 'glass', 'spotlight', 'neon-icon', 'glass-icon', 'spotlight-icon'].map((look) => [
      `points-${look}`,
      {
        platform: 'Twitch',
        eventType: 'Channel Points',
        senderName: 'Pixel Petra',
        title: 'Pixel Petra redeemed Hydrate',
        message: 'Drink something!',
        ...(look !== 'classic' && { graphicStyle: look.split('-')[0] as 'neon' }),
        ...(look.endsWith('icon') && { profileImageUrl: '/icon', visualUrl: '/icon' }),
      },
    ]),
  ),
  'points-icon': {
    platform: 'Twitch',
    eventType: 'Channel Points',
    senderName: 'Pixel Petra',
    title: 'Pixel Petra redeemed Do ten push-ups and sing the chorus of your favourite song',
    profileImageUrl: '/icon',
    visualUrl: '/icon',
  },
  purchase: { platform: 'shopify', eventType: 'purchase', senderName: 'Tomasz', title: 'Tomasz bought a mug' },
  'purchase-long': {
    platform: 'shopify',
    eventType: 'purchase',
    senderName: 'Tomasz',
    title: `Tomasz bought ${'the winter hoodie with embroidered sleeves and a matching hat, '.repeat(5)}`,
  },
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
  'video-missing': {
    platform: 'Twitch',
    eventType: 'Raid',
    senderName: 'NovaPlays',
    title: 'NovaPlays is raiding with 8 viewers',
    visualUrl: '/nowhere',
    visualMimeType: 'video/webm',
    profileImageUrl: '/picture',
  },
}

/** Designs of the project, each with an alert that wears what it has. */
const decorated = {
  winter: { collection: 'winter-lights', seasonalScene: true, spookyReactions: true },
  'new-year': { collection: 'new-year', seasonalScene: true },
  autumn: { collection: 'autumn-glow' },
  halloween: { collection: 'midnight-halloween' },
  colours: { collection: 'neon-pulse', primary: '#0f7f8c', secondary: '#ff5fa2' },
}
// Adds three scenes for each design: winter gives design-winter, design-winter-picture and
// design-winter-card. The main loop finds the design again by the start of the scene's name, so no
// key of `decorated` may be the beginning of another.
for (const name of Object.keys(decorated)) {
  const decoration = { on: true, sparkles: true }
  scenes[`design-${name}`] = { ...scenes.subscription, decoration }
  scenes[`design-${name}-picture`] = { ...scenes.picture, decoration }
  scenes[`design-${name}-card`] = { ...scenes.picture, decoration: { ...decoration, frame: true } }
}

/** A name with letters that hang low and lean out, in every design. */
for (const { id } of streamDesignCollections) {
  // The part after the prefix has to stay the exact id of the collection, because the main loop
  // cuts it out of the name to choose the design.
  scenes[`long-name-${id}`] = { ...scenes['follow-longest'] }
  // The title repeats the sender's name, so both have to be replaced together.
  scenes[`name-${id}`] = { ...scenes.superchat, senderName: 'gypsyQjyf', title: 'gypsyQjyf sent a $50.00 Super Chat' }
}

/** A portrait video of a second, recorded from a canvas. */
async function recordVideo(): Promise<number[]> {
  // The function is sent to the browser as text and runs there, so it can use nothing from this
  // module, neither constants nor imports.
  const canvas = Object.assign(document.createElement('canvas'), { width: 360, height: 640 })
  const draw = canvas.getContext('2d')!
  const recorder = new MediaRecorder(canvas.captureStream(30), { mimeType: 'video/webm' })
  const parts: Blob[] = []
  recorder.ondataavailable = ({ data }) => parts.push(data)
  // The promise is made before the recorder is stopped, so the stop event cannot slip by unheard.
  // The last data comes before that event, which makes `parts` complete once it has been awaited.
  const ended = new Promise((resolve) => {
    recorder.onstop = resolve
  })
  recorder.start()
  // Over 45 frames the hue goes from 0 to 264 and the white bar moves down from 60 to 456. With
  // its height of 120 it ends at 576, still inside the 640 of the canvas.
  for (let frame = 0; frame < 45; frame += 1) {
    draw.fillStyle = `hsl(${frame * 6} 80% 55%)`
    draw.fillRect(0, 0, 360, 640)
    draw.fillStyle = '#fff'
    draw.fillRect(60, 60 + frame * 9, 240, 120)
    // Waiting for the next frame lets the captured stream see each drawing; without it the whole
    // loop would run before the browser could show any of them.
    await new Promise((resolve) => requestAnimationFrame(resolve))
  }
  recorder.stop()
  await ended
  // Only plain values come back from the browser, so the bytes travel as a list of numbers, and
  // `serve` makes a buffer of them.
  return [...new Uint8Array(await new Blob(parts).arrayBuffer())]
}

const PAGE = '/alerts'
const ICON =
  '<svg xmlns="http://www.w3.org/2000/svg" width="112" height="112"><path d="M56 8l48 88H8z" fill="#fff"/></svg>'
/**
 * Only ever added to, because the pages remember their place in it as a number. Taking an alert
 * out would shift the places of those behind it.
 */
const sent: Partial<OverlayAlert>[] = []
/**
 * Read anew for each answer about the state, so a new value reaches a page only when that page
 * asks again.
 */
let design: unknown

/** Answers what the page asks for: a project with everything in its usual place, and the alerts that were sent. */
async function serve(router: OverlayRouter, browser: Browser): Promise<void> {
  // A page of its own records the video and paints the picture once, before the routes are set up,
  // and is closed again. Afterwards the routes hand out the same bytes each time.
  const page = await browser.newPage()
  const video = Buffer.from(await page.evaluate(recordVideo))
  const painted = await page.evaluate(paintGame, { bright: false, width: 640, height: 640 })
  await page.close()
  router.get(PAGE, () => overlayPage({ title: 'Alerts', script: 'alerts-page', data: { project: 'live' } }))
  router.get(STUDIO_STATE, ({ query }) => {
    // Whatever is not portrait counts as landscape, also when the format is left out.
    const format = query.get('format') === 'portrait' ? 'portrait' : 'landscape'
    return json({ config: { ...studioState(readProjects({}), 'live', format), design } })
  })
  router.get('/events', ({ query }) => {
    // A page tells how many alerts it has seen. With three sent and after=2 it gets the third
    // alone, and nextAfter 3 to ask with next time. Without the parameter the number is 0, which
    // gives the whole list.
    const after = Number(query.get('after'))
    return json({ events: sent.slice(after), nextAfter: sent.length, testAfter: 0, directAfter: 0, providerRead: true })
  })
  router.post('/alert-delivery', () => ({ status: 204 }))
  // The painted picture comes as a data address, and only the part behind the comma is the base64
  // of the image.
  router.get('/picture', () => ({ type: 'image/jpeg', body: Buffer.from(painted.split(',')[1]!, 'base64') }))
  router.get('/icon', () => ({ type: 'image/svg+xml', body: ICON }))
  router.get('/video', () => ({ type: 'video/webm', body: video }))
}

/** Holds every motion still at one moment, or lets it be over. */
function holdStill(moment: number): void {
  for (const motion of document.getAnimations()) {
    motion.pause()
    // A motion is never put past its own end: at moment 4000 one that lasts 300 ms stands at 300,
    // its final look, while an endless one stands at 4000.
    motion.currentTime = Math.min(moment, Number(motion.effect?.getComputedTiming().endTime))
  }
}

const CARD_SECONDS = 2
/**
 * Milliseconds into each motion, not into the life of the card. The hold at 4000 can therefore lie
 * beyond the card's two seconds: the page's timers stand still while pictures are taken, so the
 * card does not leave meanwhile.
 */
const moments = { in: 170, sparks: 480, hold: 4000, out: 110 }

const STEP = 50
/**
 * Milliseconds on the page's clock in which the pages ask for their state again after the design
 * has changed.
 */
const STATE_READ = 6000

/** Turns the page's clock on until it has come so far; what the page loads has as much real time as it believes. */
async function turnUntil(page: Page, reached: string): Promise<void> {
  // Counting also finds elements that cannot be seen, which the last wait of `takePictures` needs,
  // as it looks for a box inside something hidden.
  while (!(await page.locator(reached).count())) {
    await page.waitForTimeout(STEP)
    await page.clock.runFor(STEP)
  }
}

/** Nobody else turns the clock, so each picture shows the same moment every time. */
async function takePictures(page: Page, name: string): Promise<void> {
  const take = async (moment: keyof typeof moments) => {
    await page.evaluate(holdStill, moments[moment])
    await page.screenshot({ path: stage.fileOf(`${name}-${moment}`) })
  }
  // Three pictures come from the entrance without turning the clock between them; only the motions
  // are moved on, from 170 to 480 to 4000 ms.
  await turnUntil(page, '#box[data-phase="in"]')
  await take('in')
  await take('sparks')
  await take('hold')
  await turnUntil(page, '#box[data-phase="out"]')
  await take('out')
  // The card has to be gone before the next alert is sent, so that the next entrance starts on an
  // empty page.
  await turnUntil(page, '[hidden] > #box')
}

const wanted = chosen(Object.keys(scenes))
const stage = await startPictureStage('look-overlay', serve)
const sources = await stage.openSources(PAGE)
// A clock can only be paused at a time still to come, so the page is asked for its own time and
// gets a second on top, enough for the call to arrive.
for (const { page } of sources) await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 1000)
for (const scene of wanted) {
  // Makes neon-pulse out of both name-neon-pulse and long-name-neon-pulse. Scenes without name- in
  // them give false and go on to the search among the decorated designs.
  const named = scene.includes('name-') && { collection: scene.replace(/^(long-)?name-/, '') }
  const dressed = named || Object.entries(decorated).find(([name]) => scene.startsWith(`design-${name}`))?.[1]
  design = normalizeStreamDesign(dressed)
  // The pages read their project's state before they hear of the alert.
  if (dressed) for (const { page } of sources) await page.clock.runFor(STATE_READ)
  // One push serves all the pages, as each keeps its own place in the list. The copy leaves the
  // entry in `scenes` unchanged.
  sent.push({ ...scenes[scene], durationSeconds: CARD_SECONDS })
  // The pages are photographed side by side, each with its own clock, but the next scene waits for
  // the slowest of them.
  await Promise.all(sources.map(({ page, name }) => takePictures(page, `${name}-${scene}`)))
}
for (const format of canvasFormats) {
  const shown = sources.filter((source) => source.format === format)
  // Only the hold pictures go on the sheet, scene by scene, with the sources of the format next to
  // each other. The names must be built exactly as `takePictures` builds them.
  const pictures = wanted.flatMap((scene) => shown.map(({ name }) => `${name}-${scene}-hold`))
  await stage.takeSheet(`sheet-${format}`, format === 'landscape' ? 3 : 6, format, pictures)
}
await stage.close()
