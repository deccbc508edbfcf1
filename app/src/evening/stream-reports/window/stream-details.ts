import { HOSTED_PAGES } from '../../../base/core/service-contract.ts'
import { executeRemoteControlScript, type HostedPages } from '../../../base/hosted-pages/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { StreamPlan } from '../stream-plan.ts'
import leaveDraft from './hosted/details-draft.ts?script'

export interface StreamDetailsOptions {
  shell: Pick<Shell, 'status' | 'frame' | 'navigation'>
  hosted: Pick<HostedPages, 'page' | 'provideHostedPage'>
  plan(): Pick<StreamPlan, 'title' | 'category'>
}

export interface StreamDetails {
  /** `usePlan`: the plan's words replace a draft that was left on the page. */
  openStreamDetails(usePlan?: boolean): void
  /** The Broadcast page has a dialog of its own for them. */
  provideBroadcastDetails(open: () => void): void
}

const ROUTE = 'stream-details'

/** Opens the control center's page on which the creator changes what viewers read, and takes the plan there. */
export function createStreamDetails({ shell, hosted, plan }: StreamDetailsOptions): StreamDetails {
  const { status, frame, navigation } = shell
  let openBroadcastDetails = () => {}
  let replace = false

  hosted.provideHostedPage(ROUTE, {
    path: () => `${HOSTED_PAGES.streamDetails}?creatorId=${encodeURIComponent(status.creator)}`,
    entry: 'search',
    async reached() {
      const { page } = hosted
      // It may be the sign-in page, or what another choice opened.
      if (!page.remotePageReady || page.remotePath !== HOSTED_PAGES.streamDetails) return
      const { title, category: game } = plan()
      const usePlan = replace
      replace = false
      await executeRemoteControlScript(page.view, leaveDraft, 'leaveDraft', status.creator, { title, game }, usePlan)
    },
  })

  return {
    openStreamDetails(usePlan = false) {
      if (!status.creator) {
        frame.announce('Connect your creator account first.')
        return
      }
      if (navigation.route === 'broadcast') {
        openBroadcastDetails()
        return
      }
      replace = usePlan
      navigation.openSidebarRoute(ROUTE)
    },
    provideBroadcastDetails(open) {
      openBroadcastDetails = open
    },
  }
}
