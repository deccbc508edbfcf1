/*
 * Runs an events feed through successive reads against a stubbed `fetch`, and checks the addresses
 * and the age header that it sends. The stub notes a request before it answers or fails, so failed
 * reads are in `asked` too. A feed keeps its cursors between reads, which makes the order of
 * answers and reads within a test matter.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { SOURCE_AGE_HEADER } from '../overlay-alert.ts'
import { createEventsFeed } from './events-feed.ts'

const asked: string[] = []
let age = 0
let answer: object | undefined
let status = 200

beforeEach(() => {
  // `answer` isn't reset here, so a test sets its own before the first read.
  asked.length = 0
  status = 200
  vi.stubGlobal('fetch', async (address: string, { headers }: RequestInit) => {
    asked.push(address)
    age = Number(new Headers(headers).get(SOURCE_AGE_HEADER))
    // The feed tells an app that is gone from one that refuses by this type of error.
    if (!answer) throw new TypeError('Failed to fetch')
    return new Response(JSON.stringify({ events: [], nextAfter: 0, testAfter: 0, directAfter: 0, ...answer }), {
      status,
    })
  })
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('asks for a place to start from until the service has named one, and says whose place it is', async () => {
  const feed = createEventsFeed(() => {})
  answer = { testAfter: 2, directAfter: 5, providerRead: false, creator: 'nobody' }
  await feed.read()
  answer = { nextAfter: 40, testAfter: 2, directAfter: 5, providerRead: true, creator: 'ann' }
  await feed.read()
  // Once 'ann' came with `providerRead`, an answer without it can't replace her: 'ben' is in
  // neither of the last two addresses.
  answer = { nextAfter: 40, testAfter: 2, directAfter: 5, providerRead: false, creator: 'ben' }
  await feed.read()
  await feed.read()
  expect(asked).toEqual([
    '/events?after=0&testAfter=0&directAfter=-1&initialize=1',
    '/events?after=0&testAfter=2&directAfter=5&creator=nobody&initialize=1',
    '/events?after=40&testAfter=2&directAfter=5&creator=ann',
    '/events?after=40&testAfter=2&directAfter=5&creator=ann',
  ])
})

test('what an app that has started anew tells first is never taken for something old, and one that refuses repeats nothing', async () => {
  const feed = createEventsFeed(() => {})
  answer = { nextAfter: 40, testAfter: 1, directAfter: 5, providerRead: true, creator: 'ann' }
  await feed.read()
  status = 500
  await expect(feed.read()).rejects.toThrow()
  // The refusal left the cursors alone. This failure sets `testAfter` from 1 to 0 and
  // `directAfter` to min(5, 0) = 0, while `after` stays 40.
  answer = undefined
  await expect(feed.read()).rejects.toThrow()
  status = 200
  answer = {}
  await feed.read()
  expect(asked.slice(1)).toEqual([
    '/events?after=40&testAfter=1&directAfter=5&creator=ann',
    '/events?after=40&testAfter=1&directAfter=5&creator=ann',
    '/events?after=40&testAfter=0&directAfter=0&creator=ann',
  ])
})

test('a page that waits for its scene opens when viewers see it', async () => {
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  const now = vi.spyOn(performance, 'now').mockReturnValue(3_600_000)
  const feed = createEventsFeed(() => {})
  answer = { providerRead: false }
  await feed.read()
  hidden.mockReturnValue(false)
  // The hidden read put the opening at 3,600,000 less `NOT_SHOWN_YET`. One second later the age is
  // 1000 plus that constant: 3400 where it is 2400.
  now.mockReturnValue(3_601_000)
  await feed.read()
  expect(age).toBe(3400)
})
