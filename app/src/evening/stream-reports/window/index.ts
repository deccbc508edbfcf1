/*
 * Sets up one recap book and puts two routes, after-stream and stream-plan, into the same panel.
 * Page and card are built inside the callbacks handed to frame.place, so both variables can still
 * be undefined when other closures run. Those closures cope with it: the plan then comes from
 * loadStreamPlan, and calls to the page do nothing.
 */
import './after-stream.css'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { HostedPages } from '../../../base/hosted-pages/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { MountedStreamSession } from '../../stream-session/window/index.ts'
import type { streamReportsBridge } from '../bridge.ts'
import { type AfterStreamPage, createAfterStreamPage } from './after-stream-page.ts'
import { createRecapBook } from './recap-book.ts'
import { createSessionReport } from './session-report.ts'
import { createStreamDetails, type StreamDetails } from './stream-details.ts'
import { createStreamPlanCard, loadStreamPlan, type StreamPlanCard } from './stream-plan-card.ts'
import { createStreamThanksUi } from './stream-thanks-ui.ts'

export type { StreamDetails } from './stream-details.ts'

const PANEL = 'afterStreamPanel'

export interface StreamReportsOptions {
  stream: MountedStreamSession
  hosted: Pick<HostedPages, 'page' | 'provideHostedPage'>
}

/** The reports of the creator's streams, and the plan for the next one. */
export function mountStreamReports(
  shell: Shell,
  bridge: BridgeOf<typeof streamReportsBridge>,
  { stream, hosted }: StreamReportsOptions,
): StreamDetails {
  const { navigation, frame, status, chatView } = shell
  const book = createRecapBook({ shell, bridge })
  let card: StreamPlanCard | undefined
  const plan = () => {
    // A plan that the card holds as active wins over the stored one; only its name and goal go
    // into the report.
    const { name, goal } = card?.activePlan ?? loadStreamPlan()
    return { name, goal }
  }
  // The session report hands its recaps straight to the book. take can be passed on its own
  // because it works through the closure of the book and not through this.
  stream.provideReport(createSessionReport({ shell, bridge, plan, opened: book.take }))

  let page: AfterStreamPage | undefined
  frame.place(
    () => {
      const streamThanksUi = createStreamThanksUi({ creator: () => status.creator, share: bridge.shareStreamThanks })
      const { confirmInApp } = frame
      page = createAfterStreamPage(shell, { bridge, book, scope: chatView.creatorScope, confirmInApp, streamThanksUi })
      return page.root
    },
    { panel: PANEL, routes: ['after-stream'] },
  )
  navigation.provide('after-stream', {
    panel: PANEL,
    ownHeading: true,
    opened: () => page?.opened(),
    left: () => page?.left(),
  })
  // Navigation calls opened only when the route is entered. If the creator changes while the page
  // is already showing, it has to be called from here.
  status.draw((_, { creatorChanged }) => {
    if (creatorChanged && navigation.route === 'after-stream') page?.opened()
  })

  navigation.provide('stream-plan', { panel: PANEL })
  const details = createStreamDetails({
    shell,
    hosted,
    plan: () => card?.readStreamPlanForm() ?? loadStreamPlan(),
  })
  frame.place(
    () => {
      card = createStreamPlanCard({ frame, openStreamDetails: details.openStreamDetails })
      return card.root
    },
    { panel: PANEL, routes: ['stream-plan'] },
  )
  return details
}
