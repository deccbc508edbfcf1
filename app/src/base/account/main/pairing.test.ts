/*
 * Drives pairing and signing out through the bridge and checks what listeners hear, what the disk
 * keeps and what the status shows. The fake service answers each path with a function that a test
 * can replace, and the helper `record` notes each announcement with the key in force at that
 * moment. The order of those notes is the contract: `leaving` comes while the old key still works,
 * `changed` once the new state holds. Failures of the disk, the key storage and the service are
 * played in between.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { fakeKey } from '../../core/main/fake-core.ts'
import type { SavedSettings } from '../../core/saved-settings.ts'
import { accountBridge } from '../bridge.ts'
import { checkIn, createFakeAccount, type FakeAccount, refuse, silence } from './fake-account.ts'

/**
 * A mix of the creator's own data (handle, chat position, names) and of the computer's (`obsHost`,
 * `mode`), so that a change of creator can show which part goes and which stays.
 */
const ada: Partial<SavedSettings> = {
  creatorId: 'ada',
  accountDisplayName: 'Ada',
  mode: 'combined',
  obsHost: 'localhost',
  tiktokDirectHandle: 'ada.live',
  tiktokChatAutoStart: true,
  chatDeliveryCheckpoints: { twitch: { youtubePageToken: 'page' } },
  cachedTavrinName: 'Robin',
}

function pair({ core, service }: FakeAccount, creatorId: string, deviceName = 'Desk') {
  // Set anew on each call, so one fake account can be paired with several creators in turn. The
  // key carries the creator's id, which tells the keys apart in the recorded notes.
  service['/api/bridge/pair'] = () => ({ creatorId, deviceToken: `qivd_${creatorId}` })
  return core.ask(accountBridge.pairComputer, '12345678', deviceName)
}

const signOut = ({ core }: FakeAccount) => core.ask(accountBridge.signOutDesktop)

/** Everything that listeners are told, in order, with the key that was in force. */
function record({ core, account }: FakeAccount): string[] {
  const told: string[] = []
  for (const moment of ['leaving', 'arriving', 'changed'] as const) {
    account[moment].add(({ from, to }) => told.push(`${moment} ${from}>${to} ${core.settings.token()}`))
  }
  // Written as `renewed`, apart from the three moments above, because the same creator
  // reconnecting must not look like a change of account.
  account.sessionChanged.add(() => told.push(`renewed ${core.settings.token()}`))
  return told
}

test('pairs with a code, answers before the service has told the profile, and keeps the key to itself', async () => {
  const fake = await createFakeAccount()
  let profile = (_answer: unknown) => {}
  fake.service['/api/bridge/heartbeat'] = () =>
    new Promise((resolve) => {
      // Keeps the check-in unanswered until the test lets it go, which proves that `pair` does not
      // wait for it.
      profile = resolve
    })
  const told = record(fake)
  const status = await pair(fake, 'ada', '   ')
  expect(status).toMatchObject({ paired: true, serverOnline: true, creatorId: 'ada', mode: 'tavrin' })
  expect(status).toMatchObject({ deviceName: 'Creator computer', detail: expect.stringContaining('Paired securely.') })
  // With no creator before, nobody leaves. The key is still empty at `arriving` and is the new one
  // at `changed`.
  expect(told).toEqual(['arriving >ada ', 'changed >ada qivd_ada'])
  // Pairing is asked with an empty key, the check-in after it with the key just granted.
  expect(fake.asked('/api/bridge/pair')).toEqual([''])
  expect(fake.asked('/api/bridge/heartbeat')).toEqual(['qivd_ada'])

  profile(checkIn)
  await expect.poll(() => fake.core.status.status().tavrinName).toBe('Robin')
  const files = [...fake.core.files.texts.values()].join()
  expect(files).toContain('"creatorId": "ada"')
  expect(files).not.toMatch(/qivd_ada|12345678/)
  // A key that was merely encoded would pass the check above, so its base64 form is looked for
  // too.
  expect(files).not.toContain(Buffer.from('qivd_ada').toString('base64'))
})

