/*
 * Runs the alerts as a whole, from rows in a fake service to what `/events` answers to a browser
 * source. Each test gets a fresh computer paired with "ann"; it adds rows or changes settings,
 * then asks as one or more sources with cursors of their own. `performance.now` is moved ahead
 * where the service has to be asked anew, because questions close together share one answer.
 * Several tests also read the reliability activity, which tells why an alert was skipped or what
 * it lacked.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { refuse } from '../../../base/account/main/fake-account.ts'
import { MODULE_IDS } from '../../../base/core/service-contract.ts'
import { reliabilityBridge } from '../../reliability-center/bridge.ts'
import { alertIsFresh } from '../alert-freshness.ts'
import { alertsBridge } from '../bridge.ts'
import type { LocalAlertConfig } from '../local-alert-config.ts'
import { createFakeAlerts, type FakeAlerts } from './fake-alerts.ts'

/**
 * The fake service hands out rows whose id is above the cursor, so `id` is also the place in the
 * feed. The time is that of the call, which makes the row fresh.
 */
const follow = (id: number, name = 'Ada') => ({
  id,
  platform: 'Twitch',
  eventType: 'Follow',
  title: `${name} followed`,
  createdAt: new Date().toISOString(),
})

/**
 * A test that starts the app anew puts the new one here. Both use the same folder, so the one
 * `dispose` below removes it.
 */
let fake: FakeAlerts
beforeEach(async () => {
  fake = await createFakeAlerts()
})
afterEach(() => {
  // Clocks that a test left mocked would otherwise carry over into the next one.
  vi.restoreAllMocks()
  return fake.dispose()
})

/** Saves the creator's configuration, with a playable file for each asset but "gone". */
async function configure(config: Partial<LocalAlertConfig>): Promise<void> {
  const { core, alerts } = fake
  const { config: path, assets } = alerts.store.folders()
  // Repeated follows pass unless `config` says otherwise, as it is spread last. Most tests let the
  // same viewer follow several times.
  await core.files.write(path, { followRepeatWindow: 'always', ...config })
  await mkdir(assets, { recursive: true })
  // The asset "gone" stays in the list without a file, which is how a test gets media that is
  // configured but missing.
  for (const { id, fileName } of config.assets ?? []) if (id !== 'gone') await writeFile(join(assets, fileName), id)
}

const asset = (id: string, fileName: string, kind: 'sound' | 'visual' = 'sound') => ({
  id,
  fileName,
  kind,
  name: id,
  mimeType: '',
})
/**
 * The volume is 0 on purpose: it must reach the source as 0 and not be taken for a missing value.
 */
const followRule = {
  id: 'general-follow',
  platform: 'all',
  eventType: 'follow',
  detail: '',
  volume: 0,
  durationSeconds: 8,
}

describe('a test alert', () => {
  test('reaches every browser source once, without asking the service', async () => {
    const { core, questions } = fake
    await core.ask(alertsBridge.testAlert, { platform: 'kick', eventType: 'raid' })
    const [landscape, portrait] = await Promise.all([fake.events({ after: 7 }), fake.events()])
    // With a test alert waiting, the answer doesn't wait for the service, so the source's place of
    // 7 comes back unchanged. Tests are counted apart, and `testAfter` alone moves to 1.
    expect(landscape).toMatchObject({ providerRead: false, nextAfter: 7, testAfter: 1 })
    for (const { events } of [landscape, portrait]) expect(events).toMatchObject([{ title: 'Incoming raid!' }])
    expect(questions).toEqual([])
    expect((await fake.events({ testAfter: 1 })).events).toEqual([])
  })

  test('shows while the service is down', async () => {
    const { core, service } = fake
    service.alerts = () => {
      // The test alert is queued while the question to the service is already under way, and then
      // that question fails. The same answer must still bring it.
      void core.ask(alertsBridge.testAlert)
      return refuse(503)()
    }
    const { events, ...cursors } = await fake.events({ after: 3 })
    expect(events).toMatchObject([{ eventType: 'follow' }])
    expect(cursors).toMatchObject({ providerRead: false, nextAfter: 3, testAfter: 1 })
  })
})

