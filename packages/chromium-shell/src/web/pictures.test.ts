/*
 * Drives Pictures with fake timers and a hand-made page whose send refuses three times, to check
 * that the newest order is retried until exactly one screencast begins.
 */
import { EventEmitter } from 'node:events'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { DevtoolsSession } from '../chromium/devtools.ts'
import { Pictures } from './pictures.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a page is drawn also when Chromium refuses at first, as it does in the middle of a navigation', async () => {
  let refusals = 3
  let begun = 0
  const send = async () => {
    if (refusals-- > 0) throw new Error('Not attached to an active page')
    begun += 1
  }
  const page = Object.assign(new EventEmitter(), { send, tell: vi.fn() })
  const pictures = new Pictures(page as unknown as DevtoolsSession, () => {})
  pictures.run(true)
  // This raises the order from 1 to 3, so the first loop ends after its wait. Each order meets one
  // refusal at once, the newer meets the third after 50 ms, and its try at 100 ms succeeds.
  pictures.renew()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(begun).toBe(1)
})
