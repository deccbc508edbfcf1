/*
 * Checks what the app concludes from a status about the creator's chat platforms: which are turned
 * on, where lines can be posted, which filter and destinations are offered, and when a reader
 * needs new access. Most tests feed it through `snapshot`, which lays a few chosen fields over a
 * quiet status; the others pass small objects directly.
 */
import { expect, test } from 'vitest'
import type { PlatformId } from '../../base/core/platforms.ts'
import { quietStatus } from '../../base/core/status.ts'
import {
  availableChatPlatforms,
  nowhereToPost,
  optionalDestinationsShown,
  platformsTurnedOn,
  visibleChatFilter,
} from './chat-platforms.ts'
import { chatReaderReconnectFocus } from './chat-reader-reconnect.ts'
import { readerSentences } from './reader-sentences.ts'

interface Setup {
  linked?: PlatformId[]
  running?: PlatformId[]
  handle?: string
  connected?: boolean
}

/**
 * Always paired, so the case before connecting is tested with `undefined` instead.
 */
function snapshot({ linked = [], running = [], handle = '', connected = false }: Setup) {
  const directTikTok = { connected, state: 'off', handle }
  return { ...quietStatus(), paired: true, connectedPlatforms: linked, activePlatforms: running, directTikTok }
}

// The result has an order of its own, whatever the order of linking: YouTube is linked first here
// and comes last. TikTok counts by a usable handle or a running connection, and a whole address is
// no handle. A platform that is running counts without being linked.
test.each<[Setup, PlatformId[]]>([
  [{ linked: ['youtube', 'twitch', 'kick'] }, ['twitch', 'kick', 'youtube']],
  [{ handle: 'creator.one' }, ['tiktok']],
  [{ handle: 'https://tiktok.example/@creator' }, []],
  [{ connected: true }, ['tiktok']],
  [{ linked: ['twitch'], running: ['rumble'] }, ['twitch', 'rumble']],
])('%o turns on %o', (setup, on) => {
  expect(platformsTurnedOn(snapshot(setup))).toEqual(on)
})

// With no choice made, Kick is enough for posting and nothing is said. Choosing only Twitch, which
// isn't linked, leaves no chat to post in.
test.each<[PlatformId[], PlatformId[] | undefined, string]>([
  [['rumble'], undefined, 'Nothing can be posted on Rumble: its chat can only be read.'],
  [['rumble', 'kick'], undefined, ''],
  [['rumble', 'kick'], ['twitch'], 'Nothing is posted: you use Kick and Rumble, and no chat of yours is chosen.'],
  [[], undefined, ''],
])('whoever uses %o, and chose %o, learns what is never posted: “%s”', (linked, chosen, words) => {
  expect(nowhereToPost(snapshot({ linked }), chosen)).toBe(words)
})

test('adds TikTok once for a saved handle', () => {
  const tiktok = { directTikTok: { handle: 'creator' } }
  expect(availableChatPlatforms(['twitch', 'kick'], tiktok)).toEqual(['twitch', 'kick', 'tiktok'])
  // TikTok is already in the list, so the handle adds nothing and the order stays.
  expect(availableChatPlatforms(['tiktok', 'twitch'], tiktok)).toEqual(['tiktok', 'twitch'])
  expect(availableChatPlatforms([])).toEqual([])
})

test('falls back to all chat when the chosen platform is off', () => {
  expect(visibleChatFilter('rumble', ['twitch'])).toBe('all')
  expect(visibleChatFilter('twitch', ['twitch'])).toBe('twitch')
})

test('offers the composer what is on, and both choices before the computer is connected', () => {
  expect(optionalDestinationsShown(snapshot({ linked: ['youtube'] }))).toEqual({ youtube: true, tiktok: false })
  expect(optionalDestinationsShown(undefined)).toEqual({ youtube: true, tiktok: true })
})

test('leads to the Connection Center only while a running reader waits for new access', () => {
  const health = { state: 'unavailable', detail: 'Reconnect Twitch in Connection Center.', lastMessageAt: '' } as const
  const lost = { active: true, sessionActive: true, health }
  expect(chatReaderReconnectFocus('rumble', lost)).toBe('#rumbleKey')
  // Each entry spoils one condition of `lost`, and any one of them is enough to give no link. The
  // last two keep the state `unavailable`, so the state alone doesn't decide: the detail must ask
  // for a reconnection too.
  for (const other of [
    { active: false },
    { sessionActive: false },
    { health: undefined },
    { health: { ...health, state: 'reconnecting' as const } },
    { health: { ...health, detail: 'Waiting for a live stream.' } },
    { health: { ...health, detail: readerSentences.notConnected } },
  ]) {
    expect(chatReaderReconnectFocus('twitch', { ...lost, ...other })).toBeUndefined()
  }
})
