/*
 * Drives the alert feed against a faked `fetch` and a faked `document.hidden`. Each test sets
 * `answer` before a read, then checks the addresses that were asked or which callback got the
 * alerts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createAlertFeed } from './alert-feed.ts'

const asked: string[] = []
let answer: object
let hidden = false

beforeEach(() => {
  asked.length = 0
  // A getter, so that each look at `document.hidden` finds the variable's present value.
  vi.spyOn(document, 'hidden', 'get').mockImplementation(() => hidden)
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address)
    // `answer` is spread last: a test names just the fields it cares about, and the cursors it
    // leaves out are 0.
    return new Response(JSON.stringify({ events: [], nextAfter: 0, testAfter: 0, directAfter: 0, ...answer }))
  })
})
afterEach(() => vi.unstubAllGlobals())

test('asks for a place to start from until the service has named one, and goes on from there', async () => {
  const feed = createAlertFeed('portrait', { show() {}, miss() {} })
  answer = { testAfter: 2, directAfter: 5, providerRead: false }
  await feed.read()
  // The second question still carries `initialize=1`, because the answer before it had
  // `providerRead: false`; this one's 40 appears in the third.
  answer = { nextAfter: 40, testAfter: 2, directAfter: 5, providerRead: true }
  await feed.read()
  answer = { nextAfter: 41, providerRead: false }
  await feed.read()
  expect(asked).toEqual([
    '/events?after=0&testAfter=0&directAfter=-1&initialize=1',
    '/events?after=0&testAfter=2&directAfter=5&initialize=1',
    '/events?after=40&testAfter=2&directAfter=5',
  ])
})

test('tells what happened while the source was off the screen from what happens now', async () => {
  const show = vi.fn()
  const miss = vi.fn()
  const feed = createAlertFeed('landscape', { show, miss })
  const happen = async (title: string) => {
    answer = { events: [{ title }], providerRead: true }
    await feed.read()
  }
  const turn = (away: boolean) => {
    hidden = away
    // Setting the variable fires no event, so the change has to be announced by hand.
    document.dispatchEvent(new Event('visibilitychange'))
  }
  await happen('seen')
  turn(true)
  await happen('missed')
  turn(false)
  await happen('missed too: it came before the first read on screen')
  await happen('seen again')
  // The first letter is enough: titles with "s" belong to `show`, those with "m" to `miss`.
  const titles = ({ mock }: typeof show) => mock.calls.flatMap(([alerts]) => alerts.map(({ title = '' }) => title[0]))
  expect([titles(show), titles(miss)]).toEqual([
    ['s', 's'],
    ['m', 'm'],
  ])
})
