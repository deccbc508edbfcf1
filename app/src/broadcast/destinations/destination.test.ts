/*
 * Covers the path of a destination from what was typed to what is sent: one form for the server,
 * the checks on the key, the address that is dialled, and the application and play path that are
 * published. The later tests cover the platforms, how one is recognised and what Kick demands.
 * Most cases are tables, and refusals are matched by a part of their sentence.
 */
import { expect, test } from 'vitest'
import { defaultBroadcastVideoSettings } from '../encoding/video-settings.ts'
import {
  broadcastBandwidthTest,
  broadcastConnectionUrl,
  serverHoldsKey,
  validateBroadcastDestination,
} from './destination.ts'
import { broadcastIngestPlan } from './ingest-plan.ts'
import {
  broadcastPlatformDestinationIssue,
  broadcastPlatforms,
  savedBroadcastPlatform,
  TWITCH_LEGACY_RTMP_SERVER,
  TWITCH_RTMPS_SERVER,
  validateBroadcastPlatformProfiles,
} from './platforms.ts'

const key = 'secret-key'

test('a server is kept in one form, and whatever could hide a secret in it is refused', () => {
  // Only the slash at the end goes. The host keeps its capitals, because URL parsing lowercases
  // hosts only for schemes it knows, such as https.
  expect(validateBroadcastDestination({ server: 'rtmp://Live.Example/app/', key })).toEqual({
    server: 'rtmp://Live.Example/app',
    key,
  })
  // The row with `é` is short enough as typed, but each letter becomes six characters when
  // escaped, about 6,000 in all, so it fails the second length check. The bare `?` is found only
  // in the raw text, since a parsed address reports an empty query for it.
  const refused: [string, unknown][] = [
    ['Enter a stream server and stream key.', { server: 'rtmp://h/app', key: 'two\nlines' }],
    ['Enter a stream server and stream key.', { server: 'rtmp://h/app', key: '' }],
    ['Enter a stream server and stream key.', { server: `rtmp://h/${'é'.repeat(1000)}`, key }],
    ['Enter a valid RTMP or RTMPS stream server.', { server: 'live.example', key }],
    ['without credentials', { server: 'file:///etc/passwd', key }],
    ['without credentials', { server: 'rtmp://user:pass@h/app', key }],
    ['without credentials', { server: 'rtmp://h/app?token=1', key }],
    ['without credentials', { server: 'rtmp://h/app?', key }],
    ['without credentials', { server: 'rtmp://h/app/#', key }],
  ]
  for (const [sentence, value] of refused) expect(() => validateBroadcastDestination(value)).toThrow(sentence)
})

test.each([
  ['rtmp://h/app/secret-key', 'secret-key?bandwidthtest=true', true],
  ['rtmp://h/secret-key', 'secret-key', true],
  ['rtmp://h/app/secret-key', 'secret-key#1', true],
  ['rtmp://h/app/secret%23key', 'secret#key', true],
  ['rtmp://h/app/schl%C3%BCssel', 'schlüssel', true],
  ['rtmp://h/app/my-secret-key', 'secret-key', false],
  ['rtmp://h/live', 'live', false],
])('whether %s holds the key %s as well: %s', (server, streamKey, holds) => {
  // The key counts when it is the whole end of the path after a slash, so `my-secret-key` doesn't
  // match. `live` is let through because it is the entire path and a plain short word;
  // `secret-key` in the same place has a hyphen and is not.
  expect(serverHoldsKey({ server, key: streamKey })).toBe(holds)
})

test('an output that was saved with the open Twitch address is dialled at the secure one', () => {
  expect(broadcastConnectionUrl({ server: TWITCH_LEGACY_RTMP_SERVER, key })).toBe(`${TWITCH_RTMPS_SERVER}/${key}`)
  expect(broadcastConnectionUrl({ server: 'rtmp://h/app', key })).toBe(`rtmp://h/app/${key}`)
})

