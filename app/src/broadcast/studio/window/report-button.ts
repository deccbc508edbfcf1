import { createButton, onceAtATime, setText } from '../../../base/page-tools/window/index.ts'
import { broadcastLiveReport } from '../../readiness/live-report.ts'
import type { StudioState } from './studio-state.ts'

const LABEL = 'Copy stream report'
const NOT_SAFE = 'Report could not be copied safely. Reopen Broadcast and try again.'

/** The report of this creator's outputs; nothing when none can be made that is surely theirs and safe to paste. */
function reportOf({ creator, now: { status, failure } }: StudioState): string | undefined {
  if (!status || status.recording.creatorId !== creator) return undefined
  const { live, encoder, appVersion, diagnostics } = status
  try {
    return broadcastLiveReport(live.outputs, encoder, failure, live.diagnostic, appVersion, diagnostics)
  } catch {
    return undefined
  }
}

/** Copies how the outputs fared, for whoever is asked for help. It holds no key, no server and no name. */
export function createReportButton(studio: StudioState, copy: (text: string) => Promise<unknown>): HTMLElement {
  async function press(): Promise<void> {
    const isCurrent = studio.scope()
    setText(button, 'Preparing stream report…')
    const report = reportOf(studio)
    const copied = report !== undefined && (await copy(report).catch(() => false))
    if (!isCurrent()) setText(button, LABEL)
    else if (report === undefined) setText(button, NOT_SAFE)
    else setText(button, copied === false ? 'Could not copy report' : 'Stream report copied')
  }
  const button = createButton(LABEL, 'quiet', () => void onceAtATime(button, press))
  return button
}
