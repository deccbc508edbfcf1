import type { Session } from 'electron'
import { permitOnly, refuseDownloads } from '../../app-window/main/index.ts'
import { onOrigin } from '../control-center-paths.ts'

/** The last two names are one right: the dashboard's giveaway controls reach the overlay server on this computer. */
const granted = new Set(['media', 'clipboard-sanitized-write', 'loopback-network', 'local-network-access'])

/** The control center's own pages may hear the creator, copy text and reach this computer. Nobody else in their partition may do anything. */
export function setupControlCenterSession(partition: Session, origin: string): void {
  refuseDownloads(partition)
  permitOnly(partition, ({ address, permission, camera }) => {
    return granted.has(permission) && !camera && onOrigin(address, origin)
  })
}
