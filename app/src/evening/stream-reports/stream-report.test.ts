/*
 * Builds recaps from a fake one and checks what is derived from them: the shareable summary, the
 * rows by platform, the creator's own notes and the activity chart. The summary is compared whole
 * for a quiet evening and by excerpts for a full one. Much of it guards the difference between a
 * counted zero and something that was never recorded. Times are passed in where the result would
 * otherwise depend on the clock.
 */
import { expect, test } from 'vitest'
import { activityChart } from './activity-chart.ts'
import { fakeRecap } from './fake-recap.ts'
import { momentReviewText } from './moment-review.ts'
import { streamReportData, streamReportSummary } from './stream-report.ts'

test('a quiet evening is told without a figure that nobody observed', () => {
  // Twitch shows zeros because its events were counted, whereas audience figures without a reading
  // say 'not recorded'. The whole text is compared, so a new, lost or moved line fails here.
  expect(streamReportSummary(fakeRecap())).toBe(`Ranked night
Tavrin session: 90 minutes
Started: 2026-10-08T20:00:00.000Z
Ended: 2026-10-08T21:30:00.000Z
Observed activity only; this is not a platform-certified broadcast report.
Session end recorded; collection may still be partial. Missing audience data means not recorded, rather than zero.
Messages: 0; questions detected: 0; support events: 0; raids: 0
Twitch: 0 messages; 0 questions; 0 support events; 0 raids
Support events are not distinct supporters or earnings. Zero means no events recorded; collection may be incomplete.
Creator-entered live duration: Not recorded
Observed live window: Not recorded (broadcast end may be partial)
twitch: sampled average not recorded; sampled peak not recorded; covered audience time 0m
kick: sampled average not recorded; sampled peak not recorded; covered audience time 0m
youtube: sampled average not recorded; sampled peak not recorded; covered audience time 0m
tiktok: sampled average not recorded; sampled peak not recorded; covered audience time 0m
rumble: sampled average not recorded; sampled peak not recorded; covered audience time 0m
Unique viewers, watch time, traffic sources and earnings are unavailable.

Marked moments and clip commands (retained notes)
Times since Dazivo Dirududov started; align with your recording manually.
No marked moments or clip commands retained.
Private export: retained moment labels may include names or personal notes. Review before sharing. No full chat transcript or local video paths included.`)
})

test('a full evening names its totals, and what is private stays out of it', () => {
  const startedAt = '2026-10-08T20:00:00.000Z'
  // Minutes count from the start of the session, so at(95) is 21:35, five minutes after the
  // session's end.
  const at = (minutes: number) => new Date(Date.parse(startedAt) + minutes * 60_000).toISOString()
  const live = { platform: 'twitch', status: 'live', streamId: 'a', title: 'Until we drop' } as const
  // Without `eventsByPlatform`, questions, support and raids are unknown for each platform, though
  // the totals exist. 'qiv' is not a known platform and must get no row. The word PRIVATE marks
  // the fields that the summary has to leave out.
  const recap = fakeRecap({
    totals: { chat: 3, connection: 1 },
    platforms: ['twitch', 'qiv'],
    chatByPlatform: { twitch: 3 },
    eventsByPlatform: undefined,
    completionWarning: 'The timer could not be paused.',
    collectionGaps: [{ startedAt: at(40), endedAt: at(43) }],
    moments: [
      {
        type: 'marker',
        occurredAt: at(5),
        title: 'Two\nlines',
        detail: 'PRIVATE',
        authorId: 'PRIVATE',
        clipFile: { path: '/PRIVATE/a.mp4', name: 'a.mp4', size: 1, modifiedAt: 1 },
      },
    ],
    providerSummaries: [
      { videoId: 'abcdefghijk', checkedAt: at(95), status: 'available', views: 12, likes: 3 },
      { videoId: 'abcdefghijl', checkedAt: at(95), status: 'error' },
    ],
    analytics: {
      version: 1,
      collectedFrom: startedAt,
      minutes: {},
      gifts: [],
      chatters: {},
      audience: [
        { ...live, checkedAt: at(1), viewers: 10 },
        { ...live, checkedAt: at(2), viewers: 25 },
      ],
      live: {
        twitch: { startedAt: at(0), endedAt: at(60), source: 'manual' },
        // Nobody knows when this one ended.
        kick: { startedAt: at(0), source: 'manual' },
      },
      directTikTok: {
        chatMessages: 4,
        joinNotices: 5,
        giftNotices: 6,
        gifts: [],
        viewerSamples: [],
        nativeGifts: { receipts: 2, quantity: 7, knownCoins: 30, unknownValueReceipts: 1 },
        pageSummary: { checkedAt: at(90), durationSeconds: 5400, views: 800 },
      },
    },
  })
  const summary = streamReportSummary(recap)
  // Several excerpts run over a line break, so they also fix the order of the lines and that
  // nothing stands between them. The Twitch row followed directly by 'Support events' proves that
  // 'qiv' has no row.
  for (const line of [
    'Until we drop\nTavrin session: 90 minutes',
    'Ended: 2026-10-08T21:30:00.000Z\nTikTok page observations: 4 captured chat rows; 5 join notices; 6 gift notices. Partial, unverified readings; no revenue or unique-viewer totals.\nThe timer could not be paused.\nAccepted TikTok native gifts: 7; reported coins: 30; receipts without a coin value: 1. Coins are not cash earnings.',
    'TikTok end screen checked 2026-10-08T21:30:00.000Z: displayed total viewers 800; duration in seconds 5400\nYouTube video totals checked 2026-10-08T21:35:00.000Z: views 12, likes 3, comments unavailable. These are video totals, not unique live viewers or earnings.\nYouTube final values unavailable; collected activity is preserved.',
    '1 brief stop kept in this report',
    'Twitch: 3 messages; not recorded questions; not recorded support events; not recorded raids\nSupport events',
    'Creator-entered live duration: 1h 0m\nObserved live window: 1m (',
    'twitch: sampled average 10.0; sampled peak 25; covered audience time 1m',
    '\n00:05:00 | Marked moment | Two lines\n',
  ]) {
    // The reading of 10 holds from minute 1 to minute 2, while the last one, 25, covers no time.
    // That gives an average of 10.0 and not 17.5, a peak of 25 and 1m covered. The entered
    // duration is Twitch's hour alone, since Kick's window has no end in a finished report.
    expect(summary).toContain(line)
  }
  // NaN would show that a missing figure or time had gone into a calculation.
  expect(summary).not.toMatch(/PRIVATE|a\.mp4|NaN/)
  // The creator's own notes hold more, but no path either.
  expect(momentReviewText(recap).split('\n').slice(2).join('\n')).toBe(
    '00:05:00 | Marked moment | Two\nlines | PRIVATE | Attached file: a.mp4',
  )
})

