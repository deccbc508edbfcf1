/*
 * Drives the pages of a running center over HTTP as a browser would: a GET shows a page, and a
 * POST to /page/ with an action's name changes something. Before each test a center is opened and
 * Robin signs in, and the shared `cookie` carries that session into `open` and `act`. A test that
 * wants to come as a stranger empties the cookie first.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestCenter, type TestCenter } from '../testing.ts'

let center: TestCenter
let cookie = ''

beforeEach(async () => {
  center = await openTestCenter()
  const signedIn = await act('sign-in', { name: 'Robin' })
  // Only the name and value go back to the server, so everything from the first semicolon on, such
  // as Path and Expires, is cut off.
  cookie = String(signedIn.headers['set-cookie']).split(';')[0]!
})

afterEach(() => center.close())

/**
 * Sends the center's own origin, without which the action would be refused. `headers` is spread
 * last, so that a test can put another origin in its place.
 */
function act(action: string, fields: object, headers: Record<string, string> = {}) {
  return center.ask('POST', `/page/${action}`, { cookie, origin: center.origin, ...headers }, JSON.stringify(fields))
}

const open = (path: string) => center.ask('GET', path, { cookie })

// The assistant finds these by their ids, to show one task alone or to bring a control into view.
test.each([
  ['incomingRaidSettings', 'saveAlertSettings', 'areaIntroduction', 'runSimulation'],
  ['giveawayPrizeName', 'pointSave', 'bonusWheel', 'rewardSave'],
  ['saveTavrin', 'saveMemory', 'saveDialect', 'chatMaxLength'],
  ['twitchConnectionStatus', 'refreshTwitch', 'refreshKick', 'refreshYouTube', 'rumbleKey', 'refreshTikTok'],
  ['chatReaderToggle', 'twitchReaderToggle', 'kickReaderToggle', 'tiktokReaderToggle'],
])('the dashboard offers %s and its companions', async (...ids) => {
  const { status, text } = await open('/dashboard/creators')
  expect(status).toBe(200)
  // Splitting gives two pieces exactly when the id occurs once. One piece would mean that it is
  // missing, three that it is there twice.
  for (const id of ids) expect(text.split(`id="${id}"`)).toHaveLength(2)
})

test('without a session, pages ask for a sign-in and then lead back', async () => {
  cookie = ''
  const { status, headers } = await open('/account')
  expect([status, headers.location]).toEqual([303, '/signin?next=%2Faccount'])
  // An address that begins with two slashes leads to another host, so the sign-in page falls back
  // to the dashboard.
  expect((await open('/signin?next=//elsewhere.example')).text).toContain('data-next="/dashboard/creators"')
  // Action names are looked up before the session, so 401 also shows that `unlink` exists. An
  // unknown name would give 404.
  expect((await act('unlink', { platform: 'twitch' })).status).toBe(401)
  // The assistant opens these in any browser.
  for (const path of ['/terms', '/community', '/club']) expect((await open(path)).status).toBe(200)
})

test('viewers write to the creator whose computer was connected last', async () => {
  cookie = ''
  // The new session is not stored in `cookie`, so /hand is opened without one. That Mara is
  // selected comes from her pairing, not from a sign-in.
  await act('sign-in', { name: 'Mara' })
  const { code } = await center.hand({ do: 'pair', creator: 'Mara' })
  await center.call('', '/api/bridge/pair', { code: code as string, deviceName: 'PC' })
  expect((await open('/hand')).text).toMatch(/<option value="[^"]+" selected>Mara</)
})

test('a page of somebody else changes nothing here', async () => {
  const asked = { platform: 'twitch' }
  expect((await act('unlink', asked, { origin: 'https://elsewhere.example' })).status).toBe(403)
  // The same port under the computer's other name also counts as the center's own origin.
  const byName = { origin: center.origin.replace('127.0.0.1', 'localhost') }
  expect((await act('unlink', asked, byName)).status).toBe(200)
})

test('names of people are never markup', async () => {
  // The markup goes in through an action and comes out on another page, so the test covers the
  // whole way from saving to showing.
  await act('identity', { name: '<b>Robin</b>' })
  const { text } = await open('/dashboard/creators')
  expect(text).toContain('&lt;b&gt;Robin')
  expect(text).not.toContain('<b>')
})

test('what is saved on a page reaches the assistant at its next check-in', async () => {
  const { code } = await center.hand({ do: 'pair' })
  const paired = await center.call('', '/api/bridge/pair', { code: code as string, deviceName: 'PC' })
  // The two values travel differently: the name stands at the top of the check-in's answer, the
  // personality inside `tavrinProfile`.
  await act('personality', { tavrinName: 'Bob', personality: 'Dry', wakePhrase: '' })
  const checkIn = await center.call(paired.deviceToken, '/api/bridge/heartbeat', {})
  expect(checkIn).toMatchObject({ tavrinName: 'Bob', tavrinProfile: { personality: 'Dry' } })
})

test('only administrators reach what is theirs', async () => {
  const message = { title: 'Hello', body: 'Everyone', tone: 'info' }
  expect((await act('service-message', message)).status).toBe(403)
  // Sets one field of the account answer. The session stays the same, so the role is looked up at
  // each action and not fixed at sign-in.
  await center.hand({ do: 'set', path: 'account.serviceAdministratorRole', value: 'owner' })
  expect((await act('service-message', message)).status).toBe(200)
})
