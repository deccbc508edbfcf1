import type { Core } from '../../../base/core/main/index.ts'
import type { AlertEvent } from '../../stream-events/alert-event.ts'
import { isOrder, KnownOrders } from '../repeated-orders.ts'
import { alertFolders } from './alert-folders.ts'

export interface SortedOrders {
  news: AlertEvent[]
  /** Orders that were celebrated before. */
  known: AlertEvent[]
}

/** Which orders the creator's shops have reported, also before the app was started anew. */
export class SeenOrders {
  readonly #core: Pick<Core, 'files' | 'profile'>
  #open: { creatorId: string; orders: Promise<KnownOrders> } | undefined

  constructor(core: Pick<Core, 'files' | 'profile'>) {
    this.#core = core
  }

  async sort(creatorId: string, events: AlertEvent[]): Promise<SortedOrders> {
    if (!events.some(isOrder)) return { news: events, known: [] }
    const file = alertFolders(this.#core.profile.userData, creatorId).seenOrders
    if (this.#open?.creatorId !== creatorId) this.#open = { creatorId, orders: this.#read(file) }
    const orders = await this.#open.orders
    const before = JSON.stringify(orders)
    const { news = [], known = [] } = Object.groupBy(events, (event) =>
      !isOrder(event) || orders.isNews(event) ? 'news' : 'known',
    )
    // The alert doesn't wait for the disk. A write that fails is made up for by the next one.
    if (JSON.stringify(orders) !== before) void this.#core.files.writeCompact(file, orders).catch(() => {})
    return { news, known }
  }

  /** An order too many is better than none. */
  async #read(file: string): Promise<KnownOrders> {
    const { value } = await this.#core.files.read(file).catch(() => ({ value: undefined }))
    return new KnownOrders(value)
  }
}
