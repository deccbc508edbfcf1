import type { Core } from '../../../base/core/main/index.ts'
import type { ChatReaders } from '../../../chat/chat-readers/main/index.ts'
import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import type { TikTokLive } from '../../../chat/tiktok/tiktok-live.ts'
import type { Alerts } from '../../../support/alerts/main/index.ts'
import { eventViewer } from '../../../support/stream-events/event-viewer.ts'
import type { OverlayWidgets } from '../../overlay-widgets/main/index.ts'
import { RecentSupportHistory } from '../recent-support-history.ts'
import { RECENT_SUPPORTERS, supporterLines } from '../supporter-line.ts'

export interface RecentSupportersOptions {
  alerts: Pick<Alerts, 'polled'>
  chat: Pick<ChatReaders, 'listen'>
  live: Pick<TikTokLive, 'notices' | 'scope'>
  words: Pick<StreamWords, 'sentence'>
}

/** Gives the stream the names of those who supported it last, on every platform. */
export function startRecentSupporters(
  { account }: Pick<Core, 'account'>,
  widgets: Pick<OverlayWidgets, 'provideLive'>,
  { alerts, chat, live, words }: RecentSupportersOptions,
): void {
  const history = new RecentSupportHistory()
  alerts.polled.recentSupport.add(({ creatorId, rows, tiktokDirect }) => history.receive(creatorId, rows, tiktokDirect))
  live.notices.add(({ giftNotices, subscriptionNotices, followNotices }) => {
    const { creatorId } = live.scope()
    history.receiveDirect(creatorId, giftNotices)
    history.receiveDirectNotices(creatorId, subscriptionNotices, 'Subscription')
    history.receiveDirectNotices(creatorId, followNotices, 'Follow')
  })
  chat.listen('recent supporters', {
    removal({ viewer }) {
      if (viewer?.banned) history.forget(account.creatorId, viewer.platform, viewer.name)
    },
  })
  widgets.provideLive(RECENT_SUPPORTERS, () =>
    supporterLines(history.list(account.creatorId)).map((line) => ({
      ...line,
      title: words.sentence(line.title, eventViewer(line)),
    })),
  )
}
