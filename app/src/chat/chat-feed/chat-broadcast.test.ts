import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ChatBroadcast, type Delivery, type OptionalChatSending, writableChats } from './chat-broadcast.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.each<[string[], OptionalChatSending, string[]]>([
  [['rumble', 'youtube', 'kick', 'twitch'], {}, ['twitch', 'kick']],
  [['youtube'], { youtube: true }, []],
  [['youtube'], { youtube: true, youtubeReady: true }, ['youtube']],
  [[], { tiktok: true, tiktokReady: true }, ['tiktok']],
])('%j with %j can be written to: %j', (platforms, options, expected) => {
  expect(writableChats(platforms as never, options)).toEqual(expected)
})

test('one chat’s trouble leaves the others as they are', async () => {
  const answers: Record<string, () => Promise<Delivery>> = {
    twitch: async () => ({ sent: true, messageId: '7' }),
    kick: async () => {
      throw new Error("Error invoking remote method 'x': Error: Kick is slow today.")
    },
    youtube: async () => ({ handedOff: true }),
    tiktok: async () => ({}),
  }
  const broadcast = new ChatBroadcast((platform) => answers[platform]!())
  const everywhere = { youtube: true, youtubeReady: true, tiktok: true, tiktokReady: true }
  expect(await broadcast.send(['twitch', 'kick', 'youtube'], ' hello ', everywhere)).toEqual([
    { platform: 'twitch', sent: true, detail: 'Sent', unconfirmed: false },
    { platform: 'kick', sent: false, detail: 'Kick is slow today.', unconfirmed: false },
    { platform: 'youtube', sent: true, detail: 'Legacy handoff; check original chat for delivery', unconfirmed: true },
    { platform: 'tiktok', sent: false, detail: 'Delivery was not confirmed.', unconfirmed: true },
  ])
})

test('knows its own line, also while its answer is on the way, for two minutes', async () => {
  const { promise, resolve: answer } = Promise.withResolvers<Delivery>()
  const broadcast = new ChatBroadcast(() => promise)
  const sending = broadcast.send(['twitch'], 'hello')
  const early = broadcast.isOwnEcho('twitch', 'twitch:7', 'hello ')
  expect(await broadcast.isOwnEcho('twitch', '7', 'another viewer')).toBe(false)
  await expect(broadcast.send(['twitch'], 'again')).rejects.toThrow('A message is already sending.')
  answer({ sent: true, messageId: 'twitch:7' })
  await sending
  expect([await early, await broadcast.isOwnEcho('twitch', '7'), await broadcast.isOwnEcho('kick', '7')]).toEqual([
    true,
    true,
    false,
  ])
  vi.advanceTimersByTime(120_000)
  expect(await broadcast.isOwnEcho('twitch', '7')).toBe(false)
})

test.each<[string, () => Promise<Delivery>]>([
  ['doesn’t number it', async () => ({})],
  ['got lost', () => Promise.reject(new TypeError('fetch failed'))],
])('knows its own line by its words, once, when the answer %s', async (_, post) => {
  const broadcast = new ChatBroadcast(post)
  await broadcast.send(['twitch'], 'hello')
  const isOwn = () => broadcast.isOwnEcho('twitch', '7', 'hello')
  expect([await broadcast.isOwnEcho('kick', '7', 'hello'), await isOwn(), await isOwn()]).toEqual([false, true, false])
})

test('refuses before anything is posted', async () => {
  const post = vi.fn(async () => ({ sent: true }))
  const broadcast = new ChatBroadcast(post)
  await expect(broadcast.send(['twitch'], ' '.repeat(300))).rejects.toThrow('1–200')
  await expect(broadcast.send(['twitch'], 'x'.repeat(201))).rejects.toThrow('1–200')
  await expect(broadcast.send(['rumble'], 'hello')).rejects.toThrow('Connect a chat')
  expect(post).not.toHaveBeenCalled()
  await broadcast.send(['twitch'], ` ${'x'.repeat(200)} `)
  expect(post).toHaveBeenCalledExactlyOnceWith('twitch', 'x'.repeat(200))
})
