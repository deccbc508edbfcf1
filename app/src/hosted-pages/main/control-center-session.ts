import type { Session } from 'electron'
import { onOrigin } from '../control-center-paths.ts'

/** The last two names are one right: the dashboard's giveaway controls reach the overlay server on this computer. */
const granted = new Set(['media', 'clipboard-sanitized-write', 'loopback-network', 'local-network-access'])

/** The control center's own pages may hear the creator, copy text and reach this computer. Nobody else in their partition may do anything. */
export function setupControlCenterSession(partition: Session, origin: string): void {
  const allowed = (asking: string, permission: string) => onOrigin(asking, origin) && granted.has(permission)
  partition.setPermissionCheckHandler((_contents, permission, asking) => allowed(asking, permission))
  partition.setPermissionRequestHandler((_contents, permission, answer, details) => {
    answer(allowed(details.requestingUrl, permission))
  })
}
