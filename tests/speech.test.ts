/*
 * Hands chat lines and events to a running app and follows what its voice says through the line of
 * text shown for it. The first test watches for greetings across a restart; the second walks
 * through a queue of four viewers while moderators skip, remove and pause.
 */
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

/** Notes in `heard` whom the voice greets from now on. */
function noteWelcomes(): void {
  const heard: string[] = []
  // Kept on the page's global object, where later calls can read it. It does not survive a
  // restart, so the test installs it again.
  Object.assign(globalThis, { heard })
  new MutationObserver(() => {
    const line = document.querySelector('.speechNow')?.textContent ?? ''
    // The page may change several times during one greeting; comparing with the last entry notes
    // it once.
    if (/Welcome to the stream/.test(line) && line !== heard.at(-1)) heard.push(line)
  }).observe(document.body, { subtree: true, childList: true, characterData: true })
}

const greets = (name: string) =>
  app.window.waitForFunction(
    (wanted) => (globalThis as unknown as { heard: string[] }).heard.some((line) => line.includes(wanted)),
    name,
  )

test('a viewer is greeted once, also by an app that was started anew', async () => {
  await app.window.evaluate(noteWelcomes)
  await write('Gul', 'hello')
  await greets('Gul')
  await app.restart()
  await app.readChats('twitch')
  await app.window.evaluate(noteWelcomes)
  await app.openPage('community')
  await write('Gul', 'hello again')
  await write('Hal', 'hello')
  // Gul wrote before Hal, so once Hal is greeted, a second greeting for Gul would have been due.
  await greets('Hal')
  expect(await app.window.evaluate('heard.join()')).not.toContain('Gul')
})

test('what a viewer writes is heard, and moderators have a say in it', async () => {
  for (const name of ['Ada', 'Ben', 'Cem', 'Dora']) await write(name, `${fun} ${name}.`)
  await said(`Ada says, ${fun}`)
  await app.hand({ do: 'team', skip: true })
  await said('Ben says')
  await app.hand({ do: 'remove', platform: 'twitch', name: 'Ben' })
  await said('Cem says')
  await app.hand({ do: 'team', pauseMinutes: 2 })
  await said('Your team paused chat.')
  // Support is still spoken while chat is paused.
  await app.hand({ do: 'event', platform: 'twitch', kind: 'bits', name: 'Eva', count: 500 })
  await said('Thank you! Eva cheered 500 Bits')
  expect(await app.window.locator('#chatVoiceCard .state').textContent()).toMatch(/^Paused until \d/)
})
