import type { OverlayAnswer, OverlayRouter } from '../../core/main/index.ts'
import { text } from '../../core/normalize.ts'
import { overlayPage } from '../../overlay-server/main/index.ts'
import { ALERTS_PAGE, ALERTS_PAGE_SCRIPT, type AlertsPageData } from '../alerts-page-data.ts'

/** Where browser sources of older releases still point. */
const OLDER_ADDRESS = '/overlay'

function page(project: string): OverlayAnswer {
  const data: AlertsPageData = { project: text(project, 80) }
  return overlayPage({ title: 'Alerts & Giveaways', script: ALERTS_PAGE_SCRIPT, data })
}

/** Serves the "Alerts & Giveaways" page of one project. Without one it shows the project that is open. */
export function serveAlertPages(server: OverlayRouter): void {
  server.get(ALERTS_PAGE, ({ rest }) => page(rest))
  server.get(ALERTS_PAGE.slice(0, -1), () => page(''))
  server.get(OLDER_ADDRESS, ({ query }) => page(query.get('project') ?? ''))
}
