/*
 * Sends values through toWire and fromWire and expects equal ones back, then checks that a
 * function is refused and that long bytes leave the text.
 */
import { expect, test } from 'vitest'
import { fromWire, toWire } from './wire.ts'

test.each([
  ['gaps', { none: undefined, empty: null, list: [undefined, null] }],
  ['odd numbers', [Number.NaN, Number.NEGATIVE_INFINITY, -0, 12n]],
  ['dates and collections', [new Date(5), new Map([['a', new Set([1])]])]],
  ['bytes', [new Uint8Array([1, 255]), new Float32Array([0.5]), new Uint8Array([7, 8, 9]).buffer]],
  ['a record that looks like a mark of ours', { $: 'Date', v: 5 }],
])('%s cross unchanged', (_name, value) => {
  expect(fromWire(toWire(value))).toStrictEqual(value)
})

test('what has no copy is refused in the words of the real shell', () => {
  expect(() => toWire({ callback() {} })).toThrow('An object could not be cloned.')
})

test('long bytes cross beside the text where there is room for them', () => {
  // 100,000 bytes are above the limit of 65,536, while the single byte of "short" stays in the
  // text as base64.
  const sound = new Uint8Array(100_000).fill(7)
  const beside: Uint8Array<ArrayBuffer>[] = []
  const text = toWire({ short: new Uint8Array([1]), sound }, beside)
  expect(text.length).toBeLessThan(100)
  // fromWire takes whole buffers, and slice makes one that holds just these bytes.
  const buffers = beside.map((bytes) => bytes.slice().buffer)
  expect(fromWire(text, buffers)).toStrictEqual({ short: new Uint8Array([1]), sound })
})
