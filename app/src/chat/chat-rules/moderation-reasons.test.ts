/*
 * Checks which reasons moderation gives for flagging a message, and for whom it gives none. Each
 * test builds a small message, runs it against settings with the filters on, and compares the list
 * of reasons. Some reasons come from the text itself, others from verdicts that the message
 * already carries.
 */
import { expect, test } from 'vitest'
import type { ModerationSettings } from '../../base/core/service-contract.ts'
import type { TavrinChatMessage } from '../chat-readers/chat-message.ts'
import { moderationReasons } from './moderation-reasons.ts'

const everything: Partial<ModerationSettings> = {
  mode: 'automatic',
  blockLinks: true,
  filterRepeatedCharacters: true,
  filterExcessiveCaps: true,
  filterBlockedWords: true,
  trustedUsers: ['@MyFriend'],
}

/**
 * The cast lets a test name only the fields that matter; the rest of the message is absent.
 */
function reasons(message: string, more: Partial<TavrinChatMessage> = {}, settings = everything) {
  return moderationReasons({ message, authorName: 'Viewer', ...more } as TavrinChatMessage, settings)
}

// Several pairs sit on either side of a limit. Seven equal letters pass and eight are flagged,
// whatever their case; eleven capitals pass and twelve are flagged. A dot between words makes no
// link by itself, as 'node.iops' shows.
test.each([
  ['see https://x', ['link']],
  ['go to my-site.io now', ['link']],
  ['read my.info or node.iops', []],
  ['aAaAaAaA', ['repeated characters']],
  ['aaaaaaa', []],
  ['HELLO 123 THERE A', []],
  ['HELLO 123 THERE AB', ['excessive capitals']],
  ['buy cheap followers', ['unsolicited promotion']],
])('"%s" is flagged for %j', (message, expected) => {
  expect(reasons(message)).toEqual(expected)
})

test('the readers’ verdicts count', () => {
  const judged = { promotionFollowUp: true, blockedPhraseMatched: true }
  expect(reasons('hi', judged)).toEqual(['promotional account follow-up', 'blocked phrase'])
  // In this mode the follow-up is no longer a reason, while the blocked phrase still is.
  expect(reasons('hi', judged, { ...everything, mode: 'recommend' })).toEqual(['blocked phrase'])
})

test('nothing is held against the creator, trusted senders or with moderation off', () => {
  const spam = 'buy cheap followers'
  expect(reasons(spam, { roles: ['broadcaster'] })).toEqual([])
  expect(reasons(spam, { authorUsername: 'myfriend' })).toEqual([])
  expect(reasons(spam, {}, { ...everything, mode: 'off' })).toEqual([])
  expect(reasons(spam, { source: 'direct-tiktok', authorName: 'myfriend', authorHandle: 'myfriend' })).toEqual([])
})

// A display name can be chosen freely, so it doesn't count: 'mallory' is judged by the username,
// and a TikTok sender without a handle isn't matched by name.
test('whoever only calls themselves like a trusted sender isn’t trusted', () => {
  const spam = 'buy cheap followers'
  expect(reasons(spam, { authorName: 'MyFriend', authorUsername: 'mallory' })).not.toEqual([])
  expect(reasons(spam, { source: 'direct-tiktok', authorName: 'MyFriend' })).not.toEqual([])
})
