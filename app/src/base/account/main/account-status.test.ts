/*
 * Runs the account refresh against a fake service whose answer is swapped between calls, and looks
 * at the status that comes back. The tests cover what a refusal may change and what becomes of an
 * answer that arrives after its creator has left.
 */
import { expect, test } from 'vitest'
import { accountBridge } from '../bridge.ts'
import { accountAnswer, createFakeAccount, type FakeAccount, refuse } from './fake-account.ts'

const owner = { ...accountAnswer, serviceAdministrator: true, serviceAdministratorRole: 'owner' }

function refreshed({ core }: FakeAccount) {
  return core.ask(accountBridge.refreshHealth)
}

test('asks for an update when the service ends support, and leaves the account alone', async () => {
  const fake = await createFakeAccount({ creatorId: 'ada' })
  fake.service.account = () => owner
  await refreshed(fake)
  fake.service.account = refuse(426, ' Please update to version 2. ')
  const rights = { accountEntitlement: { serviceAdministrator: true, serviceAdministratorRole: 'owner' } }
  expect(await refreshed(fake)).toMatchObject({
    ...rights,
    paired: true,
    upgradeRequired: true,
    upgradeRequiredMessage: 'Please update to version 2.',
  })

  // A plain failure carries no update notice, so neither the rights nor the earlier demand for an
  // update may change. The next proper answer lifts that demand.
  fake.service.account = refuse(500)
  expect(await refreshed(fake)).toMatchObject({ ...rights, upgradeRequired: true })

  fake.service.account = () => ({ ...owner, desktop: { minimumSupportedVersion: '0.9.0', upgradeRequired: false } })
  expect(await refreshed(fake)).toMatchObject({
    minimumSupportedVersion: '0.9.0',
    upgradeRequired: false,
    upgradeRequiredMessage: '',
  })
})

test('gives no rights of the last creator to the next one', async () => {
  const fake = await createFakeAccount({ creatorId: 'ada' })
  const late = Promise.withResolvers<unknown>()
  const asked = Promise.withResolvers<void>()
  fake.service.account = () => {
    asked.resolve()
    return late.promise
  }
  const pending = refreshed(fake)
  // The question must be on its way before the sign-out. Its answer then belongs to a scope that
  // is no longer current, and the owner's rights in it are dropped.
  await asked.promise
  await fake.core.ask(accountBridge.signOutDesktop)
  late.resolve(owner)
  expect(await pending).toMatchObject({ accountEntitlement: {} })
})
