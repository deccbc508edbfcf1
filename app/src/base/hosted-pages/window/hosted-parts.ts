import { friendlyBridgeError } from '../../core/bridge-error.ts'
import { accountDocument, dashboardDocument, type HostedDocument } from '../hosted-routes.ts'
import dashboardPanels from './hosted/dashboard-panels.ts?script'
import pageFunctions from './hosted/page-functions.ts?script'
import type { HostedPage } from './web-view/hosted-page.ts'
import { runInPage } from './web-view/run-in-page.ts'

const MISSING_TASK =
  'These settings are not on the creator dashboard right now. Try again reloads it; your saved settings are preserved.'

export interface HostedPartsOptions {
  page: HostedPage
  /** Changes whenever the creator selects another page. */
  selection(): string
  showControlCenterProblem(message: string): void
}

/** Each does nothing unless its page is the one shown. */
export interface HostedParts {
  applyAccountSection(section: string): Promise<void>
  applyRemoteArea(area: string): Promise<void>
  /** Leaves only the panel of one task on the creator dashboard. */
  showTask(route: string): Promise<void>
}

/** Asks the hosted pages to show the part that the creator chose. */
export function createHostedParts({ page, selection, showControlCenterProblem }: HostedPartsOptions): HostedParts {
  let requested = ''

  /** The page's answer; nothing when it failed, or when the creator is elsewhere by the time it comes. */
  async function ask(part: string, { refused }: HostedDocument, run: () => Promise<unknown>): Promise<unknown> {
    requested = part
    const scope = () => JSON.stringify([page.state.revision, selection(), requested])
    const began = scope()
    try {
      const answer = await run()
      return scope() === began ? answer : undefined
    } catch (error) {
      if (scope() === began) showControlCenterProblem(refused + friendlyBridgeError(error, 'desktop page error'))
      return undefined
    }
  }

  async function apply(document: HostedDocument, part: string): Promise<void> {
    if (page.remotePath !== document.path) return
    const choose = () => runInPage(page.view, pageFunctions, 'tellPage', document.chooser, part)
    if ((await ask(part, document, choose)) !== false) return
    // The document came, its application didn't: the page is as good as not loaded.
    page.state.fail(page.address)
    showControlCenterProblem(document.unfinished)
  }

  return {
    applyAccountSection: (section) => apply(accountDocument, section),
    applyRemoteArea: (area) => apply(dashboardDocument, area),
    async showTask(route) {
      if (page.remotePath !== dashboardDocument.path) return
      const focus = () => runInPage(page.view, dashboardPanels, 'focusHostedTask', route)
      if ((await ask(route, dashboardDocument, focus)) === false) showControlCenterProblem(MISSING_TASK)
    },
  }
}
