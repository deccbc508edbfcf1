/*
 * Tests which pages may list devices, open them or hear the desktop, using fake pages and a fake
 * session. The session keeps the screen handler that the permits register, so `hears` can call it
 * as the shell would, while `asks` goes straight to the rule. Both depend on `state`, where
 * `allowed` decides whether the common check throws and `whileLookingUp` runs in the middle of a
 * lookup.
 */
import { EventEmitter } from 'node:events'
import type { DesktopCapturerSource, Session, WebContents } from 'electron'
import { expect, test } from 'vitest'
import { broadcastLoopbackOnlySource } from '../sound-rules.ts'
import { CapturePermits } from './capture-permits.ts'

const origin = 'http://127.0.0.1:17841'
type ScreenHandler = NonNullable<Parameters<Session['setDisplayMediaRequestHandler']>[0]>

function page(): WebContents {
  // The frame is its own `top`, because the permits find a page by comparing `frame.top` with its
  // `mainFrame`.
  const mainFrame = { top: undefined as unknown }
  mainFrame.top = mainFrame
  return Object.assign(new EventEmitter(), { mainFrame }) as unknown as WebContents
}

function createPermits() {
  const state = { allowed: true, whileLookingUp: () => {} }
  let screen: ScreenHandler
  const session = {
    setDisplayMediaRequestHandler(handler: ScreenHandler) {
      screen = handler
    },
  }
  const permits = new CapturePermits({
    session: session as unknown as Session,
    origin,
    check() {
      if (!state.allowed) throw new Error('Creator changed.')
    },
    async desktopSource(id) {
      state.whileLookingUp()
      return { id } as DesktopCapturerSource
    },
    anyScreen: async () => ({ id: 'any' }) as DesktopCapturerSource,
  })
  const asks = (contents: WebContents, begins: boolean, address = `${origin}/broadcast-output`) =>
    permits.rule({ contents, begins, address, permission: 'media', isMainFrame: true, camera: true })
  /** What the shell answers a page that wants to hear the desktop. */
  const hears = (contents: WebContents, { audioRequested = true, securityOrigin = `${origin}/` } = {}) =>
    new Promise((answer) => {
      const request = { frame: contents.mainFrame, securityOrigin, audioRequested }
      screen(request as Parameters<ScreenHandler>[0], answer)
    })
  return { permits, state, asks, hears }
}

test('a page that lists devices learns their names and opens none', async () => {
  const { permits, asks } = createPermits()
  const listing = page()
  await permits.whileListing(listing, async () => {
    // `begins` is what separates the first two: the listing page may ask about devices but not
    // open one. Another page gets neither meanwhile.
    expect([asks(listing, false), asks(listing, true), asks(page(), false)]).toEqual([true, false, false])
  })
  expect(asks(listing, false)).toBe(false)
})

test('an output captures for its creator, on its own page, until it is released', () => {
  const { permits, state, asks } = createPermits()
  const output = page()
  const release = permits.capture(output, () => {})
  // The second fails by its origin, the third because nothing was registered for that page.
  expect([asks(output, true), asks(output, true, 'https://example.org/'), asks(page(), true)]).toEqual([
    true,
    false,
    false,
  ])
  // The check runs again for every question, so the permission comes back with `allowed`, without
  // another `capture`; after the release it doesn't.
  state.allowed = false
  expect(asks(output, true)).toBe(false)
  state.allowed = true
  release()
  expect(asks(output, true)).toBe(false)
})

test('only an output that takes desktop sound hears it, from the screen that was prepared', async () => {
  const { permits, state, hears } = createPermits()
  const output = page()
  permits.capture(output, () => {}, 'screen:1:0')
  expect(await hears(output)).toEqual({ video: { id: 'screen:1:0' }, audio: 'loopback' })
  expect(await hears(output, { audioRequested: false })).toEqual({})
  expect(await hears(output, { securityOrigin: 'https://example.org' })).toEqual({})
  expect(await hears(page())).toEqual({})

  const silent = page()
  // Without a third argument the output may still capture, but gets no sound of the desktop.
  permits.capture(silent, () => {})
  expect(await hears(silent)).toEqual({})

  const alone = page()
  // This value names no screen to look up, so the source comes from `anyScreen`.
  permits.capture(alone, () => {}, broadcastLoopbackOnlySource)
  expect(await hears(alone)).toEqual({ video: { id: 'any' }, audio: 'loopback' })

  const ended = page()
  // `capture` returns the release, which here runs inside `desktopSource`, after the first check
  // has passed. Only the second look after the wait notices it and holds back the source that was
  // found.
  state.whileLookingUp = permits.capture(ended, () => {}, 'screen:1:0')
  expect(await hears(ended)).toEqual({})
})
