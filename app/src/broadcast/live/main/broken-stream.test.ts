/*
 * Plays several runs of the app against BrokenStream. One helper goes live and waits until that is
 * written; the other builds a fresh core and copies the text files over, so a later run knows only
 * what was saved. Each change is awaited through settled before the next run reads the files.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createFakeCore, type FakeCore } from '../../../base/core/main/fake-core.ts'
import { BrokenStream } from './broken-stream.ts'

afterEach(() => void vi.useRealTimers())

/** The app's next run, on the same files. */
async function nextRun(before: FakeCore) {
  const core = await createFakeCore({ saved: { creatorId: 'nina' } })
  for (const [path, body] of before.files.texts) core.files.texts.set(path, body)
  return { core, stream: new BrokenStream(core) }
}

async function liveRun() {
  const core = await createFakeCore({ saved: { creatorId: 'nina' } })
  const stream = new BrokenStream(core)
  stream.follow({ live: true, creatorId: 'nina' })
  await stream.settled()
  return { core, stream }
}

test('a stream that the app’s sudden end took along is told to its own creator, until they have seen it', async () => {
  const first = await liveRun()
  // Going live clears what this run had read at its start, so its own stream doesn't count as
  // broken off.
  expect(await first.stream.isOf('nina')).toBe(false)
  const second = await nextRun(first.core)
  expect([await second.stream.isOf('nina'), await second.stream.isOf('omar')]).toEqual([true, false])
  second.stream.seen()
  await second.stream.settled()
  expect(await second.stream.isOf('nina')).toBe(false)
  expect(await (await nextRun(second.core)).stream.isOf('nina')).toBe(false)
})

test('a stream that ended before the app did is none, and neither is one of another day', async () => {
  const ended = await liveRun()
  ended.stream.follow({ live: false, creatorId: 'nina' })
  await ended.stream.settled()
  expect(await (await nextRun(ended.core)).stream.isOf('nina')).toBe(false)

  const killed = await liveRun()
  // Only Date is faked, so promises still resolve by themselves. The note is then 25 hours old,
  // past the limit of 24, and reads as no creator.
  vi.useFakeTimers({ now: Date.now() + 25 * 3600 * 1000, toFake: ['Date'] })
  expect(await (await nextRun(killed.core)).stream.isOf('nina')).toBe(false)
})
