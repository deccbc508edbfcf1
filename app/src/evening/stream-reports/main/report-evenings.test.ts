import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { dice } from '../../../base/core/fake-dice.ts'
import { streamReportsBridge as table } from '../bridge.ts'
import { createFakeStreamReports, REPORT_FILE } from './fake-stream-reports.ts'

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2026-10-18T20:00:00.000Z') })
  vi.spyOn(console, 'error').mockImplementation(() => {})
})
afterEach(() => vi.useRealTimers())

/** Steps of a start or an end that are done before something else comes in between. */
const settle = async (steps: number) => {
  for (let step = 0; step < steps; step += 1) await Promise.resolve()
}

/**
 * An evening in which anything happens at any moment: the session starts and ends, the disk is full, the clock is set, the app quits or is
 * killed in the middle of each of them. Answers what was said to be recorded, who gave what on TikTok, and what is on the
 * disk in the end.
 */
async function evening(seed: number) {
  const roll = dice(seed)
  const upTo = (most: number) => Math.floor(roll() * most)
  const told: string[] = []
  const givers: Record<string, number> = {}
  /** They gave while nobody collected: in the report if that was just after its end, or before it went on. */
  const others: Record<string, number> = {}
  const log: string[] = []
  const began = Date.now() - performance.now()
  const launch = async (left?: [string, string][]) => {
    const launched = await createFakeStreamReports(left)
    launched.core.serviceClock.hear(new Date(began + performance.now()).toUTCString())
    return launched
  }
  let fake = await launch()
  async function startAgain(): Promise<void> {
    const { files, quit } = fake.core
    const left = [...files.texts]
    quit.announce()
    quit.end()
    fake = await launch(left)
  }
  const quietly = (asked: Promise<unknown>) => void asked.catch(() => {})

  const steps = {
    start: () => quietly(fake.core.ask(table.startStreamRecap, {})),
    end: () => quietly(fake.core.ask(table.endStreamRecap, {})),
    async win() {
      const referenceId = `win${told.length}-${log.length}`
      const { recorded } = await fake.core.ask(table.recordStreamRecapEvent, { type: 'giveaway', referenceId })
      if (recorded) told.push(`giveaway::${referenceId}`)
    },
    /** A viewer on TikTok sends one Rose after the other. */
    async rose() {
      // What came in the very moment of a start may belong to the pause before it.
      await vi.advanceTimersByTimeAsync(1)
      const roses = 1 + upTo(4)
      const senderDisplayName = `viewer${log.length}`
      const gift = { giftName: 'Rose', senderDisplayName, imageUrl: '', observedAt: new Date().toISOString() }
      const known = fake.reports.open ? givers : others
      known[senderDisplayName] = roses
      for (let sent = 1; sent <= roses; sent += 1) {
        void fake.gifts.shown.tell([{ ...gift, displayedQuantity: sent }])
        // No two clocks of a computer run alike.
        vi.setSystemTime(Date.now() + 1)
      }
    },
    full: () => void fake.core.files.broken.add(REPORT_FILE),
    room: () => fake.core.files.broken.clear(),
    later: () => vi.advanceTimersByTimeAsync(upTo(8) * upTo(8) * 10_000),
    async quit() {
      fake.core.quit.request()
      await vi.advanceTimersByTimeAsync(upTo(3))
      if (fake.core.quit.request() === 'quit') await startAgain()
    },
    kill: startAgain,
    clock: () => void vi.setSystemTime(Date.now() + (upTo(5) - 2) * 3_600_000),
  }
  const names = Object.keys(steps) as (keyof typeof steps)[]
  for (let turn = 0; turn < 60; turn += 1) {
    const name = roll() < 0.5 ? 'win' : names[upTo(names.length)]!
    log.push(name)
    await steps[name]()
    await settle(upTo(12))
  }
  fake.core.files.broken.clear()
  await vi.advanceTimersByTimeAsync(10)
  if (fake.core.quit.quitting) await startAgain()
  // The service tells its time in whole seconds.
  await vi.advanceTimersByTimeAsync(2000)
  const { active: last } = await fake.core.ask(table.startStreamRecap, {})
  const { history } = await fake.core.ask(table.endStreamRecap, {})
  const saved = await fake.saved()
  const counted = saved.history.flatMap(({ processedReferences }) => processedReferences)
  const gifts = saved.history.flatMap(({ analytics }) => analytics?.directTikTok?.gifts ?? [])
  const thanked = gifts.map(({ senderDisplayName, displayedQuantity }) => [senderDisplayName, displayedQuantity])
  const late = Object.entries(others).filter(([name]) => thanked.some(([thankedName]) => thankedName === name))
  return { log: log.join(' '), told, counted, history, last, givers: [...Object.entries(givers), ...late], thanked }
}

test('whatever happens to the app, each thing is in one report and none is lost', async () => {
  for (let seed = 1; seed <= 100; seed += 1) {
    const { log, told, counted, history, last, givers, thanked } = await evening(seed)
    expect({ seed, log, counted: counted.toSorted() }).toEqual({ seed, log, counted: told.toSorted() })
    expect({ seed, log, thanked: thanked.toSorted() }).toEqual({ seed, log, thanked: givers.toSorted() })
    expect({ seed, log, newest: history[0]?.id }).toEqual({ seed, log, newest: last?.id })
    expect(new Set(history.map(({ id }) => id)).size).toBe(history.length)
    for (const { startedAt, endedAt } of history)
      expect(Date.parse(endedAt!)).toBeGreaterThanOrEqual(Date.parse(startedAt))
  }
})
