/*
 * Drives the guided tours in the running app and checks that the ring stands around a control that
 * can be seen and reached. One paired app serves all the tests, so those that resize the window,
 * start a chat or session, or sign out put that back before the next begins. Most open the
 * questions with "Ask Tavrin", pick a tour by its label and then follow the headings on its card.
 * The last one looks for barriers on the guide's screens and in the setup.
 */
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import type { BridgeStatus } from '../app/src/base/core/status.ts'
import { creatorTours } from '../app/src/guide/guided-tours/creator-tours.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'
import { barriers, lookForBarriers } from './barriers.ts'

let app: RunningApp

beforeAll(async () => {
  app = await startRunningApp()
  await app.pair()
  const { creatorId } = await app.window.evaluate<BridgeStatus>('qivBridge.status()')
  // The creator's id is part of the key, so the pairing has to come first. It is handed over as an
  // argument because the function runs in the page and can't see variables from here.
  await app.window.evaluate((id) => localStorage.setItem(`qiv-setup-complete:${id}`, 'yes'), creatorId.toLowerCase())
})
afterAll(() => app.close())

// A control that a page no longer has is found missing in seconds, not when the test's time is over.
beforeAll(() => app.window.setDefaultTimeout(20_000))

/**
 * Several buttons may bear the same name; the first is taken, where a click would otherwise fail
 * for being ambiguous.
 */
const press = (name: string) => app.window.getByRole('button', { name, exact: true }).first().click()
const guide = () => app.window.locator('.qivTour')

/** Whether the ring is around a control that nothing covers, neither the card nor the page. */
function isShown(): Promise<boolean> {
  return app.window.evaluate(() => {
    const ring = document.querySelector('.qivTourRing')!.getBoundingClientRect()
    const card = document.querySelector('.qivTour')!.getBoundingClientRect()
    const apart = ring.bottom <= card.top || ring.top >= card.bottom || ring.right <= card.left
    // What lies on top at the middle of the ring; null if that point is outside the window, which
    // counts as covered.
    const inFront = document.elementFromPoint(ring.x + ring.width / 2, ring.y + ring.height / 2)
    // Something wider than the ring can't be the control inside it. In a ring of 200 pixels a
    // button of 192 is fine, while a dialog of 600 lying there covers it.
    const isCovered = !inFront || inFront.getBoundingClientRect().width > ring.width
    // What fills much of the page can't be kept clear of.
    return ring.width > 0 && ((apart && !isCovered) || ring.height > innerHeight / 3)
  })
}

/** One that a failure left open. */
afterEach(async () => {
  // `isVisible` answers at once, so tests that closed their guide lose no time here.
  if (await guide().isVisible()) await press('End guide')
})

test.each(creatorTours)('"$title" finds each of its controls', async ({ id, title, steps }) => {
  await press('Ask Tavrin')
  await app.window.locator('.qivMissionGuide').getByText('Ready for your private question.').waitFor()
  // The tour with the id `ready` is offered under a label other than its title.
  await press(id === 'ready' ? 'Set up my first stream' : title)
  const lost: string[] = []
  for (const step of steps) {
    await guide().getByRole('heading', { name: step.title }).waitFor()
    const said = guide().locator('.qivTourStatus')
    // This text stands there while a step is being opened; only after it has gone is the ring
    // worth measuring.
    await expect.poll(() => said.innerText()).not.toBe('Opening this step…')
    // The page may still be moving beneath the ring.
    const found = await vi
      .waitFor(async () => expect(await isShown()).toBe(true), 10_000)
      .then(
        () => true,
        () => false,
      )
    if (!found) lost.push(`${step.title}: ${await said.innerText()}`)
    const next = guide().locator('.primary')
    // Some steps keep the main button disabled until something is done that this test doesn't do;
    // they are left with Skip.
    if (await next.isEnabled()) await next.click()
    else await guide().getByRole('button', { name: 'Skip' }).click()
  }
  expect(lost).toEqual([])
  await press('Close guide')
  await guide().waitFor({ state: 'hidden' })
})

test('in a small window, too, the card leaves the field free that it speaks of', async () => {
  const { width, height } = await app.window.evaluate(() => ({ width: innerWidth, height: innerHeight }))
  // Registered before the size changes, so the old size comes back even if a step below fails.
  onTestFinished(() => app.window.setViewportSize({ width, height }))
  await app.window.setViewportSize({ width: 1100, height: 680 })
  await press('Ask Tavrin')
  await press('Ask my viewers a question')
  // Each pass measures before it clicks, since the click moves the ring to the next step. A tour
  // still open at the end is ended by `afterEach`.
  for (const step of ['Write the question', 'Give the answers', 'Start it']) {
    await guide().getByRole('heading', { name: step }).waitFor()
    await expect.poll(isShown).toBe(true)
    await guide().locator('.primary').click()
  }
})

