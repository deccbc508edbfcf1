import { colour, record, text } from '../core/normalize.ts'
import { defaultAccent } from '../overlay-studio/suggested-accent.ts'

/** Below it lies one "Alerts & Giveaways" browser source a project; `?format=` says in which of its two formats. */
export const ALERTS_PAGE = '/browser/alerts-giveaways/'

/** The page's script: `overlay/alerts-page.ts`. */
export const ALERTS_PAGE_SCRIPT = 'alerts-page'

/** What the page knows before it has asked anything. */
export interface AlertsPageData {
  /** The project's id. */
  project: string
  accentColor: string
}

export function normalizeAlertsPageData(value: unknown): AlertsPageData {
  const { project, accentColor } = record(value)
  return { project: text(project, 80), accentColor: colour(accentColor, defaultAccent) }
}
