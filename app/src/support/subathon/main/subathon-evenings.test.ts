import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { dice } from '../../../base/core/fake-dice.ts'
import type { SupportRequest } from '../../../base/core/service-contract.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import { startFakeProcess } from '../../support-feed/fake-process-start.ts'
import { FakeSupportFeed } from '../../support-feed/fake-support-feed.ts'
import type { SubathonState } from '../subathon-timer.ts'
import { TimerClock } from '../timer-display.ts'
import { createFakeSubathon } from './fake-subathon.ts'

const SECOND = 1000
const MINUTE = 60 * SECOND
const HOUR = 60 * MINUTE

beforeEach(() => {
  vi.useFakeTimers()
  slept = 0
  const awake = performance.now.bind(performance)
  vi.spyOn(performance, 'now').mockImplementation(() => awake() + slept)
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/** What the creator gives for each kind of support, in seconds for one unit. */
const kinds = [
  { platform: 'twitch', kind: 'subscription', seconds: 300 },
  { platform: 'twitch', kind: 'bits', seconds: 0.6 },
  { platform: 'kick', kind: 'kicks', seconds: 0.25 },
  { platform: 'youtube', kind: 'super-chat', seconds: 45 },
  { platform: 'rumble', kind: 'rant', seconds: 0 },
] as const
const SECONDS_A_COIN = 2

/** What this computer's steady clock went on by while it slept. */
let slept = 0

interface Paid {
  /** Rises when the service loses its history and counts from zero again. */
  history: number
  id: number
  /** What it adds, as the audience would work it out. */
  milliseconds: number
}

/** The feed, with a list of all that was ever paid. */
class Feed extends FakeSupportFeed {
  readonly paid: Paid[] = []
  history = 0

  payFor({ platform, kind, seconds }: (typeof kinds)[number], units: number): void {
    const id = this.pay(platform, { kind, units })
    this.paid.push({ history: this.history, id, milliseconds: Math.round(units * seconds * 1000) })
  }

  override startAnew(): void {
    super.startAnew()
    this.history += 1
  }
}

/** One run of the app, which can be killed before or after any write of the timer's file. */
async function launch(feed: Feed, model: SlowModel, files: ReadonlyMap<string, string>) {
  startFakeProcess()
  const never = new Promise<never>(() => {})
  const process = { dead: false, writesLeft: Number.POSITIVE_INFINITY, killBefore: false, savedAt: 0 }
  const app = await createFakeSubathon(async (path, request) => {
    const answer = path === 'support-events' ? await feed.answer(request as SupportRequest) : {}
    return process.dead ? never : answer
  }, files)
  const write = app.core.files.writeCompact.bind(app.core.files)
  app.core.files.writeCompact = async (path, value, check) => {
    process.writesLeft -= 1
    const killed = process.writesLeft <= 0
    if (killed && process.killBefore) process.dead = true
    if (process.dead) return never
    await write(path, value, check)
    process.savedAt = performance.now()
    // Two saves can follow each other within a moment, and the first may name where a new history begins.
    model.reach((value as SubathonState).cursor)
    process.dead = killed
    if (killed) return never
  }
  return { ...app, process }
}

/**
 * What the timer must show, worked out anew each time from everything that was ever paid: what it began with, all support
 * up to the position that it has reached, less the time that it ran.
 */
class SlowModel {
  readonly #feed: Feed
  readonly gifts = new Map<string, number>()
  #began = 0
  #runsSince = 0
  #stretches = [{ history: 0, from: 0, to: 0 }]

  constructor(feed: Feed) {
    this.#feed = feed
  }

  run(left: number, cursor: number): void {
    this.#began = left
    this.#runsSince = performance.now()
    this.gifts.clear()
    this.#stretches = [{ history: this.#feed.history, from: cursor, to: cursor }]
  }

  add(milliseconds: number): void {
    this.#began += milliseconds
  }

  reach(cursor: number): void {
    const stretch = this.#stretches.at(-1)!
    if (cursor >= stretch.to) stretch.to = cursor
    else this.#stretches.push({ history: this.#feed.history, from: cursor, to: cursor })
  }

  left(now = performance.now()): number {
    const counted = this.#feed.paid.filter((paid) =>
      this.#stretches.some(({ history, from, to }) => paid.history === history && paid.id > from && paid.id <= to),
    )
    const support = [...counted.map(({ milliseconds }) => milliseconds), ...this.gifts.values()]
    return this.#began + support.reduce((sum, added) => sum + added, 0) - (now - this.#runsSince)
  }
}

const settings = {
  initialMinutes: 120,
  maximumMinutes: 10_080,
  rules: [
    ...kinds.map(({ platform, kind, seconds }) => ({ platform, kind, per: 1, enabled: true, seconds })),
    { platform: 'tiktok' as const, kind: 'coins' as const, per: 1, enabled: true, seconds: SECONDS_A_COIN },
  ],
}

test.each([1, 2])('a ten-hour subathon ends at the exact second, whatever happened (evening %i)', async (seed) => {
  const roll = dice(seed)
  const chance = (share: number) => roll() < share
  const feed = new Feed(roll)
  const model = new SlowModel(feed)
  const clock = new TimerClock()
  let app = await launch(feed, model, new Map())
  await app.control('settings', { settings })

  /** Presses a button until the service answers. */
  async function press(action: 'start' | 'resume'): Promise<SubathonState> {
    for (;;) {
      const done = app.control(action).catch(() => undefined)
      await vi.advanceTimersByTimeAsync(6 * SECOND)
      const answer = await done
      if (answer) return answer.state
    }
  }
  const runs = ({ endAt, cursor }: SubathonState) => model.run(endAt - steadyNow(), cursor)
  const started = await press('start')
  expect(started.remainingMs).toBe(settings.initialMinutes * MINUTE)
  runs(started)

  const seen = { crashes: 0, nights: 0, lent: 0, anew: 0, gifts: 0, hours: 0 }
  async function restart(): Promise<void> {
    seen.crashes += 1
    const { savedAt } = app.process
    // Even while the service is away, a crash gives back no more than moments.
    expect(performance.now() - savedAt).toBeLessThan(15 * SECOND)
    const saved = app.saved()
    model.reach(saved.cursor)
    for (const key of model.gifts.keys()) {
      const isSaved = saved.directReceipts?.some((receipt) => receipt.key === key)
      if (!isSaved && Number.parseInt(key, 16) > savedAt - MINUTE) model.gifts.delete(key)
    }
    const left = model.left(savedAt)
    app.end()
    await vi.advanceTimersByTimeAsync(Math.round(roll() * 5 * MINUTE))
    app = await launch(feed, model, app.core.files.texts)
    await vi.advanceTimersByTimeAsync(4 * SECOND)
    const { mode, remainingMs } = await app.display()
    expect({ mode, remainingMs }).toEqual({ mode: 'paused', remainingMs: left })
    const resumed = await press('resume')
    expect(resumed.remainingMs).toBe(left)
    runs(resumed)
  }

  async function sleep(): Promise<void> {
    seen.nights += 1
    const left = model.left()
    slept += 8 * HOUR
    vi.setSystemTime(Date.now() + 8 * HOUR)
    // An answer may still be on its way, or the service be away.
    await vi.advanceTimersByTimeAsync(15 * SECOND)
    const { mode, remainingMs } = await app.display()
    expect(mode).toBe('paused')
    // It was awake when it last looked.
    expect(remainingMs - left).toBeGreaterThanOrEqual(0)
    expect(remainingMs - left).toBeLessThan(10 * SECOND)
    const resumed = await press('resume')
    expect(resumed.remainingMs).toBe(remainingMs)
    runs(resumed)
  }

  /** Somebody else uses the app for an hour. */
  async function lend(): Promise<void> {
    const left = model.left()
    await app.signIn('ben')
    await vi.advanceTimersByTimeAsync(HOUR)
    await app.signIn('ada')
    seen.lent += 1
    expect(await app.display()).toMatchObject({ mode: 'paused', remainingMs: left })
    runs(await press('resume'))
  }

  const began = performance.now()
  // What is rare happens in every evening, at the latest then.
  const [crashAt, nightAt, anewAt, lentAt] = [1, 2, 3, 4].map(() => (1 + roll() * 6) * HOUR) as [
    number,
    number,
    number,
    number,
  ]
  let cheeredAt = 0
  while (model.left() > 0) {
    await vi.advanceTimersByTimeAsync(SECOND)
    if (app.process.dead) {
      await restart()
      continue
    }
    const evening = performance.now() - slept - began
    if (evening < 9 * HOUR && chance(0.008)) {
      const paid = kinds[Math.floor(roll() * kinds.length)]!
      feed.payFor(paid, paid.seconds < 1 ? 1 + Math.floor(roll() * 400) : 1)
    }
    // Viewers don't let it end early.
    if (evening < 9 * HOUR && model.left() < HOUR && evening - cheeredAt > HOUR / 2) {
      cheeredAt = evening
      feed.payFor(kinds[0], 12)
    }
    if (chance(0.0003)) feed.outageUntil = performance.now() + roll() * 20 * MINUTE
    if (chance(0.0005)) feed.answerFromCopy(30 * SECOND, roll() * 5 * MINUTE)
    if (chance(0.001)) feed.pageSize = Math.ceil(roll() * 5)
    if (chance(0.0005)) vi.setSystemTime(Date.now() + Math.round((roll() - 0.5) * 4 * HOUR))
    if (chance(0.0002) || (seen.crashes === 0 && evening > crashAt))
      Object.assign(app.process, { writesLeft: 1, killBefore: chance(0.5) })
    if (app.process.writesLeft > 1 && (chance(0.0001) || (seen.nights === 0 && evening > nightAt))) {
      await sleep()
      continue
    }
    if (app.process.writesLeft > 1 && seen.lent === 0 && evening > lentAt) {
      await lend()
      continue
    }
    if (app.process.writesLeft > 1 && chance(0.0005)) {
      const minutes = Math.round((roll() - 0.5) * 10)
      await app.control('adjust', { minutes })
      model.add(minutes * MINUTE)
    }
    if (seen.anew === 0 && evening > anewAt) {
      seen.anew += 1
      feed.startAnew()
    }
    if (evening < 9 * HOUR && chance(0.002)) {
      const key = Math.floor(performance.now()).toString(16).padStart(64, '0')
      const receipt = {
        key,
        quantity: 1,
        coins: 1 + Math.floor(roll() * 50),
        createdAt: Date.now(),
        observedAt: Date.now(),
      }
      // The page is reloaded, and tells of it again.
      for (let told = 0; told < 2; told += 1) void app.gifts.completed.tell({ creatorId: 'ada', receipt })
      model.gifts.set(key, receipt.coins * SECONDS_A_COIN * SECOND)
      seen.gifts += 1
    }
    await vi.advanceTimersByTimeAsync(0)
    if (app.process.dead) continue
    model.reach(app.saved().cursor)
    clock.take(await app.display())
    const wanted = model.left()
    if (Math.abs(clock.remaining - Math.max(0, wanted)) > 50) {
      expect({ at: evening, shown: clock.remaining }).toEqual({ at: evening, shown: wanted })
    }
    expect(clock.isShownOn('shared')).toBe(wanted > 0)
  }
  seen.hours = (performance.now() - slept - began) / HOUR
  // Without these the evening would prove little.
  expect(Math.min(seen.crashes, seen.nights, seen.anew, seen.gifts, seen.lent)).toBeGreaterThan(0)
  expect(seen.hours).toBeGreaterThan(9)
  await vi.advanceTimersByTimeAsync(MINUTE)
  expect(app.saved()).toMatchObject({ mode: 'stopped', remainingMs: 0 })
  app.end()
})