test('a source that opens later hears that the control center silenced the alerts, and when it ended that', async () => {
  const { rows } = fake
  const control = (id: number, eventType: string) => ({ ...follow(id), platform: 'QIV Control', eventType })
  const mutedAfter = async (seconds: number) => {
    // The clock adds up: each call reads the time that the last one set. The steps below stand at
    // 0, 1, 2, 62 and 122 seconds.
    vi.spyOn(performance, 'now').mockReturnValue(performance.now() + seconds * 1000)
    return (await fake.events({ initialize: 1 }, Date.now())).muted
  }
  expect(await mutedAfter(0)).toBe(false)
  // The later row counts, so an Unmute followed by a Mute leaves the alerts silent.
  rows.push(control(5, 'Unmute'), control(6, 'Mute'))
  expect([await mutedAfter(1), await mutedAfter(1), await mutedAfter(60)]).toEqual([true, true, true])
  // The follows take the ids 7 to 126, so the Unmute lies beyond the first 100 rows after the
  // Mute. One page of the feed wouldn't reach it.
  rows.push(...Array.from({ length: 120 }, (_, place) => follow(7 + place)), control(200, 'Unmute'))
  expect(await mutedAfter(60)).toBe(false)
})

test('alerts stay silent when the app is started anew, until the control center gives them their sound back', async () => {
  const control = (id: number, eventType: string) => ({ ...follow(id), platform: 'QIV Control', eventType })
  const restarted = async () => {
    // The new app takes over the files, the folder and the rows of the old one, but nothing that
    // was held in memory.
    fake = await createFakeAlerts(fake)
    return (await fake.events({ after: 5 })).muted
  }
  await fake.events({ initialize: 1 })
  fake.rows.push(control(5, 'Mute'))
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 1000)
  expect((await fake.events()).muted).toBe(true)
  // The source asks from 5, the Mute's own place, so that row isn't news to it. A second start
  // shows that the first one didn't use up what was saved.
  expect([await restarted(), await restarted()]).toEqual([true, true])
  fake.rows.push(control(6, 'Unmute'), follow(7))
  expect([await restarted(), await restarted()]).toEqual([false, false])
})

test('each browser source gets each alert once, from one question to the service', async () => {
  const { rows, questions } = fake
  rows.push(follow(5))
  const first = await fake.events({ initialize: 1 })
  expect(first).toMatchObject({ events: [], nextAfter: 5, providerRead: true })
  rows.push(follow(6), follow(7, 'Ben'))
  const later = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 1000)
  const asked = questions.length
  // Three sources at different places ask at the same moment. The one at 5 is due both rows, the
  // one at 6 only Ben's, and the one at 7 none, yet all end at 7.
  const sources = await Promise.all([5, 6, 7].map((after) => fake.events({ after })))
  later.mockRestore()
  expect(questions).toHaveLength(asked + 1)
  expect(sources.map(({ events }) => events.map(({ id }) => id))).toEqual([[6, 7], [7], []])
  expect(sources.map(({ nextAfter }) => nextAfter)).toEqual([7, 7, 7])
})

test('a position that somebody makes up silences no other source, and many of them cost the service little', async () => {
  const { rows, questions } = fake
  rows.push(follow(5))
  // Nothing is ever numbered this high. Were the place shared, row 6 would lie behind it for each
  // source.
  await fake.events({ after: Number.MAX_SAFE_INTEGER - 1 })
  rows.push(follow(6))
  const later = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 1000)
  expect((await fake.events({ after: 5 })).events).toMatchObject([{ id: 6 }])
  const asked = questions.length
  // Fifty places from 0 to 2.45, most of them fractions. Together they may cause one question at
  // most.
  await Promise.all(Array.from({ length: 50 }, (_, after) => fake.events({ after: after / 20 })))
  later.mockRestore()
  expect(questions.length - asked).toBeLessThanOrEqual(1)
})

test('an alert is news also on a computer whose clock is wrong', async () => {
  const { core, rows } = fake
  const behind = 600_000
  // The service's clock is ten minutes behind this computer's. Row 5 happened a second ago there,
  // which reads as 601 seconds ago here. Moved to this computer's time it is a second old and
  // fresh, while Ben's, two minutes old, stays too old.
  core.serviceClock.hear(new Date(Date.now() - behind).toUTCString())
  const happened = (ago: number) => ({ createdAt: new Date(Date.now() - behind - ago).toISOString() })
  rows.push({ ...follow(5), ...happened(1000) }, { ...follow(6, 'Ben'), ...happened(120_000) })
  const { events } = await fake.events({ after: 1 })
  expect(events.map((event) => alertIsFresh(event))).toEqual([true, false])
})

