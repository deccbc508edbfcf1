import { request } from '../core/bridge-table.ts'
import type { ComputerRole } from '../core/saved-settings.ts'
import type { BridgeStatus } from '../core/status.ts'
import type { ServiceCheck } from './service-check.ts'

export interface ConnectionCheck {
  checkedAt: string
  /** The snapshot after the check. */
  status: BridgeStatus
  /** The service's own check, or one sentence that says why there is none. */
  remote: ServiceCheck | { error: string }
}

export const accountBridge = {
  /** The eight-digit code and the computer's name, both as typed. */
  pairComputer: request<[code: string, deviceName: string], BridgeStatus>('tavrin:pair-computer'),
  /** Opens an approval page in the creator's browser and answers once the computer is connected. */
  syncBrowserAccount: request<[], BridgeStatus>('tavrin:sync-browser-account'),
  /** Ends the waiting for an approval. What the browser still approves changes nothing. */
  cancelBrowserAccount: request<[], void>('tavrin:cancel-browser-account'),
  signOutDesktop: request<[], BridgeStatus>('tavrin:sign-out-desktop'),
  setMode: request<[mode: ComputerRole], BridgeStatus>('tavrin:set-mode'),
  refreshHealth: request<[], BridgeStatus>('tavrin:refresh-health'),
  runDiagnostics: request<[], ConnectionCheck>('diagnostics:run'),
  /** Answers false when the creator chose no file. */
  saveDiagnostics: request<[], boolean>('diagnostics:save'),
  /** Puts the report on the clipboard; fails when it didn't get there. */
  copyDiagnostics: request<[report: string], true>('diagnostics:copy'),
}
