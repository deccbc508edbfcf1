/*
 * Checks which rule an event resolves to, and which fields that rule takes from others. Small
 * builders make rules and events, shared sets of rules are combined into the rows of one table,
 * and a single test body resolves each row. Most rules differ by their sound, so the id of the
 * resolved sound tells where it came from. TikTok gifts have tests of their own, as they are also
 * matched by id and through a list of known gifts.
 */
import { describe, expect, test } from 'vitest'
import type { AlertEvent } from '../stream-events/alert-event.ts'
import type { LocalAlertRule } from './local-alert-config.ts'
import { resolveLocalAlertRule } from './resolve-alert-rule.ts'

type Fields = Partial<LocalAlertRule>

/** A rule from "platform eventType detail", such as "twitch gift Bits". */
function rule(trigger: string, fields: Fields = {}): LocalAlertRule {
  // Words after the second make one detail: 'twitch gift Gifted Subscription' has the detail
  // 'Gifted Subscription', and 'kick follow' an empty one.
  const [platform = '', eventType = '', ...detail] = trigger.split(' ')
  // Only a rule for all platforms without a detail gets a general id, such as 'general-raid' for
  // 'all raid'. The others bear their trigger as their id.
  const id = platform === 'all' && !detail.length ? `general-${eventType}` : trigger
  // The given fields come last, so they can replace the defaults and even the id.
  return { id, platform, eventType, detail: detail.join(' '), volume: 0.8, durationSeconds: 6, ...fields }
}

const sound = (soundAssetId: string, more: Fields = {}): Fields => ({ soundAssetId, ...more })
const event = (platform: string, eventType: string, more: AlertEvent = {}): AlertEvent => ({
  id: 1,
  platform,
  eventType,
  title: '',
  ...more,
})
const bits = (giftQuantity: number) => event('Twitch', 'Gift', { giftName: 'Bits', giftQuantity })
/**
 * Without a value the event has no `support` at all, which is the case of a Rant whose amount is
 * unknown.
 */
const paid = (
  platform: string,
  eventType: string,
  kind: 'super-chat' | 'rant',
  valueCents?: number,
  currency = 'USD',
) => event(platform, eventType, { giftQuantity: 1, ...(valueCents && { support: { kind, valueCents, currency } }) })

/**
 * Three widths of the same catch-all. A Kick event that nothing narrower fits has to end at
 * 'any-kick', a YouTube event at 'any'.
 */
const anyKind = [
  rule('all all', sound('any')),
  rule('kick all', sound('any-kick')),
  rule('twitch all', sound('any-twitch')),
]
const ownAlerts = [...anyKind, rule('kick gift', sound('kick-gift')), rule('kick follow', sound('kick-follow'))]
/**
 * It has no sound on purpose: a reward's own alert must stay silent rather than take 'any-kick'
 * from the catch-all.
 */
const hydrate = rule('kick all Hydrate')
/**
 * The reward's name is only in the title. It has to be found there as a whole word, since 'Chill'
 * contains 'hi' and must not set off an alert for 'Hi'.
 */
const redeemed = (reward: string) => event('Kick', 'Channel Points', { title: `Viewer redeemed ${reward}` })
const giftMedia = sound('gift', { visualAssetId: 'video' })
/**
 * A volume of 0 is a choice and must survive, where a check for truth would put a default in its
 * place. The picture 'p' is there to show that the wheel drops it.
 */
const wheel = sound('wheel', { volume: 0, audioStartSeconds: 3, audioDurationSeconds: 9, visualAssetId: 'p' })
const general = [rule('all gift', sound('g')), rule('twitch gift', sound('b'))]
const giftedSubs = (platform: string) => event(platform, 'Gift', { giftName: 'Gifted Subscription', giftQuantity: 5 })
/**
 * Each size replaces only what it names. 150 Bits change the picture to 'midv' and keep the sound
 * 'base'; 5000 change the sound to 'big' and keep the picture 'basev', but then the video's own
 * sound goes off. 50 Bits reach neither.
 */
const ranges = [
  { minimum: 1000, soundAssetId: 'big' },
  { minimum: 100, maximum: 999, visualAssetId: 'midv' },
]
/**
 * Only the Twitch rule has sizes, so a Kick gift of 5000 falls to 'g' without meeting them.
 */
const sizedBits = [
  rule('all gift', sound('g')),
  rule('twitch gift', sound('base', { visualAssetId: 'basev', videoSoundEnabled: true, giftRanges: ranges })),
]
/**
 * Sizes of money count whole dollars, with the cents dropped. 1999 cents are 19 and miss the
 * minimum of 20, while 2500 are 25 and reach it. 999 cents are 9 and still fit a maximum of 9,
 * which 9.99 would exceed.
 */
