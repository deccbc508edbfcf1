/*
 * Feeds bridge snapshots one after another into `createConnectionAttention` and checks two
 * results: which inbox items are still open, and which titles were noted in the stream's report.
 * `evening` supplies the real upsert and resolve functions of the inbox over a local array, so
 * merging by key is exercised too. The order of calls within a test matters, because the function
 * under test remembers the last state of each reader and of the service.
 */
import { expect, test } from 'vitest'
import { type BridgeStatus, type ChatReaderState, quietStatus } from '../../base/core/status.ts'
import {
  isOpen,
  type LiveAttentionItem,
  resolveLiveAttention,
  upsertLiveAttention,
} from '../../evening/live-attention/live-attention.ts'
import type { StreamNote } from '../../evening/stream-session/stream-report.ts'
import { createConnectionAttention } from './connection-attention.ts'

const online: BridgeStatus = {
  ...quietStatus(),
  paired: true,
  serverOnline: true,
  connectedPlatforms: ['kick'],
}

/** A session with its inbox and its report. */
function evening() {
  // Read anew through the callbacks at each snapshot, so a test can change a flag between two
  // calls.
  const session = { active: true, requested: true }
  const notes: StreamNote[] = []
  let items: LiveAttentionItem[] = []
  let reports = 0
  const sync = createConnectionAttention({
    addLiveAttention(report) {
      // Counts calls, not items: a repeated report merges into the same item, and only this number
      // shows that an unchanged snapshot reported nothing.
      reports += 1
      items = upsertLiveAttention(items, report)
    },
    resolveAttentionWhere(matches) {
      items = resolveLiveAttention(items, matches)
    },
    record: (note) => notes.push(note),
    sessionActive: () => session.active,
    requested: () => session.requested,
  })
  return {
    session,
    // Each call starts from `online` again, so a change given to an earlier snapshot doesn't carry
    // over to the next.
    sync: (change: Partial<BridgeStatus> = {}) => sync({ ...online, ...change }),
    kick: (state: ChatReaderState, detail = '') =>
      sync({ ...online, readerHealth: { kick: { state, detail, lastMessageAt: '' } } }),
    titles: () => notes.map(({ title }) => title),
    open: () => items.filter(isOpen),
    reports: () => reports,
  }
}

test('a reader in trouble is one item with its newest sentence, and one note until it is well again', () => {
  const { kick, open, titles, reports } = evening()
  kick('unavailable', 'Waiting for stream')
  kick('unavailable', 'Service quota paused')
  // State and detail are the same as before, so this returns early. That is why `occurrences` and
  // `reports()` stay at 2 after three calls.
  kick('unavailable', 'Service quota paused')
  expect(open()).toMatchObject([{ platform: 'kick', priority: 'urgent', occurrences: 2 }])
  expect(open()[0]?.detail).toMatch(/^Service quota paused /)
  kick('waiting')
  kick('receiving')
  // `waiting` already ends the trouble and notes the recovery; `receiving` then follows a healthy
  // state and adds no second note.
  expect([open(), reports(), titles()]).toEqual([[], 2, ['Kick chat unavailable', 'Kick chat recovered']])
})

test('a reader that is off asks for the creator, and one that waits for the stream needs nothing', () => {
  const { sync, open, titles } = evening()
  const health = { state: 'off', detail: '', lastMessageAt: '' } as const
  // The reason turns `unavailable` into `waiting` before anything is compared, and a healthy first
  // sight of a reader leaves no note.
  sync({ readerHealth: { kick: { ...health, state: 'unavailable', reason: 'stream_unavailable' } } })
  expect([open(), titles()]).toEqual([[], []])
  sync({ readerHealth: { kick: health } })
  expect(open()).toMatchObject([{ platform: 'kick', priority: 'high' }])
  // A platform that is set up but has no reader health counts as `unavailable`, which raises the
  // priority from high to urgent.
  sync({ readerHealth: {} })
  expect(open()).toMatchObject([{ platform: 'kick', priority: 'urgent' }])
})

