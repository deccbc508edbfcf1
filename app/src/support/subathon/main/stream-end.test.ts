import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import { StreamEnd } from './stream-end.ts'

beforeEach(() => void vi.useFakeTimers({ now: Date.parse('2026-10-18T20:00:00.000Z') }))
afterEach(() => vi.useRealTimers())

test('what a report has asked about the stream is not asked again, until the report falls silent', async () => {
  const rows = (status: string) => [{ platform: 'twitch', status, checkedAt: new Date().toISOString() }]
  const asked = vi.fn(() => ({ observations: rows('offline') }))
  const core = await createFakeCore({ saved: { creatorId: 'ada' }, service: asked })
  const streamEnd = new StreamEnd(core, {
    account: { checkedIn: new Listeners(), livePlatforms: [] },
    chat: { activePlatforms: [] },
  })
  const answers: boolean[] = []
  for (const status of ['live', 'offline', 'offline']) {
    streamEnd.tell(rows(status))
    answers.push(await streamEnd.isOver('run'))
    await vi.advanceTimersByTimeAsync(61_000)
    await streamEnd.isOver('run')
  }
  expect(answers).toEqual([false, false, true])
  expect(asked).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(30_000)
  await streamEnd.isOver('run')
  expect(asked).toHaveBeenCalledTimes(1)
})
