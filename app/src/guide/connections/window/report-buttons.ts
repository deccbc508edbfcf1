/*
 * Makes three buttons for support: copy the report of a check, save a report, and copy a report
 * made from the current status. The first two tell their outcome on the summary line that the
 * caller passes in, the third on its own label. Failures end here as words to the creator and are
 * not thrown on.
 */
import { connectionReport } from '../../../base/account/connection-report.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import {
  createButton,
  createCopyButton,
  type createStatusLine,
  element,
  onceAtATime,
  setText,
} from '../../../base/page-tools/window/index.ts'

export interface ReportBridge {
  status(): Promise<BridgeStatus>
  saveDiagnostics(): Promise<boolean>
  copyDiagnostics(report: string): Promise<true>
}

export interface ReportButtons {
  readonly root: HTMLElement
  /** Hidden until a check has made a report. */
  readonly copy: HTMLElement
}

/** Hand the creator a report for support, which leaves the computer only with them. `summary` says how that went. */
export function createReportButtons(
  bridge: ReportBridge,
  summary: Pick<ReturnType<typeof createStatusLine>, 'say'>,
  report: () => string,
): ReportButtons {
  // The report is asked for at the press, so the copy holds the latest one. The button is also
  // returned by itself, because the caller has to unhide it.
  const copy = createCopyButton(
    'Copy safe support report',
    () => bridge.copyDiagnostics(report()),
    () => summary.say('Could not copy the report. Try again or save it instead.', 'bad'),
    { id: 'copyDiagnosticsButton', hidden: true },
  )
  const save = createButton('Save support report', 'secondary', saveReport, { id: 'saveDiagnosticsButton' })
  const copyConnection = createButton('Copy connection diagnostics', 'secondary', copyDiagnostics, {
    id: 'copyConnectionReport',
  })

  function saveReport(): Promise<void> {
    return onceAtATime(save, async () => {
      try {
        // False means that the creator closed the choice of a place, which is told without the
        // tone of a failure; only a rejection counts as one.
        const saved = await bridge.saveDiagnostics()
        summary.say(
          saved
            ? 'Support report saved. Attach it to your support request. Nothing was sent automatically.'
            : 'Save cancelled. Your report is still available to copy.',
        )
      } catch {
        summary.say('Could not save the report. Try another location or copy it instead.', 'bad')
      }
    })
  }

  function copyDiagnostics(): Promise<void> {
    return onceAtATime(copyConnection, async () => {
      try {
        // Fetches a new status for each press, so it works without an earlier check. A failure to
        // fetch, to build or to copy ends in the same words.
        await bridge.copyDiagnostics(connectionReport(await bridge.status()))
        setText(copyConnection, 'Connection diagnostics copied')
      } catch {
        setText(copyConnection, 'Could not copy — try again')
      }
    })
  }

  return { root: element('div', { class: 'actions' }, copy, save, copyConnection), copy }
}
