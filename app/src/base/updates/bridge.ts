import { request } from '../core/bridge-table.ts'
import type { BridgeStatus } from '../core/status.ts'

export const updatesBridge = {
  /** Installs the newest release: downloads it where it doesn't lie ready, asks the creator, and closes the app. */
  installUpdate: request<[], BridgeStatus>('desktop:install-update'),
  /** The same with the stable release, for somebody who runs a beta. */
  returnToStable: request<[], BridgeStatus>('desktop:return-to-stable'),
  /** Opens the page with the newest version in the creator's browser. */
  openDownloadPage: request<[], void>('desktop:open-download-page'),
}
