/*
 * Checks which emotes of a chat line become pictures and that everything else stays text. One
 * group looks at the accepted spans alone, the others at the markup that a row ends up with.
 */
import { expect, test } from 'vitest'
import { appendChatDisplay, chatEmotes } from './chat-display.ts'

const picture = (id: string) => `https://static-cdn.jtvnw.net/emoticons/v2/${id}/default/dark/1.0`
const emote = (start: unknown, end: unknown, imageUrl: unknown = picture('25')) => ({ start, end, imageUrl })

/**
 * Gives the row's markup with each picture written as its alt text in braces, so that expectations
 * stay short.
 */
function shown(platform: string, message: string, emotes?: unknown): string {
  const row = document.createElement('p')
  appendChatDisplay(row, { platform, message, emotes })
  return row.innerHTML.replace(/<img [^>]*alt="([^"]*)"[^>]*>/g, '{$1}')
}

// The message has 11 characters, with its words at 0 to 5 and 6 to 11. Of the overlapping spans
// the one at 4 is dropped because 5 is already taken, and the one at 6 still fits. The limit of 64
// counts bad entries too, so a good sixty-fifth is lost.
test.each<[string, unknown, number[]]>([
  ['out of order', [emote(6, 11), emote(0, 5)], [0, 6]],
  ['overlapping', [emote(0, 5), emote(4, 9), emote(6, 11)], [0, 6]],
  ['past the end', [emote(6, 12)], []],
  ['empty, negative or no numbers', [emote(3, 3), emote(-1, 2), emote('0', 5), emote(0, '5'), null], []],
  ['beyond the sixty-fourth, even after bad ones', [...Array(64).fill(null), emote(0, 5)], []],
  ['on a foreign host', [emote(0, 5, 'https://example.com/a.png'), emote(0, 5, `${picture('25')}?x`)], []],
  ['no list', { 0: emote(0, 5) }, []],
])('emotes %s', (_, emotes, starts) => {
  const spans = chatEmotes({ platform: 'twitch', message: 'Kappa Kappa', emotes })
  expect(spans.map(({ start }) => start)).toEqual(starts)
})

test.each([
  ['twitch', 'hi Kappa <b>you</b>', [{ ...emote(3, 8), name: 'Kappa' }], 'hi {Kappa} &lt;b&gt;you&lt;/b&gt;'],
  ['kick', 'hi Kappa', [emote(3, 8)], 'hi Kappa'],
  ['kick', '[emote:37226:KEKW]', undefined, ':KEKW:'],
  ['tiktok', '[Heart] [HEART] [hearts]', undefined, '❤️ ❤️ [hearts]'],
])('on %s, "%s" is shown as text and trusted pictures', (platform, message, emotes, expected) => {
  expect(shown(platform, message, emotes)).toBe(expected)
})

test('a picture that doesn’t load leaves the emote’s name', () => {
  const row = document.createElement('p')
  appendChatDisplay(row, { platform: 'twitch', message: 'Kappa', emotes: [emote(0, 5)] })
  // Sent by hand, so the test needs no network. No name was given, so the text put back is the
  // part of the message that the picture replaced.
  row.querySelector('img')!.dispatchEvent(new Event('error'))
  expect(row.innerHTML).toBe('Kappa')
})
