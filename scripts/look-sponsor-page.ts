/*
 * Photographs the sponsors' page of the running app while it is empty, then fills it and
 * photographs each tab, the list and the preview. Artwork is added through the page itself, the
 * sponsor's details are saved through the bridge, and the ledger is written to disk as a file. The
 * app is restarted after that, so that the page is opened with the written ledger in place.
 */
import { glob, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { OverlayStudioConfig } from '../app/src/stream/overlay-projects/overlay-studio-config.ts'
import type { SponsorLedger, SponsorStream } from '../app/src/support/sponsors/sponsor-ledger.ts'
import { root } from './bundles.ts'
import { type AppPictures, photographApp } from './look/app-pictures.ts'

/**
 * Takes pictures of the sponsors' page and its tabs, first empty and then with a month of streams:
 * `npm run script look-sponsor-page.ts`. They land in .run/look-sponsor-page.
 */

const HOUR = 3_600_000

/**
 * Fourteen streams, two days apart, from 28 days ago to 2 days ago, oldest first. The portrait
 * numbers go 0, 95, 190 seconds and start over, so every third stream has none.
 */
function streamsOf(sponsor: string): SponsorStream[] {
  return Array.from({ length: 14 }, (_, index) => {
    const startedAt = new Date(Date.now() - (14 - index) * 48 * HOUR).toISOString()
    const stats = {
      landscape: { seconds: 620 + index * 37, shown: 41 + index },
      portrait: { seconds: 95 * (index % 3), shown: 6 * (index % 3) },
      commands: { twitch: 12 + index, youtube: 4, tiktok: index % 5 },
      goalAdded: 500,
    }
    return { id: `stream-${index}`, startedAt, lastAt: startedAt, sponsors: { [sponsor]: stats } }
  })
}

async function visit({ app, take }: AppPictures): Promise<void> {
  const button = (name: string | RegExp) => app.window.getByRole('button', { name })
  const openPage = async () => {
    await app.openPage('widget-sponsors')
    await button('Add sponsor artwork').waitFor()
  }
  await app.pair()
  await openPage()
  await take('empty')
  for (const picture of ['qiv-mascot-transparent.png', 'stream-fire-ice.png']) {
    // The answer must be ready before the click, which makes the app ask for a file.
    await app.shell.answer({ files: [join(root, 'app/assets', picture)] })
    await button('Add sponsor artwork').click()
    await app.window.getByText('Artwork ready.').waitFor()
    await app.window.waitForTimeout(1500)
  }
  const { assets } = await app.window.evaluate<OverlayStudioConfig>('qivBridge.overlayStudioConfig()')
  const [first] = assets
  // Only the first artwork becomes a full sponsor. The second stays as added, so the list shows
  // both kinds.
  const edited = assets.map((asset) =>
    asset === first
      ? {
          ...asset,
          sponsorBanner: {
            ...(asset.sponsorBanner as object),
            name: 'Northlight Tea',
            offer: '20% off',
            code: 'ROBIN20',
          },
          sponsorDetails: {
            goal: { enabled: true, name: 'Tea for everybody', target: 50_000, reward: 'I drink chilli tea live' },
            chat: { command: 'tea', timed: true, readReminder: true, script: 'Tea time.' },
          },
        }
      : asset,
  )
  await app.window.evaluate(`qivBridge.saveOverlayStudio(${JSON.stringify({ assets: edited })})`)
  // The money stands at 12,550 against the target of 50,000 set above, about a quarter of the
  // goal. The ledger is keyed by the asset's id, which is why the artwork has to exist first.
  const ledger: SponsorLedger = {
    version: 2,
    goals: { [first!.id]: { money: { current: 12_550, updatedAt: '' } } },
    streams: streamsOf(first!.id),
  }
  // Searches the data folder for config.json at any depth and puts the ledger beside each one
  // found, so the script needn't know the folder's name.
  for await (const file of glob(join(app.data, '**/config.json'))) {
    await writeFile(join(dirname(file), 'sponsor-ledger.json'), JSON.stringify(ledger))
  }
  await app.restart()
  await openPage()
  await app.window.waitForTimeout(1500)
  for (const tab of ['Basics', 'Goal', 'Chat', 'Results']) {
    await app.window.getByRole('tab', { name: tab, exact: true }).click()
    await app.window.getByRole('tab', { name: tab, exact: true }).evaluate((found) => found.scrollIntoView())
    await take(tab.toLowerCase())
  }
  await app.window.locator('#sponsorWorkspace').evaluate((card) => card.scrollIntoView())
  await take('list')
  await button('Preview privately').click()
  await button('Preview transition').click()
  await take('preview', 4000)
}

await photographApp('look-sponsor-page', visit)
