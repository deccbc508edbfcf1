/*
 * Checks that normalizeAlertEvent converts what it safely can, drops listed fields of the wrong
 * type and strips characters that reverse text.
 */
import { expect, test } from 'vitest'
import { normalizeAlertEvent } from './alert-event.ts'

test('ids and counts are understood in either form, and nothing else is guessed', () => {
  // The number 5655 becomes text for giftId, but the title 7 is dropped: only ids are converted.
  // The unlisted field more passes through untouched.
  const event = { id: 5, giftId: 5655, giftQuantity: '5000', giftCoins: 'many', readAloud: 'yes', title: 7, more: [1] }
  expect(normalizeAlertEvent(event)).toEqual({ id: 5, giftId: '5655', giftQuantity: 5000, more: [1] })
  expect(normalizeAlertEvent({ message: 'x'.repeat(50_000) })?.message).toHaveLength(2000)
  const support = { kind: ['bits'], units: 5, valueCents: 'many' }
  expect(normalizeAlertEvent({ support })).toEqual({ support: { units: 5 } })
  expect(normalizeAlertEvent('Ada followed')).toBeUndefined()
})

test("a viewer's name can't turn the sentence that it stands in around", () => {
  const event = { senderName: '\u202eoviR', title: '\u202eoviR followed' }
  expect(normalizeAlertEvent(event)).toEqual({ senderName: 'oviR', title: 'oviR followed' })
})
