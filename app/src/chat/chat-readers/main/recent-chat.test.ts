import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { TavrinChatMessage } from '../chat-message.ts'
import { RecentChat } from './recent-chat.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function openStream() {
  const recent = new RecentChat(() => 'nina')
  const write = (id: string, platform: PlatformId = 'twitch') =>
    recent.add({ id, platform, authorName: 'Ada', message: 'Hi' } as TavrinChatMessage)
  return { recent, write, shown: () => recent.lines().map(({ id }) => id) }
}

test('a page that has just opened gets everything, and a quiet chat joins at once', () => {
  const { write, shown } = openStream()
  for (let line = 0; line < 20; line += 1) write(`${line}`)
  expect([shown().length, shown().at(-1)]).toEqual([12, '19'])
  vi.advanceTimersByTime(1000)
  write('new')
  expect(shown().at(-1)).toBe('new')
})

test('in a raid a few lines join with each second, and the quieter chats keep their place', () => {
  const { write, shown } = openStream()
  shown()
  const seen = [shown()]
  for (let second = 0; second < 6; second += 1) {
    for (let line = 0; line < 100; line += 1) {
      write(`${second}/${line}`)
      if (second === 2 && line === 5) write('quiet', 'kick')
    }
    vi.advanceTimersByTime(1000)
    seen.push(shown())
  }
  const joined = seen.slice(1).map((lines, second) => lines.filter((id) => !seen[second]!.includes(id)).length)
  expect(joined).toEqual([2, 2, 2, 2, 2, 2])
  expect(seen[3]).toContain('quiet')
})

test('viewers who arrive take each other’s place, and nobody’s words', () => {
  const { recent, write, shown } = openStream()
  const arrive = (id: string) =>
    recent.add({ id, platform: 'tiktok', authorName: 'Ben', message: '[QIV_VIEWER_JOIN]' } as TavrinChatMessage)
  write('a')
  for (let viewer = 0; viewer < 30; viewer += 1) arrive(`${viewer}`)
  write('b')
  expect(shown()).toEqual(['a', '29', 'b'])
  vi.advanceTimersByTime(1000)
  arrive('30')
  expect(shown()).toEqual(['a', 'b', '30'])
})

test('what a platform removes never joins, and the next stream begins empty', () => {
  const { recent, write, shown } = openStream()
  shown()
  for (const id of ['a', 'b', 'c', 'd', 'e']) write(id)
  expect(shown()).toEqual(['a', 'b'])
  recent.remove({ id: 'r', platform: 'twitch', kind: 'message', messageId: 'd', occurredAt: '' })
  vi.advanceTimersByTime(1000)
  expect(shown()).toEqual(['a', 'b', 'c', 'e'])
  recent.forgetLines()
  expect(shown()).toEqual([])
})

test('what the creator writes to all chats stands on stream once, and what viewers write alike each time', () => {
  const { recent, write, shown } = openStream()
  for (const platform of ['twitch', 'kick', 'youtube'] as const) {
    write(`hi ${platform}`, platform)
    const line = {
      id: `end ${platform}`,
      platform,
      authorName: 'Nina',
      roles: ['broadcaster'],
      message: 'Desert wins.',
    }
    recent.add(line as TavrinChatMessage)
  }
  const onTikTok = {
    id: 'end tiktok',
    platform: 'tiktok',
    authorName: 'nina',
    fromCreator: true,
    message: 'Desert wins.',
  }
  recent.add(onTikTok as TavrinChatMessage)
  expect(shown()).toEqual(['hi twitch', 'end twitch', 'hi kick', 'hi youtube'])
})
