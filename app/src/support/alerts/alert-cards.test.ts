/*
 * Checks how saved alert rules become the cards a creator sees, and how a new alert is named and
 * refused as a duplicate. The card tests pass their rules through `cardsOf`, which normalizes them
 * with two shared assets before `alertCards` runs, so they cover both steps together. The last two
 * tests call `newAlertTrigger` and `newAlertDuplicate` directly, on input that is not normalized.
 */
import { expect, test } from 'vitest'
import { alertCards, newAlertDuplicate, newAlertTrigger } from './alert-cards.ts'
import { type LocalAlertRule, normalizeLocalAlertConfig } from './local-alert-config.ts'

const assets = [
  { id: 'ding', kind: 'sound', name: 'ding.mp3', fileName: 'ding.mp3' },
  { id: 'hearts', kind: 'visual', name: 'hearts.gif', fileName: 'hearts.gif' },
]
/**
 * The cast hides missing fields from the compiler, so a rule holds just these four fields and
 * whatever `more` adds.
 */
const rule = (id: string, platform: string, eventType: string, more: Partial<LocalAlertRule> = {}) => {
  return { id, platform, eventType, detail: '', ...more } as LocalAlertRule
}
const cardsOf = (...rules: LocalAlertRule[]) => alertCards(normalizeLocalAlertConfig({ assets, rules }))
/**
 * Keyed by title, so of two cards with one title only the later survives. Cases that need both
 * must look at `cardsOf` itself.
 */
const summaries = (...rules: LocalAlertRule[]) =>
  Object.fromEntries(cardsOf(...rules).map(({ title, summary }) => [title, summary]))

test('a creator who has changed nothing sees every built-in alert with what plays in its place', () => {
  expect(summaries()).toEqual({
    Follows: 'Uses the default alert.',
    Subscriptions: 'Uses the default alert.',
    'Gifted subs': 'Uses your gift alerts until you set it.',
    Raids: 'Uses the default alert.',
    ...Object.fromEntries(
      ['Bits', 'KICKs', 'Super Chat', 'Rants', 'TikTok gifts'].map((title) => [title, 'Uses Gifts and support.']),
    ),
    'Default alert': 'Built-in look, no sound.',
    'Gifts and support': 'Uses the default alert.',
    Memberships: 'Uses the default alert.',
    'Creator shoutouts': 'Uses the default alert.',
    'Shop purchases': 'Uses the default alert.',
  })
})

// Each case names the card to look at by title. The gifted sub and size cases keep the fallback
// sentence, because neither a platform's own alert nor a range gives the card's rule a sound or
// picture. The unknown platform is treated as `all`, which has no gift name of its own, hence the
// plain "Gift".
test.each<[string, LocalAlertRule[], string, string]>([
  [
    'a general alert beside a platform’s own',
    [
      rule('general-follow', 'all', 'follow', { soundAssetId: 'ding', visualAssetId: 'hearts' }),
      rule('own', 'twitch', 'follow'),
    ],
    'Follows',
    'Sound: ding.mp3 · Picture: hearts.gif. Own alert on Twitch.',
  ],
  [
    'a platform’s gifted subs, however their name is written',
    [rule('own', 'kick', 'gift', { detail: ' gifted SUBSCRIPTION ' })],
    'Gifted subs',
    'Uses your gift alerts until you set it. Own alert on Kick.',
  ],
  [
    'sizes',
    [rule('own', 'twitch', 'gift', { giftRanges: [{ minimum: 100, soundAssetId: 'ding' }] })],
    'Bits',
    'Uses Gifts and support. 1 size range.',
  ],
  [
    'a file that is gone',
    [rule('general-raid', 'all', 'raid', { soundAssetId: 'gone' })],
    'Raids',
    'Sound: missing file · No picture.',
  ],
  [
    'a named gift',
    [rule('rose', 'tiktok', 'gift', { detail: 'Rose', giftId: '5655', visualAssetId: 'hearts' })],
    'Gift · Rose',
    'No sound · Picture: hearts.gif.',
  ],
  ['a platform that the page doesn’t know', [rule('x', 'myspace', 'gift')], 'Gift', 'No sound or picture yet.'],
])('says what plays: %s', (_, rules, title, summary) => {
  expect(summaries(...rules)[title]).toBe(summary)
})

test('each rule has one card, and the wheel’s sound none', () => {
  const cards = cardsOf(
    rule('bits', 'twitch', 'gift'),
    rule('bits-again', 'twitch', 'gift'),
    rule('general-points-wheel', 'all', 'points-wheel'),
    rule('member', 'youtube', 'membership'),
  )
  // Both Twitch rules yield a card titled "Bits". The built-in one comes first in the list and
  // takes the first matching rule.
  expect(cards.find(({ title }) => title === 'Bits')?.rule?.id).toBe('bits')
  // `bits-again` matches the same card but was not claimed by it, and no built-in card looks for a
  // YouTube membership, so both end up as extras.
  expect(cards.filter(({ section }) => section === 'extra').map(({ key }) => key)).toEqual([
    'extra:bits-again',
    'extra:member',
  ])
  expect(new Set(cards.map(({ key }) => key)).size).toBe(cards.length)
})

// Control characters and runs of spaces shrink to one space. `gifted-sub` is a form value: it
// becomes a `gift` event with a fixed detail, and the typed name is dropped.
test.each([
  ['tiktok', 'gift', '  Ro\tse\n ', { platform: 'tiktok', eventType: 'gift', detail: 'Ro se' }],
  ['kick', 'gifted-sub', 'anything', { platform: 'kick', eventType: 'gift', detail: 'Gifted Subscription' }],
  ['youtube', 'follow', '', undefined],
  ['myspace', 'follow', '', undefined],
])('a new alert on %s for %s named "%s"', (platform, event, name, trigger) => {
  expect(newAlertTrigger(platform, event, name)).toEqual(trigger)
})

test('an alert can be added once', () => {
  const saved = [rule('general-gift', 'all', 'gift'), rule('rose', 'tiktok', 'gift', { detail: 'rose ' })]
  const add = (platform: string, detail: string) => newAlertDuplicate(saved, { platform, eventType: 'gift', detail })
  // "rose " and "Rose" are equal once trimmed and lowercased. The last call gets no objection
  // because general alerts are left out of the comparison.
  expect([add('tiktok', 'Rose'), add('tiktok', 'Lion'), add('all', '')]).toEqual([
    expect.stringContaining('already'),
    '',
    '',
  ])
})