test.each([{}, { creatorId: 'eve' }, { deviceToken: 'qivd_eve' }, { creatorId: ' ', deviceToken: 'two words' }])(
  'refuses the incomplete answer %j and changes nothing',
  async (answer) => {
    const fake = await createFakeAccount(ada)
    const told = record(fake)
    const { saved } = fake.core.settings
    fake.service['/api/bridge/pair'] = () => answer
    await expect(fake.core.ask(accountBridge.pairComputer, '12345678', 'Desk')).rejects.toThrow('incomplete answer')
    // Compares the object itself: the record must not even be replaced by an equal one.
    expect(fake.core.settings.saved).toBe(saved)
    expect(told).toEqual([])
  },
)

test('leaves the old connection in force when the new one cannot be kept', async () => {
  const fake = await createFakeAccount(ada)
  const told = record(fake)
  fake.desktop.secureStorage = false
  await expect(pair(fake, 'eve')).rejects.toThrow('Secure credential storage is unavailable on this computer.')
  // Without secure storage the change fails before anybody is told to stop.
  expect(told).toEqual([])

  fake.desktop.secureStorage = true
  fake.core.files.broken.add(fake.core.settings.configPath())
  await expect(pair(fake, 'eve')).rejects.toThrow('could not be saved, so nothing was changed')
  // Here the readers were told to stop before the write failed. The key in the note is still the
  // old one, and `ada` stays in force.
  expect(told).toEqual([`leaving ada>eve ${fakeKey}`])
  expect(fake.core.status.status()).toMatchObject({ paired: true, creatorId: 'ada', accountDisplayName: 'Ada' })
})

test('a creator who connects the computer again does not leave it', async () => {
  const fake = await createFakeAccount(ada)
  const told = record(fake)
  expect(await pair(fake, 'ada')).toMatchObject({ accountDisplayName: 'Ada', tavrinName: 'Robin' })
  // No `leaving` and no `changed`, so readers keep their creator and only learn that another key
  // is in force.
  expect(told).toEqual(['renewed qivd_ada'])
})

test('hands another creator the computer, but nothing of the one before', async () => {
  const fake = await createFakeAccount(ada)
  fake.service.account = () => ({ serviceAdministrator: true, desktop: {} })
  await fake.core.ask(accountBridge.refreshHealth)
  // Neither the check-in nor the account answers from here on, so the empty fields below come from
  // the change of creator and not from fresh data about `eve`.
  fake.service['/api/bridge/heartbeat'] = () => new Promise(() => {})
  fake.service.account = silence
  fake.desktop.cookies.set('wisto_session', { url: '' })
  const told = record(fake)

  const status = await pair(fake, 'eve')
  expect(fake.desktop.cookies.size).toBe(0)
  expect(told).toEqual([`leaving ada>eve ${fakeKey}`, 'changed ada>eve qivd_eve'])
  expect(status).toMatchObject({ accountDisplayName: '', tavrinName: 'Tavrin', tavrinProfile: {}, mode: 'combined' })
  expect(status).toMatchObject({ connectedPlatforms: [], accountEntitlement: {} })
  const { saved } = fake.core.settings
  // The address of OBS and the reader id belong to the computer, so they outlast the creator.
  expect(saved).toMatchObject({ obsHost: 'localhost', desktopReaderId: 'reader' })
  // The field must be gone, not just emptied.
  expect(Object.keys(saved ?? {})).not.toContain('tiktokDirectHandle')
  expect(JSON.stringify(saved)).not.toMatch(/ada|Robin|page|AutoStart/i)
})

test('gives a creator who comes back everything, and one who comes next nothing', async () => {
  // Signing out hides the creator's data but leaves it in the record under `previousCreatorId`.
  // Pairing as `ada` brings it back; pairing as `eve` drops it.
  const back = await createFakeAccount(ada)
  await signOut(back)
  expect(back.core.status.status()).toMatchObject({ tavrinName: 'Tavrin', creatorId: '', accountDisplayName: '' })
  await pair(back, 'ada')
  expect(back.core.settings.saved).toMatchObject({ tiktokDirectHandle: 'ada.live', tiktokChatAutoStart: true })

  const next = await createFakeAccount(ada)
  await signOut(next)
  await pair(next, 'eve')
  expect(JSON.stringify(next.core.settings.saved)).not.toMatch(/ada/)
})