test('a service that says everything five times, and again with the next answer, plays it once', async () => {
  const { core, service } = fake
  // The cursor of 3 lies behind the row's own id of 6. A source that went back to it would be
  // given the same follow with the next answer.
  const said = { events: Array.from({ length: 5 }, () => follow(6)), cursor: 3 }
  service.alerts = () => said
  const sourceReads: unknown[] = []
  const windowReads: unknown[] = []
  // The browser source and the main window keep places of their own, and the repeated row must not
  // get through to either twice.
  let [nextAfter, cursor] = [5, 5]
  for (const turn of [1, 2, 3]) {
    const later = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + turn * 1000)
    const source = await fake.events({ after: nextAfter })
    const window = await core.ask(alertsBridge.pollAlerts, cursor, false)
    later.mockRestore()
    nextAfter = source.nextAfter
    cursor = window.cursor
    sourceReads.push(source.events.length)
    windowReads.push(window.events.length)
  }
  expect([sourceReads, windowReads]).toEqual([
    [1, 0, 0],
    [1, 0, 0],
  ])
})

test.each([1e300, Number.MAX_SAFE_INTEGER, -5, '900', null])(
  'goes on after an answer that names %j as its place',
  async (cursor) => {
    const { rows, answer } = fake
    // The fake spreads `answer` over its own result, so this replaces the right cursor until it is
    // deleted below. Had the source been sent to 1e300, no later row could lie above its place.
    answer.cursor = cursor
    const { nextAfter } = await fake.events({ after: 5 })
    delete answer.cursor
    rows.push(follow(6))
    const later = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 1000)
    expect((await fake.events({ after: nextAfter })).events).toHaveLength(1)
    later.mockRestore()
  },
)

test.each([undefined, null, 'order-7', 'Infinity', Number.MAX_SAFE_INTEGER, 1e15])(
  'a row whose number is %j doesn’t play over and over in place of the others',
  async (id) => {
    const { answer } = fake
    // Both rows come with each answer, whatever place was asked for. Ben's is the only one with a
    // usable number. If 1e15 were taken for a place, the source would stand beyond his 6 and miss
    // him.
    answer.events = [{ ...follow(0), id }, follow(6, 'Ben')]
    let after = 5
    const played: unknown[] = []
    for (const turn of [1, 2, 3]) {
      const later = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + turn * 1000)
      const { events, nextAfter } = await fake.events({ after })
      later.mockRestore()
      played.push(events.map(({ title }) => title))
      after = nextAfter
    }
    expect(played).toEqual([['Ben followed'], [], []])
  },
)

test('a source that opens after a long pause begins with the present', async () => {
  const { rows } = fake
  rows.push(follow(5))
  await fake.events({ initialize: 1 })
  rows.push(...Array.from({ length: 150 }, (_, place) => follow(6 + place, `Viewer ${place}`)))
  const later = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 3_600_000)
  const { nextAfter } = await fake.events({ initialize: 1 })
  later.mockRestore()
  // The rows end at 155. Reading on from 5 by one page of 100 would have left the source at 105,
  // with old follows still to come.
  expect(nextAfter).toBe(155)
})

test('what happens while a source waits for its first answer is news to it, and what was before is not', async () => {
  const { answer, alerts, service } = fake
  const opened = Date.now() - 1000
  const noticed = [{ title: 'Lion gift observed', createdAt: new Date(opened - 5000).toISOString() }]
  // A negative place means that the source has none yet and gets no notices, only the present end
  // of the list.
  const events = (after: number) => (after < 0 ? [] : noticed.slice(after))
  alerts.provideTikTok({
    notices: (_, after) => ({ events: events(after), cursor: noticed.length }),
    gifts: async () => [],
  })
  const working = service.alerts!
  service.alerts = refuse(503)
  expect(await fake.events({ initialize: 1 }, opened)).toMatchObject({ events: [], providerRead: false })
  const earlier = { ...follow(5), createdAt: new Date(opened - 5000).toISOString() }
  Object.assign(answer, { recentEvents: [earlier, follow(6, 'Ben')], cursor: 6 })
  service.alerts = (asked, key) => {
    // The rose is noticed while the service is still being asked, after the source opened and
    // before it has its first answer.
    noticed.push({ title: 'Rose gift observed', createdAt: new Date().toISOString() })
    return working(asked, key)
  }
  // Bound before the spy is set, as the mock would otherwise call itself. The clock keeps running,
  // one second ahead.
  const now = performance.now.bind(performance)
  const later = vi.spyOn(performance, 'now').mockImplementation(() => now() + 1000)
  const first = await fake.events({ initialize: 1, directAfter: -1 }, opened)
  later.mockRestore()
  // The lion and the follow with id 5 are five seconds older than the opening and stay away. The
  // rose and Ben's follow came after it, although the first attempt had failed in between.
  expect(first).toMatchObject({ events: [{ title: 'Rose gift observed' }, { id: 6 }], nextAfter: 6, directAfter: 2 })
})

