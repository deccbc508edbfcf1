/*
 * Answers three bridge requests that turn a stored report into text. Each looks the report up on
 * the shelf first and fails with a message of its own if nothing is found. Two replace the
 * clipboard's text; the third asks for a place and writes a file there.
 */
import { writeFile } from 'node:fs/promises'
import type { Core } from '../../../base/core/main/index.ts'
import { streamReportsBridge } from '../bridge.ts'
import { momentReviewText } from '../moment-review.ts'
import type { StreamRecap } from '../stream-recap.ts'
import { streamReportSummary } from '../stream-report.ts'
import type { ReportShelf } from './report-shelf.ts'

/** Hands the creator a report as text: to the clipboard, or into a file. */
export function exportRecaps(core: Core, shelf: ReportShelf): void {
  const { bridge, desktop } = core

  async function mine(recapId: unknown, otherwise: string): Promise<StreamRecap> {
    // The id comes over the bridge unchecked, so whether this creator may have the report rests on
    // the shelf's answer.
    const recap = await shelf.find(recapId)
    if (!recap) throw new Error(otherwise)
    return recap
  }

  bridge.handle(streamReportsBridge.copyStreamMoments, async (recapId) => {
    const recap = await mine(recapId, 'This recap is not available for the current creator.')
    await desktop.clipboard.writeText(momentReviewText(recap))
    return true
  })
  bridge.handle(streamReportsBridge.copyStreamRecap, async (recapId, format) => {
    const recap = await mine(recapId, 'That local recap is no longer available for this creator.')
    // Any format other than 'summary', a missing one included, gives the full report as indented
    // JSON.
    const text = format === 'summary' ? streamReportSummary(recap) : JSON.stringify(recap, undefined, 2)
    await desktop.clipboard.writeText(text)
    return true
  })
  bridge.handle(streamReportsBridge.saveStreamRecap, async (recapId) => {
    // Taken before the first wait, so that the check after the dialog compares with the account
    // that asked.
    const scope = core.account.scope()
    if (!scope.creatorId) throw new Error('Connect this computer to review saved recaps.')
    const recap = await mine(recapId, 'That recap is no longer available for this creator.')
    const summary = streamReportSummary(recap)
    const kind = { name: 'Text summary', extensions: ['txt'] }
    const path = await core.chooseNewFile('Save report summary', 'QIV-stream-summary.txt', kind)
    if (!path) return false
    // The dialog can stay open for long. Without this check, a report could be written after
    // another account has taken over.
    if (!scope.current()) throw new Error('Your account changed. Open the recap again before exporting.')
    await writeFile(path, summary)
    return true
  })
}
