import { afterAll, beforeAll, expect, test } from 'vitest'
import { CHAT_WIDGET_LINES } from '../app/src/chat/chat-feed/chat-widget-line.ts'
import { STREAM_CROWD } from '../app/src/community/viewer-crowd/crowd-on-stream.ts'
import { RECENT_SUPPORTERS } from '../app/src/stream/recent-supporters/supporter-line.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

let app: RunningApp

beforeAll(async () => {
  app = await startRunningApp()
  const moderation = { mode: 'automatic', filterBlockedWords: true, customBlockedWords: ['badword'] }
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
  await app.hand({ do: 'chat', platform: 'twitch', name: 'Bádword9', text: 'Hello' })
  await app.hand({ do: 'event', platform: 'twitch', kind: 'bits', name: 'Bádword9', count: 100 })
  const parts = [CHAT_WIDGET_LINES, STREAM_CROWD, RECENT_SUPPORTERS]
  const places = parts.map((part) => `/studio-state?project=live&format=landscape&live=${part}`)
  places.push(`/events?after=${nextAfter}`)
  for (const place of places) {
    await expect.poll(() => told(place), { timeout: 20_000 }).toContain('A viewer')
    expect(await told(place)).not.toMatch(/b.dword/i)
  }
})