test('an alert that played isn’t shown again by a source that loads anew, whatever the clocks say', async () => {
  const { rows } = fake
  // Judged by its time alone, this follow would seem to come after a source that opens within the
  // next four seconds. The other one has no time at all.
  const ahead = { createdAt: new Date(Date.now() + 4000).toISOString() }
  const { nextAfter } = await fake.events({ initialize: 1 })
  rows.push({ ...follow(5), ...ahead }, { ...follow(6, 'Ben'), createdAt: '' })
  const later = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 1000)
  expect((await fake.events({ after: nextAfter })).events).toHaveLength(2)
  // Five milliseconds on from the mocked time, so the second source opens right after both alerts
  // were given out.
  later.mockReturnValue(performance.now() + 5)
  expect((await fake.events({ initialize: 1 }, Date.now())).events).toEqual([])
  later.mockRestore()
})

test('nothing plays again for a source that opens once the computer’s clock was set back', async () => {
  const { core, rows } = fake
  const { nextAfter } = await fake.events({ initialize: 1 })
  rows.push(follow(5))
  await core.ask(alertsBridge.testAlert)
  const now = performance.now.bind(performance)
  // Counted from the real clock each time, so 10,000 replaces the 1,000 before it and isn't added
  // to it.
  const pass = (ms: number) => vi.spyOn(performance, 'now').mockImplementation(() => now() + ms)
  pass(1000)
  expect((await fake.events({ after: nextAfter, testAfter: 1 })).events).toMatchObject([{ id: 5 }])
  // From here on the wall clock stands an hour back, which makes all that has happened look as if
  // it lay ahead of a source that opens now.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() - 3_600_000)
  const opens = async () => (await fake.events({ initialize: 1 }, Date.now())).events.map(({ title }) => title)
  pass(10_000)
  await fake.events({ after: 5, testAfter: 1 })
  // The follow was handed to a source and doesn't return. The test alert wasn't among what that
  // source got, as it named `testAfter: 1`; it still comes at ten seconds and is gone at forty.
  expect(await opens()).toEqual(['New follower!'])
  pass(40_000)
  expect(await opens()).toEqual([])
})

test('a source that was there before the assistant gets what it missed', async () => {
  const { rows } = fake
  rows.push(follow(5), follow(6, 'Ben'))
  await fake.events({ initialize: 1 })
  // The first source began at 6, the end of the feed. One that brings an earlier place of its own
  // must still get both rows after it.
  const { events, nextAfter } = await fake.events({ after: 4 })
  expect([events.map(({ id }) => id), nextAfter]).toEqual([[5, 6], 6])
})

test('the next creator’s alerts are numbered anew, and a source that was open gets them from their sign-in on', async () => {
  const { core, account, rows } = fake
  // Ann's feed is at 5000 while Ben's begins at 11. Held against the old place, his follow with id
  // 12 would never be news.
  rows.push(follow(5000))
  const { nextAfter, creator } = await fake.events({ initialize: 1 })
  await core.settings.replace({ ...core.settings.saved!, creatorId: 'ben' })
  rows.splice(0, 1, follow(11))
  await account.changed.tell({ from: 'ann', to: 'ben' })
  await fake.events({ initialize: 1 })
  rows.push(follow(12, 'Ben'))
  const later = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 1000)
  // The source sends back the `creator` it was told, which shows that its place belongs to another
  // feed. It gets 12 but not 11, which was there at the sign-in.
  const next = await fake.events({ after: nextAfter, creator })
  later.mockRestore()
  expect(next).toMatchObject({ events: [{ id: 12 }], nextAfter: 12 })
  expect(next.creator).not.toBe(creator)
})

test('an order that a shop reports twice plays once, and the second report’s trail says why it doesn’t', async () => {
  const { rows, core, service } = fake
  // Two rows with different ids but one `orderId`: the feed's numbering alone can't tell that they
  // are the same purchase.
  const order = { platform: 'shopify', eventType: 'purchase', title: 'Ada bought a mug', orderId: '7' }
  rows.push({ ...order, id: 5 }, { ...order, id: 6 })
  expect((await fake.events()).events).toMatchObject([{ id: 5 }])
  // The service calls row 6 delivered, but the trail kept on this computer knows that it was
  // skipped, and that is what the page shows.
  service['reliability-activity'] = () => ({ activity: [{ ...order, id: '6', state: 'delivered' }] })
  const { activity } = await core.ask(reliabilityBridge.reliabilityActivity)
  expect(activity.find(({ id }) => id === 'alert-6')).toMatchObject({
    state: 'skipped',
    deliveries: [{ detail: 'The shop had reported this order before.' }],
  })
})

