/*
 * Tests what a save of the profile counts as when its answer is lost, refused, late or without a
 * profile. After a lost answer the saver checks in, and the profile that the service then tells
 * decides between saved and failed. The last tests cover saves and check-ins that overlap.
 */
import { expect, test } from 'vitest'
import { checkIn, createFakeAccount, type FakeAccount, refuse, silence } from './fake-account.ts'

/** A service whose check-ins tell the saved length, and whose answer to a save gets lost. */
async function losing(lost: () => never, saves: boolean) {
  const fake = await createFakeAccount({ creatorId: 'ada' })
  let chatMaxLength = 200
  fake.service['/api/bridge/heartbeat'] = () => ({ ...checkIn, tavrinProfile: { chatMaxLength } })
  fake.service['chat-length'] = (request) => {
    // Stores the length before the answer is lost, so the next check-in tells 300. With `saves`
    // off it goes on telling 200.
    if (saves) ({ chatMaxLength } = request as { chatMaxLength: number })
    lost()
  }
  await fake.account.heartbeat()
  return fake
}
const wanted = { chatMaxLength: 300 }
const save = ({ account }: Pick<FakeAccount, 'account'>, chatMaxLength = 300) =>
  account.saveProfile(
    'chat-length',
    () => ({ chatMaxLength }),
    () => {},
  )

test.each([
  ['no answer', silence],
  ['a gateway that gave up', refuse(504)],
])('a save with %s counts as soon as the service tells of it', async (_, lost) => {
  const fake = await losing(lost, true)
  await save(fake)
  expect(fake.account.profile.tavrinProfile).toMatchObject(wanted)
})

test('a save that never arrived, or was refused, has failed', async () => {
  const fake = await losing(silence, false)
  // The check-in after the lost answer still tells 200, not the wanted 300, so the save has
  // failed. The refusal with 400 below passes on the service's own words.
  await expect(save(fake)).rejects.toThrow('could not complete')
  fake.service['chat-length'] = refuse(400, 'Too long.')
  await expect(save(fake)).rejects.toThrow('Too long.')
})

test('while the service is silent, nobody knows', async () => {
  const fake = await losing(silence, true)
  // With the check-in silent as well, nothing can settle it, and the creator gets the original
  // timeout.
  fake.service['/api/bridge/heartbeat'] = silence
  await expect(save(fake)).rejects.toMatchObject({ name: 'TimeoutError' })
})

test('an answer without the profile says that it was saved', async () => {
  const fake = await losing(silence, true)
  fake.service['chat-length'] = () => {
    // The new length is known to check-ins only once the save has run, so the saver has to ask
    // again after the empty answer.
    fake.service['/api/bridge/heartbeat'] = () => ({ ...checkIn, tavrinProfile: wanted })
    return {}
  }
  await save(fake)
  expect(fake.account.profile.tavrinProfile).toMatchObject(wanted)
})

test('two saves keep their order, and the later one knows what the first has changed', async () => {
  const { account, service } = await createFakeAccount({ creatorId: 'ada' })
  const slow = Promise.withResolvers<unknown>()
  const lengths: number[] = []
  service['chat-length'] = async (request) => {
    lengths.push((request as typeof wanted).chatMaxLength)
    // Only the first save is held back, so the second is asked for while the first is still open.
    if (lengths.length === 1) await slow.promise
    return { profile: request }
  }
  const first = save({ account })
  // Works from the profile as it stands when its turn comes: 300 from the first save plus 50 gives
  // 350.
  const longer = ({ chatMaxLength }: typeof wanted) => ({ chatMaxLength: chatMaxLength + 50 })
  const second = account.saveProfile('chat-length', longer, () => {})
  slow.resolve(undefined)
  await Promise.all([first, second])
  expect(lengths).toEqual([300, 350])
  expect(account.profile.tavrinProfile.chatMaxLength).toBe(350)
})

test('a check-in from before a save takes nothing back', async () => {
  const { account, service } = await createFakeAccount({ creatorId: 'ada' })
  const older = Promise.withResolvers<unknown>()
  service['/api/bridge/heartbeat'] = () => older.promise
  service['chat-length'] = () => ({ profile: wanted })
  const checking = account.heartbeat()
  await save({ account })
  // This answer was asked for before the save, so its 200 must not replace the 300. The rest of it
  // still counts, as the name shows.
  older.resolve({ ...checkIn, tavrinProfile: { chatMaxLength: 200 } })
  await checking
  expect(account.profile.tavrinProfile).toMatchObject(wanted)
  expect(account.profile.tavrinName).toBe('Robin')
})
