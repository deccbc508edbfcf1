import { expect, test } from 'vitest'
import type { PlatformId } from '../../base/core/platforms.ts'
import {
  type BridgeStatus,
  type ChatReaderFailure,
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
const of = (status: Partial<BridgeStatus>) => platformConnection('twitch', { ...online, ...status })

test.each<[string, Partial<BridgeStatus>, ReturnType<typeof of>['setup'], boolean]>([
  ['Connected', {}, undefined, true],
  ['Not connected', { connectedPlatforms: [] }, 'Connect Twitch', false],
  ['Needs attention', { platformHealth: { twitch: { chat: 'permission_missing' } } }, 'Reconnect Twitch', true],
  ['Service unavailable', { serverOnline: false, connectedPlatforms: [] }, undefined, false],
])('%s: says what to press', (state, status, setup, startable) => {
  expect(of(status)).toMatchObject({ summary: { state }, startable })
  expect(of(status).setup).toBe(setup)
})

test.each(['read_only', 'not_configured', 'limited', 'ready'] as const)('"%s" isn’t lost access', (chat) => {
  expect(of({ platformHealth: { twitch: { authorization: 'ready', chat } } }).lost).toBe(false)
})

test('a reader that was refused counts at once, whatever the service said before', () => {
  const detail = readerSentences.reconnect('twitch')
  const refused = of({
    activePlatforms: ['twitch'],
    readerHealth: { twitch: { state: 'unavailable', detail, lastMessageAt: '' } },
  })
  expect(refused).toMatchObject({
    summary: { state: 'Needs attention' },
    setup: 'Reconnect Twitch',
    lost: true,
    reading: true,
    startable: false,
  })
})

test.each([
  ['Connected', '2026-12-31T19:58:00.000Z'],
  ['Waiting for stream', '2026-12-31T19:30:00.000Z'],
  ['Waiting for stream', ''],
])('%s: between two messages before a stream, the last at "%s"', (state, lastMessageAt) => {
  const readerHealth = { twitch: { state: 'waiting', detail: 'Connected.', lastMessageAt } } as const
  const lastHeartbeatAt = '2026-12-31T20:00:00.000Z'
  expect(of({ activePlatforms: ['twitch'], readerHealth, lastHeartbeatAt }).summary.state).toBe(state)
})

test('a reader that can’t start is trouble, whatever the platform’s access', () => {
  const detail = 'The QIV service is temporarily unavailable. Retrying in 3 seconds.'
  const readerHealth = { twitch: { state: 'reconnecting', detail, lastMessageAt: '' } } as const
  const missing = of({ wantedPlatforms: ['twitch'], readerHealth })
  expect(missing).toMatchObject({
    summary: { state: 'Not being read', ready: false },
    sentence: detail,
    reading: true,
    startable: false,
  })
})

test.each<[string, ChatReaderFailure, string]>([
  ['Read elsewhere', 'another_reader', readerSentences.standby('twitch')],
  ['Status unavailable', 'rate_limit', 'Twitch service quota is exhausted. Retrying at 21:45.'],
])('%s: says what a reader waits for, %s: %s', (state, reason, detail) => {
  const readerHealth = { twitch: { state: 'reconnecting', reason, detail, lastMessageAt: '' } } as const
  expect(of({ activePlatforms: ['twitch'], readerHealth })).toMatchObject({ summary: { state }, sentence: detail })
  expect(of({ activePlatforms: ['twitch'], readerHealth, serverOnline: false }).sentence).toMatch(
    /^QIV cannot be reached/,
  )
})

test.each<[string, Pick<ChatReaderHealth, 'state' | 'reason'>, PlatformId[]]>([
  ['Connected', { state: 'waiting' }, ['twitch']],
  ['Waiting for stream', { state: 'waiting' }, []],
  ['Waiting for stream', { state: 'unavailable', reason: 'stream_unavailable' }, []],
  ['Status unavailable', { state: 'reconnecting', reason: 'request_failed' }, ['twitch']],
])('%s: a reader that is %j while %j is live', (expected, health, livePlatforms) => {
  const detail = 'What the reader says.'
  const readerHealth = { twitch: { ...health, detail, lastMessageAt: '' } }
  const { summary, sentence } = of({ activePlatforms: ['twitch'], readerHealth, livePlatforms })
  expect([summary.state, sentence]).toEqual([expected, expected === 'Connected' ? detail : summary.help])
})

test.each<[ChatReaderState, string, string]>([
  ['reconnecting', 'Retrying in 3 seconds.', 'Twitch chat is not being read. The app tries again by itself.'],
  ['off', readerSentences.resting, `Twitch chat is not being read. ${readerSentences.resting}`],
])('names a chat whose reader is %s though it is wanted', (state, detail, sentence) => {
  const readerHealth = { twitch: { state, detail, lastMessageAt: '' } }
  expect(chatTrouble({ ...online, wantedPlatforms: ['twitch'], readerHealth })).toBe(sentence)
})

test('names a chat whose reader has to rest, and until when', () => {
  const detail = 'Twitch service quota is exhausted. Retrying at 21:45.'
  const resting = (stalled: boolean) => ({
    ...online,
    activePlatforms: ['twitch' as const],
    wantedPlatforms: ['twitch' as const],
    readerHealth: { twitch: { state: 'reconnecting' as const, detail, stalled, lastMessageAt: '' } },
  })
  expect([true, false].map((stalled) => chatTrouble(resting(stalled)))).toEqual([
    `Twitch chat is not being read. ${detail}`,
    '',
  ])
})

test.each([
  ['sign-in', true],
  ['waiting-for-live', false],
] as const)('TikTok in the state "%s" is trouble: %s', (directState, isTrouble) => {
  const { health: state, line: detail, reason } = toldOf(directState)
  const tiktok = { state, detail, lastMessageAt: '', ...(reason && { reason }) }
  const status = { ...online, activePlatforms: ['tiktok' as const], readerHealth: { tiktok } }
  expect(chatTrouble(status)).toBe(isTrouble ? detail : '')
})

test('names trouble of the connected platforms only while it can be known', () => {
  const revoked = { platformHealth: { twitch: { authorization: 'reconnect_needed' } } } as const
  const troubles = [{}, revoked, { ...revoked, serverOnline: false }, { ...revoked, connectedPlatforms: [] }].map(
    (change) => chatTrouble({ ...online, ...change }),
  )
  expect(troubles).toEqual(['', expect.stringMatching(/^Twitch no longer lets QIV read your chat\./), '', ''])
})

test('says of TikTok what the creator can do there, and calls nothing trouble that is only off', () => {
  const tiktok = (connected: boolean, handle: string, activePlatforms: PlatformId[] = []) =>
    platformConnection('tiktok', { ...online, activePlatforms, directTikTok: { connected, handle, state: '' } })
  const ready = (connection: ReturnType<typeof tiktok>) => connection.features.map((feature) => feature.ready)
  expect(ready(tiktok(true, 'nina', ['tiktok']))).toEqual([true, true, false, true])
  expect(ready(tiktok(false, 'nina'))).toEqual([false, false, false, false])
  const states = [tiktok(false, 'nina'), tiktok(false, ''), tiktok(false, 'nina', ['tiktok'])]
  expect(states.map(({ summary }) => summary.state)).toEqual(['Set up', 'Needs attention', 'Needs attention'])
  // The channel can be changed at any time.
  expect(tiktok(true, 'nina', ['tiktok']).setup).toBe('Set up TikTok')

  const whileReading = (...wantedPlatforms: PlatformId[]) =>
    platformConnection('tiktok', {
      ...online,
      wantedPlatforms,
      directTikTok: { connected: false, handle: 'nina', state: '' },
    })
  expect(whileReading().summary.help).toContain('Start Dazivo Dirududov to read the LIVE of nina.')
  expect(whileReading('kick').summary.help).toContain('Press “Start reading” to read the LIVE of nina.')
})
