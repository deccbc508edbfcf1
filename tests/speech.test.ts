import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

const fun = 'I have been watching since the start, and this is really good fun tonight.'

let app: RunningApp

beforeAll(async () => {
  app = await startRunningApp()
  await app.pair()
  await app.hand({ do: 'set', path: 'profile.chatCooldownSeconds', value: 1 })
  await app.readChats('twitch')
  await app.openPage('community')
})
afterAll(() => app.close())

const write = (name: string, text: string) => app.hand({ do: 'chat', platform: 'twitch', name, text })
const said = (words: string) => app.window.locator('.speechNow', { hasText: words }).waitFor()

test('what a viewer writes is heard, and moderators have a say in it', async () => {
  for (const name of ['Ada', 'Ben', 'Cem', 'Dora']) await write(name, `${fun} ${name}.`)
  await said(`Ada says, ${fun}`)
  await app.hand({ do: 'team', skip: true })
  await said('Ben says')
  await app.hand({ do: 'remove', platform: 'twitch', name: 'Ben' })
  await said('Cem says')
  await app.hand({ do: 'team', pauseMinutes: 2 })
  await said('Your team paused chat.')
  await app.hand({ do: 'event', platform: 'twitch', kind: 'bits', name: 'Eva', count: 500 })
  await said('Thank you! Eva cheered 500 Bits')
  expect(await app.window.locator('#chatVoiceCard .state').textContent()).toMatch(/^Paused until \d/)
})
