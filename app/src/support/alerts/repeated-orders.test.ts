/*
 * Feeds one `KnownOrders` a series of rows, whose outcome depends on those before them.
 */
import { expect, test } from 'vitest'
import type { AlertEvent } from '../stream-events/alert-event.ts'
import { KnownOrders } from './repeated-orders.ts'

const bought: AlertEvent = {
  platform: 'shopify',
  eventType: 'purchase',
  title: 'Someone purchased from your shop!',
  createdAt: '2026-12-31T20:00:00.000Z',
}

test('an order that a shop reports again is no news, and its first row stays one', () => {
  const orders = new KnownOrders()
  const news = (id: number, fields: AlertEvent = {}) => orders.isNews({ ...bought, id, ...fields })
  const later = { createdAt: '2026-12-31T20:05:00.000Z' }
  expect([news(1, { orderId: '7' }), news(2, { orderId: '7', ...later }), news(1, { orderId: '7' })]).toEqual([
    true,
    false,
    true,
  ])
  // The platform is part of an order's key, so number 7 from another shop is new.
  expect([news(3, { orderId: '8' }), news(4, { orderId: '7', platform: 'spring' })]).toEqual([true, true])
  // Without a number, rows 5 and 6 agree in everything including the second; row 7 is five minutes
  // later.
  expect([news(5), news(6), news(7, later)]).toEqual([true, false, true])
})
