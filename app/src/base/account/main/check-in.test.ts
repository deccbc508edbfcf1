/*
 * Drives check-ins through a fake account and judges them by the returned boolean, the status and
 * the requests that were made. A test scripts the service by replacing route handlers, so the next
 * request meets the new behaviour. A failed check-in goes on to ask 'GET /api/desktop/latest', so
 * a service that cannot be reached takes both routes silent. Where a session must end midway, a
 * held route or a listener stops the check-in at a known point, and pairing anew outdates its
 * scope before it goes on.
 */
import { expect, test, vi } from 'vitest'
import { foreignPage } from '../../core/main/fake-core.ts'
import { type CheckIn, SERVICE_SENTENCES } from '../../core/service-contract.ts'
import { accountBridge } from '../bridge.ts'
import { checkIn, createFakeAccount, type FakeAccount, refuse, silence } from './fake-account.ts'

const message = { id: '0'.repeat(36), title: 'Maintenance', body: 'At noon.', tone: 'info', action: '' } as const

/** Keeps the service from answering until the test does it. */
function held(fake: FakeAccount, path: '/api/bridge/heartbeat' | 'GET /api/desktop/latest') {
  // Two promises are needed: one tells the test that the request has arrived, the other lets it
  // settle the answer later, by resolving or rejecting.
  const answer = Promise.withResolvers<unknown>()
  const asked = Promise.withResolvers<void>()
  fake.service[path] = () => {
    asked.resolve()
    return answer.promise
  }
  return { ...answer, asked: asked.promise }
}

/** The same creator connects anew, so that everything begun before belongs to a session that is gone. */
async function pairAnew({ core, service }: FakeAccount): Promise<void> {
  // The new session's own check-in must never settle, or it would change the status that the tests
  // compare before and after the late answer.
  service['/api/bridge/heartbeat'] = () => new Promise(() => {})
  service['/api/bridge/pair'] = () => ({ creatorId: 'ada', deviceToken: 'qivd_new' })
  await core.ask(accountBridge.pairComputer, '12345678', 'Desk')
}

test('asks once for all who want to check in, and anew after that', async () => {
  const { core, account, asked } = await createFakeAccount({ creatorId: 'ada' })
  // Both calls run under the same saved scope, so the second joins the request of the first and
  // gets its result.
  expect(await Promise.all([account.heartbeat(), account.heartbeat()])).toEqual([true, true])
  expect(asked('/api/bridge/heartbeat')).toHaveLength(1)
  expect(core.status.status()).toMatchObject({
    serverOnline: true,
    tavrinName: 'Robin',
    connectedPlatforms: ['twitch'],
  })
  await account.heartbeat()
  expect(asked('/api/bridge/heartbeat')).toHaveLength(2)
})

test('asks nothing without a key', async () => {
  const { account, asked } = await createFakeAccount()
  expect(await account.heartbeat()).toBe(false)
  expect(asked('/api/bridge/heartbeat')).toEqual([])
})

test('keeps what an answer leaves out', async () => {
  const { core, account, service } = await createFakeAccount({ creatorId: 'ada' })
  service['/api/bridge/heartbeat'] = () => ({ ...checkIn, discordConfigured: true, serviceMessages: [message] })
  await account.heartbeat()
  // Fields missing here fall back to the current state in normalizeObservations, and an undefined
  // serviceMessages leaves the stored messages alone. An empty list would replace them.
  service['/api/bridge/heartbeat'] = () => ({ tavrinName: 'Robin' })
  expect(await account.heartbeat()).toBe(true)
  expect(core.status.status()).toMatchObject({
    connectedPlatforms: ['twitch'],
    discordConfigured: true,
    tavrinName: 'Robin',
    appMessages: [message],
  })
})

test('drops the answer of a session that has ended', async () => {
  const fake = await createFakeAccount({ creatorId: 'ada' })
  const { core, account } = fake
  const news: unknown[] = []
  account.checkedIn.add((answered) => news.push(answered))
  const late = held(fake, '/api/bridge/heartbeat')
  const pending = account.heartbeat()
  // Pairing has to wait until the old request is under way, so that its answer arrives for a scope
  // that is no longer current.
  await late.asked
  await pairAnew(fake)
  // Taken after pairing, so that a difference further down can only come from the late answer.
  const before = core.status.status()
  const pushes = core.pushed.length

  late.resolve({ tavrinName: 'Late', livePlatforms: ['kick'] } satisfies Partial<CheckIn>)
  // The scope is checked before anything is applied, hence no listener is told and no status is
  // pushed.
  expect(await pending).toBe(false)
  expect(core.status.status()).toEqual(before)
  expect(core.pushed).toHaveLength(pushes)
  expect(news).toEqual([])
})

