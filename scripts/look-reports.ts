/*
 * Plays made-up evenings through the app's own recap functions and shows the results on the After
 * Stream page in a browser. The function evening produces a finished recap from seeded dice, and
 * withVideo, interrupted and running turn such a recap into special cases. Each scene is a
 * function that returns the stored recaps. For every chosen scene a new page gets a bridge that
 * answers with these recaps, opens the report and is photographed at several window sizes.
 */
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { dice } from '../app/src/base/core/fake-dice.ts'
import type { PlatformId } from '../app/src/base/core/platforms.ts'
import { type BridgeStatus, quietStatus } from '../app/src/base/core/status.ts'
import {
  markStreamMoment,
  recordRecapEvent,
  withoutAuthor,
} from '../app/src/evening/stream-reports/main/recap-events.ts'
import { finishStreamRecap, startStreamRecap } from '../app/src/evening/stream-reports/recap-session.ts'
import { appendAudienceObservations } from '../app/src/evening/stream-reports/stream-audience.ts'
import type { RecapEvent, StoredRecaps, StreamRecap } from '../app/src/evening/stream-reports/stream-recap.ts'
import { root } from './bundles.ts'
import { chosen } from './look/chosen.ts'
import { buildWindowPage, installBridge, openWindowBrowser, quietAnswers, windowSizes } from './look/window-page.ts'

/**
 * Takes pictures of the After Stream page with evenings that were recorded by the app's own rules:
 * `npm run script look-reports.ts [scene …]`. They land in .run/look-reports/pictures.
 */

const folder = join(root, '.run', 'look-reports')
const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE
const viewers = ['Ada', 'Bo the Brave', 'Cléo', 'さくら', 'DrDrums', 'emberfox', 'Юля', 'Marlowe_77', 'nightowl']

/**
 * Everything is optional, and evening fills in the rest. With lively at 0 the evening has no
 * events, no viewer readings and no moments.
 */
interface Evening {
  id?: string
  daysAgo?: number
  minutes?: number
  platforms?: PlatformId[]
  title?: string
  /** About how many messages come in a lively minute. */
  lively?: number
  seed?: number
  /**
   * The first one is also the raider.
   */
  names?: string[]
}

/** Plays an evening into a report: quiet at first, lively around a raid, with a last rush at the end. */
function evening(options: Evening = {}): StreamRecap {
  const { id = 'tonight', daysAgo = 0, minutes = 192, platforms = ['twitch', 'youtube', 'tiktok'] } = options
  const { title = 'Ranked until we drop', lively = 12, seed = 7, names = viewers } = options
  // The same seed gives the same rolls, so pictures of two runs can be compared. The order of the
  // rolls counts: one more roll anywhere changes everything that comes after it.
  const roll = dice(seed)
  // Relies on a roll below 1 and a list that is not empty. With the nine viewers, a roll of 0.5
  // gives index 4, DrDrums.
  const pick = <T>(choices: readonly T[]): T => choices[Math.floor(roll() * choices.length)]!
  // Puts the end 20 minutes before now, less the days. The default evening of 192 minutes starts
  // 212 minutes ago, so nothing in it lies in the future.
  const start = Date.now() - daysAgo * DAY - minutes * MINUTE - 20 * MINUTE
  const text = (at: number) => new Date(at).toISOString()
  let recap = startStreamRecap({ id, creatorId: 'nina', name: 'Stream session', platforms, now: text(start) })
  let reference = 0
  // Gives each event a number of its own and replaces the recap with the one that contains it. The
  // event is spread last, so it could bring its own reference or time.
  const happen = (at: number, event: RecapEvent) => {
    reference += 1
    const counted = withoutAuthor(recap, { referenceId: `${reference}`, occurredAt: text(at), ...event })
    recap = recordRecapEvent(recap, counted, text(at))
  }
  const support = [
    ['follow', (name: string) => `${name} follows you`],
    ['subscription', (name: string) => `${name} subscribed for ${1 + Math.floor(roll() * 30)} months`],
    ['cheer', (name: string) => `${name} cheered ${pick([100, 250, 1000])} Bits`],
  ] as const

  for (let minute = 0; minute < minutes && lively > 0; minute += 1) {
    const at = start + minute * MINUTE
    // A bell curve that reaches 1 at 60 percent of the evening, minute 115.2 of 192, and has
    // dropped to about 0.37 fourteen minutes before and after.
    const raid = Math.exp(-(((minute - minutes * 0.6) / 14) ** 2))
    const end = Math.exp(-(((minute - minutes) / 9) ** 2))
    // A slow wave between 0.15 and 0.4 carries the quiet stretches. The raid adds up to 1 and the
    // final rush up to 0.7.
    const mood = 0.15 + 0.25 * Math.abs(Math.sin(minute / 17)) + raid + 0.7 * end
    // The limit is rolled again before every line. With a mood of 1 and lively at 12 it lies
    // between 7.2 and 16.8, and the minute ends at the first line that reaches the limit just
    // rolled.
    for (let line = 0; line < mood * lively * (0.6 + roll() * 0.8); line += 1) {
      // Squaring the roll favours low numbers: half of all rolls are under 0.5 and land in the
      // first 100 of 400 ids. So a few regulars write much and many others little.
      const authorId = `${Math.floor(roll() ** 2 * 400)}`
      happen(at, { type: roll() < 0.06 ? 'question' : 'chat', platform: pick(platforms), authorId })
    }
    // A chance of 5 percent in a quiet minute, rising to 35 percent at the height of the raid.
    if (roll() < 0.05 + raid * 0.3) {
      const [eventType, say] = pick(support)
      const gift =
        roll() < 0.3
          ? { giftName: pick(['Rose', 'Heart Me', 'Galaxy']), giftQuantity: 1 + Math.floor(roll() * 20) }
          : {}
      happen(at, { type: 'supporter', eventType, platform: pick(platforms), title: say(pick(names)), ...gift })
    }
    // Minute 111 of 192, shortly before the chat reaches its peak, so the rush looks like an
    // answer to the raid.
    if (minute === Math.floor(minutes * 0.58)) {
      happen(at, { type: 'raid', eventType: 'raid', platform: 'twitch', title: `${names[0]} raided with 87 viewers` })
    }
    // TikTok gets no readings here. Its viewer sample is added by withVideo.
    for (const platform of platforms.filter((each) => each !== 'tiktok')) {
      const reading = { platform, checkedAt: text(at), status: 'live', streamId: id, startedAt: text(start), title }
      // A mood of 1 means 160 viewers on Twitch and 48 on another platform.
      const watching = { ...reading, viewers: Math.round((40 + 120 * mood) * (platform === 'twitch' ? 1 : 0.3)) }
      const audience = appendAudienceObservations(recap.analytics!.audience, [watching], recap.startedAt, at)
      recap = { ...recap, analytics: { ...recap.analytics!, audience } }
    }
  }
  for (const [place, label] of [
    [0.31, 'The clutch on B'],
    [0.62, 'Raid! Everybody sings'],
    [0.9, ''],
  ] as const) {
    // A silent evening gets no moments either.
    if (lively === 0) break
    const now = text(start + minutes * place * MINUTE)
    // The place becomes part of the reference, and withVideo finds its moment by m0.31. A changed
    // place there would leave the report without a video. The prefix also keeps moments apart from
    // the numbered events.
    recap = markStreamMoment(recap, 'nina', { recapId: id, title: label, now, referenceId: `m${place}` })
  }
  return finishStreamRecap(recap, text(start + minutes * MINUTE))
}

