/*
 * Drives the scroll bridge through a fake web view, with the test speaking for the hosted page.
 * Each install hands the page a token as its script's first input, and the helper reads it back
 * from the recorded calls to prefix console messages with it. The tests check which messages still
 * count after navigating, returning or switching off.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { connectionScroll } from './connection-scroll-bridge.ts'
import { createFakeWebview } from './fake-web-view.ts'

const origin = 'https://center.example'

async function enabled() {
  const fake = createFakeWebview(origin)
  const panel = document.createElement('section')
  vi.spyOn(panel, 'clientHeight', 'get').mockReturnValue(600)
  const resize = vi.fn()
  const scroll = connectionScroll(fake.view, panel, origin, resize)
  // Loading comes first, while the bridge is off, so this install records an empty token; enabling
  // then installs again with a real one.
  await fake.follow(`${origin}/account`)
  scroll.setEnabled(true)
  const token = () => fake.calls.at(-1)?.input[0] as string
  // The default prefix is looked up at each call, so a test that needs an earlier token must save
  // it before the next install.
  const say = (message: object, prefix = token()) =>
    fake.fire('console-message', { level: 0, message: prefix + JSON.stringify(message), sourceId: '' })
  return { ...fake, panel, resize, scroll, token, say }
}

beforeEach(() => document.body.replaceChildren())

test('takes the page’s height and scrolls the panel for it', async () => {
  const { say, scroll, panel, resize } = await enabled()
  say({ type: 'height', value: 1700 })
  expect(scroll.height).toBe(1700)
  say({ type: 'wheel', value: 120, mode: 0 })
  expect(panel.scrollTop).toBe(120)
  // Installing and the height message resized too; clearing leaves only the fallback's single call
  // to count.
  resize.mockClear()
  say({ type: 'fallback' })
  expect([scroll.height, resize.mock.calls.length]).toEqual([undefined, 1])
})

test('hears only the page that it was last installed in', async () => {
  const { say, scroll, token, follow } = await enabled()
  const old = token()
  await follow(`${origin}/dashboard/creators`)
  say({ type: 'height', value: 900 }, old)
  expect(scroll.height).toBeUndefined()
  say({ type: 'height', value: 900 })
  expect(scroll.height).toBe(900)
})

test('goes on with a page that a link did not leave after all', async () => {
  const { say, scroll, token, fire, panel } = await enabled()
  const same = token()
  say({ type: 'height', value: 1700 })
  // The token is set aside here, so the first wheel moves nothing, yet the height stays 1700.
  // Stopping without a new `dom-ready` restores it.
  fire('did-start-navigation', { url: `${origin}/auth/twitch/start`, isMainFrame: true, isInPlace: false })
  say({ type: 'wheel', value: 120, mode: 0 }, same)
  expect([scroll.height, panel.scrollTop]).toEqual([1700, 0])
  fire('did-stop-loading')
  say({ type: 'wheel', value: 120, mode: 0 }, same)
  expect([scroll.height, panel.scrollTop]).toEqual([1700, 120])
})

test('never installs itself in a foreign page', async () => {
  const { calls, follow, say, scroll } = await enabled()
  const before = calls.length
  await follow('https://id.twitch.tv/')
  expect(calls).toHaveLength(before)
  say({ type: 'height', value: 900 })
  expect(scroll.height).toBeUndefined()
})

test('gives the page its own scroll bar back', async () => {
  const { calls, scroll, say, token } = await enabled()
  const old = token()
  say({ type: 'height', value: 900 })
  scroll.setEnabled(false)
  // The repeat must not install again, or the last two inputs would both be empty.
  scroll.setEnabled(false)
  expect(calls.slice(-2).map(({ input }) => Boolean(input[0]))).toEqual([true, false])
  say({ type: 'height', value: 900 }, old)
  expect(scroll.height).toBeUndefined()
})
