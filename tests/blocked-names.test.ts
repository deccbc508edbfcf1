/*
 * Checks how names with blocked words, or names that look like a link, appear wherever the stream
 * shows or speaks them. The app is given its own list of blocked words before it is paired. Each
 * test then hands in chat or events and reads the overlay's answers as plain text, or the words
 * spoken in the window.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { CHAT_WIDGET_LINES } from '../app/src/chat/chat-feed/chat-widget-line.ts'
import { STREAM_CROWD } from '../app/src/community/viewer-crowd/crowd-on-stream.ts'
import { RECENT_SUPPORTERS } from '../app/src/stream/recent-supporters/supporter-line.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

let app: RunningApp

beforeAll(async () => {
  app = await startRunningApp()
  const moderation = { mode: 'automatic', filterBlockedWords: true, customBlockedWords: ['badword', 'ass', 'göt'] }
  // The fields are set one at a time, each under its own path, so the rest of the moderation
  // profile stays as it is.
  for (const [field, value] of Object.entries(moderation)) {
    await app.hand({ do: 'set', path: `profile.moderation.${field}`, value })
  }
  await app.pair()
  await app.readChats('twitch')
})
afterAll(() => app.close())

/** Without the account's name, by which an alert is taken back. It is never drawn. */
const told = async (path: string) =>
  (await (await fetch(app.overlayOrigin + path)).text()).replace(/"senderUsername":"[^"]*"/g, '"":""')

test('whoever bears a blocked word is “A viewer” wherever the stream names them', async () => {
  const { nextAfter } = JSON.parse(await told('/events?after=0&testAfter=0&directAfter=-1&initialize=1'))
  // The accent and the digit keep this name from being equal to “badword”, so the filter has to
  // see through both.
  await app.hand({ do: 'chat', platform: 'twitch', name: 'Bádword9', text: 'Hello' })
  await app.hand({ do: 'event', platform: 'twitch', kind: 'bits', name: 'Bádword9', count: 100 })
  // Three live parts of the overlay and the alert feed all name the viewer, and each has to be
  // checked by itself.
  const parts = [CHAT_WIDGET_LINES, STREAM_CROWD, RECENT_SUPPORTERS]
  const places = parts.map((part) => `/studio-state?project=live&format=landscape&live=${part}`)
  places.push(`/events?after=${nextAfter}`)
  for (const place of places) {
    await expect.poll(() => told(place), { timeout: 20_000 }).toContain('A viewer')
    // The dot in the pattern stands for any letter, so it finds the name with the accent as well
    // as without it. The check comes after “A viewer” has appeared, since an answer that is still
    // empty would pass it too.
    expect(await told(place)).not.toMatch(/b.dword/i)
  }
})

test('whoever gives is named although a short blocked word is in their name, and none is named who would post a link', async () => {
  await app.openPage('community')
  // Both names come close to a word on the list: “Margot” ends in “göt” without its dots, and
  // “Lucas” ends in “ass” with a single s. Neither may be hidden for that.
  for (const name of ['Lucas', 'Margot']) {
    // Taken anew for each name, so that the feed read below starts after the alert of the name
    // before.
    const { nextAfter } = JSON.parse(await told('/events?after=0&testAfter=0&directAfter=-1&initialize=1'))
    await app.hand({ do: 'event', platform: 'twitch', kind: 'bits', name, count: 500 })
    await expect.poll(() => told(`/events?after=${nextAfter}`), { timeout: 20_000 }).toContain(`${name} cheered`)
    await app.window.locator('.speechNow', { hasText: `Thank you! ${name} cheered 500 Bits` }).waitFor()
  }
  await app.openPage('viewer-game-queue')
  await app.window.getByLabel('Answer viewers in chat').check()
  await app.window.locator('[data-queue-settings]').getByRole('button', { name: 'Save settings' }).click()
  await app.window.getByText('Queue settings saved.').waitFor()
  // Answers in chat are switched on and saved before the queue is opened, and the entries must be
  // open before the viewer writes `!join`.
  await app.window.getByRole('button', { name: 'Open queue', exact: true }).click()
  await app.window.locator('#gameQueueCard', { hasText: 'Entries open' }).waitFor()
  // This name has no blocked word but reads like a web address, so the spoken answer has to say “A
  // viewer”. It is the first to join, hence #1.
  await app.hand({ do: 'chat', platform: 'twitch', name: 'free-skins.com', text: '!join' })
  await app.openPage('community')
  await app.window.getByText('A viewer, you joined the game queue at #1.').waitFor()
})
