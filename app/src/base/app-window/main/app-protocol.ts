import { APP_SCHEME } from '../../core/external-links.ts'
import type { Core, Desktop } from '../../core/main/index.ts'

/**
 * An installed app shows its own page under a protocol of its own: a page on `file:` counts any file of this computer as
 * its neighbour. In development, the desktop shell's stand-in knows no such protocols.
 */

/** Before the shell is ready. */
export function announceAppProtocol({ protocol }: Pick<Desktop, 'protocol'>): void {
  protocol.registerSchemesAsPrivileged([
    { scheme: APP_SCHEME, privileges: { standard: true, secure: true, supportFetchAPI: true, codeCache: true } },
  ])
}

/** Once it is: gives the scheme the built app, and nothing beside it. */
export function serveAppFiles({ desktop, host }: Pick<Core, 'desktop' | 'host'>): void {
  desktop.protocol.registerSource(APP_SCHEME, {
    routes: [{ source: { type: 'directory', root: host.folders.app } }],
  })
}
