/*
 * Collects recent supporters from two sources into one history and hands them to the overlay as
 * lines. Polled alerts bring the service's rows, live notices bring what TikTok's page shows, and
 * the provider lists both for the current account. The history holds one creator at a time and
 * empties when another id is named, so every call passes one.
 */
import type { Core } from '../../../base/core/main/index.ts'
import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import type { TikTokLive } from '../../../chat/tiktok/tiktok-live.ts'
import type { Alerts } from '../../../support/alerts/main/index.ts'
import type { OverlayWidgets } from '../../overlay-widgets/main/index.ts'
import { RecentSupportHistory } from '../recent-support-history.ts'
import { RECENT_SUPPORTERS, supporterLines } from '../supporter-line.ts'

export interface RecentSupportersOptions {
  alerts: Pick<Alerts, 'polled'>
  live: Pick<TikTokLive, 'notices' | 'scope'>
  words: Pick<StreamWords, 'isRemoved' | 'sentence'>
}

/** Gives the stream the names of those who supported it last, on every platform. */
export function startRecentSupporters(
  { account }: Pick<Core, 'account'>,
  widgets: Pick<OverlayWidgets, 'provideLive'>,
  { alerts, live, words }: RecentSupportersOptions,
): void {
  const history = new RecentSupportHistory()
  alerts.polled.recentSupport.add(({ creatorId, rows, tiktokDirect }) => history.receive(creatorId, rows, tiktokDirect))
  live.notices.add(({ giftNotices, subscriptionNotices, followNotices }) => {
    const { creatorId } = live.scope()
    history.receiveDirect(creatorId, giftNotices)
    history.receiveDirectNotices(creatorId, subscriptionNotices, 'Subscription')
    history.receiveDirectNotices(creatorId, followNotices, 'Follow')
  })
  widgets.provideLive(RECENT_SUPPORTERS, () => {
    // Removed viewers are filtered at each reading, not on arrival, so a later removal still takes
    // effect. Their rows keep their places in the history, which can make the list shorter.
    const shown = history.list(account.creatorId).filter(({ viewer }) => !words.isRemoved(viewer))
    return supporterLines(shown.map((row) => ({ ...row, title: words.sentence(row.title, row.viewer) })))
  })
}
