/*
 * Tries `screenWindow` against a fake session that keeps the window's bounds in a variable. Orders
 * from the body change that variable through `send`, while `becomes` changes it from outside and
 * emits the resize event. `settled` has to run before an assertion, because `arrange` starts its
 * work without returning a promise.
 */
import { EventEmitter } from 'node:events'
import { expect, test, vi } from 'vitest'
import type { HeldPage } from '../chromium/chromium.ts'
import { screenWindow } from './window-body.ts'

const wished = { x: 320, y: 110, width: 1280, height: 860 }

/**
 * `setImmediate` fires after the queue of promise callbacks has run empty, and the fake answers
 * through nothing slower.
 */
const settled = () => new Promise(setImmediate)

/** Chromium's side: a window that it has opened at a place of its own choice. */
function openedWindow() {
  let bounds = { left: 10, top: 10, width: 945, height: 1053, windowState: 'normal' }
  const session = Object.assign(new EventEmitter(), {
    async send(command: string, input?: { bounds: Partial<typeof bounds> }) {
      if (command === 'Browser.setWindowBounds') bounds = { ...bounds, ...input!.bounds }
      return { windowId: 1, bounds }
    },
  })
  return {
    page: Promise.resolve({ session } as unknown as HeldPage),
    bounds: () => bounds,
    async becomes(change: Partial<typeof bounds>) {
      bounds = { ...bounds, ...change }
      session.emit('Page.frameResized')
      await settled()
    },
  }
}

test('only a person moves a window away from where the app wants it', async () => {
  const chromium = openedWindow()
  const moved = vi.fn()
  const body = screenWindow(chromium.page, moved)
  await chromium.becomes({})
  body.arrange(wished, false)
  // The window has not been shown yet, so it does not count as in place and this change goes
  // unreported.
  await chromium.becomes({ left: 0 })
  body.arrange(wished, true)
  await settled()
  expect(chromium.bounds()).toMatchObject({ left: 320, top: 110, width: 1280, height: 860 })
  expect(moved).not.toHaveBeenCalled()

  // Top and height are left out here, so the report takes 110 and 860 from the last arrangement.
  await chromium.becomes({ left: 50, width: 900 })
  expect(moved).toHaveBeenCalledExactlyOnceWith({ x: 50, y: 110, width: 900, height: 860 })
})

test('a hidden window is minimised, and comes back where it was', async () => {
  const chromium = openedWindow()
  const body = screenWindow(chromium.page, () => {})
  body.arrange(wished, true)
  await settled()
  expect(chromium.bounds().left).toBe(320)
  body.arrange(wished, false)
  await settled()
  expect(chromium.bounds().windowState).toBe('minimized')
  body.arrange(wished, true)
  await settled()
  expect(chromium.bounds()).toMatchObject({ windowState: 'normal', left: 320 })
})

test('a window as tall as the screen leaves its title bar in sight', async () => {
  const chromium = openedWindow()
  const body = screenWindow(chromium.page, () => {})
  body.arrange({ x: 0, y: 0, width: 1280, height: 1080 }, true)
  await settled()
  // The imagined display begins at 0 and is 1080 high: the top moves down to 40, and 1080 - 40
  // leaves 1040.
  expect(chromium.bounds()).toMatchObject({ top: 40, height: 1040 })
})
