import { record, text } from '../core/normalize.ts'

/** Below it lies one "Alerts & Giveaways" browser source a project; `?format=` says in which of its two formats. */
export const ALERTS_PAGE = '/browser/alerts-giveaways/'

/** The page's script: `overlay/alerts-page.ts`. */
export const ALERTS_PAGE_SCRIPT = 'alerts-page'

/** What the page knows before it has asked anything. */
export interface AlertsPageData {
  /** The project's id; empty for the one that is open. */
  project: string
}

export function normalizeAlertsPageData(value: unknown): AlertsPageData {
  return { project: text(record(value).project, 80) }
}