test('TikTok asks for the creator too, though only this computer knows of it', () => {
  const { sync, open } = evening()
  const tiktok = { state: 'unavailable', detail: 'Sign in.', lastMessageAt: '' } as const
  // With no connected platform in the service's list, the saved handle alone has to bring TikTok
  // among the platforms that are checked.
  const set: Partial<BridgeStatus> = {
    connectedPlatforms: [],
    directTikTok: { ...quietStatus().directTikTok, handle: 'nina' },
  }
  sync({ ...set, readerHealth: { tiktok } })
  expect(open()).toMatchObject([{ platform: 'tiktok', priority: 'urgent' }])
  sync({ ...set, readerHealth: { tiktok: { ...tiktok, state: 'waiting' } } })
  expect(open()).toEqual([])
})

test('a lost service is told once, and not for each chat; and only of a connected computer', () => {
  const { sync, kick, open, titles } = evening()
  kick('waiting')
  const readerHealth = { kick: { state: 'waiting', detail: '', lastMessageAt: '' } } as const
  const gone = { kick: { ...readerHealth.kick, state: 'reconnecting' } } as const
  // An active reader that reconnects without having stalled is a hiccup and is skipped, so its
  // last known state stays `waiting`.
  sync({ activePlatforms: ['kick'], readerHealth: gone })
  expect(open()).toEqual([])
  sync({ readerHealth: gone, serverOnline: false })
  // The second offline snapshot changes nothing for the service, and the stalled chat is not
  // looked at during an outage, so one item remains.
  sync({ readerHealth: { kick: { ...gone.kick, stalled: true } }, serverOnline: false })
  expect(open()).toMatchObject([{ dedupeKey: 'connection:qiv-service', priority: 'urgent' }])
  sync({ readerHealth })
  // Being unpaired is checked before the service, so this outage is neither raised nor noted, and
  // the titles below stay at two.
  sync({ readerHealth, serverOnline: false, paired: false })
  expect(open()).toEqual([])
  expect(titles()).toEqual(['QIV service connection interrupted', 'QIV service connection recovered'])
})

test.each([
  [true, 'Kick chat off'],
  [false, 'Kick chat stopped as Dazivo Dirududov ended'],
])('a reader that goes off while the session is wanted: %s', (requested, title) => {
  const { session, kick, titles } = evening()
  kick('receiving')
  // Has to change after the first snapshot: the ending is named only if the session was seen as
  // wanted before and no longer is.
  session.requested = requested
  kick('off')
  expect(titles()).toEqual([title])
})

test('a chat that was read without a session stops alone', () => {
  const { session, kick, titles } = evening()
  // Set before the first snapshot, so no wanted session is ever remembered and the plain state is
  // noted.
  session.requested = false
  kick('receiving')
  kick('off')
  expect(titles()).toEqual(['Kick chat off'])
})

test('a computer that is no longer connected asks nothing of any platform', () => {
  const { sync, kick, open } = evening()
  kick('unavailable')
  // The reader is still in trouble here, so the item can only have closed because pairing was
  // lost.
  sync({ paired: false, readerHealth: { kick: { state: 'unavailable', detail: 'Still.', lastMessageAt: '' } } })
  expect(open()).toEqual([])
})

test('nothing is asked of the creator outside a session, nor for a platform that was taken away', () => {
  const { session, sync, kick, open, titles } = evening()
  kick('reconnecting')
  // Taking the platform away closes its item and forgets its reader without a note. The same state
  // afterwards counts as new trouble, hence the two equal titles below.
  sync({ connectedPlatforms: [] })
  expect(open()).toEqual([])
  kick('reconnecting')
  session.active = false
  kick('unavailable')
  expect([open(), titles()]).toEqual([[], ['Kick chat reconnecting', 'Kick chat reconnecting']])
})
