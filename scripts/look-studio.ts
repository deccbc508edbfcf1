/*
 * The app is led through one whole stream: pairing, video settings, destination, devices, preview,
 * going live and ending. Each step needs what the one before it left behind, so the order can't be
 * changed and no picture can be taken alone. Waits for a text or a button mark where the app has
 * to finish something first.
 */
import { type AppPictures, photographApp } from './look/app-pictures.ts'

/** Takes pictures of the Broadcast Studio from the first look to the end of a stream. They land in .run/look-studio. */

const fake = '--use-fake-device-for-media-stream --auto-select-desktop-capture-source=Entire'

async function visit({ app, take }: AppPictures): Promise<void> {
  const { window } = app
  // A plain string matches any button whose name contains it, in either case, so a name that
  // occurs more than once needs `first()`.
  const button = (name: string | RegExp) => window.getByRole('button', { name })
  const { server } = await app.hand({ do: 'streams' })
  await app.pair()
  await app.openPage('broadcast')
  await window.waitForTimeout(2000)
  await take('first')

  await button('Open Output settings').first().click()
  await take('settings')
  await button('Verify and save video settings').click()
  await window.getByText('Verified ·').waitFor({ timeout: 60_000 })
  await window.getByLabel('Server', { exact: true }).fill(String(server))
  await window.getByLabel('Stream key', { exact: true }).fill('tavrin-1')
  await button('Save stream destination').click()
  await window.locator('#broadcastSettings').getByText('Stream destination saved.').waitFor({ timeout: 20_000 })
  await take('saved')
  await button('Done').click()

  await button('Find devices').first().click()
  await window.waitForTimeout(3000)
  // The index counts from 0, so this takes the second entry of a list.
  const choose = (field: string) => window.getByLabel(field, { exact: true }).selectOption({ index: 1 })
  await choose('Screen')
  await window.waitForTimeout(500)
  await choose('Camera')
  await window.waitForTimeout(500)
  await window.getByRole('tab', { name: 'Sound' }).click()
  await take('sound')
  await button('+ Add audio source').click()
  await window.waitForTimeout(1500)
  await take('sounds')
  await window.locator('.soundSources input').first().check()
  await window.keyboard.press('Escape')
  await window.waitForTimeout(1000)
  await window.getByRole('tab', { name: 'Sources' }).click()
  await take('devices')
  await window.getByLabel('Capture the camera').check()
  // A preview that doesn't appear within 30 seconds is no reason to stop, and the picture then
  // shows what is there instead. The wait for `You are live` works the same way, while the other
  // waits end the run.
  await window
    .getByText('Private scene preview')
    .waitFor({ timeout: 30_000 })
    .catch(() => {})
  await window.waitForTimeout(2000)
  await take('preview')
  await button('Go live').click()
  await window.waitForTimeout(1500)
  await take('countdown')
  // This button marks the end of the countdown, and it is needed again below to end the stream.
  await button('End stream').waitFor({ timeout: 60_000 })
  await take('connecting')
  await window
    .getByText('You are live')
    .waitFor({ timeout: 30_000 })
    .catch(() => {})
  await window.waitForTimeout(4000)
  await take('live')
  // Asked while the stream is still running, so the printed answer describes it before it ends.
  console.log(JSON.stringify(await app.hand({ do: 'streams' })))
  await button('End stream').click()
  await window.waitForTimeout(3000)
  await take('ended')
}

await photographApp('look-studio', visit, { QIV_CHROMIUM_FLAGS: fake })
