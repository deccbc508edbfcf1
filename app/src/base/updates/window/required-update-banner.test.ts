/*
 * Drives the banner as a creator would, by clicking its buttons and sending it new statuses, with
 * mocks in place of the real install and download. The helper has already synced once with a
 * version that is too old, so each test starts with a visible banner unless its storage holds a
 * dismissal.
 */
import { expect, test, vi } from 'vitest'
import { memoryStorage } from '../../core/fake-page-storage.ts'
import { quietStatus } from '../../core/status.ts'
import { wait } from '../../core/wait.ts'
import { createRequiredUpdateBanner } from './required-update-banner.ts'

const tooOld = { ...quietStatus(), upgradeRequired: true, minimumSupportedVersion: '1.1.0', updateAvailable: true }

/**
 * The default storage is made anew for each call; passing one in plays a second window opened
 * during the same run of the app.
 */
function banner(storage = memoryStorage()) {
  const deeds = { install: vi.fn(async () => {}), openDownload: vi.fn(async () => {}), focusAfterDismiss: vi.fn() }
  const { root, sync } = createRequiredUpdateBanner({ ...deeds, storage })
  const button = (deed: string) => root.querySelector<HTMLButtonElement>(`[data-required-update="${deed}"]`)!
  const press = async (deed: string) => {
    button(deed).click()
    // Lets the promises started by the click settle before anything is checked.
    await wait(0)
  }
  sync(tooOld, false)
  return { ...deeds, root, sync, button, press, storage }
}

test('shows only while the service asks for an update, and does nothing by itself', () => {
  const { root, sync, install, openDownload } = banner()
  const shown = [!root.hidden]
  sync({ ...tooOld, upgradeRequired: false }, false)
  shown.push(!root.hidden)
  expect(shown).toEqual([true, false])
  expect([install, openDownload].map(({ mock }) => mock.calls.length)).toEqual([0, 0])
})

test('an update that fails can be tried again, or downloaded', async () => {
  const { root, install, openDownload, button, press } = banner()
  // The banner shows its own sentence, not the text of this error.
  install.mockRejectedValueOnce(new Error('EPERM: operation not permitted'))
  await press('install')
  expect(root.textContent).toContain('The update could not be installed. Your settings are safe.')
  expect(button('install').disabled).toBe(false)
  await press('download')
  expect(openDownload).toHaveBeenCalledOnce()
  // Starting a download clears the feedback of the failed install.
  expect(root.textContent).not.toContain('could not be installed')
})

test('one update runs at a time', async () => {
  const { install, sync, button, press } = banner()
  const done = Promise.withResolvers<void>()
  install.mockReturnValueOnce(done.promise)
  await press('install')
  // A status that arrives during the install must not enable the button again, so the second press
  // does nothing.
  sync(tooOld, false)
  await press('install')
  expect(install).toHaveBeenCalledOnce()
  // Once the promise has settled, only the busy state taken from this status keeps the button
  // disabled.
  sync({ ...tooOld, updateInProgress: true, updateStatus: 'Downloading…' }, false)
  done.resolve()
  await done.promise
  await press('install')
  expect([button('install').textContent, install.mock.calls.length]).toEqual(['Downloading…', 1])
})

test('leads to the download where nothing can be installed', () => {
  const { sync, button } = banner()
  sync({ ...tooOld, updateAvailable: false }, false)
  expect([button('install').hidden, button('download').className]).toEqual([true, 'primary'])
})

test('stays away for as long as the app runs, once it was put away', async () => {
  const { root, sync, press, storage, focusAfterDismiss } = banner()
  await press('dismiss')
  sync(tooOld, false)
  expect([root.hidden, focusAfterDismiss.mock.calls.length]).toEqual([true, 1])
  // The same storage keeps a new banner hidden, while a fresh one shows it again.
  expect([banner(storage).root.hidden, banner().root.hidden]).toEqual([true, false])
})
