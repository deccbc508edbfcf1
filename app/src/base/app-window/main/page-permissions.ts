import type { Session } from 'electron'
import { isAppPage } from '../../core/external-links.ts'
import type { Core } from '../../core/main/index.ts'

/** Lets the pages of a session do what the rule allows and nothing else. Without a rule, the shell allows everything. */
export function permitOnly(session: Session, allowed: (address: string, permission: string) => boolean): void {
  session.setPermissionCheckHandler((_contents, permission, origin, { requestingUrl }) =>
    allowed(requestingUrl ?? origin, permission),
  )
  session.setPermissionRequestHandler((_contents, permission, answer, { requestingUrl }) =>
    answer(allowed(requestingUrl, permission)),
  )
}

/** Microphones and sound outputs, copying, and the overlay server on this computer, which has three names. */
const granted = new Set([
  'media',
  'speaker-selection',
  'clipboard-sanitized-write',
  'local-network',
  'local-network-access',
  'loopback-network',
])

/** The app's own page shares its session with the overlay pages that it shows in frames: those may do nothing. */
export function permitAppPage({ desktop, appPageUrl }: Core): void {
  permitOnly(
    desktop.session.defaultSession,
    (address, permission) => granted.has(permission) && isAppPage(address, appPageUrl),
  )
}
