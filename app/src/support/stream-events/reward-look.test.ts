/*
 * Checks which sound and look a redeemed channel point reward gets, by running a table of
 * redemptions and the creator's own media against one shared list of settings.
 */
import { expect, test } from 'vitest'
import type { AlertEvent } from './alert-event.ts'
import { channelPointLocalPresentation, channelPointLooks, type OwnMedia } from './reward-look.ts'

/**
 * Five entries go in and three stay, since null and the bare string are no records. The "odd" one
 * stays too: its reward still wins, but its unknown sound and style are left out of the answer.
 */
const looks = channelPointLooks({
  channelPointAlerts: [
    { provider: 'twitch', rewardId: 'song', sound: 'chime', graphicStyle: 'neon' },
    { provider: 'kick', rewardId: '42', sound: 'silent', graphicStyle: 'spotlight' },
    null,
    { provider: 'twitch', rewardId: 'odd', sound: 'thunder', graphicStyle: 'plasma' },
    'song',
  ],
})
const redeemed = (platform: string, giftId?: string, eventType = 'Channel Points'): AlertEvent => ({
  platform,
  eventType,
  ...(giftId && { giftId }),
})
/**
 * By default no rule matches and no file is there, so each row names just what differs.
 */
const own = (fields: Partial<OwnMedia> = {}): OwnMedia => ({
  specificRule: false,
  soundAvailable: false,
  visualAvailable: false,
  ...fields,
})

// A specific rule gives way to the reward's look unless it also has a sound or a visual to play.
test.each<[AlertEvent, OwnMedia, object]>([
  [redeemed('Twitch', 'song'), own(), { rewardWins: true, builtInSound: 'chime', graphicStyle: 'neon' }],
  [redeemed('Kick', '42'), own({ specificRule: true }), { rewardWins: true, graphicStyle: 'spotlight' }],
  [redeemed('Twitch', 'odd'), own(), { rewardWins: true }],
  [redeemed('Twitch', 'song'), own({ specificRule: true, visualAvailable: true }), {}],
  [
    redeemed('Twitch', 'song'),
    own({ soundAvailable: true }),
    { rewardWins: true, builtInSound: 'chime', graphicStyle: 'neon' },
  ],
  [redeemed('Kick', 'song'), own(), {}],
  [redeemed('Twitch'), own(), {}],
  [redeemed('Twitch', 'song', 'Gift'), own(), {}],
])('%j with %j plays %j', (event, media, presentation) => {
  expect(channelPointLocalPresentation(event, looks, media)).toEqual(presentation)
})

test('settings without rewards have no looks', () => {
  expect([looks.length, channelPointLooks({}), channelPointLooks(undefined)]).toEqual([3, [], []])
})
