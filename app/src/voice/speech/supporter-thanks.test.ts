/*
 * Runs events through the whole path to the spoken sentence: the settings decide whether anything
 * is said, the kind of event picks the opening, and names are replaced before the word filter has
 * the last say. An empty string means silence, so many tests only compare with that.
 */
import { expect, test } from 'vitest'
import type { AlertEvent } from '../../support/stream-events/alert-event.ts'
import { normalizeInteractionSettings } from '../interactions/interaction-settings.ts'
import { type SpokenNameOptions, safeAnnouncement } from './spoken-name-safety.ts'
import { tavrinShoutoutText } from './supporter-thanks.ts'

/**
 * The event is spread last, so a test that gives its own platform, as the TikTok one does,
 * overrides Twitch.
 */
const say = (event: AlertEvent, settings = {}, names: SpokenNameOptions = {}) =>
  tavrinShoutoutText({ platform: 'Twitch', ...event }, normalizeInteractionSettings(settings), names)

test.each<[AlertEvent, string]>([
  [{ eventType: 'Bits', title: 'Ada cheered 100 bits', message: 'Go!' }, 'Thank you! Ada cheered 100 bits Go!'],
  [{ eventType: 'KICKs', title: 'Ada sent KICKs' }, 'Thank you! Ada sent KICKs'],
  [{ eventType: 'New Follower', title: 'Rabbit followed' }, 'Let’s give a big shout-out! Rabbit followed'],
  [{ eventType: 'Tip jar', title: 'Ada' }, 'Thank you! Ada'],
  [{ eventType: 'Something new', title: 'Ada gifted' }, 'Thank you! Ada gifted'],
])('%j is answered with "%s"', (event, text) => {
  expect(say(event)).toBe(text)
})

test('the creator decides which support is thanked for aloud', () => {
  const cheer = (title: string) => ({ eventType: 'Bits', title })
  // The 2 in "Ada2" is passed over because a letter stands before it. "1,000" loses its comma and
  // becomes 1000, which just meets the minimum, as the limit is inclusive.
  expect(say(cheer('Ada2 cheered 1,000 bits'), { minimumSupportValue: 1000 })).not.toBe('')
  expect(say(cheer('Ada2 cheered 5 bits'), { minimumSupportValue: 10 })).toBe('')
  // The sender's name is taken out of the title before the search, so 5,000 is found and not the 1
  // of "Player 1", which would fall below the minimum.
  const numbered = { ...cheer('Player 1 cheered 5,000 bits'), senderName: 'Player 1' }
  expect(say(numbered, { minimumSupportValue: 1000 })).not.toBe('')
  // Without a number the value is 0, which passes whatever the minimum is.
  expect(say(cheer('Ada cheered'), { minimumSupportValue: 10 })).not.toBe('')
  expect(say(cheer('Ada cheered'), { supporterThanks: false })).toBe('')
  expect(say({ eventType: 'New Follower', title: 'Ada' }, { supporterThanks: false })).not.toBe('')
  expect(say(cheer('Ada'), { platforms: { twitch: false } })).toBe('')
})

test('senders are named as the creator wants, also by their login and in TikTok’s titles', () => {
  const rules = [{ name: 'ada_login', nickname: 'Countess' }]
  const follow = { eventType: 'New Follower', title: 'Ada123456789 followed' }
  expect(say({ ...follow, senderName: 'Ada123456789' })).toBe('Let’s give a big shout-out! Ada followed')
  // The title holds only the display name, while the creator's rule knows only the login. The
  // nickname found by login is therefore put in front of the rules as a new one for the display
  // name.
  expect(say({ ...follow, senderName: 'Ada123456789', senderUsername: 'ada_login' }, {}, { rules })).toBe(
    'Let’s give a big shout-out! Countess followed',
  )
  // No sender name is given, so it is read from the title: what stands before " sent ".
  const gift = { platform: 'TikTok', eventType: 'Gift', title: 'Sh1thead sent a Rose' }
  expect(say(gift)).toBe('Thank you! a viewer sent a Rose')
})

test('words that must not be spoken leave a plain sentence, which can be spoken itself', () => {
  const fallbacks = [
    say({ eventType: 'Bits', title: 'Ada', message: 'fuck' }),
    say({ eventType: 'New Follower', title: 'fuck' }),
  ]
  expect(fallbacks).toEqual(['Thank you for supporting the stream!', 'Thanks for joining the stream!'])
  // The fallback here is empty, so a sentence that the filter refused would come back as an empty
  // string.
  for (const sentence of fallbacks) expect(safeAnnouncement(sentence, '')).toBe(sentence)
})
