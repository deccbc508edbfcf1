/*
 * Puts the alerts into the window and passes on what other parts need from here. The page, the
 * reliability center and the updates are mounted first; the feed loop then starts with those
 * updates, so they must exist before it. The result joins the loop's news with the updates'
 * interaction listeners.
 */
import './alerts.css'
import type { Listeners } from '../../core/listeners.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import { type AlertFeedNews, startAlertFeedLoop } from './alert-feed-loop.ts'
import { type AlertInteraction, mountAlertUpdates } from './alert-updates.ts'
import type { AlertsBridge } from './alerts-bridge.ts'
import { mountAlertsPage } from './alerts-page.ts'
import { mountReliabilityCenter } from './reliability-center.ts'

export type { AlertFeedAnswer } from './alert-feed-loop.ts'
export { mountAlertPreview } from './alert-preview-card.ts'
export { alertStudioWidget } from './alert-studio-widget.ts'

export interface MountedAlerts extends AlertFeedNews {
  /** For the creator's list of interactions. */
  readonly interaction: Listeners<AlertInteraction>
}

export function mountAlerts(shell: Shell, bridge: AlertsBridge): MountedAlerts {
  mountAlertsPage(shell, bridge)
  mountReliabilityCenter(shell, bridge)
  const updates = mountAlertUpdates(shell)
  return { ...startAlertFeedLoop(bridge.pollAlerts, updates), interaction: updates.interaction }
}
