import type { UpdateActions } from '../../app-window/main/index.ts'
import type { Core } from '../../core/main/index.ts'
import { HOSTED_PAGES } from '../../core/service-contract.ts'
import { updatesBridge } from '../bridge.ts'
import { unpublishedUpdates } from './unpublished-updates.ts'

/** Answers what the menu offers. */
export function startUpdates(core: Core): UpdateActions {
  core.bridge.handle(updatesBridge.openDownloadPage, async () => {
    await core.openInBrowser(core.apiBase + HOSTED_PAGES.download)
  })
  return unpublishedUpdates(core)
}