test('signs out in order: readers stop, the key is revoked, the record and the embedded pages forget the creator', async () => {
  const fake = await createFakeAccount(ada)
  fake.desktop.cookies.set('wisto_session', { url: '' })
  const told = record(fake)
  vi.spyOn(console, 'error').mockImplementationOnce(() => {})
  // A listener that throws must not hold up the sign-out; the error it causes is kept off the
  // console once.
  fake.account.leaving.add(() => {
    throw new Error('A reader did not stop.')
  })
  fake.service.logout = () => {
    told.push('logout')
    // The service refuses with 503, and the computer is signed out all the same.
    return refuse(503)()
  }
  // The window is loaded anew then, and must not open the pages as who was here.
  fake.account.changed.add(() => told.push(`${fake.desktop.cookies.size} sign-ins`))
  const status = await signOut(fake)
  // `0 sign-ins` shows that the cookies were gone before `changed` was announced. The blank at the
  // end of `changed ada> ` is the empty key.
  expect(told).toEqual([`leaving ada> ${fakeKey}`, 'logout', 'changed ada> ', '0 sign-ins'])
  expect(status).toMatchObject({ paired: false, serverOnline: false, creatorId: '', mode: 'combined' })
  expect(status.detail).toBe('Signed out. Connect this computer when you are ready to use QIV Tavrin again.')
  expect(fake.desktop.cookies.size).toBe(0)
  expect(JSON.parse(fake.core.files.texts.get(fake.core.settings.configPath()) ?? '')).toMatchObject({
    creatorId: '',
    encryptedToken: '',
    previousCreatorId: 'ada',
  })
})

test('whoever closes the app while the service is silent is signed out all the same', async () => {
  const fake = await createFakeAccount(ada)
  fake.service.logout = () => new Promise(() => {})
  const out = signOut(fake)
  // Waits until the request is under way, so that quitting meets a sign-out in progress. The app
  // first has to wait, and may quit once the record is cleared.
  await vi.waitFor(() => expect(fake.asked('logout')).toHaveLength(1), { interval: 1 })
  expect(fake.core.quit.request()).toBe('wait')
  await out
  expect(fake.core.settings.saved).toMatchObject({ creatorId: '', encryptedToken: '' })
  await vi.waitFor(() => expect(fake.core.quit.request()).toBe('quit'), { interval: 1 })
})

test('signs out a computer that has no record and no key', async () => {
  const fake = await createFakeAccount()
  await signOut(fake)
  // With no key there is nothing to revoke, so the service is not asked.
  expect(fake.asked('logout')).toEqual([])
  expect(fake.core.settings.saved).toMatchObject({ deviceName: 'My streaming computer', creatorId: '' })
})

test('finishes a sign-out by itself once the disk has room, and shows nothing of the creator meanwhile', async () => {
  const fake = await createFakeAccount(ada)
  // Fakes just the timeouts that the retry runs on; other timing stays real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  fake.desktop.cookies.set('wisto_session', { url: '' })
  // Nobody told the service, which would take the creator's key all the same.
  fake.service.logout = silence
  fake.core.files.broken.add(fake.core.settings.configPath())
  await expect(signOut(fake)).rejects.toThrow('Free some space on its disk, and it finishes by itself.')
  // A check-in during the unfinished sign-out must not bring the creator back.
  await fake.account.heartbeat()
  expect(fake.core.status.status()).toMatchObject({ paired: false, creatorId: '', tavrinName: 'Tavrin' })
  expect(fake.desktop.cookies.size).toBe(0)

  // Recording starts after the failed attempt, so `leaving` is not in the list. The retry at 30
  // seconds still meets the broken disk and says nothing; the one at 60 succeeds and announces the
  // change.
  const told = record(fake)
  await vi.advanceTimersByTimeAsync(30_000)
  expect(told).toEqual([])
  fake.core.files.broken.clear()
  await vi.advanceTimersByTimeAsync(30_000)
  expect(told).toEqual(['changed ada> '])
  expect(fake.core.settings.saved).toMatchObject({ creatorId: '', encryptedToken: '' })
  expect(fake.core.status.status().detail).toContain('Signed out.')
})

test('does one change of account after the other', async () => {
  const fake = await createFakeAccount(ada)
  // Holds the sign-out open while the pairing is asked for. Had the pairing overtaken it, the
  // sign-out would have ended by removing `eve`.
  const logout = Promise.withResolvers<unknown>()
  fake.service.logout = () => logout.promise
  const out = signOut(fake)
  const paired = pair(fake, 'eve')
  logout.resolve({})
  await out
  expect(await paired).toMatchObject({ paired: true, creatorId: 'eve' })
  expect(fake.core.settings.saved).not.toHaveProperty('tiktokDirectHandle')
})
