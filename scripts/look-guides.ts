import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { buildAll } from './build.ts'
import { root } from './bundles.ts'
import { startRunningApp } from './running-app.ts'

/** Takes pictures of the feature library, the place for questions and a tour. They land in .run/look-guides. */

const folder = join(root, '.run', 'look-guides')
await mkdir(folder, { recursive: true })
await buildAll()
const app = await startRunningApp()
const { window } = app
async function keep(name: string, wait = 600): Promise<void> {
  for (const [width, height] of [
    [1280, 800],
    [1920, 1080],
  ] as const) {
    await window.setViewportSize({ width, height })
    await window.waitForTimeout(wait)
    await window.screenshot({ path: join(folder, `${name}-${width}.png`) })
  }
}
const press = (name: string) => window.getByRole('button', { name, exact: true }).first().click()
try {
  await app.openPage('feature-library')

  await app.openPage('command')
  await app.pair()
  await app.openPage('feature-library')
  await keep('library', 8000)
  await window.locator('#featureLibraryItems > :last-child').scrollIntoViewIfNeeded()
  await keep('library-end', 6000)
  await press('Ask Tavrin')
  await keep('guide')
  await press('Ask my viewers a question')
  await keep('tour')
} finally {
  await app.close()
}
console.log(`The pictures are in ${folder}.`)
