/*
 * Checks which shout-out cards count as one creator's, and what is left when such cards are
 * joined. The key comes from the channel address alone, and an empty key means that a card is not
 * grouped.
 */
import { expect, test } from 'vitest'
import { mergeShoutout, type QueuedShoutout, shoutoutKey } from './shoutout-grouping.ts'

const eventType = 'Creator Shoutout'

// Case, outer slashes, query and fragment make no difference to the key. Another event type, plain
// http, a foreign host, a port, a deeper path or a missing scheme each leave it empty.
test.each([
  [eventType, 'https://www.twitch.tv/NovaPlays/', 'novaplays'],
  [eventType, 'https://kick.com/novaplays?ref=1#top', 'novaplays'],
  ['New Follower', 'https://kick.com/novaplays', ''],
  [eventType, 'http://kick.com/novaplays', ''],
  [eventType, 'https://kick.com.example/novaplays', ''],
  [eventType, 'https://kick.com:8443/novaplays', ''],
  [eventType, 'https://www.twitch.tv/novaplays/clips', ''],
  [eventType, 'https://kick.com/', ''],
  [eventType, 'kick.com/novaplays', ''],
  [eventType, undefined, ''],
])('%s for %s is grouped under "%s"', (type, channelUrl, key) => {
  expect(shoutoutKey({ eventType: type, channelUrl })).toBe(key)
})

test('cards of one creator become one card, however often a platform sends it', () => {
  const twitch = 'https://twitch.tv/nova'
  const kick = 'https://kick.com/nova'
  const card: QueuedShoutout = { platform: 'Twitch', channelUrl: twitch, message: 'Go say hi.', _auditIds: ['alert-1'] }
  // A second card from the same platform adds only its audit id; the message is left alone until
  // there are two platforms.
  mergeShoutout(card, { platform: 'Twitch', channelUrl: twitch, _auditIds: ['alert-2'] })
  expect(card).toMatchObject({ platform: 'Twitch', message: 'Go say hi.' })
  mergeShoutout(card, { platform: 'Kick', channelUrl: kick, _auditIds: ['alert-3'] })
  // The same card once more changes nothing, because the platforms, channels and ids are kept
  // without repeats.
  mergeShoutout(card, { platform: 'Kick', channelUrl: kick, _auditIds: ['alert-3'] })
  expect(card).toMatchObject({
    platform: 'Twitch and Kick',
    message: 'Find their Twitch and Kick channel links in chat.',
    _channels: [twitch, kick],
    _auditIds: ['alert-1', 'alert-2', 'alert-3'],
  })
})
