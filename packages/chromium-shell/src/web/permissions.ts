import type { Protocol } from 'devtools-protocol'
import type Electron from 'electron'
import type { WebContents } from './web-contents.ts'

type CheckHandler = Parameters<Electron.Session['setPermissionCheckHandler']>[0]
type RequestHandler = Parameters<Electron.Session['setPermissionRequestHandler']>[0]
type Permission = Parameters<NonNullable<CheckHandler>>[1]

type Media = 'audio' | 'video'

/** What a page may be allowed, in the protocol's words and in the shell's. */
const PERMISSIONS: Record<string, readonly [Permission, Media?]> = {
  camera: ['media', 'video'],
  microphone: ['media', 'audio'],
  'clipboard-read': ['clipboard-read'],
  'clipboard-write': ['clipboard-sanitized-write'],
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
    const answers = Object.entries(PERMISSIONS).map(async ([name, [permission, media]]): Promise<Setting> => {
      const allowed = await this.#allows(contents, permission, address, media)
      return { permission: { name }, setting: allowed ? 'granted' : 'denied' }
    })
    return Promise.all(answers)
  }

  async #allows(
    contents: WebContents,
    permission: Permission,
    requestingUrl: string,
    mediaType?: Media,
  ): Promise<boolean> {
    const { origin } = new URL(requestingUrl)
    const details = { requestingUrl, isMainFrame: true, securityOrigin: origin }
    const sender = contents as unknown as Electron.WebContents
    if (this.check) {
      return this.check(sender, permission, `${origin}/`, { ...details, ...(mediaType && { mediaType }) })
    }
    // Without a rule of the app's, the shell allows everything.
    if (!this.request) return true
    const wanted = { ...details, ...(mediaType && { mediaTypes: [mediaType] }) }
    return new Promise((answer) => this.request?.(sender, permission as 'media', answer, wanted))
  }
}
