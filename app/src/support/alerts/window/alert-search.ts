/*
 * Turns the alert cards into entries for the window's search, with the event type and platform as
 * further keywords. Choosing an entry goes to the alerts page and edits that card.
 */
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { alertCards } from '../alert-cards.ts'
import { normalizeLocalAlertConfig } from '../local-alert-config.ts'
import type { AlertDesk } from './alert-desk.ts'

type Controls = ReturnType<Parameters<Shell['navigation']['provideControls']>[0]>

const ROUTE = 'alert-studio'
const nothing = normalizeLocalAlertConfig(undefined)

/** Every alert by its name, for the search: it opens the editor on it. */
export function findableAlerts(
  navigation: Pick<Shell['navigation'], 'openSidebarRoute'>,
  { book, overview }: AlertDesk,
): Controls {
  // The load is not awaited: this call still lists the cards of an empty config, and saved alerts
  // can appear once it is called again after loading.
  if (!book.config) void book.load()
  return alertCards(book.config ?? nothing).map((card) => ({
    id: `alert-${card.key}`,
    label: /alert/i.test(card.title) ? card.title : `${card.title} alert`,
    keywords: [card.eventType, `${card.platform} ${card.eventType}`],
    description: card.summary,
    route: ROUTE,
    state: 'ready',
    card: true,
    open() {
      navigation.openSidebarRoute(ROUTE)
      overview.edit(card)
    },
  }))
}
