/*
 * Plays the whole browser approval against a fake service: the button starts a request, a page
 * opens, the status is asked until the creator approves, and the new key is stored. Fake timers
 * let the minutes of waiting pass at once. The tests then look at the outcome, the key in force
 * and the requests that the service received, also when the attempt is cancelled, refused,
 * overtaken by a sign-out or left without an answer.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fakeKey } from '../../core/main/fake-core.ts'
import type { Approval } from '../../core/service-contract.ts'
import { accountBridge } from '../bridge.ts'
import { createFakeAccount, type FakeAccount, refuse, silence } from './fake-account.ts'

const page = 'https://control.test/approve?request=1'
const minutes = 60_000

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

/**
 * The account is "ada", the same creator that several tests save beforehand, so there the approval
 * changes the key and not the creator.
 */
function approved(token = 'qivd_new'): Approval {
  return {
    status: 'approved',
    sessionId: 'session',
    expiresAt: Date.now() + 30 * 24 * 60 * minutes,
    account: { displayName: 'Ada' },
    device: { token, creatorId: 'ada', name: 'Desk' },
  }
}

/** A service that waits for the creator's approval; `answers` are what it says to one question after the other. */
async function waiting(answers: (() => unknown)[], saved?: Parameters<typeof createFakeAccount>[0]) {
  const fake = await createFakeAccount(saved)
  fake.service['/api/desktop-auth/start'] = () => ({
    requestId: '1',
    secret: 'proof',
    expiresAt: Date.now() + 10 * minutes,
    verificationUrl: page,
  })
  // Each question uses up one answer. Once the list is empty the service keeps saying "pending",
  // so an empty list stands for a creator who doesn't approve.
  fake.service['/api/desktop-auth/status'] = () => (answers.shift() ?? (() => ({ status: 'pending' })))()
  return fake
}

/** Presses the button and lets the time pass that the whole approval may take. */
async function connect({ core }: FakeAccount) {
  // The failure is turned into its message before the clock moves, so a rejection during those
  // minutes is already handled. Eleven minutes go past the ten that an approval gets here.
  const outcome = core.ask(accountBridge.syncBrowserAccount).catch((error: Error) => error.message)
  await vi.advanceTimersByTimeAsync(11 * minutes)
  return outcome
}

test('connects once for two presses, signs the embedded pages in and retires the old key last', async () => {
  const fake = await waiting([() => ({ status: 'pending' }), () => approved()], { creatorId: 'ada' })
  let inForce = ''
  // Notes which key is in force when the old one is retired. Were the old key retired first, a
  // failed save would leave the computer with a key that no longer works.
  fake.service.logout = () => {
    inForce = fake.core.settings.token()
  }
  const [one, two] = await Promise.all([connect(fake), connect(fake)])
  expect(one).toBe(two)
  expect(one).toMatchObject({ paired: true, accountDisplayName: 'Ada', detail: 'This computer is connected as Ada.' })
  expect(fake.core.opened).toEqual([page])
  expect(fake.asked('/api/desktop-auth/start')).toEqual([''])
  // Two questions for two presses: the first hears "pending", the second brings the approval. The
  // empty strings show that neither was sent with the old key.
  expect(fake.asked('/api/desktop-auth/status')).toEqual(['', ''])
  expect(fake.asked('logout')).toEqual([fakeKey])
  expect(inForce).toBe('qivd_new')
  expect(fake.desktop.cookies.get('wisto_session')).toMatchObject({
    url: 'https://control.test',
    value: 'session',
    secure: true,
    httpOnly: true,
  })
  // Without a domain the cookie stays with the host that set it and isn't sent to its subdomains.
  expect(fake.desktop.cookies.get('wisto_session')).not.toHaveProperty('domain')
})

test.each([
  ['a key that it holds already', fakeKey, { creatorId: 'ada' }],
  ['its first key', 'qivd_new', undefined],
])('retires nothing when a computer gets %s', async (_, token, saved) => {
  // Retiring the key that was just confirmed would cut the computer off, and a first key has no
  // predecessor to retire.
  const fake = await waiting([() => approved(token)], saved)
  expect(await connect(fake)).toMatchObject({ paired: true })
  expect(fake.asked('logout')).toEqual([])
})

test('can be cancelled, and what is approved afterwards connects nothing', async () => {
  const fake = await waiting([() => ({ status: 'pending' }), () => approved()])
  const outcome = fake.core.ask(accountBridge.syncBrowserAccount).catch((error: Error) => error.message)
  await vi.advanceTimersByTimeAsync(1000)
  // One second in, the attempt is in its two-second pause after "pending". The cancellation is
  // noticed when that pause ends, before another question, so the approval stays in the list and
  // serves the new attempt at the end.
  await fake.core.ask(accountBridge.cancelBrowserAccount)
  await vi.advanceTimersByTimeAsync(2000)
  expect(await outcome).toBe('Connecting was cancelled. Nothing was changed.')
  expect(fake.core.settings.token()).toBe('')
  expect(await connect(fake)).toMatchObject({ paired: true })
})

