/*
 * Runs the whole path from a polled chat page to the crowd on stream, with fake services and a
 * fake clock. Chat is started first, then the stream report, and only then does a line arrive.
 * That order matters, because a line written before the crowd knows of the report would count as
 * history and bring nobody.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { chatReadersBridge } from '../../../chat/chat-readers/bridge.ts'
import { inTurn, line, page } from '../../../chat/chat-readers/main/fake-chat-readers.ts'
import { streamWords } from '../../../chat/chat-rules/stream-words.ts'
import { streamReportsBridge } from '../../../evening/stream-reports/bridge.ts'
import { createFakeStreamReports } from '../../../evening/stream-reports/main/fake-stream-reports.ts'
import { alertPollNews } from '../../../support/alerts/main/alert-poll.ts'
import { startViewerCrowd } from './index.ts'

// A fixed clock lets the polls run by advancing time and makes the line's timestamp exact.
beforeEach(() => void vi.useFakeTimers({ now: Date.parse('2026-10-18T20:00:00.000Z') }))
afterEach(() => vi.useRealTimers())

test('whoever writes as soon as the stream’s report is open walks about', async () => {
  const { core, account, readers, reports, gifts, service } = await createFakeStreamReports()
  const provideLive = vi.fn<(key: string, read: () => unknown) => void>()
  startViewerCrowd(core, {
    account,
    reports,
    gifts,
    chat: readers,
    modules: { isSwitchedOff: () => false },
    widgets: { provideLive },
    words: streamWords(account.profile),
    alerts: { polled: alertPollNews() },
    goals: { set: new Listeners(), subscription: new Listeners() },
    giveaways: { provideCrowd() {} },
  })
  await core.ask(chatReadersBridge.startChat, 'twitch')
  await vi.advanceTimersByTimeAsync(10_000)
  await core.ask(streamReportsBridge.startStreamRecap, { platforms: ['twitch'] })
  // Taken right after the report opens, so the line is as early as a line of this stream can be. A
  // crowd that learned of the report late would miss it.
  const publishedAt = new Date().toISOString()
  await vi.advanceTimersByTimeAsync(100)
  // The page is put in place after the report has begun and is picked up by a poll within the next
  // ten seconds.
  service['chat/twitch/poll'] = inTurn(page([line('1', { publishedAt })]))
  await vi.advanceTimersByTimeAsync(10_000)
  // The second argument of the first `provideLive` call is the function that the overlay would
  // read the crowd with.
  const [[, onStream]] = provideLive.mock.calls as [[string, () => unknown]]
  expect(onStream()).toMatchObject({ players: [{ name: 'Viewer' }] })
})
