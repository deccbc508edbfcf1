/*
 * Pins down which setup view each situation leads to, and the small helpers that feed it. Each
 * case overrides a few fields of one running, paired setup, so the table also shows which
 * condition wins over another.
 */
import { expect, test } from 'vitest'
import {
  type DirectTikTokSetupInput,
  directTikTokHandle,
  directTikTokSetupView,
  directTikTokSignInSeen,
  tiktokChatArriving,
} from './setup-steps.ts'

/**
 * Without overrides this reads as 'ready', since no chat is known to arrive.
 */
const running = { paired: true, handle: 'ada', active: true, state: 'observing' }

// The third value is where the button leads; left out, the view must have no button. 'toString'
// stands for a name that every object inherits and that must not be found as a view.
test.each<[Partial<DirectTikTokSetupInput>, string, string?]>([
  [{ paired: false }, 'not-paired'],
  [{ active: false }, 'stopped'],
  [{ active: false, handle: ' ' }, 'not-set-up'],
  [{ chatArriving: true }, 'reading'],
  [{}, 'ready'],
  [{ state: 'sign-in' }, 'sign-in', 'show'],
  [{ state: 'waiting-for-live' }, 'waiting-for-live'],
  [{ state: 'other-page' }, 'other-page', 'room'],
  [{ state: 'capture-stalled' }, 'trouble', 'room'],
  [{ state: 'capture-unavailable' }, 'trouble', 'room'],
  [{ state: 'recovering' }, 'connecting'],
  [{ state: 'toString' }, 'connecting'],
])('%j reads as "%s"', (more, key, action) => {
  const view = directTikTokSetupView({ ...running, ...more })
  expect([view.key, view.action?.navigate]).toEqual([key, action])
  // The creator's text must stay free of these inner terms.
  expect(view.text).not.toMatch(/observ|source|Direct TikTok|API/i)
})

test('remembers that TikTok asked for a sign-in for as long as it is read', () => {
  // Feeds each answer into the next call: false turns true at 'sign-in' and stays so through the
  // two later states.
  const seen = ['sign-in', 'navigating', 'waiting-for-live'].reduce(
    (before, state) => directTikTokSignInSeen(before, state, true),
    false,
  )
  expect(directTikTokSetupView({ ...running, state: 'waiting-for-live', signedIn: seen }).text).toMatch(/^Signed in ✓/)
  expect(directTikTokSignInSeen(seen, 'stopped', false)).toBe(false)
})

test.each([
  [' @My.Name_1 ', 'My.Name_1'],
  ['https://tiktok.com/@ada', ''],
  [undefined, ''],
])('%j is the channel "%s"', (typed, handle) => {
  expect(directTikTokHandle(typed)).toBe(handle)
})

test.each([
  [-10, true],
  [-20, false],
  [30, false],
])('a line %s minutes from now shows that chat arrives: %s', (minutes, arriving) => {
  expect(tiktokChatArriving(new Date(Date.now() + minutes * 60_000).toISOString())).toBe(arriving)
})