test('outlives lost answers, but not a refusal', async () => {
  // At most three answers in a row are lost here, fewer than the five at which the waiting gives
  // up.
  const fake = await waiting([silence, refuse(503), () => ({}), () => approved()])
  expect(await connect(fake)).toMatchObject({ paired: true })

  const full = 'This creator already has five connected computers.'
  const refused = await waiting([refuse(409, full)], { creatorId: 'ada' })
  const { saved } = refused.core.settings
  expect(await connect(refused)).toBe(full)
  // The very same object must still be there: a refusal may not even rewrite the record with equal
  // contents.
  expect(refused.core.settings.saved).toBe(saved)
  expect(refused.core.status.detail).toBe(full)
  expect(refused.asked('logout')).toEqual([])
})

test("waits for the creator also when this computer's clock is an hour ahead, and is set meanwhile", async () => {
  const setsClock = () => {
    vi.setSystemTime(Date.now() + 60 * minutes)
    return { status: 'pending' }
  }
  const fake = await waiting([setsClock, () => approved()])
  const start = fake.service['/api/desktop-auth/start']!
  fake.service['/api/desktop-auth/start'] = (...asked) => ({
    ...(start(...asked) as object),
    expiresAt: Date.now() - 50 * minutes,
  })
  expect(await connect(fake)).toMatchObject({ paired: true })
})

test.each<[string, (fake: FakeAccount) => void]>([
  ['nobody approves in time', () => {}],
  ['the service falls silent', (fake) => Object.assign(fake.service, { '/api/desktop-auth/status': silence })],
  [
    'the service cannot be reached',
    (fake) => {
      fake.service['/api/desktop-auth/start'] = () => Promise.reject(new TypeError('fetch failed'))
    },
  ],
])('says that the request timed out when %s, and begins anew at the next press', async (_, prepare) => {
  const fake = await waiting([])
  prepare(fake)
  expect(await connect(fake)).toMatch(/^The computer connection request timed out\. Check your internet connection/)
  await connect(fake)
  // The second request shows that a failed attempt isn't kept and handed to the next press.
  expect(fake.asked('/api/desktop-auth/start')).toHaveLength(2)
})

test('stays connected when the embedded pages cannot be signed in', async () => {
  const fake = await waiting([() => approved()])
  // Signing the pages in comes after the key is saved, so a failure there must not undo the
  // pairing.
  fake.core.desktop.session.fromPartition = () => {
    throw new Error('The storage is locked.')
  }
  vi.spyOn(console, 'error').mockImplementationOnce(() => {})
  expect(await connect(fake)).toMatchObject({ paired: true, accountDisplayName: 'Ada' })
})

test('opens pages of the service alone', async () => {
  const fake = await waiting([])
  const start = fake.service['/api/desktop-auth/start']
  fake.service['/api/desktop-auth/start'] = (...asked) => ({
    ...(start?.(...asked) as object),
    verificationUrl: 'https://control.test.evil.example/approve',
  })
  expect(await connect(fake)).toContain('incomplete answer')
  expect(fake.core.opened).toEqual([])
})

test('never undoes a sign-out that came while the approval was open', async () => {
  const fake = await waiting([() => ({ status: 'pending' }), () => approved()], { creatorId: 'ada' })
  const outcome = fake.core.ask(accountBridge.syncBrowserAccount).catch((error: Error) => error.message)
  // Half a second in, the first answer is "pending" and the approval is still to come. The eleven
  // minutes after the sign-out give a surviving attempt ample time to fetch it and pair the
  // computer again.
  await vi.advanceTimersByTimeAsync(500)
  await fake.core.ask(accountBridge.signOutDesktop)
  await vi.advanceTimersByTimeAsync(11 * minutes)
  expect(await outcome).toContain('was stopped')
  expect(fake.core.status.status()).toMatchObject({ paired: false, detail: expect.stringContaining('Signed out.') })
})

// The key is stored before the profile and the account details are asked for. The outcome is
// therefore an error sentence or a status with a remark, but "qivd_new" stays in force in each
// case, even after the 401.
test.each<[string, Partial<FakeAccount['service']>, unknown]>([
  [
    'refuses the new key',
    { '/api/bridge/heartbeat': refuse(401) },
    expect.stringContaining('service rejected this computer'),
  ],
  [
    'is slow with the profile',
    { '/api/bridge/heartbeat': silence },
    expect.objectContaining({ paired: true, detail: expect.stringContaining('profile could not be loaded yet') }),
  ],
  [
    'keeps the account details back',
    { account: refuse(500) },
    expect.objectContaining({
      paired: true,
      detail: expect.stringContaining('account details could not be refreshed'),
    }),
  ],
])('keeps the new connection when the service %s', async (_, service, outcome) => {
  const fake = await waiting([() => approved()])
  Object.assign(fake.service, service)
  expect(await connect(fake)).toEqual(outcome)
  expect(fake.core.settings.token()).toBe('qivd_new')
})
