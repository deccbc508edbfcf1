/*
 * Gives each alert a sound and a picture of its own through the editor, then hands in an evening
 * of events and reads from the overlay's feed which files they play. Each file is named after its
 * alert, so a file name in the feed tells which alert was chosen. The helpers work on the alert
 * studio page opened at the start and on whichever alert is open in the editor there. Size ranges
 * come last, because they pick sounds that were added for other alerts.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { QivBridge } from '../app/src/bridge-tables.ts'
import type { OverlayEventFeed } from '../app/src/support/alerts/overlay-alert.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'
import { pictureFile, soundFile } from './media-files.ts'

/**
 * These titles serve twice: as the end of the “Edit …” button's name and as the name of the files
 * the alert gets.
 */
const builtIn = [
  ...['Follows', 'Subscriptions', 'Gifted subs', 'Raids'],
  ...['Bits', 'KICKs', 'Super Chat', 'Rants', 'TikTok gifts'],
  ...['Default alert', 'Gifts and support', 'Memberships', 'Creator shoutouts', 'Shop purchases'],
]

let app: RunningApp
let folder: string

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-alert-editor-'))
  app = await startRunningApp()
  await app.pair()
  await app.openPage('alert-studio')
})
afterAll(async () => {
  await app.close()
  await rm(folder, { recursive: true })
})

const press = (name: string) => app.window.getByRole('button', { name, exact: true }).click()
const choose = (label: string, option: string) => app.window.getByLabel(label, { exact: true }).selectOption(option)

/**
 * Puts a file on disk, lays it ready as the answer to the file choice, and only then presses the
 * button that asks for it. Waiting for “added.” keeps the next file from overtaking this one.
 */
async function addFile(name: string, content: Buffer, label: string): Promise<void> {
  const path = join(folder, name)
  await writeFile(path, content)
  await app.shell.answer({ files: [path] })
  await press(`Add a file: ${label}`)
  await app.window.getByText(`${name} added.`).waitFor()
}

/**
 * Turns an asset's address back into its file name by the id that follows `/asset/`. An address
 * that fits no asset gives an empty name, which shows up as a difference in the comparison instead
 * of an exception.
 */
async function nameOfAsset(address: string): Promise<string> {
  const { assets } = await app.window.evaluate(() =>
    (window as unknown as { qivBridge: QivBridge }).qivBridge.localAlertConfig(),
  )
  return assets.find(({ id }) => address.startsWith(`/asset/${id}`))?.name ?? ''
}

/** Gives the alert that is open in the editor a sound and a picture of its name, and plays it in the window. */
async function dress(name: string): Promise<void> {
  await addFile(`${name}.wav`, soundFile(), 'Sound')
  await addFile(`${name}.png`, pictureFile(), 'Picture or video')
  await press('Preview')
  // Looked up anew at each attempt, since the preview's frame may not be there yet or may have
  // been replaced.
  const preview = () => app.window.frames().find((frame) => frame.url().includes('/alerts-giveaways/'))
  // The card that was played before may still be leaving.
  await vi.waitFor(async () => {
    // The short timeout ends an attempt quickly, so that `vi.waitFor` can try again. A missing
    // frame or picture throws and is retried in the same way.
    const played = await preview()!.locator('#visual > img').getAttribute('src', { timeout: 200 })
    expect(await nameOfAsset(String(played))).toBe(`${name}.png`)
  }, 60_000)
  await press('Save')
  await app.window.getByText('Saved. Your alert uses this from the next event.').waitFor()
}

/**
 * Leaves the new alert open in the editor, so that `dress` can follow directly. Only a specific
 * gift needs a name; without one the field is left alone.
 */
async function addAlert(platform: string, event: string, name = ''): Promise<void> {
  await press('Add an alert')
  await choose('Platform', platform)
  await choose('Event', event)
  if (name) await app.window.getByLabel('Specific TikTok gift (optional)').first().fill(name)
  await press('Choose sound and picture')
}

/**
 * Expects the alert it belongs to to be open. An empty `to` leaves the range open at the top, and
 * `sound` is the file name of a sound added earlier.
 */
