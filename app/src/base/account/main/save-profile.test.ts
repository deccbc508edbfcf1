import { expect, test } from 'vitest'
import { checkIn, createFakeAccount, refuse, silence } from './fake-account.ts'

/** A service whose check-ins tell the saved length, and whose answer to a save gets lost. */
async function losing(lost: () => never, saves: boolean) {
  const fake = await createFakeAccount({ creatorId: 'ada' })
  let chatMaxLength = 200
  fake.service['/api/bridge/heartbeat'] = () => ({ ...checkIn, tavrinProfile: { chatMaxLength } })
  fake.service['chat-length'] = (request) => {
    if (saves) ({ chatMaxLength } = request as { chatMaxLength: number })
    lost()
  }
  await fake.account.heartbeat()
  return fake
}
const wanted = { chatMaxLength: 300 }

test.each([
  ['no answer', silence],
  ['a gateway that gave up', refuse(504)],
])('a save with %s counts as soon as the service tells of it', async (_, lost) => {
  const { account } = await losing(lost, true)
  expect(await account.saveProfile('chat-length', wanted)).toMatchObject(wanted)
})

test('a save that never arrived, or was refused, has failed', async () => {
  const { account, service } = await losing(silence, false)
  await expect(account.saveProfile('chat-length', wanted)).rejects.toThrow('could not complete')
  service['chat-length'] = refuse(400, 'Too long.')
  await expect(account.saveProfile('chat-length', wanted)).rejects.toThrow('Too long.')
})

test('while the service is silent, nobody knows', async () => {
  const { account, service } = await losing(silence, true)
  service['/api/bridge/heartbeat'] = silence
  await expect(account.saveProfile('chat-length', wanted)).rejects.toMatchObject({ name: 'TimeoutError' })
})

test('a check-in from before a save takes nothing back', async () => {
  const { account, service } = await createFakeAccount({ creatorId: 'ada' })
  const older = Promise.withResolvers<unknown>()
  service['/api/bridge/heartbeat'] = () => older.promise
  service['chat-length'] = () => ({ profile: wanted })
  const checking = account.heartbeat()
  await account.profile.takeSaved(await account.saveProfile('chat-length', wanted))
  older.resolve({ ...checkIn, tavrinProfile: { chatMaxLength: 200 } })
  await checking
  expect(account.profile.tavrinProfile).toMatchObject(wanted)
  expect(account.profile.tavrinName).toBe('Robin')
})
