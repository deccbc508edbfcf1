/*
 * Checks which chat lines remain on the stream after additions, arrivals, removals and clearing.
 * Each test opens its own stream, feeds lines through `recent`, and compares the ids left, oldest
 * first, so order counts as much as presence.
 */
import { expect, test } from 'vitest'
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { TavrinChatMessage } from '../chat-message.ts'
import { RecentChat } from './recent-chat.ts'

function openStream() {
  // The creator id stays constant, since a changed one would empty the lines at the next call.
  const recent = new RecentChat(() => 'nina')
  const write = (id: string, platform: PlatformId = 'twitch') =>
    recent.add({ id, platform, authorName: 'Ada', message: 'Hi' } as TavrinChatMessage)
  return { recent, write, shown: () => recent.lines().map(({ id }) => id) }
}

test('every line joins at once, and the newest twelve stay', () => {
  const { write, shown } = openStream()
  for (let line = 0; line < 20; line += 1) {
    write(`${line}`)
    expect(shown().at(-1)).toBe(`${line}`)
  }
  // Of ids 0 to 19 the last twelve stay, so the oldest is 8.
  expect([shown().length, shown()[0]]).toEqual([12, '8'])
})

test('viewers who arrive take each other’s place, and nobody’s words', () => {
  const { recent, write, shown } = openStream()
  const arrive = (id: string) =>
    recent.add({ id, platform: 'tiktok', authorName: 'Ben', message: '[QIV_VIEWER_JOIN]' } as TavrinChatMessage)
  write('a')
  for (let viewer = 0; viewer < 30; viewer += 1) arrive(`${viewer}`)
  write('b')
  expect(shown()).toEqual(['a', '29', 'b'])
  // The new arrival joins at the end and 29 is dropped, so `b` moves up instead of 30 taking the
  // old position.
  arrive('30')
  expect(shown()).toEqual(['a', 'b', '30'])
})

test('what a platform removes leaves, and the next stream begins empty', () => {
  const { recent, write, shown } = openStream()
  for (const id of ['a', 'b', 'c', 'd', 'e']) write(id)
  // `messageId` picks the line; `r` identifies the removal itself, by which a repeat is
  // recognised.
  recent.remove({ id: 'r', platform: 'twitch', kind: 'message', messageId: 'd', occurredAt: '' })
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
  // Its twin is `end twitch`, the only copy kept. The three "Hi" lines also match across
  // platforms, but come from a viewer.
  recent.add(onTikTok as TavrinChatMessage)
  expect(shown()).toEqual(['hi twitch', 'end twitch', 'hi kick', 'hi youtube'])
})
