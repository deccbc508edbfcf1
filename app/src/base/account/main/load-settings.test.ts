/*
 * Runs the loading of the saved record against fake files: what it migrates, which reader id it
 * keeps, and what the creator sees when reading or writing fails. A fake account is built from a
 * saved record and has loaded it by the time the test gets it, so a further `loadSaved` plays the
 * next launch. Most tests compare the record in memory, the text on the fake disk and the count of
 * writes.
 */
import { expect, test } from 'vitest'
import type { SavedSettings } from '../../core/saved-settings.ts'
import { accountBridge } from '../bridge.ts'
import { checkIn, createFakeAccount, type FakeAccount } from './fake-account.ts'

const old = {
  creatorId: 'ada',
  mode: 'bridge',
  tiktokSource: 'tikfinity',
  tikfinityCompatibilityEnabled: true,
  tikfinityChatEnabled: true,
  tiktokDirectHandle: 'ada.live',
  desktopVoiceName: 'natural:af_heart',
  obsPort: 4455,
  ofAnotherRelease: { kept: true },
} as const

/**
 * Reads the text on the fake disk, not the record in memory, so a change that was never written
 * shows up as missing.
 */
function stored({ core }: FakeAccount): object {
  return JSON.parse(core.files.texts.get(core.settings.configPath()) ?? '{}')
}

test('brings an old record to Direct TikTok once and keeps everything else', async () => {
  const fake = await createFakeAccount(old)
  const expected = {
    ...old,
    mode: 'tavrin',
    tiktokSource: 'direct',
    tikfinityCompatibilityEnabled: false,
    tikfinityChatEnabled: false,
  }
  expect(stored(fake)).toMatchObject(expected)
  // The second load finds nothing to migrate and its own home in the record, so it returns before
  // saving and the count stays the same.
  const { writes } = fake.core.files
  await fake.account.loadSaved()
  expect(fake.core.settings.saved).toMatchObject(expected)
  expect(fake.core.files.writes).toBe(writes)
})

test('gives a record that was copied from another computer an id of its own, and keeps it', async () => {
  const idOf = async (record: Partial<SavedSettings>) => {
    const { core, account } = await createFakeAccount(record)
    // A new id is random, so a second load that gave the same one proves that it was written
    // together with this computer's home.
    const first = core.settings.saved?.desktopReaderId
    await account.loadSaved()
    expect(core.settings.saved?.desktopReaderId).toBe(first)
    return first
  }
  const desktopReaderId = 'first'
  expect(await idOf({ desktopReaderId })).toBe('first')
  expect(await idOf({ desktopReaderId, desktopReaderHome: 'other:/data' })).not.toBe('first')
  // Earlier releases wrote down no home, but nobody can read another computer's key.
  expect(await idOf({ desktopReaderId, encryptedToken: '!' })).not.toBe('first')
})

test('says so when the record cannot be read', async () => {
  const { core, account } = await createFakeAccount()
  // Only the read is replaced: the load then reports an unreadable record, and the status line
  // must say so.
  Object.assign(core.files, { read: async () => ({ state: 'unreadable', value: undefined }) })
  await account.loadSaved()
  expect(core.status.detail).toMatch(/could not be read, so connect it again/)
})

test('goes on with the old record when the new one cannot be saved', async () => {
  const fake = await createFakeAccount()
  const path = fake.core.settings.configPath()
  fake.core.files.texts.set(path, JSON.stringify(old))
  // The write fails after the record in memory was migrated, so the session runs on `tavrin` while
  // the disk keeps the old text.
  fake.core.files.broken.add(path)
  await fake.account.loadSaved()
  expect(fake.core.status.status()).toMatchObject({ creatorId: 'ada', mode: 'tavrin' })
  expect(fake.core.status.detail).toMatch(/^Direct TikTok is selected for this session; setup could not be saved/)
})

test('shows the profile of the last run at once, protects it and writes it only when it changed', async () => {
  const fake = await createFakeAccount({ creatorId: 'ada' })
  const { core, account, service } = fake
  const tavrinProfile = { voiceName: 'natural:af_heart', personality: 'secret wit', chatCooldownSeconds: 900 }
  service['/api/bridge/heartbeat'] = () => ({ ...checkIn, tavrinProfile })
  await account.heartbeat()
  // Counted after the first check-in has stored the profile; the same answer again must not cost
  // another write.
  const { writes } = core.files
  await account.heartbeat()
  expect(core.files.writes).toBe(writes)
  expect(JSON.stringify(stored(fake))).not.toContain('wit')

  // Empties the profile in memory, so what the status shows next can only come from the disk. The
  // service's cooldown of 900 is expected back as 5.
  account.profile.forget()
  await account.loadSaved()
  expect(core.status.status()).toMatchObject({
    tavrinName: 'Robin',
    desktopVoiceName: 'natural:af_heart',
    tavrinProfile: { personality: 'secret wit', chatCooldownSeconds: 5 },
  })
})

test('chooses the computer’s role and tells whoever depends on it', async () => {
  const { core, account } = await createFakeAccount()
  const roles: string[] = []
  account.roleChanged.add((role) => roles.push(role))
  expect(await core.ask(accountBridge.setMode, 'bridge')).toMatchObject({
    mode: 'bridge',
    detail: 'Bridge-only mode is active.',
    deviceName: 'My streaming computer',
  })
  // A refused role must not reach the listeners, so the list below still holds just `bridge`.
  await expect(core.ask(accountBridge.setMode, 'owner' as 'tavrin')).rejects.toThrow('Choose a valid operating mode.')
  expect(roles).toEqual(['bridge'])
})