test('an order that was celebrated isn’t again after a new start', async () => {
  const order = { platform: 'shopify', eventType: 'purchase', title: 'Ada bought a mug', orderId: '7' }
  fake.rows.push({ ...order, id: 5 })
  expect((await fake.events()).events).toHaveLength(1)
  // The file may be written after the answer has gone out, so the test waits until it is there.
  const saved = await vi.waitFor(() => [...fake.core.files.texts].find(([path]) => path.endsWith('seen-orders.json'))!)
  // Started without the old app, so it has a folder of its own, and the one file copied next is
  // all that it can know the order from.
  const next = await createFakeAlerts()
  await next.core.files.write(next.alerts.store.folders().seenOrders, JSON.parse(saved[1]))
  next.rows.push({ ...order, id: 6 }, { ...order, id: 7, orderId: '8' })
  expect((await next.events()).events).toMatchObject([{ id: 7 }])
  // `afterEach` disposes only of `fake`, so this second computer's folder has to go here.
  await next.dispose()
})

test('blocked words stay off the card, and whoever brings them is thanked without their name', async () => {
  const { account, alerts, rows } = fake
  // A notice's message is a sentence about the viewer, so a blocked name in it is replaced. A
  // message that a viewer wrote, as with the cheers below, is dropped whole.
  const notice = { ...follow(4), source: 'direct-tiktok', message: 'Badword followed the host' }
  alerts.provideTikTok({
    notices: (_, after) => ({ events: after < 0 ? [] : [notice], cursor: 0 }),
    gifts: async () => [],
  })
  rows.push(
    { ...follow(5), title: 'ХxBádwordxX followed', senderName: 'ХxBádwordxX' },
    { ...follow(6), eventType: 'Cheer', title: 'Ada cheered 100 Bits!', message: 'you b\u0430dword' },
    { ...follow(7), eventType: 'Cheer', title: 'Ada cheered 100 Bits!', message: 'well played' },
  )
  const said = async () => (await fake.events({ directAfter: 0 })).events.map(({ title, message }) => [title, message])
  // Read before the rules are set, to show that the same rows went out untouched until then.
  const asWritten = await said()
  await account.profile.take({ moderation: { filterBlockedWords: true, blockedWords: ['badword'] } })
  expect(asWritten).toEqual([notice, ...rows].map(({ title, message }) => [title, message]))
  // The accented letter in the name and the Cyrillic one in the message don't hide the blocked
  // word. The last message has none and stays.
  expect(await said()).toEqual([
    ['Ada followed', 'A viewer followed the host'],
    ['A viewer followed', rows[0]!.message],
    ['Ada cheered 100 Bits!', ''],
    ['Ada cheered 100 Bits!', 'well played'],
  ])
})

test('a source hears what has changed of the alerts that it was given', async () => {
  await configure({
    rules: [{ ...followRule, volume: 0.8, soundAssetId: 'ping' }],
    assets: [asset('ping', 'ping.mp3')],
  })
  fake.rows.push(follow(1, 'Troll'), follow(2, 'Ada'))
  const [troll, ada] = (await fake.events()).events
  const revised = async () => (await fake.events({ after: 2 })).revised
  // Nothing has changed since the two were given out, so there is nothing to tell.
  expect(await revised()).toEqual([])
  const removedAt = new Date().toISOString()
  fake.removed.add({ platform: 'twitch', banned: true, words: '', authorId: '', account: '', name: 'Troll', removedAt })
  const gone = { alertAuditId: troll!.alertAuditId, gone: true }
  expect(await revised()).toEqual([gone])
  await fake.core.ask(alertsBridge.editAlertRule, followRule, { volume: 0.1 })
  // Polled, since the new volume needn't be in the very next answer. Troll stays in the list as
  // gone, because a source that missed the first word still has to hear it.
  await expect.poll(revised).toEqual([gone, { ...ada, volume: 0.1 }])
  // What is taken back is told as well: the source has the other version.
  await fake.core.ask(alertsBridge.editAlertRule, followRule, { volume: 0.8 })
  // Equal to what the source was given first, yet still told. Leaving it out would keep the volume
  // of 0.1 in force there.
  await expect.poll(revised).toEqual([gone, ada])
  // Support that is told late isn't shown either, and its trail says why.
  fake.rows.push(follow(3, 'Troll'))
  expect((await fake.events({ after: 2 })).events).toEqual([])
})

