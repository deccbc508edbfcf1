/*
 * Checks how the feed loop asks for alerts, against an imitation of the service and a fake clock.
 * `start` returns a `feed` object that the tests change while the loop runs, to switch the
 * session, slow the answers down or make them fail. Time must be moved by hand, since the loop
 * asks every two seconds and the answers take time too.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { wait } from '../../../base/core/wait.ts'
import type { AlertPollResult } from '../alert-poll.ts'
import { startAlertFeedLoop } from './alert-feed-loop.ts'
import type { AlertInteraction, AlertUpdates } from './alert-updates.ts'

/**
 * The most events the imitated service gives in one answer. It must be at least the loop's own
 * mark of 50, or the loop would never ask again at once.
 */
const PAGE = 100

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function start() {
  const feed = { scope: 'ada', generation: 1, cursor: 7, failing: false, takes: 100, rows: 0 }
  const results: boolean[] = []
  // Scope and generation are getters, so the loop sees a change to `feed` at its next look.
  const updates = {
    get scope() {
      return feed.scope
    },
    get generation() {
      return feed.generation
    },
    syncAlertDeliveryScope() {},
    showAlertDeliveryResult: (_scope: string, _generation: number, success: boolean) => results.push(success),
    interaction: new Listeners<AlertInteraction>(),
  } as AlertUpdates
  const pollAlerts = vi.fn(async (_after: number, _initialize: boolean) => {
    // Read before the wait, so a change made while a question is on its way doesn't alter its
    // answer.
    const { failing, cursor } = feed
    await wait(feed.takes)
    if (failing) throw new Error('offline')
    const events = Array.from({ length: Math.min(feed.rows, PAGE) }, () => ({}))
    feed.rows -= events.length
    feed.cursor += events.length
    return { events, cursor: cursor + events.length, settings: {} } as AlertPollResult
  })
  const answered = vi.fn()
  const lost = vi.fn()
  const news = startAlertFeedLoop(pollAlerts, updates)
  news.answered.add(answered)
  news.lost.add(lost)
  // The extra 500 milliseconds let an answer that takes 100 arrive after the last tick.
  const ticks = (count: number) => vi.advanceTimersByTimeAsync(2000 * count + 500)
  return { feed, results, pollAlerts, answered, lost, ticks }
}

test('each question begins where the last answer ended, also after a failure', async () => {
  const { feed, results, pollAlerts, answered, lost, ticks } = start()
  await ticks(1)
  feed.failing = true
  await vi.advanceTimersByTimeAsync(2000)
  feed.failing = false
  // An answer with a lower cursor doesn't lead back: the larger of 7 and 3 is kept.
  feed.cursor = 3
  await vi.advanceTimersByTimeAsync(4000)
  expect(pollAlerts.mock.calls).toEqual([
    [0, true],
    [7, false],
    [7, false],
    [7, false],
  ])
  expect(results).toEqual([true, false, true, true])
  expect(answered).toHaveBeenCalledTimes(3)
  expect(lost).toHaveBeenCalledOnce()
})

test('only one question is on its way, and an answer for another session counts for nothing', async () => {
  const { feed, pollAlerts, answered, ticks } = start()
  await ticks(1)
  // The second question leaves at 4000 and is answered at 11000, so the ticks in between ask
  // nothing.
  feed.takes = 7000
  await ticks(3)
  expect(pollAlerts).toHaveBeenCalledTimes(2)
  Object.assign(feed, { scope: 'ben', generation: 2, takes: 100 })
  await ticks(2)
  expect(answered.mock.calls.map(([{ creatorId }]) => creatorId)).toEqual(['ada', 'ben'])
  expect(pollAlerts).toHaveBeenLastCalledWith(0, true)
})

test('without a session nothing is asked, and the next one begins anew', async () => {
  const { feed, pollAlerts, lost, ticks } = start()
  await ticks(1)
  feed.scope = ''
  await vi.advanceTimersByTimeAsync(4000)
  expect(lost).toHaveBeenCalledTimes(2)
  feed.scope = 'ada'
  await vi.advanceTimersByTimeAsync(2000)
  expect(pollAlerts.mock.calls).toEqual([
    [0, true],
    [7, true],
  ])
})

test('support behind a flood of follows is heard at once', async () => {
  const { feed, pollAlerts, ticks } = start()
  await ticks(1)
  // Twelve full pages and one single event: 13 questions of 100 milliseconds each, done before the
  // next tick.
  feed.rows = 1201
  await vi.advanceTimersByTimeAsync(4000)
  expect(feed.rows).toBe(0)
  const asked = pollAlerts.mock.calls.length
  await ticks(2)
  expect(pollAlerts.mock.calls.length - asked).toBeLessThanOrEqual(3)
})
