import './alerts.css'
import type { Shell } from '../../window-shell/window/index.ts'
import { type AlertUpdates, mountAlertUpdates } from './alert-updates.ts'
import type { AlertsBridge } from './alerts-bridge.ts'
import { mountAlertsPage } from './alerts-page.ts'
import { mountReliabilityCenter } from './reliability-center.ts'

export type { AlertInteraction, AlertUpdates } from './alert-updates.ts'

/** Answers how the loop that asks for new events says whether it gets any answer. */
export function mountAlerts(shell: Shell, bridge: AlertsBridge): AlertUpdates {
  mountAlertsPage(shell, bridge)
  mountReliabilityCenter(shell, bridge)
  return mountAlertUpdates(shell)
}