test('what a source was given is judged anew only once something has changed', async () => {
  // The same settings come with each answer. Equal content must not count as a change, or the
  // waiting alerts would be judged at each question.
  fake.answer.settings = { individualAlerts: [{ id: 'rose', platform: 'tiktok', eventType: 'gift' }] }
  fake.rows.push(follow(1, 'Troll'))
  await fake.events()
  const judged = vi.spyOn(fake.removed, 'has')
  const judges = async () => {
    judged.mockClear()
    await fake.events({ after: 1 })
    return judged.mock.calls.length > 0
  }
  // Not counted: the first comparison has nothing earlier to hold against and may judge the
  // alerts.
  await judges()
  expect([await judges(), await judges()]).toEqual([false, false])
  fake.removed.add({
    platform: 'twitch',
    banned: true,
    words: '',
    authorId: '',
    account: '',
    name: 'Troll',
    removedAt: '',
  })
  // The removal is a new ground, so the alerts are judged once and then left alone again.
  expect([await judges(), await judges()]).toEqual([true, false])
  const revised = async () => (await fake.events({ after: 2 })).revised
  expect(await revised()).toHaveLength(1)
  // Those that no source can play any more aren't told of, though others still wait.
  const now = performance.now()
  vi.spyOn(performance, 'now').mockReturnValue(now + 60_000)
  fake.rows.push(follow(2, 'Ada'))
  await fake.events({ after: 1 })
  // Cards wait for 90 seconds at most. Troll's was given at about 0 and has run out at 100, while
  // Ada's, given at 60, may play until 150.
  vi.mocked(performance.now).mockReturnValue(now + 100_000)
  expect(await revised()).toEqual([])
})

test('a gift that waits gets the worth that TikTok’s list names later', async () => {
  const rose = { giftId: '5655', name: 'Rose', coinValue: 1 }
  // The provider below reads this variable at each call, so a new list is in force as soon as it
  // is assigned.
  let gifts: object[] = []
  fake.alerts.provideTikTok({ notices: () => ({ events: [], cursor: 0 }), gifts: async () => gifts as never })
  fake.rows.push({ ...follow(1), platform: 'TikTok', eventType: 'Gift', giftName: 'Rose', giftId: '5655' })
  await fake.events()
  expect((await fake.events({ after: 1 })).revised).toEqual([])
  gifts = [rose]
  // The gift was first given out without a worth, as the list was empty. Now the alert differs by
  // `listedCoins`, which is enough for it to be told.
  expect((await fake.events({ after: 1 })).revised).toMatchObject([{ listedCoins: 1 }])
})

test('a reward that was silenced is silent also for those who wait, whatever the creator tries out meanwhile', async () => {
  const sounds = (sound: string) => ({ channelPointAlerts: [{ provider: 'twitch', rewardId: 'song', sound }] })
  fake.answer.settings = sounds('chime')
  // The reward's id travels in `giftId`, and 'song' is what the settings above name.
  fake.rows.push({ ...follow(1), eventType: 'Channel Points', giftId: 'song' })
  expect((await fake.events()).events).toMatchObject([{ builtInSound: 'chime' }])
  fake.answer.settings = sounds('silent')
  const sounding = async () => (await fake.events({ after: 1 })).revised.map((alert) => 'builtInSound' in alert)
  // One revised alert without a sound gives [false]; an empty list would mean that the source was
  // told nothing. It is polled because the settings come with a later answer of the service.
  await expect.poll(sounding).toEqual([false])
  // A waiting test alert lets the next answer go out without the service. The silenced version
  // must be in that one too.
  await fake.core.ask(alertsBridge.testAlert)
  expect(await sounding()).toEqual([false])
})

test('a source that was there before the app was started anew hears what has changed of what it got then', async () => {
  fake.rows.push(follow(1, 'Troll'), follow(2, 'Ada'))
  const removedAt = new Date().toISOString()
  fake.removed.add({ platform: 'twitch', banned: true, words: '', authorId: '', account: '', name: 'Troll', removedAt })
  // No source has asked this app before, so it doesn't know what the old one gave out. The source
  // has been open for an hour and stands at 2, so both rows are told of, Ada's too, although
  // nothing about it has changed.
  const { revised, events } = await fake.events({ after: 2 }, Date.now() - 3_600_000)
  expect([events, revised]).toMatchObject([[], [{ gone: true }, { title: 'Ada followed' }]])
})

test('an alert carries its media, and its trail says what was found', async () => {
  const { rows, core } = fake
  await configure({
    assets: [asset('cheer', 'cheer.mp3'), asset('gone', 'gone.png', 'visual')],
    rules: [{ ...followRule, soundAssetId: 'cheer', visualAssetId: 'gone' }],
  })
  // Stands in for the configured picture, whose file is missing.
  rows.push({ ...follow(5), profileImageUrl: 'https://pictures.example/ada.png' })
  const { events } = await fake.events()
  expect(events).toMatchObject([
    {
      alertAuditId: 'alert-5',
      soundUrl: '/asset/cheer',
      visualUrl: 'https://pictures.example/ada.png',
      visualMimeType: '',
      volume: 0,
      durationSeconds: 8,
      audioDurationSeconds: 8,
    },
  ])
  await fake.post('/alert-delivery', { id: 'alert-5', action: 'browser_source', status: 'delivered' })
  fake.service['reliability-activity'] = () => ({ activity: [] })
  const { activity } = await core.ask(reliabilityBridge.reliabilityActivity)
  // The source did play the alert, but one failed step is enough for the trail to ask for
  // attention. The picture of the viewer doesn't count as the one that was configured.
  expect(activity[0]?.state).toBe('needs_attention')
  expect(activity[0]?.deliveries.map(({ action, status }) => `${action} ${status}`)).toEqual([
    'rule_matching delivered',
    'sound_asset delivered',
    'visual_asset failed',
    'browser_source delivered',
  ])
})

