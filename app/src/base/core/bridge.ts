import { notice, push, request } from './bridge-table.ts'
import type { BridgeStatus } from './status.ts'

export const coreBridge = {
  status: request<[], BridgeStatus>('bridge:status'),
  onStatus: push<BridgeStatus>('bridge:status-changed'),
  /** The page keeps something else on this computer than it did. */
  storageChanged: notice<[]>('bridge:storage-changed'),
  /** Every feature's window side is there and listens. */
  pageListens: notice<[]>('bridge:page-listens'),
  /** The overlay server's control token, for the main window's own page alone. */
  localControlToken: request<[], string>('bridge:local-control-token'),
  /** A page was opened from a small window that may cover it. */
  bringForward: notice<[]>('bridge:bring-forward'),
  compactMode: request<[enabled: boolean], void>('bridge:compact-mode'),
}
