import type { Core } from '../../core/main/index.ts'
import { HOSTED_PAGES } from '../../core/service-contract.ts'
import { updatesBridge } from '../bridge.ts'

export function startUpdates(core: Core): void {
  core.bridge.handle(updatesBridge.openDownloadPage, async () => {
    await core.openInBrowser(core.apiBase + HOSTED_PAGES.download)
  })
}
