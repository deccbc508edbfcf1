/*
 * Takes a new creator through a whole broadcast: output settings, camera, a start that is
 * cancelled, a real start, an attempt to close the window, and the end. What the window says is
 * compared with what the receiving server reports, so a message alone does not count as being
 * live. The steps follow the order of the setup, since going live needs the destination, the
 * devices and the consent to capture.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

/**
 * Used for Playwright's waits and for `vi.waitFor` alike. Encoding and connecting can take long,
 * so each wait may last two and a half minutes.
 */
const patient = { timeout: 150_000, interval: 250 }
let app: RunningApp

beforeEach(async () => {
  // Chromium then offers a made-up camera, so the test needs no real device.
  app = await startRunningApp({ environment: { QIV_CHROMIUM_FLAGS: '--use-fake-device-for-media-stream' } })
  await app.pair()
})
// If the start failed there is no app to close, and the optional chaining keeps that from hiding
// the first error.
afterEach(() => app?.close())

interface Arrived {
  key: string
  state: string
}

test('a new creator goes live with their camera, and a cancelled start is seen by nobody', {
  timeout: 480_000,
}, async () => {
  const { window } = app
  const press = (name: string) => window.getByRole('button', { name, exact: true }).first().click()
  const says = (words: string) => window.locator('#broadcastWorkspace').getByText(words).first().waitFor(patient)
  // Asks the receiving side for the state of the stream with this key, independently of what the
  // window shows.
  const arrived = async () => {
    const { streams } = await app.hand({ do: 'streams' })
    return (streams as Arrived[]).find(({ key }) => key === 'tavrin-1')!.state
  }
  const { server } = await app.hand({ do: 'streams' })
  await app.openPage('broadcast')

  await press('Open Output settings')
  await press('Verify and save video settings')
  await says('Verified ·')
  await window.getByLabel('Server', { exact: true }).fill(String(server))
  await window.getByLabel('Stream key', { exact: true }).fill('tavrin-1')
  await press('Save stream destination')
  await says('Stream destination saved.')
  // A saved key must not be shown again, so the field has to be empty afterwards.
  expect(await window.getByLabel('Stream key', { exact: true }).inputValue()).toBe('')
  await press('Done')

  await press('Find devices')
  await window.getByLabel('Camera', { exact: true }).selectOption({ index: 1 })
  await press('Set up sound')
  await window.locator('.soundSourcesDialog').getByRole('button', { name: 'Done' }).click()
  await window.getByLabel('Continue without sound').check()
  // Sends the click straight to the tab, without Playwright's checks that it is visible and not
  // covered.
  await window.locator('#broadcastTab-picture').dispatchEvent('click')
  await window.getByLabel('Capture the camera, screen and sound that I chose').check()
  await says('Private scene preview')

  await press('Go live')
  await says('Starting your stream')
  await press('Cancel, stay offline')
  await says('No streaming preparation was started.')
  // “never” is stronger than not being live now: nothing may have reached the server during the
  // cancelled start either.
  expect(await arrived()).toBe('never')

  await press('Go live')
  await says('You are live')
  await vi.waitFor(async () => expect(await arrived()).toBe('live'), patient)
  await window.waitForFunction(() => document.querySelector('#headerStreamStatus')?.textContent !== 'Off')

  // Whoever closes the window in the middle of it is asked first.
  await app.shell.chooseMenu('File', 'Close')
  // The first button is the answer to the question, and the stream has to be live still after it.
  await app.shell.answer({ button: 0 })
  await vi.waitFor(async () => expect((await app.shell.dialogs()).at(-1)?.title).toBe('You are live'), patient)
  expect(await arrived()).toBe('live')

  await press('End stream')
  await says('Your stream has ended')
  await vi.waitFor(async () => expect(await arrived()).not.toBe('live'), patient)
})
