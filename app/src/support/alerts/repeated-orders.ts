import { forgetOldest } from '../../base/core/forget-oldest.ts'
import { record } from '../../base/core/normalize.ts'
import type { AlertEvent } from '../stream-events/alert-event.ts'
import { localEventFamily } from './alert-family.ts'

const MOST_ORDERS = 1000

export const isOrder = ({ eventType }: AlertEvent) => localEventFamily(eventType) === 'purchase'

/** An order without a number is only the same when nothing tells two rows apart, their second included. */
function orderOf({ platform, orderId, title, message, senderName, createdAt = '' }: AlertEvent): string {
  const second = Math.round(Date.parse(createdAt) / 1000)
  return JSON.stringify(orderId ? [platform, orderId] : [platform, title, message, senderName, second])
}

/** Shops report an order again when they doubt that it arrived. It is celebrated once. */
export class KnownOrders {
  /** The row that came first, by its order. */
  readonly #rows: Map<string, unknown>

  constructor(saved?: unknown) {
    this.#rows = new Map(Object.entries(record(saved)))
    forgetOldest(this.#rows, MOST_ORDERS)
  }

  /** As it is saved. */
  toJSON(): Readonly<Record<string, unknown>> {
    return Object.fromEntries(this.#rows)
  }

  /** Whether an order is news. The same row is, however often it is read. */
  isNews(event: AlertEvent): boolean {
    const order = orderOf(event)
    if (!this.#rows.has(order)) this.#rows.set(order, event.id)
    forgetOldest(this.#rows, MOST_ORDERS)
    return this.#rows.get(order) === event.id
  }
}
