import type { Core } from '../../../base/core/main/index.ts'
import type { Broadcaster } from '../../shared/main/index.ts'
import { liveBridge } from '../bridge.ts'
import { BroadcastLive, type BroadcastLiveParts } from './broadcast-live.ts'
import { BrokenStream } from './broken-stream.ts'

export type { BroadcastLive, PreparedOutputs, RuntimeUser } from './broadcast-live.ts'
export type { BroadcastLiveSession } from './live-session.ts'

export function startLive(core: Core, broadcaster: Broadcaster, parts: BroadcastLiveParts): BroadcastLive {
  const { owner, activity } = broadcaster
  const live = new BroadcastLive(core, broadcaster, parts)
  const needed = () => live.session?.needsClose ?? false
  activity.provide('live', needed)
  const broken = new BrokenStream(core)
  live.changed.add((event) => broken.follow(event))
  core.quit.beforeQuitClose('live session', {
    needed,
    async close() {
      await live.session?.close()
      await broken.settled()
    },
  })
  core.bridge.handle(liveBridge.broadcastBrokeOff, () => broken.isOf(core.account.creatorId))
  core.bridge.on(liveBridge.brokenBroadcastSeen, () => broken.seen())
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