test('a report that still runs or rests says so', () => {
  const open = fakeRecap({ endedAt: undefined })
  // 29 seconds are 0.48 of a minute and round down to 0; from 30 seconds on it would say 1.
  const now = Date.parse(open.startedAt) + 29_000
  expect(streamReportSummary(open, now)).toContain('0 minutes\nStarted: 2026-10-08T20:00:00.000Z\nEnded: Still running')
  const paused = { ...open, collectionPausedAt: '2026-10-08T21:00:00.000Z' }
  // No time is passed here: a paused report is measured up to its pause, from 20:00 to 21:00, and
  // not up to the clock.
  expect(streamReportSummary(paused)).toContain(
    '60 minutes\nStarted: 2026-10-08T20:00:00.000Z\nEnded: Not recorded; collection paused at 2026-10-08T21:00:00.000Z',
  )
})

test('platforms are counted by name, and others have no row', () => {
  // Each source names a platform that another lacks: Twitch has messages alone, Kick has an event
  // but no messages.
  const counted = fakeRecap({
    platforms: ['kick', 'qiv'],
    chatByPlatform: { twitch: 2 },
    eventsByPlatform: { kick: { supporter: 1 } },
  })
  // Kick comes first because the listed platforms are read before the keys of the counts. Twitch
  // has zeros and not null, because events were counted by platform in this report, just none for
  // Twitch.
  expect(streamReportData(counted)).toEqual([
    { platform: 'kick', label: 'Kick', messages: 0, questions: 0, supporters: 1, raids: 0 },
    { platform: 'twitch', label: 'Twitch', messages: 2, questions: 0, supporters: 0, raids: 0 },
  ])
})

test('the chart covers the whole evening in at most ninety bars', () => {
  // Kick adds 1 message and 2 support events to each minute, so minute(4) holds 5 messages over
  // both platforms.
  const minute = (chat: number, raid = 0) => ({
    twitch: { chat, support: 0, raid },
    kick: { chat: 1, support: 2, raid },
  })
  const minutes = { 0: minute(4, 1), 20: minute(4), 44: minute(1) }
  const short = activityChart(minutes, 45 * 60)!
  // Minutes 0 and 45 both count, which makes 46 bars of one minute. Minutes 0 and 20 tie at 5
  // messages, and the earlier one is named.
  expect([short.lastMinute, short.bins.length, short.busiest]).toEqual([45, 46, { minute: 0, messages: 5 }])
  // Raids count as support here: Kick's 2 and one raid on each platform make 4.
  expect(short.bins[0]).toEqual({ from: 0, to: 1, messages: 5, support: 4 })

  const long = activityChart(minutes, 3000 * 60)!
  // 3000 minutes are cut to 2880, which is 48 hours, so the last minute is 2879. Over 90 bars that
  // comes to 32 minutes a bar.
  expect([long.lastMinute, long.bins.length, long.bins.at(-1)!.to]).toEqual([2879, 90, 2880])
  // Wider bars may merge minutes but must lose none: 5, 5 and 2 messages make 12.
  expect(long.bins.reduce((sum, { messages }) => sum + messages, 0)).toBe(12)

  // A platform without counts still gets a chart, with empty bars. There is no chart when no
  // minute was counted at all.
  const silent = activityChart(minutes, 45 * 60, 'rumble')!
  expect([silent.busiest, silent.bins.some(({ messages, support }) => messages + support > 0)]).toEqual([
    { minute: 0, messages: 0 },
    false,
  ])
  expect(activityChart({}, 60)).toBeUndefined()
})
