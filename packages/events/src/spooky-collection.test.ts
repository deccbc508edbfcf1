/*
 * Runs the decorations through their life on one host: put on, kept, replaced, taken off, and
 * answering moments by rank. Time is faked, so the lengths and rests of moments can be stepped
 * through exactly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installSpookyCollection, type SpookyHost } from './spooky-collection.ts'

let host: HTMLElement & SpookyHost
const install = (fields: object = {}) =>
  installSpookyCollection(host, { enabled: true, collection: 'autumn-glow', motion: true, reactions: true, ...fields })
const layer = () => host.querySelector<HTMLElement>('.qivSpookyArt')!

beforeEach(() => {
  vi.useFakeTimers()
  host = document.createElement('section')
  document.body.append(host)
})
afterEach(() => {
  // Also takes the listeners off the document, which outlives a test; otherwise an earlier host
  // would still answer the events of a later one.
  host.qivSpooky?.destroy()
  vi.useRealTimers()
})

test('the same decorations stay as they are, others take their place', () => {
  const first = install()
  const drawn = layer()
  expect(install()).toBe(first)
  // A new frequency changes the signature, so the layer is built anew, and 200 is held to the
  // upper limit of 90 seconds.
  install({ frequency: 200 })
  expect([host.querySelectorAll('.qivSpookyArt').length, layer() === drawn]).toEqual([1, false])
  expect(layer().style.getPropertyValue('--spooky-frequency')).toBe('90s')
  // Only the boolean true puts decorations on, so the text 'true' takes them off.
  install({ enabled: 'true' })
  expect([host.childElementCount, host.className, 'qivSpooky' in host]).toEqual([0, '', false])
})

test('something greater interrupts something smaller, never the other way round', () => {
  const { pulse } = install()!
  const happens = (kind: string) => document.dispatchEvent(new CustomEvent('qiv-spooky-reaction', { detail: kind }))
  happens('follow')
  vi.advanceTimersByTime(1000)
  expect([pulse('gift'), layer().dataset.moment]).toEqual([true, 'gift'])
  vi.advanceTimersByTime(1000)
  expect([pulse('follow'), pulse('unheard of')]).toEqual([false, false])
  // The gift began 3300 milliseconds ago and ended at 3200. That is still within the rest of 4000,
  // but its end set the rank back to 0, so even a follow gets through.
  vi.advanceTimersByTime(2300)
  expect(layer().dataset.moment).toBeUndefined()
  expect(pulse('follow')).toBe(true)
})

test('without reactions, and once taken off, nothing answers', () => {
  const quiet = install({ reactions: false })!
  expect(quiet.pulse('raid')).toBe(false)
  const gone = install()!
  gone.destroy()
  // A controller that is no longer the one on its host refuses every moment.
  expect(gone.pulse('raid')).toBe(false)
})
