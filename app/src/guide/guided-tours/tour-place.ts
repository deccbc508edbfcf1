import type { GuidedTour } from '@qiv/events/tour'
import { isRecord } from '../../base/core/normalize.ts'
import type { PageStorage } from '../../base/core/page-storage.ts'

const KEY = 'qiv-tour-progress-v1'
const KEPT = 24 * 60 * 60 * 1000

/** Where the creator stopped in a tour. It is kept for a day. */
export class TourPlace {
  readonly #storage: PageStorage

  constructor(storage: PageStorage) {
    this.#storage = storage
  }

  /** The step with which the tour begins. */
  of({ id, steps }: GuidedTour): number {
    const saved = this.#storage.read(KEY)
    if (!isRecord(saved) || saved.id !== id) return 0
    const index = Number(saved.index)
    const fresh = Number.isFinite(saved.expires) && Number(saved.expires) > Date.now()
    return fresh && Number.isInteger(index) && index >= 0 && index < steps.length ? index : 0
  }

  keep({ id }: GuidedTour, index: number): void {
    this.#storage.write(KEY, { id, index, expires: Date.now() + KEPT })
  }

  forget(): void {
    this.#storage.write(KEY, null)
  }
}