test('only a TikTok gift misses a picture that the gift list lacks', async () => {
  const { rows, core } = fake
  // The rule holds for all platforms, but the setting asks for a picture only where the event is a
  // TikTok gift. No list of gifts is provided here, so that picture can't be found.
  await configure({ rules: [{ ...followRule, id: 'general-gift', eventType: 'gift', useTikTokGiftImage: true }] })
  const gift = { eventType: 'Gift', giftName: 'Rose' }
  rows.push({ ...follow(5), ...gift }, { ...follow(6), ...gift, platform: 'TikTok' })
  await fake.events()
  fake.service['reliability-activity'] = () => ({ activity: [] })
  const { activity } = await core.ask(reliabilityBridge.reliabilityActivity)
  expect(activity.map(({ platform, state }) => [platform, state])).toEqual([
    ['tiktok', 'needs_attention'],
    ['twitch', 'received'],
  ])
})

test("a reward's own sound and look come before a general alert, and after media made for it", async () => {
  const { rows, answer } = fake
  answer.settings = {
    channelPointAlerts: [{ provider: 'kick', rewardId: 'song', sound: 'chime', graphicStyle: 'neon' }],
  }
  // A general rule for all rewards, with a sound whose file exists. It still gives way to the
  // chime set for this one reward.
  const general = { ...followRule, id: 'general-channel-points', eventType: 'channel-points', soundAssetId: 'cheer' }
  const redeemed = {
    ...follow(5),
    platform: 'Kick',
    eventType: 'Channel Points',
    title: 'Ada redeemed Song',
    giftId: 'song',
  }
  await configure({ assets: [asset('cheer', 'cheer.mp3')], rules: [general] })
  rows.push(redeemed)
  expect((await fake.events()).events).toMatchObject([{ soundUrl: '', builtInSound: 'chime', graphicStyle: 'neon' }])

  // The same sound, now in a rule that names the reward. This time the creator's file plays and
  // the built-in chime is left out.
  const own = { ...general, id: 'own', platform: 'kick', detail: 'Song' }
  await configure({ assets: [asset('cheer', 'cheer.mp3')], rules: [general, own] })
  const { events } = await fake.events()
  expect(events).toMatchObject([{ soundUrl: '/asset/cheer' }])
  expect(events[0]).not.toHaveProperty('builtInSound')
})

test('a viewer who follows again shows once in the chosen time, also after a restart, and the trail says why', async () => {
  const { core, rows, service } = fake
  await configure({ followRepeatWindow: '24h' })
  rows.push(follow(5), follow(6), follow(7, 'Ben'))
  expect((await fake.events()).events.map(({ id }) => id)).toEqual([5, 7])
  // Asked from the start once more, the answer is the same: follow 5 must not be taken for a
  // repetition of itself, or a second source would miss it.
  expect((await fake.events()).events.map(({ id }) => id)).toEqual([5, 7])
  service['reliability-activity'] = () => ({ activity: [] })
  const { activity } = await core.ask(reliabilityBridge.reliabilityActivity)
  expect(activity.find(({ id }) => id === 'alert-6')).toMatchObject({
    state: 'skipped',
    deliveries: [{ detail: expect.stringContaining('had a follow alert before') }],
  })
})

test('a broadcast keeps the alerts that it began with, and thanks whom its creator wants thanked now', async () => {
  const { alerts, core, rows } = fake
  await configure({ followRepeatWindow: 'always' })
  // The running broadcast holds the configuration from before the change, in which follows always
  // repeat. That only one follow comes shows that the window is taken from what is saved now.
  vi.spyOn(core.server.live, 'read').mockResolvedValue(await alerts.graphics())
  await core.ask(alertsBridge.setFollowRepeatWindow, '24h')
  rows.push(follow(5), follow(6))
  expect((await fake.events()).events.map(({ id }) => id)).toEqual([5])
})

