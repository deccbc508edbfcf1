import type { UnknownRecord } from '../../../base/core/normalize.ts'
import type { PageAlert } from './page-alert.ts'

/** A card that is about to be seen. */
export interface ShownAlert {
  card: HTMLElement
  alert: PageAlert
  /** The alert's own picture or video, once it can be drawn. */
  picture: HTMLImageElement | HTMLVideoElement | undefined
  /** How the project looks. */
  look: UnknownRecord
}

/** Gives single alerts another look. The answer undoes it; without one the card stays as it is. */
export type AlertDress = (shown: ShownAlert) => (() => void) | undefined

const dresses: AlertDress[] = []

/** For features that give an alert a look of their own. */
export function provideAlertDress(dress: AlertDress): void {
  dresses.push(dress)
}

export function dressAlert(shown: ShownAlert): () => void {
  const undo = dresses.map((dress) => dress(shown))
  return () => {
    for (const end of undo.reverse()) end?.()
  }
}
