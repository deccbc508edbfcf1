import type { Page } from 'playwright-core'
import { type RunningApp, startRunningApp } from '../running-app.ts'
import { recordBusyTimes } from './page-work.ts'

export const PLATFORMS = ['twitch', 'kick', 'youtube'] as const
const LINES_A_SECOND = 100
const BURSTS_A_SECOND = 10
const SECONDS = 60
/** Until the feed is full, and nothing may grow any more. */
const FILLING = 15
const SLOW = 33
const READINGS = 5
const BETWEEN_READINGS = 1000

interface ChatFeedFigures {
  /** Frames that the main window held up for more than two of the screen's, and the longest one in milliseconds. */
  slowFrames: number
  longestFrame: number
  /** What the window holds after the minute, as a multiple of what it held before. */
  growth: number
}

/** The least of some readings: whatever is being said or drawn at one moment is gone at the next. */
async function heldBytes(window: Page): Promise<number> {
  const devtools = await window.context().newCDPSession(window)
  let least = Number.POSITIVE_INFINITY
  for (let reading = 0; reading < READINGS; reading += 1) {
    await devtools.send('HeapProfiler.collectGarbage')
    const { usedSize } = await devtools.send('Runtime.getHeapUsage')
    least = Math.min(least, usedSize)
    await window.waitForTimeout(BETWEEN_READINGS)
  }
  await devtools.detach()
  return least
}

/** Viewers write at the pace of a raid. */
export async function raid(app: RunningApp, seconds: number): Promise<void> {
  const size = LINES_A_SECOND / BURSTS_A_SECOND
  for (let burst = 0; burst < seconds * BURSTS_A_SECOND; burst += 1) {
    const began = performance.now()
    const lines = Array.from({ length: size }, (_, index) => {
      const line = burst * size + index
      const text = line % 10 === 0 ? `What do you think of number ${line}?` : `Here comes line ${line} of this raid`
      return app.hand({ do: 'chat', platform: PLATFORMS[line % PLATFORMS.length], name: `Raider ${line}`, text })
    })
    await Promise.all(lines)
    await app.window.waitForTimeout(Math.max(0, 1000 / BURSTS_A_SECOND - (performance.now() - began)))
  }
}

async function readChats(app: RunningApp): Promise<void> {
  await app.pair()
  await app.readChats(...PLATFORMS)
}

/** What a minute with 100 lines a second does to the main window, on the page that `open` leads to. */
export async function chatFeedFigures(
  open = (app: RunningApp): Promise<unknown> => app.openPage('community'),
): Promise<ChatFeedFigures> {
  const app = await startRunningApp()
  try {
    await readChats(app)
    await open(app)
    await raid(app, FILLING)
    const before = await heldBytes(app.window)
    const busyTimesUntilNow = await recordBusyTimes(app.browser)
    await raid(app, SECONDS)
    const busy = await busyTimesUntilNow()
    const counted = await app.window.locator('#chatStatistics').textContent()
    if (Number.parseInt((counted ?? '').replaceAll(',', ''), 10) < LINES_A_SECOND * SECONDS)
      throw new Error(`The feed lost lines: ${counted}`)
    return {
      slowFrames: busy.filter((time) => time > SLOW).length,
      longestFrame: busy.reduce((longest, time) => Math.max(longest, time), 0),
      growth: (await heldBytes(app.window)) / before,
    }
  } finally {
    await app.close()
  }
}

export function chatFeedText({ slowFrames, longestFrame, growth }: ChatFeedFigures): string {
  return `${slowFrames} slow frames, the longest ${longestFrame.toFixed(0)} ms, memory × ${growth.toFixed(2)}`
}

if (process.argv[1] === import.meta.filename) console.log(await chatFeedFigures())
