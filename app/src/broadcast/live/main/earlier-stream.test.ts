/*
 * Plays one run of the app after another by carrying the saved files from one fake core into the
 * next, then asks the new run what became of the stream before it. A run that went live has to
 * settle before its files are carried over, since the record is written in the background.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createFakeCore, type FakeCore } from '../../../base/core/main/fake-core.ts'
import { EarlierStream } from './earlier-stream.ts'

afterEach(() => void vi.useRealTimers())

/** The app's next run, on the same files. */
async function nextRun(before: FakeCore) {
  const core = await createFakeCore({ saved: { creatorId: 'nina' } })
  // The files are copied before the stream is built, because its constructor starts to read at
  // once.
  for (const [path, body] of before.files.texts) core.files.texts.set(path, body)
  return { core, stream: new EarlierStream(core) }
}

async function liveRun() {
  const core = await createFakeCore({ saved: { creatorId: 'nina' } })
  const stream = new EarlierStream(core)
  stream.follow({ live: true, creatorId: 'nina' })
  await stream.settled()
  return { core, stream }
}

test('a stream that the app’s sudden end took along is told to its own creator, until they have seen it', async () => {
  const first = await liveRun()
  expect(await first.stream.of('nina')).toBe('none')
  const second = await nextRun(first.core)
  expect([await second.stream.of('nina'), await second.stream.of('omar')]).toEqual(['broken', 'none'])
  second.stream.seen()
  await second.stream.settled()
  expect(await second.stream.of('nina')).toBe('none')
  expect(await (await nextRun(second.core)).stream.of('nina')).toBe('none')
})

test('a stream that ended with the app in order is over for a few minutes, and one of another day is none', async () => {
  const ended = await liveRun()
  ended.stream.follow({ live: false, creatorId: 'nina' })
  await ended.stream.settled()
  const killed = await liveRun()
  const after = async (minutes: number) => {
    // Date.now() is read while the date is still faked, so the steps add up: 1, then 61, then 1501
    // minutes. At 61 the ten minutes of an ended stream are past, but not the day of a broken one.
    vi.useFakeTimers({ now: Date.now() + minutes * 60_000, toFake: ['Date'] })
    const runs = await Promise.all([ended, killed].map(({ core }) => nextRun(core)))
    return Promise.all(runs.map(({ stream }) => stream.of('nina')))
  }
  expect(await after(1)).toEqual(['over', 'broken'])
  expect(await after(60)).toEqual(['none', 'broken'])
  expect(await after(24 * 60)).toEqual(['none', 'none'])
})
