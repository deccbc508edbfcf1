/*
 * Builds and starts the real app, then walks through the raid tool from the unpaired state to
 * raids under way, their removal and the announcement of an incoming raid, taking a picture at
 * each stop. The steps build on each other: pairing comes before linking platforms, and the raids
 * must be open before they can be cancelled or undone. Most pictures show just the tool's tile,
 * the later ones the whole window.
 */
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { buildAll } from './build.ts'
import { root } from './bundles.ts'
import { startRunningApp } from './running-app.ts'

/** Takes pictures of the raid tool and of what is set up for incoming raids. They land in .run/look-raids. */

const folder = join(root, '.run', 'look-raids')
await mkdir(folder, { recursive: true })
await buildAll()
const app = await startRunningApp()
const { window, hand } = app
/**
 * A locator is looked up anew at each use, so this one stays valid while pages are left and opened
 * again.
 */
const tile = window.locator('[data-tool=raid]')
const keep = (name: string) => tile.screenshot({ path: join(folder, `${name}.png`) })
/**
 * Returns right after the click. The caller has to wait for whatever the click brings about.
 */
const raid = async (platform: 'Twitch' | 'Kick', channel: string) => {
  await tile.getByLabel(`${platform} channel to raid`).fill(channel)
  await tile.getByRole('button', { name: platform === 'Kick' ? 'Record Kick raid' : 'Raid on Twitch' }).click()
}
try {
  await app.openPage('live')
  await window.waitForTimeout(500)
  await keep('nobody')
  await app.openPage('command')
  await app.pair()
  await app.openPage('live')
  await tile.locator('.raidRow').first().waitFor()
  await keep('not-connected')
  for (const platform of ['twitch', 'kick']) await hand({ do: 'platform', platform, linked: true, live: true })
  await app.openPage('command')
  await app.openPage('live')
  await tile.getByLabel('Kick channel to raid').waitFor()
  await keep('ready')
  await raid('Twitch', 'not a name')
  // A fixed wait, as the script names no text here that it could wait for.
  await window.waitForTimeout(300)
  await keep('no-name')
  await raid('Twitch', 'NovaPlays')
  await raid('Kick', 'donaudampfschifffahrtselektrizitaetenhauptbetrieb')
  // Both raids are left open so that Undo and Cancel appear in one picture.
  await tile.getByRole('button', { name: 'Undo' }).waitFor()
  await tile.getByRole('button', { name: 'Cancel' }).waitFor()
  await window.waitForTimeout(300)
  await keep('raiding')
  for (const [width, height] of [
    [1280, 800],
    [1920, 1080],
  ] as const) {
    await window.setViewportSize({ width, height })
    // A new window size lays the page out again and can move the tile out of view.
    await tile.scrollIntoViewIfNeeded()
    await window.waitForTimeout(300)
    await window.screenshot({ path: join(folder, `live-${width}.png`) })
  }
  await tile.getByRole('button', { name: 'Cancel' }).click()
  await tile.getByRole('button', { name: 'Undo' }).click()
  await tile.getByText('Kick raid removed').waitFor()
  await keep('taken-back')
  await tile.getByRole('button', { name: 'Incoming raids' }).click()
  await window.getByText('Save once').waitFor()
  await window.screenshot({ path: join(folder, 'incoming.png') })
  await window.getByLabel('Kick channel that raided you').fill('pal')
  await window.getByRole('button', { name: 'Announce raid' }).click()
  await window.getByText('was announced').waitFor()
  await window.screenshot({ path: join(folder, 'announced.png') })
  await app.openPage('live')
  await window.getByRole('button', { name: 'Live Mode' }).click()
  await window.setViewportSize({ width: 520, height: 1080 })
  await window.getByRole('button', { name: 'Tools', exact: true }).click()
  await window.getByRole('tab', { name: 'Raid' }).click()
  await window.waitForTimeout(300)
  await window.screenshot({ path: join(folder, 'compact.png') })
} finally {
  // Runs after a failed step too, so no app is left behind. The error still ends the script, and
  // the last message is then not printed.
  await app.close()
}
console.log(`The pictures are in ${folder}.`)
