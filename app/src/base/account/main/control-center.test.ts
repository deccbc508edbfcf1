/*
 * Runs the account code against a control center that really listens on this computer, so pairing,
 * check-ins, refusals and browser approval travel through TLS. Both tests share one center and its
 * data folder, while each makes its own fake computer whose client is swapped for a real one. The
 * center's certificate has to be accepted before the first request, and the old list is put back
 * at the end.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { getCACertificates, setDefaultCACertificates } from 'node:tls'
import { type ControlCenter, startControlCenter } from '@qiv/control-center/server'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { createControlCenterClient } from '../../core/main/index.ts'
import { accountBridge } from '../bridge.ts'
import { createFakeAccount, type FakeAccount } from './fake-account.ts'

const trusted = getCACertificates()
let data = ''
let center: ControlCenter

beforeAll(async () => {
  data = await mkdtemp(join(tmpdir(), 'qiv-control-center-'))
  center = await startControlCenter({ port: 0, data })
  // This call replaces the whole default list, so the earlier certificates are passed along with
  // the new one.
  setDefaultCACertificates([...trusted, center.certificatePem])
})
afterAll(async () => {
  setDefaultCACertificates(trusted)
  await center.close()
  await rm(data, { recursive: true })
})

/** A computer whose requests really travel. */
async function computer(): Promise<FakeAccount> {
  const fake = await createFakeAccount()
  // The key is read through a function because there is none yet: pairing stores it later, and
  // each request needs the current one.
  const client = createControlCenterClient(center.origin, fake.core.host.version, () => fake.core.settings.token())
  Object.assign(fake.core, { apiBase: center.origin, ...client })
  return fake
}

test('pairs with a code, checks in and signs out', async () => {
  const { core, account } = await computer()
  const { code } = await center.hand({ do: 'pair' })
  expect(await core.ask(accountBridge.pairComputer, String(code), 'Desk')).toMatchObject({ paired: true })
  expect(await account.heartbeat()).toBe(true)
  expect(core.status.status().connectedPlatforms).toContain('twitch')

  await center.hand({ do: 'revoke' })
  expect(await account.heartbeat()).toBe(false)
  expect(core.status.status()).toMatchObject({ paired: false, serverOnline: true })
  expect(await core.ask(accountBridge.signOutDesktop)).toMatchObject({ paired: false, creatorId: '' })
  await expect(core.ask(accountBridge.pairComputer, String(code), 'Desk')).rejects.toThrow('That pairing code is wrong')
})

test('connects once the creator approves in the browser', async () => {
  const { core, desktop } = await computer()
  // Not awaited here, since it settles only after the approval that is given further down.
  const connecting = core.ask(accountBridge.syncBrowserAccount)
  await expect.poll(() => core.opened).toHaveLength(1)
  expect(core.opened[0]).toContain(center.origin)
  await center.hand({ do: 'pair', approve: true })
  expect(await connecting).toMatchObject({ paired: true, serverOnline: true })
  expect(desktop.cookies.get('wisto_session')?.value).toBeTruthy()
})
