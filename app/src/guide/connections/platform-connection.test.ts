/*
 * Builds snapshots and checks what `platformConnection` and `chatTrouble` make of them: the state
 * shown, the button offered, and whether access is lost or a chat merely rests. Most cases concern
 * Twitch and vary the service's readings against what the local reader reports, since the two can
 * disagree. The real reader sentences are used as input, because some results depend on their
 * wording or pass it on unchanged.
 */
import { expect, test } from 'vitest'
import type { PlatformId } from '../../base/core/platforms.ts'
import {
  type BridgeStatus,
  type ChatFailureCategory,
  type ChatReaderHealth,
  type ChatReaderState,
  quietStatus,
} from '../../base/core/status.ts'
import { readerSentences } from '../../chat/chat-readers/reader-sentences.ts'
import { toldOf } from '../../chat/tiktok-live/reader-states.ts'
import { chatTrouble, platformConnection } from './platform-connection.ts'

const online: BridgeStatus = {
  ...quietStatus(),
  paired: true,
  serverOnline: true,
  creatorId: 'nina',
  connectedPlatforms: ['twitch'],
  platformHealth: { twitch: { authorization: 'ready', chat: 'ready', replies: 'ready' } },
}
/**
 * The merge is shallow: a row that gives `platformHealth` replaces all of Twitch's readings, not
 * just the one it names.
 */
const of = (status: Partial<BridgeStatus>) => platformConnection('twitch', { ...online, ...status })

// In the fourth row chat works and only replies lack permission. The summary stays "Connected",
// yet the button appears, because a setup step for any feature is enough to offer it.
test.each<[string, Partial<BridgeStatus>, ReturnType<typeof of>['setup'], boolean]>([
  ['Connected', {}, undefined, true],
  ['Not connected', { connectedPlatforms: [] }, 'Connect Twitch', false],
  ['Needs attention', { platformHealth: { twitch: { chat: 'permission_missing' } } }, 'Reconnect Twitch', true],
  [
    'Connected',
    { platformHealth: { twitch: { authorization: 'ready', chat: 'ready', replies: 'permission_missing' } } },
    'Reconnect Twitch',
    true,
  ],
  ['Service unavailable', { serverOnline: false, connectedPlatforms: [] }, undefined, false],
])('%s: says what to press', (state, status, setup, startable) => {
  expect(of(status)).toMatchObject({ summary: { state }, startable })
  expect(of(status).setup).toBe(setup)
})

test.each(['read_only', 'not_configured', 'limited', 'ready'] as const)('"%s" isn’t lost access', (chat) => {
  // `lost` needs one of the few readings that mean revoked or missing access. Treating these as
  // such would send the creator to authorize again for nothing.
  expect(of({ platformHealth: { twitch: { authorization: 'ready', chat } } }).lost).toBe(false)
})

test('a reader that was refused counts at once, whatever the service said before', () => {
  // The health below carries no `reason`, so this sentence is what marks the refusal. It overrides
  // the service's older `ready` with `reconnect_needed`.
  const detail = readerSentences.reconnect('twitch')
  const status = {
    activePlatforms: ['twitch'],
    readerHealth: { twitch: { state: 'unavailable', detail, lastMessageAt: '' } },
  } satisfies Partial<BridgeStatus>
  const refused = of(status)
  expect(refused).toMatchObject({
    summary: { state: 'Needs attention' },
    setup: 'Reconnect Twitch',
    lost: true,
    reading: true,
    startable: false,
  })
  // Unlinked, but its reader is still active: that alone keeps `lost` true, while the button
  // changes from "Reconnect" to "Connect".
  const unlinked = of({ ...status, connectedPlatforms: [], platformHealth: {} })
  expect(unlinked).toMatchObject({ setup: 'Connect Twitch', lost: true })
})

test.each([
  ['Connected', '2026-12-31T19:58:00.000Z'],
  ['Waiting for stream', '2026-12-31T19:30:00.000Z'],
  ['Waiting for stream', ''],
])('%s: between two messages before a stream, the last at "%s"', (state, lastMessageAt) => {
  const readerHealth = { twitch: { state: 'waiting', detail: 'Connected.', lastMessageAt } } as const
  // Stands in for the current time. 19:58 is 2 minutes earlier, within the limit of 5, so the chat
  // counts as receiving; 19:30 is 30 minutes earlier and doesn't. An empty time parses to `NaN`,
  // whose comparison is false, so it falls to waiting as well.
  const lastHeartbeatAt = '2026-12-31T20:00:00.000Z'
  expect(of({ activePlatforms: ['twitch'], readerHealth, lastHeartbeatAt }).summary.state).toBe(state)
})

test.each<[boolean, ChatFailureCategory | undefined, string]>([
  [false, undefined, 'The QIV service is temporarily unavailable. Retrying in 3 seconds.'],
  [true, 'another_reader', readerSentences.standby('twitch')],
  [false, 'rate_limit', 'Twitch service quota is exhausted. Retrying at 21:45.'],
])('adds what a reader that doesn’t read says itself; nothing is wrong: %s', (resting, reason, detail) => {
  // Spreads `reason` only when there is one, so the key is absent rather than `undefined`.
  const health = { state: 'reconnecting' as const, detail, lastMessageAt: '', ...(reason && { reason }) }
  const twitch: PlatformId[] = ['twitch']
  // Standing by is what turns the same reconnecting reader from "Status unavailable" into "Read
  // elsewhere".
  const standbyPlatforms = resting ? twitch : []
  const readerHealth = { twitch: health }
  const connection = of({ wantedPlatforms: twitch, activePlatforms: twitch, standbyPlatforms, readerHealth })
  expect(connection).toMatchObject({
    summary: { state: resting ? 'Read elsewhere' : 'Status unavailable' },
    words: detail,
    resting,
  })
})