async function addSize(from: string, to: string, sound: string): Promise<void> {
  await press('Add a size range')
  const form = app.window.getByRole('group', { name: 'Size range' })
  await form.getByLabel('From').fill(from)
  await form.getByLabel('Up to').fill(to)
  await form.getByLabel('Sound').selectOption({ label: sound })
  await press('Save range')
  await app.window.getByText('Size range saved.').waitFor()
}

async function read(cursors: string): Promise<OverlayEventFeed> {
  const answer = await fetch(`${app.overlayOrigin}/events?${cursors}`)
  return (await answer.json()) as OverlayEventFeed
}

test('every alert gets a sound and a picture, is tried in private, and plays them in the evening', async () => {
  for (const title of builtIn) {
    await press(`Edit ${title}`)
    await dress(title)
  }
  await addAlert('tiktok', 'gift', 'Rose')
  await dress('Rose')
  await addAlert('youtube', 'membership')
  await dress('YouTube members')
  await addAlert('kick', 'raid')
  await dress('Kick raids')
  await press('Edit Bits')
  // From here 50 Bits still play the alert's own sound, 500 fall between 100 and 999 and play
  // Raids.wav, and 5000 play Follows.wav. The picture stays Bits.png in all three cases.
  await addSize('100', '999', 'Raids.wav')
  await addSize('1000', '', 'Follows.wav')

  // Takes the feed's present position before anything is handed in, so that the later read returns
  // just the events of this evening.
  const { nextAfter } = await read('after=0&testAfter=0&directAfter=-1&initialize=1')
  // Each row holds an event, the alert whose sound it plays and, where it differs, the alert whose
  // picture it shows. The more specific alert has to win: a raid on Kick plays “Kick raids” and
  // one on Twitch “Raids”, while a Rose has its own alert and a Lion falls back to “TikTok gifts”.
  const evening = [
    [{ platform: 'twitch', kind: 'follow' }, 'Follows'],
    [{ platform: 'twitch', kind: 'bits', count: 50 }, 'Bits'],
    [{ platform: 'twitch', kind: 'bits', count: 500 }, 'Raids', 'Bits'],
    [{ platform: 'twitch', kind: 'bits', count: 5000 }, 'Follows', 'Bits'],
    [{ platform: 'twitch', kind: 'giftsub', count: 5 }, 'Gifted subs'],
    [{ platform: 'twitch', kind: 'raid', count: 25 }, 'Raids'],
    [{ platform: 'kick', kind: 'raid', count: 25 }, 'Kick raids'],
    [{ platform: 'kick', kind: 'kicks', count: 100 }, 'KICKs'],
    [{ platform: 'kick', kind: 'sub' }, 'Subscriptions'],
    [{ platform: 'youtube', kind: 'superchat', cents: 500 }, 'Super Chat'],
    [{ platform: 'youtube', kind: 'member' }, 'YouTube members'],
    [{ platform: 'rumble', kind: 'rant', cents: 500 }, 'Rants'],
    [{ platform: 'tiktok', kind: 'gift', gift: 'Rose', count: 3 }, 'Rose'],
    [{ platform: 'tiktok', kind: 'gift', gift: 'Lion', count: 1 }, 'TikTok gifts'],
    [{ platform: 'shopify', kind: 'purchase', gift: 'a mug' }, 'Shop purchases'],
  ] as const
  // Handed in one after the other, because the feed is compared with the table row by row.
  for (const [event] of evening) await app.hand({ do: 'event', name: 'Ada', ...event })
  const events = await vi.waitFor(async () => {
    const feed = await read(`after=${nextAfter}`)
    expect(feed.events).toHaveLength(evening.length)
    return feed.events
  }, 60_000)
  const played = await Promise.all(
    events.map(async ({ soundUrl, visualUrl }) => [await nameOfAsset(soundUrl), await nameOfAsset(visualUrl)]),
  )
  // A row without a third entry uses the same name for both files, so “Follows” stands for
  // Follows.wav and Follows.png.
  expect(played).toEqual(evening.map(([, sound, picture = sound]) => [`${sound}.wav`, `${picture}.png`]))
})
