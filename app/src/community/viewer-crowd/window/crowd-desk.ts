import { allowUnless, type CreatorDesk } from '../../../base/page-tools/window/index.ts'
import type { CrowdOrder, CrowdSnapshot } from '../bridge.ts'

export type CrowdDesk = CreatorDesk<CrowdSnapshot, CrowdOrder>

/** Buttons for the crowd can't be pressed while it isn't known, and say so. */
export function lockButtons(buttons: Iterable<HTMLButtonElement>, desk: CrowdDesk, isBusy = desk.busy): void {
  const unknown = desk.creator ? 'Settings are still loading.' : 'Connect this computer to a creator first.'
  const known = desk.ready ? '' : unknown
  const reason = isBusy ? 'Working…' : known
  for (const button of buttons) allowUnless(button, reason)
}
