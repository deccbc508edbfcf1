/*
 * Runs giveaways through the app's window and checks them by the chat lines it shows and by what
 * the local overlay server answers about draws and claims. The app is paired and reads the Twitch
 * chat once, before both tests. They depend on their order: the second takes the first one's draw
 * as its starting point and expects the claim time of 120 seconds that was set there.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { WheelEventPage } from '../app/src/community/giveaways/wheel-event.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

let app: RunningApp

beforeAll(async () => {
  app = await startRunningApp()
  await app.openPage('connections')
  await app.window.click('#syncAccountButton')
  // Something must have been handed to the shell before the pairing is approved, and a busy
  // machine may need up to a minute for it.
  await vi.waitFor(async () => expect(await app.shell.handed()).toHaveLength(1), 60_000)
  await app.hand({ do: 'pair', approve: true })
  await app.window.waitForFunction(() => document.querySelector('#headerServiceStatus')?.textContent === 'Online')
  await app.readChats('twitch')
})
afterAll(() => app.close())

const press = (name: string) => app.window.getByRole('button', { name, exact: true }).click()
const says = (words: string) => app.window.getByText(words).first().waitFor({ timeout: 90_000 })

async function ask<Answer>(path: string): Promise<Answer> {
  return (await fetch(app.overlayOrigin + path)).json() as Promise<Answer>
}
/**
 * Passing the id of a known draw asks for what came after it; 0 asks from the beginning.
 */
const draws = async (after = 0) => (await ask<WheelEventPage>(`/wheel-events?after=${after}`)).events

test('a giveaway runs from its opening to a claimed prize, through the end of the app in the middle of the reveal', async () => {
  await app.openPage('live')
  await app.window.getByLabel('Prize', { exact: true }).fill('a mug')
  await press('Open entries')
  await says('Giveaway opened for a mug with your saved setup.')
  await says('Giveaway: a mug. Type !giveaway in chat to enter!')
  await app.hand({ do: 'set', path: 'giveaway.maximumWins', value: 2 })
  // A busy machine needs long for a new start.
  await app.hand({ do: 'set', path: 'giveaway.claimSeconds', value: 120 })
  for (const name of ['Ada', 'Bo', 'SpamBot']) {
    await app.hand({ do: 'chat', platform: 'twitch', name, text: '!giveaway' })
  }
  // Removed after entering and before the spin, so this name must be missing from the entrants of
  // the draw.
  await app.hand({ do: 'remove', platform: 'twitch', name: 'SpamBot' })

  // Two quick clicks must still make one draw, not two.
  await app.window.getByRole('button', { name: 'Spin wheel' }).dblclick()
  await expect.poll(async () => (await draws()).length).toBe(1)
  // The default lets an empty list be destructured; the comparison of the entrants then fails with
  // a readable difference.
  const [{ winner, entrants, claimDeadline: deadline } = { winner: '', entrants: [] }] = await draws()
  expect(entrants).toEqual(['Ada', 'Bo'])
  await app.restart()
  // `toMatchObject` compares the length of arrays too, so this also shows that the restart neither
  // lost the draw nor added a second one.
  expect(await draws()).toMatchObject([{ winner }])
  // The deadline must be the one from before the restart: the time to claim goes on and doesn't
  // start afresh.
  expect(await ask('/claim-state')).toMatchObject({ winner, deadline, status: 'waiting' })
  await app.openPage('live')
  await says(`The wheel landed on ${winner}.`)
  // Chat is started again after the restart, before the claim is handed in.
  await app.window.evaluate('qivBridge.startChat("twitch")')
  await app.hand({ do: 'claim' })
  await says(`Congratulations ${winner}! You claimed a mug.`)
  await says('Entries open · !giveaway')
})

test('a draw from the control center’s own page is shown on the stream', async () => {
  // The latest known draw is needed first, because the list still holds the one from the test
  // above.
  const [before] = await draws()
  const hosted = (look: string) => expect.poll(() => app.inHostedPage(look)).toBe(true)
  await press('Edit giveaway setup')
  await hosted(`document.querySelector('#spinGiveaway')?.checkVisibility()`)
  // The button can be visible while the panel around it is still inert, so the click waits for the
  // panel as well.
  await app.window.locator('#projectHostedWidget #controlPanel:not([inert])').waitFor()
  await app.inHostedPage(`document.querySelector('#spinGiveaway').click()`)
  await expect.poll(async () => (await draws(before?.id)).length).toBe(1)
  const [{ winner } = { winner: '' }] = await draws(before?.id)
  // The winner's name comes from the server and the sentence from the hosted page, so both have to
  // speak of the same draw.
  await hosted(`document.body.innerText.includes('Winner: ${winner} has 120 seconds to claim by typing in chat.')`)
})
