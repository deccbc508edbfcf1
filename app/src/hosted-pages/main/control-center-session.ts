import type { Session } from 'electron'
import { onOrigin } from '../control-center-paths.ts'

const granted = new Set(['media', 'clipboard-sanitized-write'])

/** The control center's own pages may hear the creator and copy text. Nobody else in their partition may do anything. */
export function setupControlCenterSession(partition: Session, origin: string): void {
  const allowed = (asking: string, permission: string) => onOrigin(asking, origin) && granted.has(permission)
  partition.setPermissionCheckHandler((_contents, permission, asking) => allowed(asking, permission))
  partition.setPermissionRequestHandler((_contents, permission, answer, details) => {
    answer(allowed(details.requestingUrl, permission))
  })
}
