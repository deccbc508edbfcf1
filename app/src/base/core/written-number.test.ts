/*
 * Feeds written numbers and sums of money to their two readers, and sends numbers through the
 * writer and back, to pin down which notations count and which come to NaN.
 */
import { expect, test } from 'vitest'
import { readMoney } from './money-text.ts'
import { readNumber, writeNumber } from './written-number.ts'

/**
 * The matcher toBe compares as Object.is does, so NaN equals itself in the tables below.
 */
const none = Number.NaN

test.each([
  ['1.000', 1000],
  ['1,000', 1000],
  ['1 000', 1000],
  ['1’000', 1000],
  ['1,00,000', 100_000],
  ['1.234.567', 1_234_567],
  ['12,5', 12.5],
  ['12.5', 12.5],
  [',5', 0.5],
  ['0.125', 0.125],
  ['1.234,5', 1234.5],
  ['1,234.5', 1234.5],
  ['−3', -3],
  ['１２', 12],
  ['١٬٢٥٠٫٥', 1250.5],
  ['१२', 12],
  ['1.2.3', none],
  ['1,000,5', none],
  ['ten', none],
  ['.', none],
  ['', none],
])('“%s” is the number %d', (written, number) => expect(readNumber(written)).toBe(number))

test('a number is read as it was written, also where a point could mean thousands', () => {
  for (const number of [1.125, 33.333, 1000, 0.5, -2.75, 12.3456]) {
    // "1.125" would be read as 1125, so the writer makes it "1.1250", which fits no grouping; with
    // thousands off it stays "1.125".
    expect([readNumber(writeNumber(number)), readNumber(writeNumber(number, false), false)]).toEqual([number, number])
  }
  expect([writeNumber(none), writeNumber(33.333, false)]).toEqual(['', '33.333'])
})

test.each([
  ['12,50', 12.5],
  ['$12.5', 12.5],
  ['1,250', 1250],
  ['1.250,00 €', 1250],
  ['€ 1 000', 1000],
  ['US$ 4.99', 4.99],
  ['R$25', 25],
  ['CHF 1’250.–', 1250],
  ['99 kr.', 99],
  ['4,99 zł', 4.99],
  ['4.99 USD', 4.99],
  ['0.005', none],
  ['5k', none],
  ['5 mio', none],
  ['-5', none],
  ['lots', none],
  ['', none],
])('“%s” is a sum of %d', (written, sum) => expect(readMoney(written)).toBe(sum))
