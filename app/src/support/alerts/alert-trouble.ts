import type { BridgeStatus } from '../../base/core/status.ts'
import { isSwitchedOff } from '../../base/feature-switches/widget-modules.ts'

export interface AlertTrouble {
  headline: string
  sentence: string
  /** The page that mends it, the control there, and what the button says that leads to it. */
  mend?: { route: string; control: string; action: string }
}

export const ALERTS_OFF = 'Alerts are switched off, so your stream shows none.'

/** What keeps the creator's alerts from their stream; nothing while all is well. */
export function alertTrouble(status: BridgeStatus): AlertTrouble | undefined {
  const { overlayTrouble, alertsTrouble, widgetModules } = status
  if (overlayTrouble) return { headline: 'Your stream shows no alerts', sentence: overlayTrouble }
  if (isSwitchedOff(widgetModules, 'alerts')) {
    return {
      headline: 'Alerts are switched off',
      sentence: ALERTS_OFF,
      mend: { route: 'alert-studio', control: '[data-feature="alerts"] .featureButton', action: 'Show the switch' },
    }
  }
  return alertsTrouble ? { headline: 'Your alerts have lost their sounds', sentence: alertsTrouble } : undefined
}
