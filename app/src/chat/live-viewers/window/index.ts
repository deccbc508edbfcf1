/*
 * Places the viewer panel on the Live page and feeds it from three sides: the current view decides
 * whether it asks, the shell's status decides for whom and for which platforms, and TikTok's
 * readings are pushed in between.
 */
import './viewers.css'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { LiveScreen } from '../../../evening/live-screen/window/index.ts'
import { platformsTurnedOn } from '../../chat-readers/chat-platforms.ts'
import type { tiktokLiveBridge } from '../../tiktok-live/bridge.ts'
import type { liveViewersBridge } from '../bridge.ts'
import { createLiveViewerPanel } from './viewer-panel.ts'

export type LiveViewersBridge = BridgeOf<typeof liveViewersBridge> &
  Pick<BridgeOf<typeof tiktokLiveBridge>, 'onViewerReading'>

/** Shows on the Live page how many watch. */
export function mountLiveViewers(
  { navigation, status }: Shell,
  bridge: LiveViewersBridge,
  { live }: { live: Pick<LiveScreen, 'place' | 'viewChanged'> },
): void {
  const panel = createLiveViewerPanel(bridge.liveViewers, {
    connections: () => navigation.openSidebarRoute('connections'),
  })
  live.place('viewers', panel.root)
  live.viewChanged.add((view) => panel.setActive(view !== undefined))
  // The service answers no computer whose connection has expired.
  status.draw((snapshot) => {
    // Without a connection the creator is empty, which clears the shown counts and keeps the panel
    // from asking.
    if (status.connected) panel.setContext(status.creator, platformsTurnedOn(snapshot))
    else panel.setContext('', [])
  })
  // No check is needed here, as the panel itself drops readings of another creator and those that
  // come while it is closed.
  bridge.onViewerReading(({ creatorId, reading }) => panel.pushReading(creatorId, reading))
}
