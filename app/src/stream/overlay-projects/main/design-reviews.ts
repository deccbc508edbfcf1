import type { LocalDesignReceipt } from '../bridge.ts'
import type { OverlayStudioConfig } from '../overlay-studio-config.ts'

/** What a save says of the design that it applies. */
export interface ReviewedDesign {
  internalReview?: string | undefined
  localReceipt?: LocalDesignReceipt | undefined
  expectedCreatorId?: string | undefined
}

/**
 * Throws unless the creator has reviewed what is about to be saved. It runs between two changes of the projects, right
 * before the write, and uses the review up.
 */
export type ConfirmReview = (design: ReviewedDesign, next: OverlayStudioConfig) => Promise<unknown>

const texts = {
  both: 'Choose one design review.',
  unknown: 'This design review is over. Open a new one.',
} as const

/** The features whose designs are reviewed before they are saved. */
export class DesignReviews {
  readonly #confirm: { internal?: ConfirmReview; local?: ConfirmReview } = {}

  provide(kind: 'internal' | 'local', confirm: ConfirmReview): void {
    this.#confirm[kind] = confirm
  }

  /** Who has to agree to a save; nobody to an ordinary one. */
  confirmationOf(design: ReviewedDesign): ((next: OverlayStudioConfig) => Promise<unknown>) | undefined {
    const { internalReview, localReceipt } = design
    if (internalReview !== undefined && localReceipt !== undefined) throw new Error(texts.both)
    if (internalReview === undefined && localReceipt === undefined) return undefined
    const confirm = this.#confirm[localReceipt === undefined ? 'internal' : 'local']
    if (!confirm) throw new Error(texts.unknown)
    return (next) => confirm(design, next)
  }
}