// Being live lifts only a `waiting` reader to `receiving`, and so to "Connected". A failed request
// stays visible on a live platform, and a reader that finds no stream counts as waiting rather
// than broken.
test.each<[string, Pick<ChatReaderHealth, 'state' | 'reason'>, PlatformId[]]>([
  ['Connected', { state: 'waiting' }, ['twitch']],
  ['Waiting for stream', { state: 'waiting' }, []],
  ['Waiting for stream', { state: 'unavailable', reason: 'stream_unavailable' }, []],
  ['Status unavailable', { state: 'reconnecting', reason: 'request_failed' }, ['twitch']],
])('%s: a reader that is %j while %j is live', (expected, health, livePlatforms) => {
  const readerHealth = { twitch: { ...health, detail: '', lastMessageAt: '' } }
  expect(of({ activePlatforms: ['twitch'], readerHealth, livePlatforms }).summary.state).toBe(expected)
})

// The countdown is replaced by a general sentence, whereas the resting sentence is passed on word
// for word.
test.each<[ChatReaderState, string, string]>([
  ['reconnecting', 'Retrying in 3 seconds.', 'Twitch chat is not being read. The app tries again by itself.'],
  ['off', readerSentences.resting, `Twitch chat is not being read. ${readerSentences.resting}`],
])('names a chat whose reader is %s though it is wanted', (state, detail, sentence) => {
  const readerHealth = { twitch: { state, detail, lastMessageAt: '' } }
  expect(chatTrouble({ ...online, wantedPlatforms: ['twitch'], readerHealth })).toBe(sentence)
})

test('names a chat whose reader has to rest, and until when', () => {
  const quota = 'Twitch service quota is exhausted. Retrying at 21:45.'
  // `stalled` decides whether there is trouble at all: the same exhausted quota gives a sentence
  // when true and an empty string when false.
  const resting = (stalled: boolean, detail = quota, reason: ChatReaderHealth['reason'] = 'rate_limit') => ({
    ...online,
    activePlatforms: ['twitch' as const],
    wantedPlatforms: ['twitch' as const],
    readerHealth: { twitch: { state: 'reconnecting' as const, detail, reason, stalled, lastMessageAt: '' } },
  })
  expect([true, false].map((stalled) => chatTrouble(resting(stalled)))).toEqual([
    `Twitch chat is not being read. ${quota}`,
    '',
  ])
  const away = 'The QIV service is temporarily unavailable. Retrying in 60 seconds.'
  // Here the reason is the service's absence, so the detail with its countdown is not quoted,
  // unlike the quota's retry time above.
  expect(chatTrouble(resting(true, away, 'service_unavailable'))).toBe(
    'Twitch chat is not being read. The app tries again by itself.',
  )
})

test.each([
  ['sign-in', true],
  ['waiting-for-live', false],
] as const)('TikTok in the state "%s" is trouble: %s', (directState, isTrouble) => {
  // Goes through the real translation of TikTok's states, so the test notices if a state is given
  // another health or reason.
  const { health: state, line: detail, reason } = toldOf(directState)
  const tiktok = { state, detail, lastMessageAt: '', ...(reason && { reason }) }
  const status = { ...online, activePlatforms: ['tiktok' as const], readerHealth: { tiktok } }
  // For the sign-in, the detail is the whole message, without the "is not being read" opening that
  // the Twitch cases have.
  expect(chatTrouble(status)).toBe(isTrouble ? detail : '')
})

test('names trouble of the connected platforms only while it can be known', () => {
  const revoked = { platformHealth: { twitch: { authorization: 'reconnect_needed' } } } as const
  // The same revoked grant is tried in three settings. It is told only while the service is online
  // and Twitch is connected; an outage returns early, and an unlinked platform isn't asked about.
  const troubles = [{}, revoked, { ...revoked, serverOnline: false }, { ...revoked, connectedPlatforms: [] }].map(
    (change) => chatTrouble({ ...online, ...change }),
  )
  expect(troubles).toEqual(['', expect.stringMatching(/^Twitch no longer lets QIV read your chat\./), '', ''])
})

test('says of TikTok what the creator can do there, and calls nothing trouble that is only off', () => {
  const tiktok = (connected: boolean, handle: string, activePlatforms: PlatformId[] = []) =>
    platformConnection('tiktok', { ...online, activePlatforms, directTikTok: { connected, handle, state: '' } })
  const ready = (connection: ReturnType<typeof tiktok>) => connection.features.map((feature) => feature.ready)
  // In the order of `platformFeatures`: chat, replies, deleting messages, time-outs and bans.
  // Deleting is the one that stays unavailable while TikTok is connected.
  expect(ready(tiktok(true, 'nina', ['tiktok']))).toEqual([true, true, false, true])
  expect(ready(tiktok(false, 'nina'))).toEqual([false, false, false, false])
  // A saved handle that nobody wants read is at rest. Without a handle there is still something to
  // set up, and once TikTok is active a missing connection is no longer mere rest.
  const resting = [tiktok(false, 'nina'), tiktok(false, ''), tiktok(false, 'nina', ['tiktok'])]
  expect(resting.map((connection) => connection.resting)).toEqual([true, false, false])
  // The channel can be changed at any time.
  expect(tiktok(true, 'nina', ['tiktok']).setup).toBe('Set up TikTok')
})