test('what comes while alerts are switched off is never shown later, and the trail says why', async () => {
  const { core, rows, modules, service } = fake
  const switches = (enabled: boolean) =>
    MODULE_IDS.map((id) => ({ id, enabled, revision: `${enabled}`, changedAt: null }))
  await core.ask(alertsBridge.testAlert)
  await modules.applyWidgetModules('ann', switches(false))
  rows.push(follow(5))
  await core.ask(alertsBridge.testAlert)
  // Neither the test from before the switch nor the one after it is shown, yet `testAfter` moves
  // past both. Otherwise they would appear once alerts are on again.
  expect(await fake.events()).toMatchObject({ events: [], testAfter: 2 })
  // With no test left waiting, this question goes to the service and moves past row 5 in the same
  // way.
  expect(await fake.events({ testAfter: 2 })).toMatchObject({ events: [], nextAfter: 5 })
  await modules.applyWidgetModules('ann', switches(true))
  expect(await fake.events({ testAfter: 2, after: 5 })).toMatchObject({ events: [] })
  service['reliability-activity'] = () => ({ activity: [] })
  const { activity } = await core.ask(reliabilityBridge.reliabilityActivity)
  expect(activity.find(({ id }) => id === 'alert-5')?.deliveries).toMatchObject([{ detail: 'It was switched off.' }])
})

test('later features add to the answer and decide on events of their own; the others follow their switch', async () => {
  const { alerts, answer, rows, modules } = fake
  const { onStream } = alerts
  answer.arcadeRound = { label: 'Duck race' }
  const gamesOn = () => !modules.isSwitchedOff('pointgames')
  onStream.provideField('arcadeRound', ({ arcadeRound }) => (gamesOn() ? arcadeRound : null))
  // Decides on point drops alone. Nothing for the other events leaves them to the switch of their
  // own module.
  onStream.provideGate(({ eventType }) => (eventType === 'Points Drop' ? gamesOn() : undefined))
  const switches = (on: string[]) =>
    MODULE_IDS.map((id) => ({ id, enabled: on.includes(id), revision: on.join(), changedAt: null }))
  const control = (id: number, eventType: string) => ({ ...follow(id), platform: 'QIV Control', eventType })
  rows.push(follow(5), control(6, 'Points Drop'), control(7, 'Mystery Card'), control(8, 'Mute'))
  const seen = async (...on: string[]) => {
    // The service has to name the same switches, since each answer that is heard applies its own
    // `modules`.
    answer.modules = switches(on)
    await modules.applyWidgetModules('ann', answer.modules)
    const { events, arcadeRound, modules: listed } = await fake.events()
    return [events.map(({ id }) => id), arcadeRound, listed]
  }
  // The mystery card, 7, is missing because its module is off, while the gate lets the drop
  // through.
  expect(await seen('alerts', 'pointgames')).toEqual([[5, 6, 8], answer.arcadeRound, modules.list])
  // Now the follow falls to its switch and the drop to the gate. The Mute comes through both
  // times.
  expect(await seen('rewards')).toEqual([[7, 8], null, modules.list])
})

test('an answer for another creator is dropped', async () => {
  const { core, service, rows } = fake
  const answered = service.alerts!
  service.alerts = async (asked, key) => {
    // The account changes while the service is still answering, so the answer belongs to Ann when
    // Ben is already in force.
    await core.settings.replace({ ...core.settings.saved!, creatorId: 'ben' })
    return answered(asked, key)
  }
  rows.push(follow(5))
  await expect(fake.events()).rejects.toThrow('Account changed. Reload the alert source.')
  expect(core.files.texts.size).toBe(1)
})

test('no file but the media of the creator in force is ever served', async () => {
  const { core, alerts } = fake
  // Names that lead out of the folder or below it, with both kinds of separator. They are written
  // straight into the file, so it is reading it that has to sort them out.
  const outside = [asset('up', '../alerts.json'), asset('down', 'folder/cheer.mp3'), asset('back', '..\\alerts.json')]
  await core.files.write(alerts.store.folders().config, {
    assets: [asset('cheer', 'cheer.mp3'), ...outside],
    rules: [],
  })
  const served = async (id: string) => (await fake.get(`/asset/${id}`)).file
  expect(await served('cheer')).toBe(join(alerts.store.folders().assets, 'cheer.mp3'))
  // 'cheer.mp3' is a file name and not an id: only ids from the list are looked up.
  for (const id of ['up', 'down', 'back', 'cheer.mp3']) expect(await served(id)).toBeUndefined()
  await core.settings.replace({ ...core.settings.saved!, creatorId: 'ben' })
  // The same id finds nothing under Ben, whose own list is asked now.
  expect(await served('cheer')).toBeUndefined()
})
