import type { Core } from '../../../base/core/main/index.ts'
import type { Alerts } from '../../../support/alerts/main/index.ts'
import type { OverlayWidgets } from '../../overlay-widgets/main/index.ts'
import { RECENT_SUPPORTERS, type SupporterLine, supporterLines } from '../supporter-line.ts'

/** Gives the stream the names of those who supported it last. */
export function startRecentSupporters(
  { account }: Pick<Core, 'account'>,
  widgets: Pick<OverlayWidgets, 'provideLive'>,
  { polled }: Pick<Alerts, 'polled'>,
): void {
  let heard: { creatorId: string; lines: SupporterLine[] } = { creatorId: '', lines: [] }
  polled.recentSupport.add(({ creatorId, rows }) => {
    heard = { creatorId, lines: supporterLines(rows) }
  })
  widgets.provideLive(RECENT_SUPPORTERS, () => (heard.creatorId === account.creatorId ? heard.lines : []))
}
