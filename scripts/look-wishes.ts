import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { buildAll } from './build.ts'
import { root } from './bundles.ts'
import { startRunningApp } from './running-app.ts'

/**
 * Takes pictures of a change that is described in words: `npm run script look-wishes.ts`, and with `owner` as the service's
 * owner sees it. They land in .run/look-wishes.
 */
const asOwner = process.argv.includes('owner')

const folder = join(root, '.run', 'look-wishes')
await mkdir(folder, { recursive: true })
await buildAll()
const app = await startRunningApp()
const picture = async (scene: string) => {
  const name = asOwner && !scene.startsWith('owner') ? `owner-${scene}` : scene
  for (const size of [
    { width: 1280, height: 800 },
    { width: 1920, height: 1080 },
  ]) {
    await app.window.setViewportSize(size)
    await app.window.waitForTimeout(600)
    await app.window.screenshot({ path: join(folder, `${name}-${size.width}.png`) })
  }
}
try {
  if (asOwner) await app.hand({ do: 'set', path: 'account.serviceAdministratorRole', value: 'owner' })
  await app.pair()
  if (asOwner) {
    await app.openPage('tavrin-voice')
    await app.window.getByRole('button', { name: 'Try viewer replies' }).click()
    await app.window.getByLabel('What they write').fill('Hello! Which game is this?')
    await app.window.getByRole('button', { name: 'Preview', exact: true }).click()
    await app.window.getByText('Answered in').waitFor()
    await picture('owner-reply')
    await app.window.getByRole('dialog').getByRole('button', { name: 'Close' }).click()
  }
  await app.openPage('overlay-editor')
  await app.window.getByText('Project preview ready').waitFor()
  await picture('editor')
  await app.window.getByRole('button', { name: 'Describe a change' }).click()
  const dialog = app.window.getByRole('dialog')
  await dialog.getByText('Project preview ready').waitFor()
  await picture('empty')
  const ask = async (wish: string) => {
    await dialog.getByRole('textbox').fill(wish)
    await dialog.getByRole('textbox').press('Enter')
  }
  await ask('Make the chat sparkle like a thousand stars and put my poor old cat on the moon')
  await picture('unclear')
  await ask(
    'Use the glass theme, move chat to the top right, put the goal at the bottom and give everything a purple border',
  )
  await dialog.getByText('Review the preview').waitFor()
  await picture('changed')
  await dialog.getByRole('button', { name: 'Apply' }).click()
  await dialog.getByText('Reviewed design saved.').waitFor()
  await picture('applied')
  await dialog.getByRole('button', { name: 'Close' }).click()
  await app.window.getByRole('button', { name: 'Add to scene', exact: true }).click()
  await app.window.getByRole('tab', { name: 'Themes' }).click()
  const halloween = app.window.locator('#sceneLibrary :is(li, article, section)', { hasText: 'Midnight Halloween' })
  await halloween
    .getByRole('button', { name: /Customize/ })
    .last()
    .click()
  const words = app.window.getByLabel('Describe a look')
  for (const wish of ['Halloween inspired, purple and orange', 'gentler', 'fewer bats', 'thinner frame']) {
    await words.fill(wish)
    await words.press('Enter')
  }
  await picture('halloween')
} finally {
  await app.close()
}
