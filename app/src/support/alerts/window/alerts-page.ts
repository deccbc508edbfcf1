/*
 * Puts three cards on one panel for two routes: the trouble notice, the desk's overview and the
 * card with the browser source addresses. The desk comes from a callback that is first asked when
 * the overview is placed or a page is opened. The source card is kept once it exists, so that
 * changes on the stream can refresh its addresses and status drawings can allow or block its test
 * button.
 */
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { OnStream } from '../../../stream/overlay-widgets/window/index.ts'
import { unpaired } from './alert-book.ts'
import type { AlertDesk } from './alert-desk.ts'
import { createAlertTroubleNotice } from './alert-trouble-notice.ts'
import type { AlertsBridge } from './alerts-bridge.ts'
import { type BrowserSourceCard, createBrowserSourceCard } from './browser-source-card.ts'
import type { SendStudioTest } from './studio-test.ts'

const ROUTE = 'alert-studio'
/** Older links lead here for an alert that is for one gift or platform. */
const SINGLE = 'alert-overrides'
const PANEL = 'localAlertPanel'

export interface AlertsPageOptions {
  /** Made when it is first needed. */
  desk(): AlertDesk
  headline(): string
  onStream: OnStream
  sendStudioTest: SendStudioTest
  editing: Pick<Editing, 'project' | 'config'>
}

/** The "Alerts" page: what plays for what, and how it reaches the stream. */
export function mountAlertsPage(
  shell: Shell,
  bridge: AlertsBridge,
  { desk, headline, onStream, sendStudioTest, editing }: AlertsPageOptions,
): void {
  const { frame, navigation, settings, status } = shell
  const routes = [ROUTE, SINGLE]
  // Stays undefined until the frame runs createSources, which is why the change listener below
  // calls it with a question mark.
  let card: BrowserSourceCard | undefined

  function createSources(): HTMLElement {
    const made = createBrowserSourceCard(settings.overlayOrigin, {
      editing,
      onStream,
      copy: bridge.copyDiagnostics,
      test: (say) => void sendStudioTest({}, say),
    })
    // A new card has no addresses yet, and onChange only reports later changes, so the first
    // filling happens here.
    made.update()
    // An empty obstacle allows the test; without a connection, the same text that explains the
    // blocked alert changes stands in its place.
    status.draw(() => made.allowTest(status.connected ? '' : unpaired))
    card = made
    return made.root
  }

  frame.place(() => createAlertTroubleNotice(shell), { panel: PANEL, routes, order: -1 })
  frame.place(() => desk().overview.root, { panel: PANEL, routes, order: 1 })
  frame.place(createSources, { panel: PANEL, routes, order: 3 })

  onStream.onChange(() => card?.update())

  const page = {
    panel: PANEL,
    feature: 'alerts',
    headline,
    opened(asked: string) {
      const { book, overview } = desk()
      overview.takeEditor()
      // The new alert is started only after the book has loaded, and only for the older route; the
      // usual route just shows the list.
      void book.load().then(() => {
        if (asked === SINGLE) overview.add()
      })
    },
  } as const
  navigation.provide(ROUTE, page)
  navigation.provide(SINGLE, { ...page, entry: 'search' })
}
