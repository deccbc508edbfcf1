/*
 * Runs the connection check and the report actions through the bridge, as a page would. The
 * service's part of a check comes back as data even when it fails, while saving and copying reject
 * on failure.
 */
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { foreignPage } from '../../core/main/fake-core.ts'
import { accountBridge } from '../bridge.ts'
import { createFakeAccount, refuse, silence } from './fake-account.ts'

test('checks everything, and shows the service’s own check or why there is none', async () => {
  const { core, account, service, asked } = await createFakeAccount({ creatorId: 'ada' })
  // Swallows one console error, since the listener below throws on purpose.
  vi.spyOn(console, 'error').mockImplementationOnce(() => {})
  const told: string[] = []
  account.checking.add(() => {
    told.push('updates')
    throw new Error('No release was found.')
  })
  service.diagnostics = () => ({ checkedAt: '2026-10-29T16:00:00.000Z', service: 'All is well.', platformHealth: {} })
  const check = await core.ask(accountBridge.runDiagnostics)
  expect(check.status).toMatchObject({ serverOnline: true })
  expect(check.remote).toMatchObject({ service: 'All is well.' })
  // The three checks start together and are settled separately, so the throwing listener costs
  // neither the check-in nor the account refresh.
  expect([asked('/api/bridge/heartbeat').length, asked('account').length, told]).toEqual([1, 1, ['updates']])

  const remote = async () => (await core.ask(accountBridge.runDiagnostics)).remote
  service.diagnostics = refuse(409, 'Another check is running.')
  expect(await remote()).toEqual({ error: 'Another check is running.' })
  service.diagnostics = silence
  expect(await remote()).toEqual({ error: 'Diagnostics service unavailable.' })
  // Without a token the answer is given before any request, so the silent route no longer matters.
  await core.ask(accountBridge.signOutDesktop)
  expect(await remote()).toEqual({ error: 'This computer is not connected.' })
})

test('saves its own report where the creator wants it, whatever the page sends', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'qiv-report-'))
  try {
    const { core, desktop } = await createFakeAccount({ creatorId: 'ada' })
    // The cast slips an argument past the typed bridge, to prove that the report is built from the
    // main process's own status.
    const save = () => core.ask(accountBridge.saveDiagnostics, ...(['text of the page'] as unknown as []))
    // No file was chosen yet, which is a plain false and not an error.
    expect(await save()).toBe(false)
    desktop.saveTo = join(folder, 'report.txt')
    expect(await save()).toBe(true)
    // With the s flag the lookahead searches all lines after the heading.
    expect(await readFile(desktop.saveTo, 'utf8')).toMatch(/^QIV connection snapshot\n(?!.*text of the page)/s)
    // The parent folder does not exist, so the write fails and that must reach the caller.
    desktop.saveTo = join(folder, 'missing', 'report.txt')
    await expect(save()).rejects.toThrow()
  } finally {
    await rm(folder, { recursive: true })
  }
})

test('a network’s own sign-in page is no service in order', async () => {
  const { core, service } = await createFakeAccount({ creatorId: 'ada' })
  // Such a page arrives as a successful answer, so it has to be recognised before the answer is
  // normalized.
  service.diagnostics = foreignPage
  expect((await core.ask(accountBridge.runDiagnostics)).remote).toEqual({
    error: expect.stringContaining('in its place'),
  })
})

test('never says that a text was copied when it was not', async () => {
  const { core, desktop } = await createFakeAccount()
  const copy = (report: string) => core.ask(accountBridge.copyDiagnostics, report)
  expect(await copy('A report')).toBe(true)
  expect(desktop.clipboard).toBe('A report')
  // Blank text is turned down before the clipboard is touched.
  await expect(copy(' ')).rejects.toThrow('There is no report to copy yet.')
  core.desktop.clipboard.writeText = () => Promise.reject(new Error('The clipboard is locked.'))
  await expect(copy('Another report')).rejects.toThrow('Nothing was copied.')
})
