/*
 * Builds the session report from the shell and the bridge, with a plan callback that answers a new
 * empty object on each call.
 */
import type { MountedStreamSession } from '../../stream-session/window/index.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import { createSessionReport, type SessionReportOptions } from './session-report.ts'

/** The reports of the creator's streams. */
export function mountStreamReports(
  shell: Shell,
  bridge: SessionReportOptions['bridge'],
  { stream }: { stream: MountedStreamSession },
): void {
  stream.provideReport(createSessionReport({ shell, bridge, plan: () => ({}) }))
}
