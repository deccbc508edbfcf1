import { canvasFormats } from '../../stream/overlay-projects/widget-placement.ts'
import { type BrowserSource, browserSource } from '../../stream/overlay-widgets/browser-source.ts'

/** Below it lies one "Alerts & Giveaways" browser source a project; `?format=` says in which of its two formats. */
export const ALERTS_PAGE = '/browser/alerts-giveaways/'

/** The sources of the project that is on stream. */
export function browserSources(overlayOrigin: string): BrowserSource[] {
  return canvasFormats.map((format) => browserSource(`${overlayOrigin}${ALERTS_PAGE}`, 'live', format, 'QIV Alerts'))
}

/** A source asks every second; one that was heard of within this time is there. */
const HEARD_MS = 5000

export function sourceConnected(seenAt: number, now: number): boolean {
  return seenAt > 0 && now - seenAt < HEARD_MS
}
