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
 * An evening in which anything happens at any moment: the session starts and ends, the disk is full, the app quits or is
 * killed in the middle of each of them. Answers what was said to be recorded, and what is on the disk in the end.
 */
async function evening(seed: number) {
  const roll = dice(seed)
  const upTo = (most: number) => Math.floor(roll() * most)
  const told: string[] = []
  const log: string[] = []
  let fake = await createFakeStreamReports()
  async function startAgain(): Promise<void> {
    const { files, quit } = fake.core
    const left = [...files.texts]
    quit.announce()
    quit.end()
    fake = await createFakeStreamReports(left)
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
    full: () => void fake.core.files.broken.add(REPORT_FILE),
    room: () => fake.core.files.broken.clear(),
    later: () => vi.advanceTimersByTimeAsync(upTo(8) * upTo(8) * 10_000),
    async quit() {
      fake.core.quit.request()
      await vi.advanceTimersByTimeAsync(upTo(3))
      if (fake.core.quit.request() === 'quit') await startAgain()
    },
    kill: startAgain,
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
  await fake.core.ask(table.startStreamRecap, {})
  const { history } = await fake.core.ask(table.endStreamRecap, {})
  const counted = fake.saved().history.flatMap(({ processedReferences }) => processedReferences)
  return { log: log.join(' '), told, counted, history }
}

test('whatever happens to the app, each thing is in one report and none is lost', async () => {
  for (let seed = 1; seed <= 100; seed += 1) {
    const { log, told, counted, history } = await evening(seed)
    expect({ seed, log, counted: counted.toSorted() }).toEqual({ seed, log, counted: told.toSorted() })
    expect(new Set(history.map(({ id }) => id)).size).toBe(history.length)
    for (const { startedAt, endedAt } of history)
      expect(Date.parse(endedAt!)).toBeGreaterThanOrEqual(Date.parse(startedAt))
  }
})
