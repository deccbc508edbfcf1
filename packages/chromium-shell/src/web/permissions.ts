import type { Protocol } from 'devtools-protocol'
import type Electron from 'electron'
import type { WebContents } from './web-contents.ts'

type CheckHandler = Parameters<Electron.Session['setPermissionCheckHandler']>[0]
type RequestHandler = Parameters<Electron.Session['setPermissionRequestHandler']>[0]
type Permission = Parameters<NonNullable<CheckHandler>>[1]

/** What a page may be allowed, in the shell's words and in the protocol's. */
const PERMISSIONS: Partial<Record<Permission, string[]>> = {
  media: ['camera', 'microphone'],
  'clipboard-read': ['clipboard-read'],
  'clipboard-sanitized-write': ['clipboard-write'],
  geolocation: ['geolocation'],
  'local-network': ['local-network'],
  'local-network-access': ['local-network-access'],
  'loopback-network': ['loopback-network'],
  midi: ['midi'],
  notifications: ['notifications'],
  'screen-wake-lock': ['screen-wake-lock'],
  'speaker-selection': ['speaker-selection'],
}

export type Setting = { permission: Protocol.Browser.PermissionDescriptor; setting: Protocol.Browser.PermissionSetting }

/**
 * The app's rules for what pages may do. Chromium can't ask at the moment of need, so every page gets its answers before
 * it loads.
 */
export class Permissions {
  check: CheckHandler = null
  request: RequestHandler = null

  async settings(contents: WebContents, address: string): Promise<Setting[]> {
    const asked = Object.entries(PERMISSIONS) as [Permission, string[]][]
    const answers = asked.map(async ([permission, names]) => {
      const setting: Protocol.Browser.PermissionSetting = (await this.#allows(contents, permission, address))
        ? 'granted'
        : 'denied'
      return names.map((name) => ({ permission: { name }, setting }))
    })
    return (await Promise.all(answers)).flat()
  }

  /** Without a rule of the app's, the shell allows everything. */
  async grants(contents: WebContents, permission: Permission, requestingUrl: string): Promise<boolean> {
    if (!this.request) return true
    const details = { requestingUrl, isMainFrame: true, securityOrigin: new URL(requestingUrl).origin }
    const sender = contents as unknown as Electron.WebContents
    return new Promise((answer) => this.request?.(sender, permission as 'media', answer, details))
  }

  async #allows(contents: WebContents, permission: Permission, requestingUrl: string): Promise<boolean> {
    if (!this.check) return this.grants(contents, permission, requestingUrl)
    const { origin } = new URL(requestingUrl)
    const details = { requestingUrl, isMainFrame: true, securityOrigin: origin }
    return this.check(contents as unknown as Electron.WebContents, permission, `${origin}/`, details)
  }
}