test('drops the messages of a session that ends while the answer is being applied', async () => {
  const fake = await createFakeAccount({ creatorId: 'ada' })
  fake.service['/api/bridge/heartbeat'] = () => ({ ...checkIn, serviceMessages: [message] })
  // The listener runs inside the answered.tell that #apply awaits. Without the second scope check
  // after it, the old session's messages would be stored under the new one.
  fake.account.checkedIn.add(() => pairAnew(fake))
  expect(await fake.account.heartbeat()).toBe(false)
  expect(fake.core.status.status().appMessages).toEqual([])
})

test('never blames a new session for the failure of the old one', async () => {
  const fake = await createFakeAccount({ creatorId: 'ada' })
  fake.service['/api/bridge/heartbeat'] = refuse(401)
  const reachability = held(fake, 'GET /api/desktop/latest')
  const pending = fake.account.heartbeat()
  // The 401 has already been noted for the old session at this point; what is still open is the
  // reachability question that follows it.
  await reachability.asked
  await pairAnew(fake)
  const before = fake.core.status.status()
  // Counts as unreachable. Only the scope check after the probe keeps this from setting
  // serverOnline to false and stating a trouble for the new session.
  reachability.reject(new TypeError('fetch failed'))
  expect(await pending).toBe(false)
  expect(fake.core.status.status()).toEqual(before)
  expect(before.paired).toBe(true)
})

test('counts a refused key as unpaired at once, but keeps it for the day the service takes it again', async () => {
  const fake = await createFakeAccount({ creatorId: 'ada' })
  const { core, account, service } = fake
  service['/api/bridge/heartbeat'] = refuse(401, 'QIV Tavrin is not paired.')
  const reachability = held(fake, 'GET /api/desktop/latest')
  const pending = account.heartbeat()
  await reachability.asked
  // The probe is still held, so this proves that keyRejected is set and emitted before the
  // check-in has finished. The creator's id stays.
  expect([core.status.status().paired, core.account.creatorId]).toEqual([false, 'ada'])
  reachability.resolve({})
  expect(await pending).toBe(false)
  expect(core.status.detail).toContain('connection expired')

  Object.assign(service, { '/api/bridge/heartbeat': silence, 'GET /api/desktop/latest': silence })
  // Two rounds, as the 401 did not count towards the failure streak: the first miss makes it 1 and
  // passes for a hiccup, the second makes it 2 and tells of an outage.
  for (const _ of 'ab') await account.heartbeat()
  expect(core.status.status().serviceTrouble).toContain('QIV cannot be reached')
  service['/api/bridge/heartbeat'] = refuse(401, 'QIV Tavrin is not paired.')
  await account.heartbeat()
  expect(core.status.status().serviceTrouble).toContain('connection expired')

  // The same key is accepted again, which clears keyRejected without a new pairing.
  service['/api/bridge/heartbeat'] = () => checkIn
  await account.heartbeat()
  expect(core.status.status()).toMatchObject({ paired: true, detail: 'Your QIV account is connected.' })
})

test('takes one lost check-in for a pause and two for an outage', async () => {
  const { core, account, service } = await createFakeAccount({ creatorId: 'ada' })
  const online = async () => {
    await account.heartbeat()
    return core.status.status().serverOnline
  }
  expect(await online()).toBe(true)
  service['/api/bridge/heartbeat'] = silence
  service['GET /api/desktop/latest'] = silence
  // The streak is 1 and the last known state was online, so trust holds. The next miss brings it
  // to 2 and ends that.
  expect(await online()).toBe(true)
  expect(core.status.detail).toContain('Checking connection…')
  expect(await online()).toBe(false)
  expect(core.status.detail).toContain('QIV cannot be reached')

  core.status.say('Chat is paused.')
  // A trouble that continues must not talk over a sentence that was said in the meantime.
  expect(await online()).toBe(false)
  expect(core.status.detail).toBe('Chat is paused.')

  // This sentence is among those that status.follow replaces on recovery, unlike one that has
  // nothing to do with the connection.
  core.status.say(SERVICE_SENTENCES.unavailable)
  service['/api/bridge/heartbeat'] = () => checkIn
  expect(await online()).toBe(true)
  expect(core.status.detail).toBe('Your QIV account is connected.')
  // The answer before this set the streak back to 0, so a single miss is forgiven once more.
  service['/api/bridge/heartbeat'] = silence
  expect(await online()).toBe(true)
})

