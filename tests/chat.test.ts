/*
 * Sends lines from several platforms into the running app and uses its chat feed as a creator
 * would, with pointer and keyboard. One app serves all the tests, so lines, pointer, window size
 * and open page carry over from one to the next. Tests that leave the community page or resize the
 * window therefore put that back, or the next one opens the page it needs.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

let app: RunningApp

beforeAll(async () => {
  app = await startRunningApp()
  await app.pair()
  await app.readChats('twitch', 'kick', 'youtube')
  await app.openPage('community')
})
afterAll(() => app.close())

const write = (platform: string, name: string, text: string) => app.hand({ do: 'chat', platform, name, text })
const row = (text: string) => app.window.locator('.chatMessage', { hasText: text })

test('every chat comes together, and what a platform removes is gone', async () => {
  await write('twitch', 'Ada', 'hello from Twitch')
  await write('kick', 'Ben', 'and hello from Kick')
  await row('hello from Twitch').waitFor()
  await row('hello from Kick').waitFor()
  await app.hand({ do: 'remove', platform: 'twitch', name: 'Ada' })
  // Detached means gone from the page, which a row that is merely hidden would not satisfy.
  await row('hello from Twitch').waitFor({ state: 'detached' })
  expect(await row('hello from Kick').count()).toBe(1)
})

test('a creator deletes a line, and the platform takes it away', async () => {
  await write('kick', 'Carl', 'something unkind')
  await row('something unkind').hover()
  await row('something unkind').getByRole('button', { name: 'Delete message' }).click()
  // The notice reports the result of the request. The row has to go as well, so both are awaited.
  await app.window.getByText('Delete · Carl · Kick: ✓ The message was deleted.').waitFor()
  await row('something unkind').waitFor({ state: 'detached' })
})

test('what can be done with the last line in sight is in sight too, and the chat goes on afterwards', async () => {
  const { window } = app
  // Each line is awaited to keep the order. The full stop after the number keeps "line no. 4."
  // from matching "line no. 40."
  for (let number = 1; number <= 40; number += 1) await write('twitch', 'Cleo', `line no. ${number}.`)
  await row('line no. 40.').waitFor()
  const list = (await window.locator('#chatFeed').boundingBox())!
  // Puts the pointer 8 and then 10 pixels above the lower edge of the list, so that it hovers over
  // the lowest row in sight.
  await window.mouse.move(list.x + list.width / 2, list.y + list.height - 8)
  await window.mouse.move(list.x + list.width / 2, list.y + list.height - 10)
  // The options have to be open after the second click too, since the box of the Ban button is
  // read next and a hidden button has none.
  await window.locator('.chatMessage:hover').getByRole('button', { name: 'Message options' }).dblclick()
  const ban = (await window.getByRole('button', { name: 'Ban', exact: true }).boundingBox())!
  expect(ban.y + ban.height).toBeLessThanOrEqual(list.y + list.height)
  await window.keyboard.press('Escape')
  await write('twitch', 'Cleo', 'and on it goes')
  await row('and on it goes').waitFor()
  // Zero is the resting place at the newest line, so neither the menu nor the new line has moved
  // the feed away from it.
  expect(await window.locator('#chatFeed').evaluate(({ scrollTop }) => scrollTop)).toBe(0)
})

test('no row moves from under the pointer beside a broadcast when new lines wait', async () => {
  const { window } = app
  // Kept to restore the window at the end, as the later tests use the same one.
  const size = await window.evaluate(() => ({ width: innerWidth, height: innerHeight }))
  await window.setViewportSize({ width: 1280, height: 800 })
  await app.openPage('broadcast')
  await window.getByRole('tab', { name: 'Chat and events' }).click()
  await write('twitch', 'Cleo', 'which game is this?')
  await row('which game is this?').waitFor()
  const place = async () => (await window.locator('#chatFeed').boundingBox())!
  const { x, y } = await place()
  await window.mouse.move(x + 100, y + 40)
  await window.mouse.move(x + 100, y + 42)
  await write('twitch', 'Cleo', 'one more')
  await window.locator('#chatNews').waitFor()
  // Compared only once the notice of new lines is there, because a notice that took up room above
  // the feed would push it down.
  expect((await place()).y).toBe(y)
  await window.setViewportSize(size)
  await app.openPage('community')
})

test('whoever has read further back finds the chat going on after a look at another page', async () => {
  const list = app.window.locator('#chatFeed')
  // The test before left the pointer over the feed, where new lines wait, so it is moved to a
  // corner first.
  await app.window.mouse.move(2, 2)
  // A browser limits scrollTop to the range that exists. With the newest line on top, 300 takes
  // effect and -300 is skipped. With it at the bottom of a reversed list, 300 falls back to 0 and
  // -300 takes effect.
  await list.evaluate((feed) => {
    // The newest line stands at the top or at the bottom.
    for (const further of [300, -300]) if (feed.scrollTop === 0) feed.scrollTop = further
  })
  await expect.poll(() => list.getAttribute('class')).toMatch(/\baway\b/)
  await app.openPage('broadcast')
  await app.openPage('community')
  await write('twitch', 'Cleo', 'while you were away')
  await row('while you were away').waitFor()
})

test('one answer reaches three platforms, and comes back as the creator’s own line', async () => {
  const { window } = app
  await window.getByLabel('Include YouTube').check()
  await window.getByLabel('Message to your chats').fill('Thanks for being here!')
  await window.getByRole('button', { name: 'Send to all' }).click()
  await window.getByText('Twitch: Sent · Kick: Sent · YouTube: Sent').waitFor()
  // Counted from zero, so this waits for a second row with the same words.
  await row('Thanks for being here!').nth(1).waitFor()
  expect(await row('Thanks for being here!').first().locator('[data-role="broadcaster"]').count()).toBe(1)
})

test('whoever uses the keyboard goes on where they were', async () => {
  const { window } = app
  await app.openPage('community')
  await window.getByLabel('Message to your chats').fill('Is anybody new here?')
  await window.keyboard.press('Enter')
  // The same words may arrive from more than one platform, and waiting on several matches without
  // first() is an error.
  await row('Is anybody new here?').first().waitFor()
  // Disabled while the line was sent, it waits for the next one.
  await window.waitForSelector('textarea:enabled:focus')

  for (const name of ['Dora', 'Emil']) await write('twitch', name, 'which keyboard do you use for this game?')
  await app.openPage('live')
  await window.getByRole('button', { name: 'Read to Me: Emil' }).waitFor()
  // Pressing a key on the button focuses it first, so the focus is on an element that then
  // disappears.
  await window.getByRole('button', { name: 'Dismiss: Dora' }).press('Enter')
  await window.getByRole('button', { name: 'Dismiss: Dora' }).waitFor({ state: 'detached' })
  // Had the focus been lost with Dora's line, Tab would start elsewhere and not reach Emil's first
  // button.
  await window.keyboard.press('Tab')
  expect(await window.locator(':focus').getAttribute('aria-label')).toBe('Read to Me: Emil on Twitch')
})
