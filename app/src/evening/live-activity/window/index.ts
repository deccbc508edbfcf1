/*
 * Connects the LiveActivity lists to the window: alerts, status and TikTok gifts flow in, and what
 * is new flows on to the chat as cards. The two lists are placed on the Live screen, and a new
 * evening empties the list of events. LiveActivity passes each event or gift on once while it
 * remembers it, so the chat needs no check of its own here.
 */
import './live-activity.css'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { isPlatform } from '../../../base/core/platforms.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { MountedChat } from '../../../chat/chat-feed/window/index.ts'
import type { tiktokGiftsBridge } from '../../../chat/tiktok/bridge.ts'
import type { MountedAlerts } from '../../../support/alerts/window/index.ts'
import { isToldElsewhere } from '../../../support/stream-events/told-elsewhere.ts'
import type { LiveScreen } from '../../live-screen/window/index.ts'
import { createLiveActivityItem } from './activity-card.ts'
import { LiveActivity } from './live-activity.ts'

export interface LiveActivityOptions {
  live: Pick<LiveScreen, 'place'>
  alerts: Pick<MountedAlerts, 'answered'>
  chat: Pick<MountedChat, 'showEvent'>
}

/** Shows on the Live screen what happens on the stream. */
export function mountLiveActivity(
  { status, session }: Shell,
  bridge: Pick<BridgeOf<typeof tiktokGiftsBridge>, 'onDirectTikTokGifts'>,
  { live, alerts, chat }: LiveActivityOptions,
): void {
  const activity = new LiveActivity({
    event(event) {
      const platform = event.platform?.toLowerCase()
      // An event without a known platform is kept out of the chat, but still has its row in the
      // list, which LiveActivity prepares before it tells the news.
      if (!isPlatform(platform)) return
      chat.showEvent({
        id: `event:${event.id}`,
        platform,
        viewerId: event.viewerId,
        card: () => createLiveActivityItem(event, 'div'),
      })
    },
    // The prefixes "gift:" and "event:" keep the two sorts of ids apart in the chat.
    gift: ({ key, ...gift }) => chat.showEvent({ id: `gift:${key}`, platform: 'tiktok', ...gift }),
  })
  session.newEvening.add(() => activity.clear())
  live.place('events', activity.events)
  live.place('tiktok-gifts', activity.gifts)
  status.draw((snapshot, { creator }) => activity.setStatus(snapshot, creator))
  alerts.answered.add(({ answer }) => {
    for (const event of answer.events) {
      // Shoutouts are left out, and so is what isToldElsewhere recognises, which depends on
      // whether TikTok is read directly.
      const shoutout = event.eventType === 'Creator Shoutout'
      if (!shoutout && !isToldElsewhere(event, status.current?.tiktokSource === 'direct')) activity.receiveAlert(event)
    }
  })
  bridge.onDirectTikTokGifts(({ creatorId, notices, prices }) =>
    activity.receiveDirectGifts(creatorId, notices, prices),
  )
}