test('while one chat is read already, the guide to a first evening points to what starts the others', async () => {
  // The empty `then` drops the result, so the page has nothing to send back.
  await app.window.evaluate('qivBridge.startChat("twitch").then(() => {})')
  await press('Ask Tavrin')
  await press('My first evening on stream')
  await press('Next')
  await guide().getByRole('heading', { name: 'Start your Tavrin' }).waitFor()
  // A missing element counts as 0. If both are missing the difference is 0 and not 4, so the check
  // below can't pass by accident.
  const left = async (selector: string) => (await app.window.locator(selector).boundingBox())?.x ?? 0
  await app.window.getByText('Start everything').waitFor()
  // The ring begins 4 pixels outside its control: with the button at 300 it must stand at 296.
  // That tells this button from the main one, which starts nothing more here.
  await expect.poll(async () => (await left('#streamSessionRest button')) - (await left('.qivTourRing'))).toBeCloseTo(4)
  await press('End guide')
  await app.window.evaluate('qivBridge.stopChat("twitch").then(() => {})')
  // Waits until the button offers the start again, so the next test doesn't begin while the chat
  // is still stopping.
  await app.window.locator('#streamSessionButton').getByText('Start Dazivo Dirududov').waitFor()
})

test('the guide to a first evening goes on in the window beside the game, which the start opens', async () => {
  await press('Ask Tavrin')
  await press('My first evening on stream')
  await press('Next')
  await guide().getByRole('heading', { name: 'Start your Tavrin' }).waitFor()
  await expect.poll(isShown).toBe(true)
  // A locator is looked up anew at each use, so this one still works after the app has changed to
  // the small window and back.
  const session = app.window.locator('#streamSessionButton')
  await session.getByText('Start Dazivo Dirududov').click()
  await app.window.locator('#compactLivePanel').waitFor()
  await press('Next')
  // The tour was begun in the full window, so this heading shows that it has moved along.
  await guide().getByRole('heading', { name: 'Keep this page open' }).waitFor()
  await expect.poll(isShown).toBe(true)
  await press('Back')
  await guide().getByText('is running already, so there is nothing to press here').waitFor()
  // Going back reaches a step that is already done. There is nothing to press, so no ring may be
  // drawn.
  expect(await app.window.locator('.qivTourRing').isVisible()).toBe(false)
  await press('Pause')
  await app.window.getByText('Your place is saved on this computer.').waitFor()
  // The button that ends the session is in the full window, and the session must end so that later
  // tests find nothing running.
  await press('Full app ↗')
  await session.getByText('End Dazivo Dirududov').click()
  await session.getByText('Start Dazivo Dirududov').waitFor()
})

test('whoever connects this computer in a tour goes on with it, and the next creator begins anew', async () => {
  // Each call must find the tour at its first step. It then pairs with a code through the bridge
  // while the tour is open.
  async function startUnconnected(): Promise<void> {
    await app.signOut()
    await press('Ask Tavrin')
    await press('Connect my platforms')
    await guide().getByRole('heading', { name: 'This computer' }).waitFor()
    const { code } = await app.hand({ do: 'pair' })
    await app.window.evaluate(`qivBridge.pairComputer('${code}', '').then(() => {})`)
  }
  await startUnconnected()
  // Pairing must not have closed or restarted the tour: its next step is one click away.
  await guide().locator('.primary').click()
  await guide().getByRole('heading', { name: 'Your platforms' }).waitFor()
  // The tour stood at its second step before this call, so finding the first one again shows that
  // the earlier place isn't carried over.
  await startUnconnected()
})

test('a question that is asked in a dialog leads to its page, which then has the focus', async () => {
  await app.openPage('live')
  await app.window.locator('#customizeLivePins').click()
  // Asked from within an open dialog, which would cover the page that the answer leads to.
  await app.window.locator('#pinChooser').getByRole('button', { name: 'Ask Tavrin' }).click()
  await app.window.locator('#missionQuestion').fill('How do I change my alerts?')
  await app.window.locator('#missionQuestion').press('Enter')
  await app.window.getByRole('link', { name: 'Open Alerts' }).click()
  await app.window.locator('h2:focus', { hasText: 'Alerts' }).waitFor()
  // A modal dialog makes the rest of the page inert, so one left open would block the page just
  // reached.
  expect(await app.window.locator('dialog:modal').count()).toBe(0)
})

test('questions, the setup and a tour are open to everybody', async () => {
  await lookForBarriers(app)
  const found: Record<string, string[]> = {}
  await press('Ask Tavrin')
  found.questions = await barriers(app)
  await press('Connect my platforms')
  await guide().getByText('Use the highlighted control').waitFor()
  found.tour = await barriers(app)
  await press('End guide')
  await app.openPage('feature-library')
  found.library = await barriers(app)
  await app.openPage('guided-setup')
  await app.window.getByRole('checkbox', { name: 'Twitch', exact: true }).check()
  // The names serve only as keys in the report; each pass presses Continue and then looks at what
  // that opened.
  for (const step of ['voice', 'broadcast', 'review']) {
    await press('Continue')
    found[step] = await barriers(app)
  }
  // Keeps the screens with faults together with their lists, so a failure says where the barrier
  // is and what it is.
  expect(Object.entries(found).filter(([, faults]) => faults.length > 0)).toEqual([])
})
