/*
 * Checks how the app's window and the web pages it hosts work together: signing in, permissions
 * that open in the browser, moving between pages, and text that isn't saved. `find` looks into the
 * hosted page and can click there, while `says` reads the app's own status lines. A single test
 * follows one computer from unconnected to connected and back, so its steps can't be reordered.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

let app: RunningApp

beforeAll(async () => {
  app = await startRunningApp()
})
afterAll(() => app.close())

/** Waits until the hosted page at this path shows what a selector finds, and presses it if asked to. */
async function find(path: string, selector: string, deed = ''): Promise<void> {
  // This text runs in the hosted page. `JSON.stringify` keeps the quotes inside a selector intact,
  // and the path is checked together with the element, since another page may have a similar one.
  // The deed runs in the same go, so the page can't change between the look and the click.
  const look = `(() => {
    const found = document.querySelector(${JSON.stringify(selector)})
    if (location.pathname !== ${JSON.stringify(path)} || !found?.checkVisibility()) return false
    ${deed && `found.${deed}()`}
    return true
  })()`
  // While the answer is false nothing has been pressed, so polling is harmless; the first true
  // ends it, and the deed is done once.
  await expect.poll(() => app.inHostedPage(look)).toBe(true)
}

const says = (id: string, words: string) =>
  app.window.waitForFunction(([line, text]) => document.getElementById(line)?.textContent?.includes(text), [
    id,
    words,
  ] as const)

/** Types into the account page's first form and doesn't save. */
async function type(): Promise<void> {
  await find('/account', '[data-form="identity"] input')
  // Setting a value from a script fires no event, so the input event is sent by hand; it bubbles
  // to reach listeners on the form.
  await app.inHostedPage(`{
    const field = document.querySelector('[data-form="identity"] input')
    field.value = 'Unsaved'
    field.dispatchEvent(new Event('input', { bubbles: true }))
  }`)
}

/** The path of the page that the app opened last in the creator's browser. */
async function inBrowser(): Promise<string | undefined> {
  // Only the path is kept. With nothing handed over, or with a target that can't be parsed, the
  // result is undefined and a poll goes on.
  const addresses = (await app.shell.handed()).map(({ target }) => URL.parse(target)?.pathname)
  return addresses.at(-1)
}

test('a computer is connected, gets its permissions in the browser, keeps what is typed, and is signed out', async () => {
  await app.openPage('connections')
  await find('/signin', '#signIn')
  await app.window.click('#syncAccountButton')
  await expect.poll(inBrowser).toBe('/approve')
  await app.hand({ do: 'pair', approve: true })

  // Approval in the browser must move the hosted page from signing in to the dashboard without
  // another click.
  await find('/dashboard/creators', '#desktopTwitchBrowserNote')
  await find('/dashboard/creators', 'a[href*="/auth/twitch/start"]', 'click')
  await says('connectionActionStatus', 'Complete Twitch permissions in your browser')
  await expect.poll(inBrowser).toBe('/auth/twitch/start')
  await find('/dashboard/creators', '#twitchConnectionStatus')

  await app.openPage('overlay-editor')
  await app.window.click('text="Giveaway setup"')
  await find('/dashboard/creators', '#giveawayPrizeName')
  await app.window.locator('#projectHostedWidget #controlPanel:not([inert])').waitFor()

  await app.openPage('alert-studio')
  await app.window.click('text="Manage existing web alerts"')
  await find('/dashboard/creators', '#saveAlertSettings')
  await app.window.click('text="Back to Alerts"')
  await app.window.locator('#existingWebAlerts').waitFor()

  await app.openPage('account-profile')
  await type()
  // Leaving with unsaved text brings up a confirmation. Cancel has to keep both the page and what
  // was typed, which the next two checks show.
  await app.openPage('sharing')
  await app.window.click('#desktopConfirmation button >> text=Cancel')
  await find('/account', '[data-form="identity"] input')
  expect(await app.inHostedPage('document.querySelector(\'[data-form="identity"] input\').value')).toBe('Unsaved')
  // Signing out would lose the text too, so it asks as well, and Cancel leaves the computer
  // connected.
  await find('/account', 'a[href*="desktopLogout=1"]', 'click')
  await app.window.click('#desktopConfirmation button >> text=Cancel')
  await app.openPage('sharing')
  // This time the text is given up, and the dashboard shows that the computer is still signed in.
  await app.window.click('#desktopConfirmation button >> text=Continue')
  await find('/dashboard/creators', 'main')

  await app.openPage('account-profile')
  await type()
  await find('/account', 'a[href*="desktopLogout=1"]', 'click')
  // The wait begins before the click, because the window could load again before a later wait had
  // started.
  const anew = app.window.waitForEvent('load')
  await app.window.click('#desktopConfirmation button >> text=Continue')
  await anew
  await says('headerComputerStatus', 'Not connected')
  await app.openPage('connections')
  // The sign-in page is back, as at the start of the test.
  await find('/signin', '#signIn')
})
