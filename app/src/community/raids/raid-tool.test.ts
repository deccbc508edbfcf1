/*
 * Checks by tables of examples how typed or spoken words become a channel, how an answer of the
 * service becomes a raid status, and how a refusal becomes a sentence. No controller or clock is
 * involved: each row goes straight into a function and its result is compared. The rows mark the
 * borders of the rules, so a changed pattern, code or sentence shows up here first.
 */
import { expect, test } from 'vitest'
import { kickRaidDestinationFromVoice } from './raid-command.ts'
import { raidErrorMessage } from './raid-messages.ts'
import { cleanKickSlug, cleanTwitchLogin, needsTwitchReconnect, readRaidStatus } from './raid-tool.ts'

// From a link, the first part of the path counts, so "/Pal/videos" gives "pal". A Kick link
// doesn't match Twitch's page pattern and then fails as a name because of its colon and slashes.
// Twitch names end at 25 characters, so 26 fail; Kick names begin at 2, so "x" fails.
test.each([
  [cleanTwitchLogin, ' @Some_Pal ', 'some_pal'],
  [cleanTwitchLogin, 'https://www.twitch.tv/Pal/videos', 'pal'],
  [cleanTwitchLogin, 'twitch.tv/Pal', 'pal'],
  [cleanTwitchLogin, 'https://kick.com/pal', undefined],
  [cleanTwitchLogin, 'bad name', undefined],
  [cleanTwitchLogin, 'a'.repeat(26), undefined],
  [cleanKickSlug, 'https://kick.com/Some-Pal', 'some-pal'],
  [cleanKickSlug, '@SomePal', 'somepal'],
  [cleanKickSlug, 'x', undefined],
])('a typed channel: %o of "%s"', (clean, typed, channel) => expect(clean(typed)).toBe(channel))

// The spoken name loses its "@" but keeps its capitals; recordKick lowers them later through
// cleanKickSlug. A sentence about Twitch, a question, or a command without a name gives undefined.
test.each([
  ['Record our Kick raid to CreatorName', 'CreatorName'],
  ['Save the Kick raid destination to @some_pal', 'some_pal'],
  ['We are raiding out to other-pal on Kick', 'other-pal'],
  ['Raid creator2 on Kick', 'creator2'],
  ['Raid creator2 on Twitch', undefined],
  ['Does Kick have raid events yet?', undefined],
  ['Set the Kick raid destination', undefined],
  ['Save the Kick raid to', undefined],
])('"%s" raids %s', (said, channel) => expect(kickRaidDestinationFromVoice(said)).toBe(channel))

test('what the service leaves out reads as not connected', () => {
  // Even an empty body must give a complete status, since the controller reads into both platforms
  // without checking that they are there.
  expect(readRaidStatus({})).toMatchObject({
    twitch: { connected: false, needsReconnect: false },
    kick: { connected: false, undoUntil: undefined },
  })
  const undoUntil = '2026-11-12T12:02:00.000Z'
  const status = readRaidStatus({
    twitch: { connected: true, hasRaidScope: false, destination: { destinationName: 'Pal' } },
    kick: { connected: true, undoAvailable: false, undoUntil },
  })
  // A connected account without the raid permission is enough to ask for a reconnect. With only a
  // name given, the name also serves as login.
  expect(status.twitch).toMatchObject({ needsReconnect: true, destination: { name: 'Pal', login: 'Pal' } })
  // The moment itself is valid, but it counts only while undoAvailable is true.
  expect(status.kick.undoUntil).toBeUndefined()
  expect(readRaidStatus({ kick: { undoAvailable: true, undoUntil } }).kick.undoUntil).toBe(Date.parse(undoUntil))
})

// The const assertion keeps the operations as literal types, which raidErrorMessage requires. The
// last row has a code outside the table and an error text of the service, neither of which may
// reach the creator.
test.each([
  ['twitch-start', { code: 'missing_scope' }, 'Reconnect Twitch to allow raids'],
  ['twitch-start', { code: 'reconnect_required' }, 'needs to be renewed'],
  ['twitch-start', { code: 'already_raiding' }, 'already counting down'],
  ['twitch-start', { code: 'raid_declined' }, 'would not start this raid'],
  ['twitch-start', { code: 'destination_not_found' }, 'No Twitch channel'],
  ['kick-record', { code: 'destination_not_found' }, 'No Kick channel'],
  ['twitch-start', { code: 'self_raid' }, 'cannot raid your own channel'],
  ['twitch-cancel', { code: 'unconfirmed' }, 'did not confirm the cancel'],
  ['twitch-start', { code: 'invalid_destination' }, 'Twitch channel name'],
  ['kick-record', { code: 'invalid_destination' }, 'Kick channel name'],
  ['twitch-start', { code: 'not_connected' }, 'Connect Twitch'],
  ['kick-undo', { code: 'undo_expired' }, '2 minutes and has ended'],
  ['kick-undo', { code: 'nothing_to_undo' }, 'no Kick raid to undo'],
  ['twitch-cancel', { code: 'no_pending_raid' }, 'no Twitch raid counting down'],
  ['kick-record', { code: 'no_answer' }, 'did not get an answer. Check the saved Kick raid'],
  ['status', { code: 'offline' }, 'could not reach the QIV service'],
  ['kick-record', { code: 'busy' }, 'still finishing'],
  ['kick-record', { code: 'in_progress' }, 'still being saved'],
  ['twitch-start', { code: 'twitch_unavailable' }, 'do not need to reconnect'],
  ['twitch-start', { code: 'rate_limited', retryAfterSeconds: 42 }, '10 minutes. Try again in about 42 seconds.'],
  ['twitch-start', { code: 'rate_limited', retryAfterSeconds: 300 }, 'in about 5 minutes.'],
  ['twitch-start', { code: 'rate_limited' }, 'Wait a few minutes'],
  ['twitch-start', { code: 'constructor', error: '<b>503</b>' }, 'That did not complete. Check the Raid tool'],
] as const)('%s refused with %o', (operation, body, words) => {
  expect(raidErrorMessage(operation, body)).toContain(words)
  // The same rows show that only two codes ask for a reconnect; twitch_unavailable, for one, must
  // not, as its own sentence says.
  expect(needsTwitchReconnect(body)).toBe(body.code === 'missing_scope' || body.code === 'reconnect_required')
})
