/*
 * Uses the main window as a creator does: finding and pinning pages, reading a service message,
 * signing in, walking through with the keyboard, and signing out. One paired app serves all the
 * tests in order, so the viewport size of one test lasts into the next. Several tests ask the page
 * which element lies on top at the middle of a control, because a covered control still counts as
 * visible. Tests that sign out pair again before they go on or end.
 */
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { root } from '../scripts/bundles.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

let app: RunningApp

beforeAll(async () => {
  app = await startRunningApp()
  await app.pair()
})
afterAll(() => app.close())

test('a creator finds a page, keeps it on Home and colors the window', async () => {
  const { window } = app
  await window.keyboard.press('Control+K')
  await window.keyboard.type('twitch')
  await window.keyboard.press('Enter')
  await window.click('text="Pin to Home"')
  await window.click('#mainNav [data-nav-key="account-settings"]')
  await window.click('#workspaceSections >> text="Support"')
  await window.click('#workspaceSections >> text="Creator Profile & Branding"')
  // The answer to the file dialog is laid ready before the click that opens it.
  await app.shell.answer({ files: [join(root, 'app/assets/qiv-logo.png')] })
  await window.click('#chooseCreatorImage')
  await window.waitForSelector('#creatorAppearanceStatus.good')

  await app.restart()
  // After the restart `app.window` is read again; the `window` taken at the start of the test
  // belongs to the earlier run.
  const avatar = app.window.locator('#mainNav .sidebarAvatar')
  await expect.poll(() => avatar.getAttribute('style')).toContain('/studio-asset/')
  expect(await avatar.evaluate((circle) => getComputedStyle(circle).backgroundColor)).not.toBe('rgb(168, 85, 247)')
  await app.window.click('.commandQuickGrid >> text="Connection Center"')
  expect(await app.window.locator(':focus').textContent()).toBe('This computer is connected')
})

test('a message of the service leads to its page and stays away once dismissed', async () => {
  await app.hand({ do: 'message', title: 'Your sign-in changed', body: 'Have a look.', action: 'account' })
  const card = app.window.locator('.appMessage')
  // The test has the app check in by hand, so it needn't wait for the app to do so in its own
  // time.
  const checkIn = () => app.window.evaluate('qivBridge.refreshHealth()')
  await checkIn()
  await card.getByText('Open Account & Settings').click()
  expect(await app.window.locator('#mainNav [aria-current="page"]').getAttribute('data-nav-key')).toBe(
    'account-profile',
  )
  // Gathers the visible buttons that a message lies over. An empty list means that all of them can
  // be reached.
  const covered = await app.window.evaluate(() =>
    [...document.querySelectorAll('.brand button, #controlPanel button')]
      .filter((button) => button.checkVisibility())
      .filter((button) => {
        const { left, top, width, height } = button.getBoundingClientRect()
        // Tests the middle of the button: one that begins at 10 and is 80 wide is tested at 50. If
        // the topmost element there is within the messages, the button is covered.
        return document.elementFromPoint(left + width / 2, top + height / 2)?.closest('.appMessages')
      })
      .map((button) => button.textContent),
  )
  expect(covered).toEqual([])
  // Nor in Live Mode, whose buttons stand at the window's upper edge. A click on a covered one would wait in vain.
  await app.openPage('live')
  await app.window.getByRole('button', { name: 'Live Mode', exact: true }).first().click()
  await app.window.getByRole('button', { name: 'Full app ↗' }).click()
  await card.getByText('Dismiss').click()
  // Checking in once more would bring the message back if its dismissal had not been kept.
  await checkIn()
  expect(await card.count()).toBe(0)
})

test('a hosted page has most of the height on a small laptop', async () => {
  await app.window.setViewportSize({ width: 911, height: 512 })
  await app.openPage('connections')
  await app.window.click('text="Sign in again in your browser"')
  // Looks at the last thing that was handed to the system's shell, and polls because the address
  // follows the click after a while.
  await expect.poll(async () => (await app.shell.handed()).at(-1)?.target).toContain('/approve')
  await app.hand({ do: 'pair', approve: true })
  await app.window.waitForSelector('#detail:text("connected as")')
  await app.openPage('chat-automation')
  const height = await app.window.locator('#controlWebview').evaluate((view) => view.getBoundingClientRect().height)
  // The page has to get more than 256 of the 512 pixels.
  expect(height).toBeGreaterThan(512 / 2)
})

test('whoever goes back through a long page with the keyboard sees where they are', async () => {
  await app.window.setViewportSize({ width: 1366, height: 768 })
  await app.openPage('community')
  // Starts at the last control that can be used, as Shift+Tab walks backwards from there.
  await app.window.locator('#localPanel :is(button, textarea):enabled:visible').last().focus()
  const seen: string[] = []
  const covered: string[] = []
  // The walk ends at this button. The limit of a hundred steps keeps it from going round forever
  // if the button is never reached.
  while (seen.at(-1) !== 'speechPauseButton' && seen.length < 100) {
    await app.window.keyboard.press('Shift+Tab')
    const { id, inView } = await app.window.evaluate(() => {
      const focused = document.activeElement!
      const { left, top, width, height } = focused.getBoundingClientRect()
      const found = document.elementFromPoint(left + width / 2, top + height / 2)
      // A control also counts as seen when its label is what lies on top, as long as the label
      // contains the control.
      return { id: focused.id, inView: focused.contains(found) || found?.closest('label')?.contains(focused) === true }
    })
    seen.push(id)
    if (!inView) covered.push(id)
  }
  // An empty list of covered controls says something only if the walk passed a fair number of
  // them.
  expect(seen.length).toBeGreaterThan(20)
  expect(covered).toEqual([])
})

test('nothing that one creator has written or opened stands there for the next', async () => {
  const price = app.window.getByLabel('Price of a sub')
  await app.openPage('goals-subscriptions')
  await price.fill('4.99')
  // Leaves the search open on purpose: signing out has to close it.
  await app.window.keyboard.press('Control+K')
  await app.signOut()
  expect(await app.window.locator('dialog:open').count()).toBe(0)
  await app.pair()
  await app.openPage('goals-subscriptions')
  expect(await price.inputValue()).toBe('')
})

test('what is still seen of a creator who has left can’t be pressed', async () => {
  await app.openPage('live')
  await app.window.evaluate(() => {
    const button = document.querySelector('#mainNav [data-nav-key="live"]')!
    // True only if a click on the middle of the button would reach the button itself.
    const pressed = () => {
      const { x, y, width, height } = button.getBoundingClientRect()
      return document.elementFromPoint(x + width / 2, y + height / 2)?.closest('button') === button
    }
    const before = pressed()
    // Session storage outlives a reload of the page, which a variable would not. Each change of
    // the status overwrites the entry, so the last one counts.
    const look = () => sessionStorage.setItem('pressed', `${before}, ${pressed()}`)
    new MutationObserver(look).observe(document.querySelector('#headerComputerStatus')!, {
      subtree: true,
      childList: true,
      characterData: true,
    })
  })
  await app.signOut()
  // The button could be pressed before signing out, and no longer once the header's status had
  // changed.
  expect(await app.window.evaluate(() => sessionStorage.getItem('pressed'))).toBe('true, false')
  await app.pair()
})