/** With what comes after the end: a video for a moment, and what YouTube and TikTok say of the whole. */
function withVideo(recap: StreamRecap): StreamRecap {
  const clipFile = { path: '/videos/clutch.mp4', name: 'Replay 2026-10-08 21-04-11.mp4', size: 1, modifiedAt: 1 }
  // The other moments stay as they are, and a recap without this one simply gets no video.
  const moments = recap.moments.map((moment) => (moment.referenceId === 'm0.31' ? { ...moment, clipFile } : moment))
  // The nine viewers and five of them again make 14 gifts, the same number as giftNotices. They
  // are 12 minutes apart, so the last comes at minute 168, still inside the default evening of
  // 192.
  const directTikTok = {
    chatMessages: 311,
    joinNotices: 120,
    giftNotices: 14,
    gifts: viewers.concat(viewers.slice(4)).map((senderDisplayName, index) => ({
      giftName: index % 3 > 0 ? 'Rose' : 'Heart Me',
      senderDisplayName,
      displayedQuantity: 1 + ((index * 7) % 30),
      imageUrl: '',
      observedAt: new Date(Date.parse(recap.startedAt) + (index + 1) * 12 * MINUTE).toISOString(),
    })),
    viewerSamples: [{ displayText: '1.2K', observedAt: recap.startedAt }],
    nativeGifts: { receipts: 9, quantity: 41, knownCoins: 3270, unknownValueReceipts: 0 },
    pageSummary: { checkedAt: recap.endedAt!, views: 8410, likes: 20_300 },
  }
  // Needs a finished recap, because endedAt is used as the time of the check.
  const videoTotals = { videoId: 'abcdefghijk', checkedAt: recap.endedAt!, status: 'available' } as const
  return {
    ...recap,
    moments,
    analytics: { ...recap.analytics!, directTikTok },
    providerSummaries: [{ ...videoTotals, views: 1204, likes: 87, comments: 12 }],
  }
}

/** The app was killed in the middle, and came back after four minutes; the subathon was never heard of again. */
function interrupted(recap: StreamRecap): StreamRecap {
  // Counts minutes from the start of the recap. The gap from 70 to 74 fits into the 95 minutes
  // that the scene plays.
  const at = (minute: number) => new Date(Date.parse(recap.startedAt) + minute * MINUTE).toISOString()
  return {
    ...recap,
    totals: { ...recap.totals, connection: 3 },
    collectionGaps: [{ startedAt: at(70), endedAt: at(74) }],
    completionWarning:
      'The report was saved, but the Subathon pause could not be confirmed. Check the timer before your next stream.',
  }
}

