/*
 * Joins the live session to the rest of the app: requests from the bridge are passed on to it, its
 * change events feed the written record of the last stream, and quitting waits for both. Requests
 * to stop or to change the scene look the session up when they arrive, and leave a missing one
 * alone.
 */
import type { Core } from '../../../base/core/main/index.ts'
import type { Broadcaster } from '../../shared/main/index.ts'
import { liveBridge } from '../bridge.ts'
import { BroadcastLive, type BroadcastLiveParts } from './broadcast-live.ts'
import { EarlierStream } from './earlier-stream.ts'

export type { BroadcastLive, PreparedOutputs, RuntimeUser } from './broadcast-live.ts'
export type { BroadcastLiveSession } from './live-session.ts'

const askBeforeEnd = {
  title: 'You are live',
  message: 'Closing QIV Tavrin ends your stream for all viewers.',
  detail: 'Your stream is sent by this app, for as long as it is open.',
  stay: 'Keep streaming',
  leave: 'End stream and close',
}

export function startLive(core: Core, broadcaster: Broadcaster, parts: BroadcastLiveParts): BroadcastLive {
  const { owner, activity } = broadcaster
  const live = new BroadcastLive(core, broadcaster, parts)
  const needed = () => live.session?.needsClose ?? false
  activity.provide('live', needed)
  // Built before the listener is added, so the earlier run's record is already being read when
  // this run first writes its own.
  const earlier = new EarlierStream(core)
  live.changed.add((event) => earlier.follow(event))
  core.quit.beforeQuitClose('live session', {
    needed,
    // A session can need closing without being live; then there is no question to put.
    question: () => (live.session?.state.live ? askBeforeEnd : undefined),
    async close() {
      // The session closes first, so that settled() also waits for what a change event on the way
      // has written.
      await live.session?.close()
      await earlier.settled()
    },
  })
  core.bridge.handle(liveBridge.earlierBroadcast, () => earlier.of(core.account.creatorId))
  core.bridge.on(liveBridge.brokenBroadcastSeen, () => earlier.seen())
  core.bridge.handle(liveBridge.broadcastOnAir, () => live.onAir)
  core.bridge.handle(liveBridge.startBroadcastLive, (input) => live.start(input))
  core.bridge.handle(liveBridge.stopBroadcastLive, async () => {
    owner.sender()
    await live.session?.stop()
  })
  core.bridge.handle(liveBridge.stopBroadcastCanvas, async (canvas) => {
    owner.sender()
    await live.session?.stopCanvas(canvas)
  })
  core.bridge.handle(liveBridge.takeBroadcastLive, async (sceneId, canvas) => {
    owner.sender()
    await live.session?.take(sceneId, canvas)
  })
  return live
}
