/*
 * Builds running stream reports for tests: the real `startStreamSession` and `startStreamReports`
 * on top of faked readers, a faked TikTok LIVE and mocked subathon calls. The session starts first
 * because the reports take it as a neighbour. A test puts input in through `support`, `missed`,
 * `observations` and the fake readers, then looks at the mocks, at `reports` or at what `saved`
 * loads. The `observations` array and the listeners it gets back are the very objects in use, so
 * what a test does after the start still counts.
 */
import { vi } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import type { StreamObservation } from '../../../base/core/service-contract.ts'
import { createFakeReaders, type FakeReaders } from '../../../chat/chat-readers/main/fake-chat-readers.ts'
import { RemovedViewers } from '../../../chat/chat-rules/removed-viewers.ts'
import { streamWords } from '../../../chat/chat-rules/stream-words.ts'
import { createFakeTikTokLive } from '../../../chat/tiktok/fake-tiktok-live.ts'
import type { HostRecapEvent } from '../../../support/alerts/host-recap-event.ts'
import { alertPollNews, type MissedEvents } from '../../../support/alerts/main/alert-poll.ts'
import type { TikTokGifts } from '../../../support/tiktok-gifts/main/index.ts'
import { type StreamSessionHost, startStreamSession } from '../../stream-session/main/index.ts'
import type { StoredRecaps } from '../stream-recap.ts'
import { type StreamReportsHost, startStreamReports } from './index.ts'
import { RecapStore } from './recap-store.ts'

export const REPORT_FILE = '/data/stream-recaps.json'

export interface FakeStreamReports extends FakeReaders {
  reports: StreamReportsHost
  session: StreamSessionHost
  /** What the service says of the platforms. */
  observations: Partial<StreamObservation>[]
  /** What the subathon's timer hears of the platforms. */
  tellObservations: ReturnType<typeof vi.fn<(observations: unknown) => void>>
  pauseForStreamEnd: ReturnType<typeof vi.fn<(creatorId: string) => Promise<void>>>
  streamGoesOn: ReturnType<typeof vi.fn<() => void>>
  live: ReturnType<typeof createFakeTikTokLive>
  gifts: TikTokGifts
  support(event: Partial<HostRecapEvent>): Promise<unknown>
  /** The window asks for the first time. */
  beginPolls(): Promise<unknown>
  /** Support that no feed has told. */
  missed(event: Partial<HostRecapEvent>): void
  /** Whom platforms have removed. */
  removed: RemovedViewers
  reportedSince: ReturnType<typeof vi.fn<(eventId: number) => Promise<MissedEvents>>>
  /** What is on the disk. */
  saved(): Promise<StoredRecaps>
}

/** The reports of "ada" on a computer whose service and neighbours a test leads. `files`: what an earlier run left. */
export async function createFakeStreamReports(files: Iterable<[string, string]> = []): Promise<FakeStreamReports> {
  const fake = await createFakeReaders()
  // Paths without "stream-recaps" are skipped. The text is in place before the reports start
  // below, as it would be after a restart of the app.
  for (const [path, body] of files) if (path.includes('stream-recaps')) fake.core.files.texts.set(path, body)
  const observations: Partial<StreamObservation>[] = []
  fake.service['stream-observations'] = () => ({ observations })
  const session = startStreamSession(fake.core, fake.account, fake.readers)
  const polled = alertPollNews()
  const gifts: TikTokGifts = { completed: new Listeners(), shown: new Listeners() }
  const missed: HostRecapEvent[] = []
  const reportedSince = vi.fn(async (after: number) => {
    // A reference that isn't a number becomes NaN, which is greater than nothing, so such an event
    // is left out.
    const events = missed.filter(({ referenceId }) => Number(referenceId) > after)
    // `last` doesn't fall behind `after`. With references 3 and 5, asking after 3 answers event 5
    // and `last` 5; asking after 5 answers no events and `last` 5 again.
    return { events, last: Math.max(after, ...events.map(({ referenceId }) => Number(referenceId))) }
  })
  const live = createFakeTikTokLive()
  const removed = new RemovedViewers()
  const tellObservations = vi.fn<(observations: unknown) => void>()
  const pauseForStreamEnd = vi.fn(async (_creatorId: string) => {})
  const streamGoesOn = vi.fn<() => void>()
  const reports = startStreamReports(fake.core, {
    account: fake.account,
    chat: fake.readers,
    session,
    subathon: { pauseForStreamEnd, streamGoesOn, followReport() {}, tellObservations },
    live,
    gifts,
    alerts: { polled, reportedSince },
    words: streamWords(fake.account.profile, removed),
  })
  // Defaults that a test overrides field by field. A reference counts once per type and platform,
  // so two events that are both to count need different `referenceId` values.
  const event: HostRecapEvent = {
    type: 'supporter',
    platform: 'Twitch',
    eventType: 'follow',
    title: 'Bo follows you',
    occurredAt: '',
    referenceId: '1',
    worth: 0,
    viewer: { name: 'Bo', platform: 'twitch' },
  }
  return {
    ...fake,
    removed,
    reports,
    session,
    observations,
    pauseForStreamEnd,
    streamGoesOn,
    tellObservations,
    live,
    gifts,
    reportedSince,
    // Only stored, with no listener told: the event comes out once `reportedSince` is asked for
    // what follows a lower reference.
    missed: (fields) => void missed.push({ ...event, ...fields }),
    beginPolls: () => polled.began.tell(),
    support: (fields) => polled.recap.tell({ ...event, ...fields }),
    // A new store for each call, so the answer comes from the files and not from what the running
    // reports still hold unsaved.
    saved: () => new RecapStore(fake.core).load(),
  }
}
