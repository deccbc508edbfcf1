import type { Core } from '../../../base/core/main/index.ts'
import type { Alerts } from '../../../support/alerts/main/index.ts'
import type { OverlayStudio } from '../../overlay-studio/main/index.ts'
import { RECENT_SUPPORTERS, type SupporterLine, supporterLines } from '../supporter-line.ts'

/** Gives the stream the names of those who supported it last. */
export function startRecentSupporters(
  { account }: Pick<Core, 'account'>,
  studio: Pick<OverlayStudio, 'provideLive'>,
  { polled }: Pick<Alerts, 'polled'>,
): void {
  let heard: { creatorId: string; lines: SupporterLine[] } = { creatorId: '', lines: [] }
  polled.recentSupport.add(({ creatorId, rows }) => {
    heard = { creatorId, lines: supporterLines(rows) }
  })
  studio.provideLive(RECENT_SUPPORTERS, () => (heard.creatorId === account.creatorId ? heard.lines : []))
}
