/*
 * Covers the way from raw rewards to what the creator sees. channelPointCards merges the
 * platform's list, saved alerts and recent redemptions into cards; the search, the line under a
 * card and the editor's draft all start from those cards. Further tests take the smaller helpers
 * one by one: icon addresses, the memory of redemptions, the checks on alert text, the preview and
 * the price label.
 */
import { expect, test } from 'vitest'
import {
  channelPointCardMeta,
  channelPointCards,
  channelPointDraft,
  channelPointDraftProblem,
  channelPointPreviewText,
  costLabel,
  findRewards,
  type RecentRedemption,
  rememberRedemption,
  twitchRewardIcon,
} from './reward-cards.ts'
import { type ChannelPointAlertSetting, type ChannelPointProvider, normalizeRewardCatalog } from './reward-records.ts'

const icon = 'https://static-cdn.jtvnw.net/custom-reward-images/1/drink.png'

const alertOf = (
  provider: ChannelPointProvider,
  rewardId: string,
  fields: Partial<ChannelPointAlertSetting> = {},
): ChannelPointAlertSetting => ({
  provider,
  rewardId,
  rewardTitle: rewardId,
  enabled: true,
  template: '',
  readAloud: false,
  sound: 'silent',
  graphicStyle: 'classic',
  imageUrl: '',
  ...fields,
})

/**
 * Goes through the real normalizer, so the cards are built from what would survive an answer of
 * the service.
 */
const catalogOf = (...rewards: object[]) => normalizeRewardCatalog({ provider: 'twitch', rewards }, 'twitch')?.rewards

test('rewards come from the platform, from saved alerts and from redemptions, each once and in order', () => {
  const cards = channelPointCards({
    twitchCatalog: catalogOf(
      { id: 'hydrate', title: 'Hydrate', cost: 100, paused: true, image: icon },
      { id: 'b', title: 'b', cost: 50 },
      { id: 'broken', title: 'Broken price', cost: 2 ** 53 },
      { id: 'with space', title: 'Never' },
      { id: 'nameless', title: '' },
    ),
    saved: [alertOf('kick', 'A'), alertOf('twitch', 'hydrate', { sound: 'chime', graphicStyle: 'neon' })],
    recent: [
      { provider: 'twitch', rewardId: 'hydrate', rewardTitle: 'Old name' },
      { provider: 'twitch', rewardId: 'zap', rewardTitle: 'Zap' },
    ],
  })
  // Twitch comes before Kick, and within Twitch the priced rewards come first, cheapest before
  // dearest. "Hydrate" is in all three sources but appears once, under the catalog's title and not
  // the older one from the redemption.
  expect(cards.map(({ title, cost }) => [title, cost])).toEqual([
    ['b', 50],
    ['Hydrate', 100],
    ['Broken price', 0],
    ['Zap', 0],
    ['A', 0],
  ])
  expect(cards.map(channelPointCardMeta)).toEqual([
    'Default alert: viewer and reward name.',
    'Twitch icon · Neon glow · chime sound · message not read aloud. Paused on Twitch.',
    'Default alert: viewer and reward name.',
    'Seen in a recent redemption. Not in your Twitch rewards now.',
    'No sound · message not read aloud. Kick sends no reward picture; your alert uses the Kick look.',
  ])
})

test('a reward is found by parts of its name and its platform, in any script', () => {
  const saved = [
    ...[alertOf('twitch', 'one', { rewardTitle: 'Café au lait' }), alertOf('kick', 'two', { rewardTitle: 'Cafe' })],
    alertOf('twitch', 'three', { rewardTitle: 'Выпить воды' }),
  ]
  const cards = channelPointCards({ saved })
  const found = (words: string) => findRewards(cards, words).map(({ rewardId }) => rewardId)
  // Case and accents don't matter, so "CAFE" finds "Café". Every word has to match, but one may
  // match the platform: "kick caf" leaves only the Kick reward.
  expect([found('CAFE'), found('kick caf'), found(' ВОДЫ '), found('tea')]).toEqual([
    ['one', 'two'],
    ['two'],
    ['three'],
    [],
  ])
  expect(found(' ')).toHaveLength(3)
})