/**
 * The function evening always finishes its recap, so the end is taken off again to make it pass
 * for one still going on.
 */
function running({ endedAt: _end, ...recap }: StreamRecap): StreamRecap {
  return recap
}

const titles = ['Ranked until we drop', 'Cosy farm night', 'Subathon day 3', 'First try: the tower', 'Art & tea']
/**
 * Evenings start from one day back and step by 0.29 days, about 418 minutes. As none is longer
 * than 239 minutes, they don't overlap, and 99 of them reach back a little over 29 days. Using the
 * index as seed makes them differ from each other but not from run to run.
 */
const month = (count: number) =>
  Array.from({ length: count }, (_, index) =>
    evening({
      id: `stream${index}`,
      daysAgo: 1 + index * 0.29,
      minutes: 60 + ((index * 37) % 180),
      title: titles[index % titles.length]!,
      lively: 1 + (index % 4),
      seed: index,
      platforms: index % 3 === 0 ? ['twitch'] : ['twitch', 'youtube', 'tiktok'],
    }),
  )
const longest = 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunterbeamtengesellschaft'

/**
 * Functions, so that only the evenings of the chosen scenes are played. That matters for hundred,
 * which needs 100 of them.
 */
const scenes: Record<string, () => StoredRecaps> = {
  full: () => ({ history: [withVideo(evening()), ...month(6)] }),
  nothing: () => ({ history: [] }),
  quiet: () => ({ history: [evening({ lively: 0, minutes: 12, platforms: ['kick'] })] }),
  running: () => ({ active: running(evening({ minutes: 40 })), history: month(2) }),
  interrupted: () => ({
    history: [interrupted(evening({ minutes: 95, seed: 3, platforms: ['twitch'] })), ...month(1)],
  }),
  hundred: () => ({ history: [withVideo(evening()), ...month(99)] }),
  'long-names': () => ({
    history: [
      evening({
        title: `${longest} ${longest}`,
        names: [longest, `${longest} and ${longest}`],
        lively: 30,
        minutes: 700,
      }),
    ],
  }),
}

const status: BridgeStatus = {
  ...quietStatus(),
  paired: true,
  serverOnline: true,
  creatorId: 'nina',
  accountDisplayName: 'Neon Nina',
  connectedPlatforms: ['twitch', 'youtube', 'tiktok'],
  detail: 'QIV Tavrin is connected.',
}
const live: BridgeStatus = { ...status, activePlatforms: ['twitch', 'youtube'] }

async function picture(page: Page, name: string): Promise<void> {
  for (const size of windowSizes) {
    await page.setViewportSize(size)
    await page.screenshot({ path: join(folder, 'pictures', `${name}-${size.width}.png`) })
    // The whole page, however long it is.
    const height = await page.evaluate(() => document.querySelector('#afterStreamPanel')!.scrollHeight + 160)
    // The page fits into the window, so a second picture would show nothing more.
    if (height <= size.height) continue
    await page.setViewportSize({ width: size.width, height })
    await page.screenshot({ path: join(folder, 'pictures', `${name}-${size.width}-whole.png`) })
  }
  // Back to the first size, so that the clicks that may follow happen in an ordinary window and
  // not in a stretched one.
  await page.setViewportSize(windowSizes[0]!)
}

const wanted = chosen(Object.keys(scenes))
const address = await buildWindowPage(folder)
const browser = await openWindowBrowser()
for (const name of wanted) {
  const recaps = scenes[name]!()
  const page = await browser.newPage()
  // Errors in the page are printed with the scene's name but don't stop the run.
  page.on('pageerror', (error) => console.error(name, error))
  page.on('console', (line) => line.type() === 'error' && console.error(name, line.text()))
  // Runs before the page's own scripts, so the bridge is already there when they first ask. The
  // quiet answers are spread last and would win over an answer of the same name above them.
  await page.addInitScript(installBridge, {
    status: name === 'running' ? live : status,
    streamRecaps: recaps,
    startStreamRecap: recaps,
    streamRecap: recaps.history[0],
    ...quietAnswers(status.creatorId),
  })
  await page.goto(address)
  await page.locator('[data-qiv-renderer-ready="true"]').waitFor({ state: 'attached' })
  // Sends the event straight to the element, without Playwright's check that it is visible and can
  // be clicked.
  await page.locator('#mainNav [data-nav-key="after-stream"]').dispatchEvent('click')
  await page.locator('.reportHead h2').waitFor()
  await picture(page, name)
  if (name === 'full') {
    await page.getByRole('button', { name: 'Thank your supporters' }).click()
    await picture(page, 'thanks')
    // Closes what the button opened before the page is closed.
    await page.keyboard.press('Escape')
  }
  if (name === 'nothing') {
    await page.locator('#mainNav [data-nav-key="stream-plan"]').dispatchEvent('click')
    await picture(page, 'plan')
  }
  if (name === 'hundred') {
    await page.getByRole('button', { name: /^All / }).click()
    await picture(page, 'list')
  }
  await page.close()
}
await browser.close()
console.log(`The pictures are in ${join(folder, 'pictures')}.`)
