/*
 * Checks which one headline the home page gives for a status, and which matters of the setup it
 * asks for. The rows lay a few fields over a computer that is paired, online and has a voice, so
 * they name just what makes the difference. Where several facts hold at once, a row settles which
 * of them wins.
 */
import { expect, test } from 'vitest'
import { type BridgeStatus, type ChatReaderHealth, quietStatus } from '../../base/core/status.ts'
import { toldOf } from '../../chat/tiktok-live/reader-states.ts'
import { creatorSetupNeeds, homeHeadline } from './home-overview.ts'

const online: BridgeStatus = {
  ...quietStatus(),
  paired: true,
  serverOnline: true,
  desktopVoiceName: 'natural:af_heart',
}

/**
 * Counts as a chat that is being read although no message has come yet: two of these give “Reading
 * two chats”.
 */
const reads: ChatReaderHealth = { state: 'waiting', detail: '', lastMessageAt: '' }

// The reason weighs more than the state. `unavailable` needs a look when the cause is
// `authorization`, but means waiting when it is `stream_unavailable`. A sign-in that Kick lost
// also wins over Twitch reconnecting, even though Kick isn't among the wanted platforms.
test.each<[string, Partial<BridgeStatus>]>([
  ['Let’s connect this computer', { paired: false }],
  ['QIV can’t be reached right now', { serverOnline: false, activePlatforms: ['twitch'] }],
  ['Reading two chats', { activePlatforms: ['twitch', 'kick'], readerHealth: { twitch: reads, kick: reads } }],
  [
    'Chat is switched off',
    { activePlatforms: ['twitch'], readerHealth: { twitch: reads }, tavrinProfile: { chatReaderEnabled: false } },
  ],
  [
    'Kick chat is not being read',
    {
      wantedPlatforms: ['twitch', 'kick'],
      activePlatforms: ['twitch'],
      readerHealth: { twitch: reads, kick: { ...reads, state: 'reconnecting' } },
    },
  ],
  [
    'Kick chat needs a look',
    {
      wantedPlatforms: ['twitch', 'kick'],
      activePlatforms: ['twitch'],
      readerHealth: { twitch: reads, kick: { ...reads, state: 'unavailable', reason: 'authorization' } },
    },
  ],
  [
    'Kick chat needs a look',
    {
      connectedPlatforms: ['twitch', 'kick'],
      wantedPlatforms: ['twitch'],
      platformHealth: { kick: { authorization: 'reconnect_needed' } },
      readerHealth: { twitch: { ...reads, state: 'reconnecting' } },
    },
  ],
  [
    'TikTok chat needs a look',
    {
      activePlatforms: ['twitch', 'tiktok'],
      readerHealth: { twitch: reads, tiktok: { ...reads, state: 'unavailable', detail: toldOf('sign-in').line } },
    },
  ],
  ['TikTok needs your handle', { connectedPlatforms: ['tiktok'] }],
  ['Waiting for your chats', { activePlatforms: ['twitch'], livePlatforms: ['twitch'] }],
  ['Waiting for your chats', { wantedPlatforms: ['twitch'], connectedPlatforms: ['twitch'] }],
  [
    'Waiting for your chats',
    {
      activePlatforms: ['youtube'],
      readerHealth: { youtube: { ...reads, state: 'unavailable', reason: 'stream_unavailable' } },
    },
  ],
  [
    'Another computer reads your chat',
    {
      activePlatforms: ['twitch', 'youtube'],
      standbyPlatforms: ['twitch'],
      readerHealth: {
        twitch: { ...reads, state: 'reconnecting', reason: 'another_reader' },
        youtube: { ...reads, state: 'unavailable', reason: 'stream_unavailable' },
      },
    },
  ],
  [
    'Another computer reads your chat',
    {
      wantedPlatforms: ['twitch'],
      standbyPlatforms: ['twitch'],
      readerHealth: { twitch: { ...reads, state: 'reconnecting', reason: 'another_reader' } },
    },
  ],
  ['You are live on Twitch and YouTube', { livePlatforms: ['twitch', 'youtube'] }],
  ['Where do you stream?', {}],
  ['Ready for your next stream', { connectedPlatforms: ['rumble'] }],
])('says "%s"', (headline, status) => {
  // The spread replaces whole fields and merges nothing inside them, so a row that gives
  // `readerHealth` has to list every reader it needs.
  expect(homeHeadline({ ...online, ...status }).headline).toBe(headline)
})

test('asks for one connection matter before anything else', () => {
  // The voice is emptied here, so its absence from a result shows that it was held back, unless
  // the row sets a voice itself.
  const routes = (status: Partial<BridgeStatus>, usable = 0) =>
    creatorSetupNeeds({ ...online, desktopVoiceName: '', ...status }, usable).map(({ route }) => route)
  // Two connection troubles at once still give one entry, and the missing voice waits until they
  // are solved.
  expect(routes({ paired: false, serverOnline: false })).toEqual(['connections'])
  expect(routes({ serverOnline: false })).toEqual(['connections'])
  // Paired and online, but with 0 as the second argument, `connections` is still asked for, now
  // together with the voice. With 1 and a voice, nothing is left.
  expect(routes({})).toEqual(['connections', 'tavrin-voice'])
  expect(routes({ desktopVoiceName: 'Aoede' }, 1)).toEqual([])
})
