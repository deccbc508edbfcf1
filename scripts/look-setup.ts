/*
 * Clicks through the first start of the app in one go, from Home without pairing to Home after the
 * finished setup, and takes a picture at each stop. Every step needs the one before it.
 */
import { photographApp } from './look/app-pictures.ts'

/** Takes pictures of the first evening: Home, and each step of the guided setup. They land in .run/look-setup. */

await photographApp('look-setup', async ({ app, take }) => {
  const { window } = app
  // Looks only inside main and for the exact name, so a similar button elsewhere isn't pressed.
  const press = (name: string) => window.locator('main').getByRole('button', { name, exact: true }).click()
  await take('home-new')
  await press('Start setup')
  await take('unpaired')
  await app.openPage('command')
  await app.pair()
  await take('home-paired')
  await press('Start setup')
  await window.getByRole('checkbox', { name: 'Kick', exact: true }).check()
  await window.getByRole('checkbox', { name: 'TikTok', exact: true }).check()
  await take('platforms')
  // Ticked just for the picture; setup goes on without TikTok.
  await window.getByRole('checkbox', { name: 'TikTok', exact: true }).uncheck()
  await press('Continue')
  await take('voice')
  await press('Continue')
  await press('Preview alert')
  await window.getByText('Private sample requested').waitFor()
  await take('broadcast')
  await press('Continue')
  await take('review')
  await press('Finish setup')
  await press('Run pre-stream check')
  await take('home-after')
})