test('a saved alert is only called gone while the platform’s list is known', () => {
  const saved = [alertOf('twitch', 'gone')]
  // An empty list means the platform has no rewards; undefined means nobody knows. Only the first
  // may lead to the advice to reset the alert.
  const meta = (twitchCatalog?: []) => channelPointCards({ twitchCatalog, saved }).map(channelPointCardMeta)
  expect(meta([])).toEqual(['Not in your Twitch rewards now. Reset alert to remove these settings.'])
  expect(meta()).toEqual(['No Twitch icon · Classic QIV · no sound · message not read aloud.'])
})

test('an icon is only loaded from where Twitch keeps them', () => {
  expect(twitchRewardIcon(icon.replace('static', 'STATIC'))).toBe(icon)
  // In order: no encryption, credentials in the address, a host that merely begins like the right
  // one, an address that is too long, a relative one, and none at all.
  const refused = [
    icon.replace('https', 'http'),
    icon.replace('//', '//me:secret@'),
    icon.replace('jtvnw.net', 'jtvnw.net.example'),
    icon + 'x'.repeat(500),
    'drink.png',
    undefined,
  ]
  expect(refused.map(twitchRewardIcon)).toEqual(refused.map(() => ''))
})

test('the newest redemption comes first, and fifty rewards are remembered', () => {
  const redeemed = (rewardId: string, rewardTitle: string, platform = 'Twitch') => ({ platform, rewardId, rewardTitle })
  let recent: readonly RecentRedemption[] = []
  // Redeems r0 to r50, which is 51 rewards, so r0 falls out. Redeeming r20 again moves it to the
  // front with its new title instead of adding a second entry, which keeps the count at 50 and
  // leaves r1 as the oldest.
  for (let index = 0; index < 51; index += 1) recent = rememberRedemption(recent, redeemed(`r${index}`, 'Reward'))
  recent = rememberRedemption(recent, redeemed('r20', ` ${'x'.repeat(100)}`))
  expect([recent.length, recent[0], recent.at(-1)?.rewardId]).toEqual([
    50,
    { provider: 'twitch', rewardId: 'r20', rewardTitle: 'x'.repeat(80) },
    'r1',
  ])
  for (const nothing of [redeemed('r1', 'A', 'YouTube'), redeemed('a b', 'A'), redeemed('r1', '  '), {}]) {
    // `toBe` asks for the very same array, so a redemption that can't be used doesn't look like a
    // change to the caller.
    expect(rememberRedemption(recent, nothing)).toBe(recent)
  }
})

test('an editor starts with the saved alert, or with one that says who redeemed what', () => {
  const [fresh, saved] = channelPointCards({
    twitchCatalog: catalogOf(
      { id: 'new', title: 'New', cost: 1 },
      { id: 'old', title: 'Renamed', cost: 2, image: icon },
    ),
    saved: [alertOf('twitch', 'old', { readAloud: true, rewardTitle: 'Old' })],
  })
  expect(channelPointDraft(fresh!)).toEqual(
    alertOf('twitch', 'new', { rewardTitle: 'New', template: '{viewer} redeemed {reward}' }),
  )
  // The alert's settings come from what was saved, while title and picture follow the platform's
  // current list.
  expect(channelPointDraft(saved!)).toMatchObject({ readAloud: true, rewardTitle: 'Renamed', imageUrl: icon })
})

test.each([
  ['x'.repeat(120), ''],
  [`${'x'.repeat(120)}\n`, 'Keep the alert text to 120 characters.'],
  ['two\tparts', 'Keep the alert text on one line.'],
])('%j can be saved, or says why not', (template, problem) => {
  expect(channelPointDraftProblem({ template })).toBe(problem)
})

// Values go in as they are. A reward named "{cost} $&" must not have its own placeholder filled
// in, nor its "$&" read as a replacement pattern. A blank template falls back to the default
// wording, an unknown placeholder such as {Viewer} stays, and the result is cut to 200 characters.
test.each([
  ['  ', 'NightOwl99 redeemed {cost} $&'],
  ['{cost} for {Viewer}', '1,500 for {Viewer}'],
  ['{reward}'.repeat(60), '{cost} $&'.repeat(60).slice(0, 200)],
])('%j is filled in once', (template, words) => {
  expect(channelPointPreviewText(template, { viewer: 'NightOwl99', reward: '{cost} $&', cost: 1500 })).toBe(words)
})

test('a price is written with its points', () => {
  // 0 stands for a price that isn't known, as on the cards above, so it gets no label.
  expect([0, 1, 2000].map(costLabel)).toEqual(['', '1 point', '2,000 points'])
})
