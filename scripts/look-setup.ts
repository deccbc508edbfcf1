import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { buildAll } from './build.ts'
import { root } from './bundles.ts'
import { startRunningApp } from './running-app.ts'

/** Takes pictures of the first evening: Home, and each step of the guided setup. They land in .run/look-setup. */

const folder = join(root, '.run', 'look-setup')
await mkdir(folder, { recursive: true })
await buildAll()
const app = await startRunningApp()
const { window } = app
async function keep(name: string): Promise<void> {
  for (const [width, height] of [
    [1280, 800],
    [1920, 1080],
  ] as const) {
    await window.setViewportSize({ width, height })
    await window.waitForTimeout(400)
    await window.screenshot({ path: join(folder, `${name}-${width}.png`) })
  }
}
const press = (name: string) => window.locator('main').getByRole('button', { name, exact: true }).click()
try {
  await keep('home-new')
  await press('Start setup')
  await keep('unpaired')
  await app.openPage('command')
  await app.pair()
  await keep('home-paired')
  await press('Start setup')
  await window.getByRole('checkbox', { name: 'Kick', exact: true }).check()
  await window.getByRole('checkbox', { name: 'TikTok', exact: true }).check()
  await keep('platforms')
  await window.getByRole('checkbox', { name: 'TikTok', exact: true }).uncheck()
  await press('Continue')
  await keep('voice')
  await press('Continue')
  await press('Preview alert')
  await window.getByText('Private sample requested').waitFor()
  await keep('broadcast')
  await press('Continue')
  await keep('review')
  await press('Finish setup')
  await press('Run pre-stream check')
  await keep('home-after')
} finally {
  await app.close()
}
console.log(`The pictures are in ${folder}.`)
