/*
 * Places the trouble notices and the cards for browser sources and alert kinds, and gives the
 * navigation a headline and handlers for opening and leaving. While the page is open, `look` polls
 * the bridge and keeps the answer in `seen`, from which the headline and both cards learn what is
 * connected. The frame gets functions that build the cards, so code that may run before them
 * reaches them through optional variables.
 */
import type { Shell } from '../../window-shell/window/index.ts'
import { alertTrouble } from '../alert-trouble.ts'
import type { AlertSourcesSeen } from '../bridge.ts'
import { sourceConnected } from '../browser-source.ts'
import { alertSourceFormats } from '../overlay-alert.ts'
import { type AlertKindsCard, createAlertKindsCard } from './alert-kinds-card.ts'
import { createAlertTroubleNotice } from './alert-trouble-notice.ts'
import type { AlertsBridge } from './alerts-bridge.ts'
import { type BrowserSourceCard, createBrowserSourceCard } from './browser-source-card.ts'

const ROUTE = 'alert-studio'
const PANEL = 'localAlertPanel'
/** While the page is open; nothing is asked otherwise. */
const LOOK_MS = 2000

/** The "Alerts" page: how alerts reach the stream, and what they play. */
export function mountAlertsPage(shell: Shell, bridge: AlertsBridge): void {
  const { frame, navigation, settings, status } = shell
  const { overlayOrigin } = settings
  let seen: AlertSourcesSeen = { landscape: 0, portrait: 0 }
  let looking: ReturnType<typeof setInterval> | undefined
  // Worked out against the current time at each call, so the result can change without a new
  // answer from the bridge.
  const connected = () => alertSourceFormats.filter((format) => sourceConnected(seen[format], Date.now()))

  let sources: BrowserSourceCard | undefined
  let kinds: AlertKindsCard | undefined

  function createSources(): HTMLElement {
    sources = createBrowserSourceCard(overlayOrigin, bridge.copyDiagnostics)
    return sources.root
  }

  function createKinds(): HTMLElement {
    const card = createAlertKindsCard({ overlayOrigin, bridge, sourceConnected: () => connected().length > 0 })
    kinds = card
    status.draw((_, { creator, creatorChanged }) => {
      card.showCreator(creator)
      // The rules are loaded again only for a change of creator, not for every status that is
      // drawn.
      if (creatorChanged) void card.load()
    })
    return card.root
  }

  frame.place(() => createAlertTroubleNotice(shell), { panel: PANEL, routes: [ROUTE], order: -1 })
  frame.place(createAlertTroubleNotice(shell), { panel: 'localPanel', routes: ['command'], order: 1 })
  frame.place(createSources, { panel: PANEL, routes: [ROUTE], order: 0 })
  frame.place(createKinds, { panel: PANEL, routes: [ROUTE], order: 1 })

  // The order sets what matters most: trouble hides a missing source, and a missing source hides a
  // missing creator.
  function headline(): string {
    const trouble = status.current && alertTrouble(status.current)
    if (trouble) return trouble.headline
    if (connected().length === 0) return 'Put your alerts on stream'
    return status.creator ? 'Your stream shows your alerts' : 'Connect this computer to show alerts'
  }

  async function look(): Promise<void> {
    // After a failure the last answer holds until the next one.
    seen = await bridge.alertSources().catch(() => seen)
    sources?.update(seen, Date.now())
    frame.refreshHeadline()
  }

  navigation.provide(ROUTE, {
    panel: PANEL,
    headline,
    opened() {
      void kinds?.load()
      void look()
      // The interval first fires after two seconds, hence the direct `look` above. `??=` keeps a
      // second opening from starting another timer, whose predecessor could then no longer be
      // cleared.
      looking ??= setInterval(look, LOOK_MS)
    },
    left() {
      clearInterval(looking)
      // Without this reset, `??=` would find the old handle and the next opening would not poll.
      looking = undefined
    },
  })
}