const money = [
  rule('youtube gift', sound('base', { giftRanges: [{ minimum: 20, soundAssetId: 'big' }] })),
  rule('rumble gift', sound('rbase', { giftRanges: [{ minimum: 5, maximum: 9, soundAssetId: 'mid' }] })),
]

// A row holds the end of the test's name, the rules, the event and the expected fields. List only
// the fields that matter to the case; `undefined` in place of them means that nothing plays at
// all.
test.each<[string, LocalAlertRule[], AlertEvent, Fields | undefined]>([
  ['no rules', [], event('Twitch', 'Follow'), undefined],
  [
    'a missing sound from the general alert',
    [rule('all all', sound('sound')), rule('kick follow', { visualAssetId: 'visual' })],
    event('Kick', 'Follow'),
    { soundAssetId: 'sound', visualAssetId: 'visual' },
  ],
  [
    "another alert's song for as long as the alert lasts",
    [
      rule('all all', sound('song', { audioStartSeconds: 12, durationSeconds: 6, audioDurationSeconds: 6 })),
      rule('all raid', { durationSeconds: 20, audioDurationSeconds: 20 }),
    ],
    event('Twitch', 'Raid'),
    { soundAssetId: 'song', audioStartSeconds: 12, durationSeconds: 20, audioDurationSeconds: 20 },
  ],
  [
    "the family's own sound and its part",
    [rule('all all', sound('any')), rule('all shoutout', sound('song', { audioStartSeconds: 12 }))],
    event('Kick', 'Creator Shoutout'),
    { soundAssetId: 'song', audioStartSeconds: 12 },
  ],
  [
    "the platform's raid",
    [...anyKind, rule('kick raid', sound('r', { volume: 0.65 }))],
    event('Kick', 'Incoming Raid'),
    { soundAssetId: 'r', volume: 0.65 },
  ],

  [
    'nothing for a game that explains itself',
    [rule('all all', giftMedia)],
    event('QIV Control', 'Points Drop'),
    undefined,
  ],
  [
    'nothing for a wheel without a sound',
    [rule('all all', giftMedia), rule('all points-wheel', sound(''))],
    event('QIV Control', 'Points Wheel'),
    undefined,
  ],
  [
    'the wheel alone',
    [rule('all all', giftMedia), rule('all points-wheel', wheel)],
    event('QIV Control', 'Points Wheel'),
    { soundAssetId: 'wheel', volume: 0, audioStartSeconds: 3, videoSoundEnabled: false, visualAssetId: undefined },
  ],

  ['nothing for a reward without its own alert', ownAlerts, redeemed('Hydrate'), undefined],
  [
    'a reward by its name, silent',
    [...ownAlerts, hydrate],
    redeemed('Hydrate'),
    { id: hydrate.id, soundAssetId: undefined },
  ],
  ['not another reward', [...ownAlerts, hydrate], redeemed('Stretch'), undefined],
  ['not a viewer who is called like part of a reward', [rule('kick all Hi')], redeemed('Chill'), undefined],
  [
    'rewards in general',
    [...ownAlerts, rule('kick channel-points', sound('points'))],
    redeemed('Stretch'),
    { soundAssetId: 'points' },
  ],

  ['KICKs as a gift', ownAlerts, event('Kick', 'KICKs'), { soundAssetId: 'kick-gift' }],
  ['a host as any event', ownAlerts, event('Kick', 'Host'), { soundAssetId: 'any-kick' }],
  ['a platform without alerts of its own', ownAlerts, event('YouTube', 'Something new'), { soundAssetId: 'any' }],
  [
    'a shop only by its purchase',
    [...general, rule('all purchase', sound('shop'))],
    event('shopify', 'purchase'),
    { soundAssetId: 'shop' },
  ],

  ['gifted subs as a gift', general, giftedSubs('Twitch'), { soundAssetId: 'b' }],
  [
    'gifted subs before gifts',
    [...general, rule('all gifted-sub', sound('gs'))],
    giftedSubs('Twitch'),
    { soundAssetId: 'gs' },
  ],
  [
    "the platform's gifted subs first",
    [...general, rule('all gifted-sub', sound('gs')), rule('twitch gift Gifted Subscription', sound('tg'))],
    giftedSubs('Twitch'),
    { soundAssetId: 'tg' },
  ],

  [
    'an amount below every size',
    sizedBits,
    bits(50),
    { soundAssetId: 'base', visualAssetId: 'basev', videoSoundEnabled: true },
  ],
  [
    "a big gift's sound over the video's",
    sizedBits,
    bits(5000),
    { soundAssetId: 'big', visualAssetId: 'basev', videoSoundEnabled: false },
  ],
  [
    "a middle gift's picture",
    sizedBits,
    bits(150),
    { soundAssetId: 'base', visualAssetId: 'midv', videoSoundEnabled: true },
  ],
  [
    'no sizes of another platform',
    sizedBits,
    event('Kick', 'Gift', { giftName: 'Rocket', giftQuantity: 5000 }),
    { soundAssetId: 'g' },
  ],
  [
    'no sizes for a named gift',
    [...sizedBits, rule('twitch gift Bits', sound('named'))],
    bits(5000),
    { soundAssetId: 'named' },
  ],
  [
    'an amount by its name',
    [...general, rule('twitch gift 100 Bits', sound('exactly'))],
    bits(100),
    { soundAssetId: 'exactly' },
  ],
  ['no other amount', [...general, rule('twitch gift 100 Bits', sound('exactly'))], bits(1000), { soundAssetId: 'b' }],
  [
    'an amount as people write it',
    [...general, rule('twitch gift 1,000 Bits', sound('exactly'))],
    bits(1000),
    { soundAssetId: 'exactly' },
  ],
  ['an amount alone', [...general, rule('twitch gift 100', sound('exactly'))], bits(100), { soundAssetId: 'exactly' }],
  ['a big Super Chat', money, paid('YouTube', 'Super Chat', 'super-chat', 2500), { soundAssetId: 'big' }],
  ['cents that are dropped', money, paid('YouTube', 'Super Chat', 'super-chat', 1999), { soundAssetId: 'base' }],
  [
    'money that cannot be compared',
    money,
    paid('YouTube', 'Super Chat', 'super-chat', 5000, 'EUR'),
    { soundAssetId: 'base' },
  ],
  ['a middle Rant', money, paid('Rumble', 'Rant', 'rant', 999), { soundAssetId: 'mid' }],
  ['a Rant without an amount', money, paid('Rumble', 'Rant', 'rant'), { soundAssetId: 'rbase' }],
])('plays %s', (_, rules, happened, expected) => {
  // Rows share their rules, so a resolver that wrote into them would change the outcome of later
  // rows. The copy is compared at the end to catch that.
  const before = structuredClone(rules)
  const resolved = resolveLocalAlertRule(happened, rules)
  // Only the expected fields are compared. Where nothing should play, a rule that resolves anyway
  // becomes an empty object, which isn't `undefined`, so the row fails. A field expected as
  // `undefined` fails likewise when it has a value.
  const seen = resolved && Object.fromEntries(Object.keys(expected ?? {}).map((field) => [field, resolved[field]]))
  expect(seen).toEqual(expected)
  expect(rules).toEqual(before)
})

