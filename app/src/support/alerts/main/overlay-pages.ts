import type { OverlayRouter } from '../../../base/core/main/index.ts'
import { outputPage } from '../../../stream/overlay-widgets/main/index.ts'
import { ALERTS_PAGE } from '../browser-source.ts'

/** Where browser sources of older releases still point. */
const OLDER_ADDRESS = '/overlay'

/** The script is `overlay/alerts-page.ts`. */
const page = { title: 'Alerts & Giveaways', script: 'alerts-page' }

/** Serves the "Alerts & Giveaways" page of one project. Without one it shows the project that is open. */
export function serveAlertPages(server: OverlayRouter): void {
  server.get(ALERTS_PAGE, ({ rest }) => outputPage(page, rest))
  server.get(ALERTS_PAGE.slice(0, -1), () => outputPage(page, ''))
  server.get(OLDER_ADDRESS, ({ query }) => outputPage(page, query.get('project')))
}
