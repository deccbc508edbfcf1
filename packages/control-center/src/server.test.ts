/*
 * Tests a running center from the outside, in three roles: `center.call` speaks as the assistant
 * with its key, `center.hand` plays the audience and the platforms, and `center.ask` sends plain
 * HTTP. Each test has its own center, and most begin with `pair` to get a key. Tests about
 * deadlines move the clock instead of waiting.
 */
import { readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { UnknownRecord } from './contract.ts'
import { openTestCenter, type TestCenter } from './testing.ts'

let center: TestCenter

beforeEach(async () => {
  center = await openTestCenter()
})

afterEach(async () => {
  // Gives the real clock back before closing, also when a test failed halfway.
  vi.useRealTimers()
  await center.close()
})

/**
 * Connects one more computer and returns its key, which the calls after it use to identify
 * themselves.
 */
async function pair(): Promise<string> {
  const { code } = await center.hand({ do: 'pair' })
  return (await center.call('', '/api/bridge/pair', { code: code as string, deviceName: 'PC' })).deviceToken
}

const say = (platform: string, name: string, text: string) => center.hand({ do: 'chat', platform, name, text })
/**
 * An empty `pageToken` stands for a reader that has no place in the chat yet.
 */
const poll = (key: string, readerId: string, pageToken: string) =>
  center.call(key, 'chat/twitch/poll', { readerId, pageToken })

test('a code pairs one computer, and its key works until it is revoked', async () => {
  const { code } = await center.hand({ do: 'pair' })
  const asked = { code: code as string, deviceName: 'PC' }
  const { deviceToken: key, creatorId } = await center.call('', '/api/bridge/pair', asked)
  expect(creatorId).not.toBe('')
  // The same code a second time is refused, so one code never connects two computers.
  expect(await center.call('', '/api/bridge/pair', asked)).toMatchObject({ status: 400 })
  expect(await center.call(key, '/api/bridge/heartbeat', {})).toMatchObject({ status: 200, tavrinName: 'Tavrin' })
  await center.hand({ do: 'revoke' })
  expect(await center.call(key, '/api/bridge/heartbeat', {})).toMatchObject({
    status: 401,
    error: 'QIV Tavrin is not paired.',
  })
  // Logging out succeeds even with a key that no longer works, so a revoked computer can still
  // finish its side.
  expect(await center.call(key, 'logout', {})).toMatchObject({ status: 200 })
})

test('a browser approval is answered again, only to whoever holds its secret', async () => {
  const { requestId, secret, verificationUrl } = await center.call('', '/api/desktop-auth/start', {})
  expect(verificationUrl.startsWith(`${center.origin}/`)).toBe(true)
  const asked = { requestId, secret }
  // The assistant keeps asking with the same id and secret until somebody approves.
  expect(await center.call('', '/api/desktop-auth/status', asked)).toMatchObject({ status: 'pending' })
  await center.hand({ do: 'pair', approve: true })
  const approval = await center.call('', '/api/desktop-auth/status', asked)
  expect(approval).toMatchObject({ status: 'approved' })
  // Equal in every field: asking again repeats the approval, so an answer lost on the way does no
  // harm.
  expect(await center.call('', '/api/desktop-auth/status', asked)).toEqual(approval)
  // The request id is right here and only the secret is wrong, which is enough to get 410.
  expect(await center.call('', '/api/desktop-auth/status', { requestId, secret: 'guessed' })).toMatchObject({
    status: 410,
  })
})

test('a creator has at most five computers', async () => {
  for (let computer = 0; computer < 5; computer++) await pair()
  // A sixth code is still handed out. The limit is checked when a computer tries to use it.
  const { code } = await center.hand({ do: 'pair' })
  const refused = await center.call('', '/api/bridge/pair', { code: code as string, deviceName: 'PC' })
  expect(refused).toMatchObject({ status: 409, error: expect.stringContaining('five connected computers') })
})

test('keys and settings outlive a restart, without the key lying in the file', async () => {
  const key = await pair()
  await center.call(key, 'chat-length', { chatMaxLength: 321 })
  // Taken before the restart, to compare the feed's place on both sides of it.
  const before = await center.call(key, 'alerts', { after: 0, initialize: true })
  await center.restart()
  const file = join(center.folder, 'state.json')
  expect(await readFile(file, 'utf8')).not.toContain(key)
  // The mask drops the bits for the file type and leaves the permissions; 0o600 lets only the
  // owner read and write.
  expect((await stat(file)).mode & 0o777).toBe(0o600)
  expect((await center.call(key, '/api/bridge/heartbeat', {})).tavrinProfile.chatMaxLength).toBe(321)
  // If the count began again at a lower number, an assistant asking for what came after its old
  // cursor would miss the new events.
  expect((await center.call(key, 'alerts', { after: 0, initialize: true })).cursor).toBeGreaterThanOrEqual(
    before.cursor,
  )
})

test('a chat page starts after its token, and the token only moves when something came', async () => {
  const key = await pair()
  await say('twitch', 'Ada', 'too early')
  const quiet = await poll(key, 'here', '')
  // Even an empty page brings a token that is not empty. It marks the place from which the next
  // poll goes on.
  expect(quiet).toMatchObject({ messages: [], nextPageToken: expect.stringMatching(/./) })
  // The reader is stopped while the next line is said, yet its token still leads to that line
  // afterwards.
  await center.call(key, 'chat/twitch/stop', { readerId: 'here' })
  await say('twitch', 'Ada', 'hello')
  const page = await poll(key, 'here', quiet.nextPageToken)
  expect(page.messages.map(({ message }) => message)).toEqual(['hello'])
  // Nothing came, so the very same token is returned.
  expect(await poll(key, 'here', page.nextPageToken)).toMatchObject({ messages: [], nextPageToken: page.nextPageToken })
  // A token that the center does not know gives all that is still there, here both lines,
  // including the one from before the first poll.
  expect((await poll(key, 'here', 'from elsewhere')).messages).toHaveLength(2)
})

test('a reader that waited for the stream gets its chat from the first line', async () => {
  const key = await pair()
  const read = () => center.call(key, 'chat/youtube/poll', { readerId: 'here', pageToken: '' })
  // The stream is offline, so this poll is refused, but it is what makes the reader one that
  // waited.
  expect((await read()).status).toBe(409)
  await say('youtube', 'Ada', 'nobody is here')
  await center.hand({ do: 'platform', platform: 'youtube', live: true })
  await say('youtube', 'Ada', 'first!')
  // The token is still empty, yet the line said before this poll arrives. A reader that had not
  // waited would start after it, as in the test before. The line from offline times stays out.
  expect((await read()).messages.map(({ message }) => message)).toEqual(['first!'])
})

test('one reader holds a platform until it stops or falls silent', async () => {
  const key = await pair()
  // Only the date is replaced. Real timers keep running, which the requests over the network need.
  vi.useFakeTimers({ toFake: ['Date'] })
  expect((await poll(key, 'first', '')).status).toBe(200)
  expect(await poll(key, 'second', '')).toMatchObject({
    status: 409,
    error: expect.stringContaining('active on another'),
  })
  // After 31 seconds without a poll the first reader has lost its hold, although it never said
  // that it stopped.
  vi.setSystemTime(Date.now() + 31_000)
  expect((await poll(key, 'second', '')).status).toBe(200)
  // Stopping frees the platform at once, with no need to move the clock.
  await center.call(key, 'chat/twitch/stop', { readerId: 'second' })
  expect((await poll(key, 'first', '')).status).toBe(200)
})

test('whoever takes over a chat goes on where the last reader stopped, whatever it had read before', async () => {
  const key = await pair()
  // Polls once and keeps only what these checks compare: the texts read and the token to go on
  // with.
  const words = async (reader: string, token: string) => {
    const { messages, nextPageToken } = await poll(key, reader, token)
    return { read: messages.map(({ message }) => message), token: nextPageToken }
  }
  const stop = (readerId: string) => center.call(key, 'chat/twitch/stop', { readerId })
  const before = await words('second', '')
  await stop('second')
  const { token } = await words('first', '')
  // The second reader's token is still good, but the first one holds the platform now.
  expect((await poll(key, 'second', before.token)).status).toBe(409)
  await say('twitch', 'Ada', 'read by the first')
  const place = await words('first', token)
  await say('twitch', 'Ada', 'read by nobody')
  await stop('first')
  // This token is older than both lines. Still only the second line comes, because the first
  // reader had already read the other one before it stopped.
  const taken = await words('second', before.token)
  expect(taken.read).toEqual(['read by nobody'])
  expect(await words('second', taken.token)).toEqual({ read: [], token: taken.token })
  await stop('second')
  // The same the other way round: the first reader's token lies before "read by nobody", but the
  // second reader has read that line since.
  expect((await words('first', place.token)).read).toEqual([])
})

test('lines that are lost before anyone read them show in the gap version', async () => {
  const key = await pair()
  const { gapVersion } = await poll(key, 'here', '')
  for (let line = 0; line < 201; line++) await say('twitch', 'Ada', `line ${line}`)
  const page = await poll(key, 'here', '')
  expect(page.gapVersion).toBeGreaterThan(gapVersion)
  // A page holds at most 100 lines here, so the rest needs a second poll.
  expect(page.messages).toHaveLength(100)
  expect((await poll(key, 'here', page.nextPageToken)).messages.at(-1)!.message).toBe('line 200')
})

// Each row gives a platform, the changes made to it, and the status and sentence that a poll then
// gets. An empty change leaves the platform as the center starts it.
test.each([
  ['youtube', {}, 409, 'No active YouTube livestream was found.'],
  ['youtube', { live: true, chat: 'ended' }, 409, 'YouTube live chat has ended.'],
  ['rumble', {}, 409, 'Rumble is not live.'],
  ['kick', { authorization: 'revoked' }, 401, 'Kick authorization was revoked. Reconnect Kick.'],
] as const)('%s chat with %j answers %i', async (platform, state, status, error) => {
  const key = await pair()
  await center.hand({ do: 'platform', platform, ...state })
  expect(await center.call(key, `chat/${platform}/poll`, { readerId: 'here', pageToken: '' })).toMatchObject({
    status,
    error,
  })
  // The hand is told the same reason when it writes a line there, so whoever plays the audience
  // learns why nobody reads it.
  expect(await say(platform, 'Ada', 'Hello?')).toMatchObject({ unread: error })
})

test('an event reaches the alert feed and the support counters once each', async () => {
  const key = await pair()
  // Fixes the place in the feed from which the test counts.
  const { cursor } = await center.call(key, 'alerts', { after: 0, initialize: true })
  await center.hand({ do: 'event', platform: 'tiktok', kind: 'gift', name: 'Ada', gift: 'Rose', count: 5, coins: 2 })
  const feed = await center.call(key, 'alerts', { after: cursor, initialize: false })
  // `giftCoins` is the price of one gift, while `support` counts them all: 5 roses at 2 coins make
  // 10.
  expect(feed.events).toMatchObject([{ title: 'Ada sent 5 Rose', giftCoins: 2, support: { units: 5, coins: 10 } }])
  expect((await center.call(key, 'alerts', { after: feed.cursor, initialize: false })).events).toEqual([])
  // Asks from the first cursor again. Reading the alerts has not used the event up for the
  // counters.
  const support = await center.call(key, 'support-events', { asyncRefresh: true, after: cursor, consumer: 'goal-set' })
  expect(support).toMatchObject({ consumer: 'goal-set', hasMore: false, events: [{ platform: 'tiktok' }] })
})

test('redemptions come apart for the main window and among the events for overlay pages', async () => {
  const key = await pair()
  const { cursor } = await center.call(key, 'alerts', { after: 0, initialize: true })
  await center.hand({ do: 'redeem', platform: 'twitch', reward: 'Hydrate', name: 'Ada', text: 'drink' })
  // Asking for the activity of channel points is what moves redemptions out of `events` into a
  // list of their own.
  const main = { after: cursor, initialize: false, channelPointsActivity: true, channelPointsAfter: cursor } as const
  expect(await center.call(key, 'alerts', main)).toMatchObject({
    events: [],
    channelPoints: { items: [{ viewer: 'Ada' }] },
  })
  const overlay = { after: cursor, initialize: false }
  expect((await center.call(key, 'alerts', overlay)).events).toMatchObject([
    { eventType: 'Channel Points', giftName: 'Hydrate' },
  ])
  await center.call(key, 'PUT channel-point-alerts/show-on-stream', { showOnStream: false })
  // The cursor is the same as before, so the switch also hides a redemption that had already been
  // made.
  expect((await center.call(key, 'alerts', overlay)).events).toEqual([])
})

test('a giveaway runs from entries to a claimed win', async () => {
  const key = await pair()
  vi.useFakeTimers({ toFake: ['Date'] })
  // With one win at most, the giveaway should close as soon as a prize is claimed.
  const setup = { prizeName: 'A mug', keyword: '!mug', useSavedSetup: true, maximumWins: 1 } as const
  expect((await center.call(key, 'giveaways/start', setup)).giveaway.status).toBe('collecting')
  expect(await center.call(key, 'giveaways/start', setup)).toMatchObject({ status: 409 })
  expect(await center.call(key, 'giveaways/draw', {})).toMatchObject({ status: 409, error: 'Nobody has entered yet.' })
  // Puts the reader in place first, so that the lines said next are delivered to it.
  await poll(key, 'here', '')
  // Spaces and capitals around the keyword do not matter. Ada's second try is no new entry, so her
  // last line carries no mark.
  for (const name of ['Ada', 'Ben', 'Ada']) await say('twitch', name, ' !MUG ')
  expect((await poll(key, 'here', '')).messages.map(({ giveawayEntry }) => giveawayEntry)).toEqual([
    true,
    true,
    undefined,
  ])

  const first = await center.call(key, 'giveaways/draw', {})
  // Sorted because the order on the wheel is not part of the promise.
  expect(first.wheelEntrants.toSorted()).toEqual(['Ada', 'Ben'])
  // No second draw while the first winner may still claim.
  expect(await center.call(key, 'giveaways/draw', {})).toMatchObject({ status: 409 })
  // The clock has not moved since the draw, so this claim comes before claims open and leaves the
  // draw pending.
  await center.hand({ do: 'claim' })
  expect((await center.call(key, 'giveaways/state', {})).latestDraw!.outcome).toBe('pending')
  // A minute later the time to claim is over without a valid claim.
  vi.setSystemTime(Date.now() + 60_000)
  expect((await center.call(key, 'giveaways/state', {})).latestDraw).toMatchObject({
    outcome: 'expired',
    claimedAt: null,
  })

  const second = await center.call(key, 'giveaways/draw', {})
  // The winner who let the time pass is not drawn again, which leaves the other of the two. The
  // expired draw did not count as the one allowed win either.
  expect(second.winner.displayName).not.toBe(first.winner.displayName)
  // Seven seconds after the draw claims are open and the deadline has not passed.
  vi.setSystemTime(Date.now() + 7000)
  await center.hand({ do: 'claim' })
  const state = await center.call(key, 'giveaways/state', {})
  expect(state).toMatchObject({ latestDraw: { outcome: 'claimed' }, giveaway: { status: 'closed' } })
  const { claimOpensAt, claimDeadline } = second.draws.at(-1)!
  // Claiming does not move the times that were announced with the draw.
  expect(state.latestDraw).toMatchObject({ claimOpensAt, claimDeadline })
})

test('a TikTok line that the assistant read enters a giveaway and claims it', async () => {
  const key = await pair()
  vi.useFakeTimers({ toFake: ['Date'] })
  await center.call(key, 'giveaways/start', { prizeName: 'A mug', keyword: '!mug', useSavedSetup: true })
  // Plays an assistant that read the line itself and reports it. The id is `direct:` followed by
  // one character 64 times, so each letter makes a different event.
  const read = (message: string, id: string) =>
    center.call(key, '/api/bridge/events', {
      events: [
        {
          id: `direct:${id.repeat(64)}`,
          platform: 'tiktok',
          source: 'direct-tiktok',
          authorName: 'ada',
          authorUsername: 'ada',
          message,
          occurredAt: new Date().toISOString(),
        },
      ],
    })
  expect(await read('!mug', 'a')).toMatchObject({ accepted: 1, giveawayClaims: [] })
  expect((await center.call(key, 'giveaways/draw', {})).winner.displayName).toBe('ada')
  vi.setSystemTime(Date.now() + 7000)
  // Any line of the winner claims the prize once claims are open; it need not be the keyword. The
  // answer names the event that did it.
  expect((await read('me!', 'b')).giveawayClaims).toMatchObject([
    { winner: 'ada', eventId: `direct:${'b'.repeat(64)}` },
  ])
})

test('a switch changed elsewhere is refused, and the hand switches past every refusal', async () => {
  const key = await pair()
  const { modules } = await center.call(key, 'widget-modules', {})
  // The revision says which state of the switch the caller has seen.
  const { revision } = modules.find(({ id }) => id === 'poll')!
  const asked = { id: 'poll', enabled: false, revision } as const
  expect((await center.call(key, 'widget-modules', asked)).modules.find(({ id }) => id === 'poll')!.enabled).toBe(false)
  // The first change has made this revision outdated, so repeating the very same request is
  // refused.
  expect(await center.call(key, 'widget-modules', asked)).toMatchObject({
    status: 409,
    error: expect.stringMatching(/^Module changed/),
  })
  // The hand gives no revision, and its change still goes through.
  await center.hand({ do: 'module', id: 'crowdrace', enabled: true })
  const after = (await center.call(key, '/api/bridge/heartbeat', {})).modules
  expect(after.find(({ id }) => id === 'crowdrace')!.enabled).toBe(true)
})

test('viewers join a game from chat, and its result comes as an alert', async () => {
  const key = await pair()
  const feed = () => center.call(key, 'alerts', { after: 0, initialize: false })
  await center.hand({ do: 'arcade', seconds: 1 })
  await center.hand({ do: 'crowd', lines: '!drop', count: 40 })
  expect((await feed()).arcadeRound).toMatchObject({ status: 'open', command: '!drop', entrants: 40 })
  // The spy still passes the real time through while this argument is worked out, so the clock
  // then stands ten seconds ahead, well past the one second of the round.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 10_000)
  const { arcadeRound, events } = await feed()
  vi.restoreAllMocks()
  expect(arcadeRound).toBeUndefined()
  // Of the 40 who joined, the result lists four places.
  expect(events.at(-1)!.arcadeGame).toMatchObject({ entrants: 40, placements: { length: 4 } })
})

test('the same request id is one action', async () => {
  const key = await pair()
  const asked = { slug: 'ben', requestId: 'one' }
  const first = await center.call(key, 'raid/kick/record', asked)
  expect(await center.call(key, 'raid/kick/record', asked)).toEqual(first)
  // One undo leaves nothing to undo, so the repeated request had not recorded a second raid.
  await center.call(key, 'raid/kick/undo', {})
  expect((await center.call(key, 'GET raid/status', {})).kick).toMatchObject({
    undoAvailable: false,
    destination: null,
  })
})

test('an interrupted download goes on where it ended', async () => {
  const latest = JSON.parse((await center.ask('GET', '/api/desktop/latest')).text)
  const path = new URL(latest.downloadUrl).pathname
  // Asks for the last ten bytes. With a size of 1000 the range would be 990 to 999 of 1000, since
  // counting starts at zero.
  const rest = await center.ask('GET', path, { range: `bytes=${latest.size - 10}-` })
  expect(rest.status).toBe(206)
  expect(rest.headers['content-range']).toBe(`bytes ${latest.size - 10}-${latest.size - 1}/${latest.size}`)
  await center.hand({ do: 'fault', path: '/downloads/', kind: 'short' })
  // A body that ends too early has to fail the request, not pass for a complete file.
  await expect(center.ask('GET', path)).rejects.toThrow()
})

test('faults last as often as asked', async () => {
  const key = await pair()
  // Part of a path is enough to name what goes wrong: `account` also catches the full address used
  // below.
  const fault = (asked: UnknownRecord) => center.hand({ do: 'fault', path: 'account', ...asked })
  // Uses the plain request, because some of these faults give answers that are not JSON or no
  // answer at all.
  const account = () => center.ask('POST', '/api/tavrin-device/account', { authorization: `Bearer ${key}` }, '{}')
  await fault({ kind: 'answer', status: 503, body: { error: 'no' }, times: 2 })
  // The three requests run in order, so the two faults are used up before the third.
  expect([(await account()).status, (await account()).status, (await account()).status]).toEqual([503, 503, 200])
  await fault({ kind: 'text' })
  expect((await account()).text).toMatch(/^<!doctype/)
  await fault({ kind: 'cut' })
  await expect(account()).rejects.toThrow()
  const { cursor } = await center.call(key, 'alerts', { after: 0, initialize: true })
  await center.hand({ do: 'fault', path: 'alerts', kind: 'back' })
  // This fault sends the cursor back behind the one that was asked for.
  expect((await center.call(key, 'alerts', { after: cursor, initialize: false })).cursor).toBeLessThan(cursor)
})

test('any answer field can be set, and help knows what it was told', async () => {
  const key = await pair()
  // The path begins with the name of the answer, then the fields follow with dots. `connected`,
  // its neighbour, keeps its value.
  await center.hand({ do: 'set', path: 'raid/status.twitch.hasRaidScope', value: false })
  expect((await center.call(key, 'GET raid/status', {})).twitch).toMatchObject({ connected: true, hasRaidScope: false })
  await center.hand({ do: 'set', path: 'help', value: { 'How do I raid?': 'Open the raid tool.' } })
  // Differs from the stored question in its capital letter and the missing question mark, and is
  // still recognised.
  const question = { question: 'how do I raid', audience: 'private' } as const
  expect(await center.call(key, 'help', question)).toMatchObject({ answered: true, response: 'Open the raid tool.' })
  expect(await center.call(key, 'help', { ...question, question: 'why' })).toMatchObject({ answered: false })
})

test('only this computer has a hand in here, and its log holds no keys', async () => {
  const key = await pair()
  const asked = JSON.stringify({ do: 'state' })
  const json = { 'content-type': 'application/json' }
  expect((await center.ask('POST', '/hand', { ...json, origin: 'https://elsewhere.example' }, asked)).status).toBe(403)
  // A form on a foreign page can send plain text without asking first, so the hand insists on
  // JSON.
  expect((await center.ask('POST', '/hand', { 'content-type': 'text/plain' }, asked)).status).toBe(400)
  const { status, text } = await center.ask('POST', '/hand', json, asked)
  expect(status).toBe(200)
  // The log does show the pairing, which gives the next check its meaning: the request is there,
  // the key is not.
  expect(text).toContain('/api/bridge/pair')
  expect(text).not.toContain(key)
})

test('a fundraiser lists its donations in pages, hides what donors keep to themselves, and asks for rest', async () => {
  const ask = async (path: string) => {
    const { status, headers, text } = await center.ask('GET', `/extra-life/api/${path}`)
    return { status, rest: headers['retry-after'], body: JSON.parse(text) }
  }
  // The sum is compared before and after, so the test does not depend on what the fundraiser
  // starts with.
  const { body: before } = await ask('participants/42')
  await center.hand({ do: 'donate', name: 'Ada', amount: 10, count: 120 })
  await center.hand({ do: 'donate', name: 'Shy', amount: 5, hidden: true })
  await center.hand({ do: 'donate', name: 'Late', amount: 500, promised: true })
  const { body: after } = await ask('participants/42')
  // 120 donations of 10 and one of 5 make 1205. The promised 500 are not counted yet.
  expect(after.sumDonations - before.sumDonations).toBe(1205)
  const page = (offset: number) => ask(`1.6/participants/42/donations?limit=100&offset=${offset}`)
  const [first, second] = [await page(0), await page(100)]
  // The promised donation is listed all the same: 120 + 1 + 1 = 122, split into 100 and 22.
  expect([first.body.length, second.body.length]).toEqual([100, 22])
  // The newest comes first, so Late leads and Shy follows.
  expect(first.body[0]).toMatchObject({ displayName: 'Late', isFulfilled: false })
  // The field is left out altogether for a hidden donor, not sent empty.
  expect(first.body[1]).not.toHaveProperty('displayName')
  await center.hand({ do: 'fundraiser', restSeconds: 3600 })
  // The rest still to wait shrinks while the test runs, so any value from 3500 to 3699 passes, and
  // not 3600 alone.
  expect(await ask('participants/42')).toMatchObject({ status: 429, rest: expect.stringMatching(/^3[56]\d\d$/) })
})