test('takes any number of looks within a hiccup for one miss, and looks once more soon after it', async () => {
  const { core, account, service, asked } = await createFakeAccount({ creatorId: 'ada' })
  await account.heartbeat()
  const away = { '/api/bridge/heartbeat': silence, 'GET /api/desktop/latest': silence }
  const well = { ...service }
  Object.assign(service, away)
  // Set before the first miss, so that the follow-up look is scheduled on the fake clock.
  vi.useFakeTimers()
  // Looks do not add to the streak. After these three and the counted heartbeat it stands at 1,
  // still below the 2 of an outage.
  for (const _ of 'abc') await account.look()
  await account.heartbeat()
  expect(core.status.status().serverOnline).toBe(true)
  expect(core.status.detail).toContain('Checking connection…')
  Object.assign(service, well)
  const before = asked('/api/bridge/heartbeat').length
  // Far longer than the one second until the follow-up, to show that the four misses scheduled one
  // look together and not one each.
  await vi.advanceTimersByTimeAsync(15_000)
  vi.useRealTimers()
  expect(asked('/api/bridge/heartbeat')).toHaveLength(before + 1)
  expect(core.status.detail).toBe('Your QIV account is connected.')
})

test('looks that fail for longer than a hiccup tell of an outage, without waiting for the regular check-ins', async () => {
  const { core, account, service } = await createFakeAccount({ creatorId: 'ada' })
  await account.heartbeat()
  Object.assign(service, { '/api/bridge/heartbeat': silence, 'GET /api/desktop/latest': silence })
  vi.useFakeTimers()
  await account.look()
  expect(core.status.status().serverOnline).toBe(true)
  // The follow-up look after 1000 ms fails too, but still within the 5000 ms of a hiccup. The look
  // at 6000 ms is past it, so the outage shows although the streak is still 0.
  await vi.advanceTimersByTimeAsync(6000)
  await account.look()
  vi.useRealTimers()
  expect(core.status.status()).toMatchObject({
    serverOnline: false,
    serviceTrouble: expect.stringContaining('QIV cannot be reached'),
  })
})

test('knows soon that the service is back, also when it came back in the middle of a check-in', async () => {
  const { core, account, service } = await createFakeAccount({ creatorId: 'ada' })
  const { 'GET /api/desktop/latest': latest } = service
  Object.assign(service, { '/api/bridge/heartbeat': silence, 'GET /api/desktop/latest': silence })
  vi.useFakeTimers()
  await account.heartbeat()
  // The next check-in fails while its probe succeeds: the service was away and is now reachable,
  // which schedules another look although one followed already.
  service['GET /api/desktop/latest'] = latest ?? (() => ({}))
  await account.heartbeat()
  service['/api/bridge/heartbeat'] = () => checkIn
  await vi.advanceTimersByTimeAsync(2000)
  vi.useRealTimers()
  expect(core.status.status().serverOnline).toBe(true)
})

// With serverOnline false from the start there is no trust to keep, so the first miss counts. A
// 500 is no 401, hence the computer stays paired.
test('reports an outage at once when there never was a connection', async () => {
  const { core, account, service } = await createFakeAccount({ creatorId: 'ada' })
  service['/api/bridge/heartbeat'] = refuse(500)
  await account.heartbeat()
  expect(core.status.status()).toMatchObject({ serverOnline: false, paired: true })
  expect(core.status.detail).toContain('did not accept the check-in')
})

test('takes a page in place of an answer for no answer', async () => {
  const { core, account, service } = await createFakeAccount({ creatorId: 'ada' })
  // The request itself succeeds here; the page has to be turned down by confirmed, which sends it
  // down the path of a failed check-in.
  service['/api/bridge/heartbeat'] = foreignPage
  expect(await account.heartbeat()).toBe(false)
  expect(core.status.status().serverOnline).toBe(false)
})

test('tells the service which platforms this computer sees live', async () => {
  const { account, service } = await createFakeAccount({ creatorId: 'ada' })
  let asked: object = {}
  service['/api/bridge/heartbeat'] = (request) => {
    asked = request
    return checkIn
  }
  account.confirmLive(() => ({ confirmedLive: ['tiktok'], confirmedLiveHandles: { tiktok: 'ada' } }))
  await account.heartbeat()
  // The function is called anew for each request, and its result is sent as the body.
  expect(asked).toEqual({ confirmedLive: ['tiktok'], confirmedLiveHandles: { tiktok: 'ada' } })
})

test('a TikTok channel counts once something here can read it', async () => {
  const { core, account, service } = await createFakeAccount({ creatorId: 'ada' })
  service['/api/bridge/heartbeat'] = () => ({ ...checkIn, connectedPlatforms: ['twitch', 'tiktok'] })
  await account.heartbeat()
  expect(core.status.status().connectedPlatforms).toEqual(['twitch'])
  // No further check-in is made: the platform was held back and appears once a reader is provided,
  // even one that is off.
  core.status.provide({ directTikTok: () => ({ connected: false, state: 'off', handle: '' }) })
  expect(core.status.status().connectedPlatforms).toEqual(['twitch', 'tiktok'])
})
