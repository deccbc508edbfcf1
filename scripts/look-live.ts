/*
 * Fills the app with viewers, chat, events and a redemption, then photographs the Live screen in
 * one continuous walk: the chooser, the full screen, an open drawer and the compact mode with its
 * tools. Each picture builds on the clicks before it, so the steps cannot be swapped. The evening
 * is filled first, and the walk begins only when the last thing handed in can be read on the
 * screen.
 */
import { startTools } from './bench/live-screen.ts'
import { photographApp } from './look/app-pictures.ts'
import type { RunningApp } from './running-app.ts'

/**
 * Takes pictures of the Live screen in the middle of a busy evening: `npm run script look-live.ts`. They land in
 * .run/look-live.
 */

const names = [
  'mara_codes',
  'NovaPlays',
  'Jonas Weber',
  'pixel.petra',
  'River',
  'Old Timer',
  '夜狐 Fox',
  'Ben',
  'Zoe',
  'Kim',
]
const lines = [
  'that jump was insane',
  'How long did you practise this level?',
  'gg',
  'Raid in ten minutes, save some snacks for us',
  'Be kind in here, first run today',
  'which keyboard do you use for this game?',
  '今日も配信ありがとう',
  'hello from Oslo',
  'LOL',
  'I have been watching since the very first stream and it is good fun tonight.',
]
const platforms = ['twitch', 'kick', 'youtube'] as const

async function fillEvening({ hand, window, readChats }: RunningApp): Promise<void> {
  await readChats(...platforms)
  // Each platform gets half the viewers of the one before, by a shift to the right: 1204, 602 and
  // 301.
  for (const [place, platform] of platforms.entries()) await hand({ do: 'platform', platform, viewers: 1204 >> place })
  await startTools(window)
  for (let place = 0; place < 30; place += 1) {
    const platform = platforms[place % 3]
    // Steps of 7 through ten lines meet each line once before they repeat: 0, 7, 4, 1, 8 and so
    // on. A name keeps its line in all three rounds but changes platform, so at places 1, 11 and
    // 21 the same person writes from kick, youtube and twitch.
    await hand({ do: 'chat', platform, name: names[place % 10], text: lines[(place * 7) % 10] })
  }
  const events = [
    { platform: 'kick', kind: 'follow', name: 'Kim' },
    { platform: 'kick', kind: 'sub', name: 'Ben' },
    { platform: 'twitch', kind: 'giftsub', name: 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerk', count: 5 },
    { platform: 'twitch', kind: 'bits', name: 'Oda', count: 500 },
    { platform: 'twitch', kind: 'raid', name: 'NovaPlays', count: 212 },
  ]
  // The first answer of the feed tells of nothing that was before it.
  await window.waitForTimeout(4000)
  for (const event of events) await hand({ do: 'event', ...event })
  // Handed in last, since the caller waits for this very redemption as the sign that the evening
  // has arrived.
  await hand({ do: 'redeem', platform: 'twitch', reward: 'Hydrate', name: 'Zoe', text: 'drink!' })
}

await photographApp('look-live', async ({ app, take, fileOf }) => {
  await app.pair()
  await app.openPage('live')
  await fillEvening(app)
  await app.window.getByText('Zoe redeemed Hydrate').first().waitFor()
  await app.window.waitForTimeout(1000)
  await app.window.getByRole('button', { name: 'Customize' }).click()
  for (const name of ['Countdown', 'Ending credits', 'Live chat'])
    await app.window.getByLabel(name, { exact: true }).check()
  // Taken before Save, while the boxes just ticked can still be seen in the chooser.
  await app.window.screenshot({ path: fileOf('chooser') })
  await app.window.getByRole('button', { name: 'Save', exact: true }).click()
  await app.window.setViewportSize({ width: 1100, height: 800 })
  await app.window.waitForTimeout(300)
  await app.window.screenshot({ path: fileOf('full-1100') })
  await take('full')
  await app.window.locator('.livePins [data-widget=credits]').click()
  await app.window.waitForTimeout(300)
  await app.window.screenshot({ path: fileOf('drawer') })
  await app.window.getByRole('button', { name: 'Return to Live Now' }).click()
  await app.window.getByRole('button', { name: 'Live Mode' }).click()
  // This button is the sign that Live Mode has come; only then is the window made narrow.
  await app.window.getByRole('button', { name: 'Full app ↗' }).waitFor()
  await app.window.setViewportSize({ width: 520, height: 1080 })
  await app.window.waitForTimeout(1000)
  await app.window.screenshot({ path: fileOf('compact') })
  await app.window.getByRole('button', { name: 'Tools', exact: true }).click()
  await app.window.waitForTimeout(300)
  await app.window.screenshot({ path: fileOf('compact-tools') })
})