test.each([
  ['rtmp://h/app', key, { app: 'app', tcUrl: 'rtmp://h:1935/app', playpath: key }],
  ['rtmps://h/app/instance', key, { app: 'app/instance', tcUrl: 'rtmps://h:443/app/instance', playpath: key }],
  ['rtmp://[::1]:99/app', key, { host: '::1', port: 99, tcUrl: 'rtmp://[::1]:99/app' }],
  ['rtmp://h/app', 'film.mp4', { playpath: 'mp4:film.mp4' }],
  ['rtmp://h/app', 'film.flv', { playpath: 'film' }],
  ['rtmp://h/a/b', 'x/y', { app: 'a/b', playpath: 'x/y' }],
  ['rtmp://h/app', 'k?bandwidthtest=true', { playpath: 'k?bandwidthtest=true' }],
])('%s with %s is published as the platform expects it', (server, streamKey, plan) => {
  // Each row names only the fields it is about; the others aren't compared. Where the server has
  // no port, the address gets 1935 for rtmp and 443 for rtmps.
  expect(broadcastIngestPlan({ server, key: streamKey })).toMatchObject(plan)
})

test('no part of a key ever gets into the application, which others can read', () => {
  // With a one-part application, a key with a slash is refused, while `a/b` with `x/y` passes in
  // the table above.
  for (const server of ['rtmp://h', 'rtmp://h/', 'rtmp://h/app']) {
    expect(() => broadcastIngestPlan({ server, key: server.endsWith('app') ? 'head/tail' : key })).toThrow(
      'Add the application path',
    )
  }
  expect(() => broadcastIngestPlan({ server: 'rtmp://h/app', key: 'k?slist=1' })).toThrow('not supported')
})

test('only the key can ask for a bandwidth test', () => {
  const asks = (streamKey: string) => broadcastBandwidthTest({ server: 'rtmp://h/app', key: streamKey })
  expect([asks('k?bandwidthtest=true'), asks('k?bandwidthtest=false'), asks('k')]).toEqual([true, false, false])
})

test('a platform is known by what was saved, or by its exact server', () => {
  // What was saved wins over the address: the last row stays Kick on a Twitch server. Without it
  // only an exact server counts, so a host that merely contains "kick" is custom.
  const cases: [unknown, string, string][] = [
    [undefined, `${TWITCH_RTMPS_SERVER}/`, 'twitch'],
    [undefined, `${TWITCH_LEGACY_RTMP_SERVER}/`, 'twitch'],
    [undefined, 'rtmps://kick-for-my-account/app', 'custom'],
    ['kick', TWITCH_RTMPS_SERVER, 'kick'],
  ]
  for (const [platform, server, id] of cases) expect(savedBroadcastPlatform(platform, server)).toBe(id)
  // Null is refused although undefined is not: undefined means that no platform was saved.
  for (const odd of ['vimeo', null, 3])
    expect(() => savedBroadcastPlatform(odd, '')).toThrow('supported stream platform')
  // A preset's server must already be in the one form, or saving it would change it.
  for (const { server } of broadcastPlatforms.filter((preset) => preset.server)) {
    expect(validateBroadcastDestination({ server, key }).server).toBe(server)
  }
})

test('what Kick would refuse is said before anything starts', () => {
  const settings = (landscapeKbps: number) => ({ ...defaultBroadcastVideoSettings(), landscapeKbps })
  const start = (canvas: 'landscape' | 'portrait', kbps: number, server = 'rtmps://h/app') =>
    validateBroadcastPlatformProfiles([{ platform: 'kick', canvas, destination: { server } }], settings(kbps))
  // Both limits are themselves allowed; the next line tries values outside them.
  for (const kbps of [1000, 8000]) expect(() => start('landscape', kbps)).not.toThrow()
  for (const kbps of [500, 8001]) expect(() => start('landscape', kbps)).toThrow('1,000–8,000 Kbps')
  expect(() => start('portrait', 6000)).toThrow('landscape canvas')
  expect(() => start('landscape', 6000, 'rtmps://h:443/')).toThrow('missing its /app path')
  // A profile without a platform isn't held to Kick's limits, neither for the canvas nor for the
  // rate.
  expect(() => validateBroadcastPlatformProfiles([{ canvas: 'portrait' }], settings(50_000))).not.toThrow()
  expect(broadcastPlatformDestinationIssue('kick', 'no address')).toBeNull()
})