describe('a TikTok gift', () => {
  const rose = (more: AlertEvent = {}) => event('TikTok', 'Gift', { giftName: 'Rose', giftId: '5655', ...more })
  const gifts = [
    {
      giftId: '5655',
      name: 'Rose',
      coinValue: 1,
      firstSeenAt: '',
      lastSeenAt: '',
      eventCount: 0,
      catalogSource: 'tiktok' as const,
    },
  ]

  test('is told from another gift of the same name by its id, and known in every language', () => {
    // The first rule has the exact name but another gift's id, and stands first, so neither name
    // nor order may decide.
    const rules = [
      rule('tiktok gift Rose', { giftId: '7777', soundAssetId: 'other' }),
      rule('tiktok gift rose', { id: 'ours', giftId: '5655', soundAssetId: 'ours' }),
    ]
    expect(resolveLocalAlertRule(rose(), rules)?.soundAssetId).toBe('ours')
    expect(resolveLocalAlertRule(rose({ giftName: 'Роза' }), rules)?.soundAssetId).toBe('ours')
    // This rule has no id to compare. The Russian name reaches it only through the list of gifts,
    // where 5655 is called 'Rose'.
    const byName = [rule('tiktok gift Rose', sound('named'))]
    expect(resolveLocalAlertRule(rose({ giftName: 'Роза' }), byName, gifts)?.soundAssetId).toBe('named')
  })

  test('keeps the picture that the creator chose over its own', () => {
    // The named rule's `false` is a decision, not a gap to fill from the general one. Treated as
    // missing, it would become `true`.
    const rules = [
      rule('all gift', { useTikTokGiftImage: true }),
      rule('tiktok gift Rose', { useTikTokGiftImage: false, visualAssetId: 'custom' }),
    ]
    expect(resolveLocalAlertRule(rose(), rules)).toMatchObject({ useTikTokGiftImage: false, visualAssetId: 'custom' })
  })
})
