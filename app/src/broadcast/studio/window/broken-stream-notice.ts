import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { MountedStreamSession } from '../../../evening/stream-session/window/index.ts'

export interface BrokenStreamBridge {
  broadcastBrokeOff(): Promise<boolean>
  brokenBroadcastSeen(): void
}

export interface BrokenStreamOptions {
  stream: Pick<MountedStreamSession, 'provideBrokenStream'>
  openStudio(): void
}

/**
 * Says on every page that the app's sudden end took the creator's stream along. Answers what to call once they are in the
 * studio, where they go live again.
 */
export function createBrokenStreamNotice(
  { provideTrouble, status }: Pick<Shell, 'provideTrouble' | 'status'>,
  bridge: BrokenStreamBridge,
  { stream, openStudio }: BrokenStreamOptions,
): () => void {
  let broken = false
  const tellHeader = provideTrouble(() =>
    broken
      ? {
          sentence: 'Your stream broke off when Tavrin closed. Viewers see nothing until you go live again.',
          loses: 'stream',
          mend: { action: 'Open Broadcast Studio', mend: openStudio },
        }
      : undefined,
  )
  stream.provideBrokenStream(() => broken)

  async function look(creator: string): Promise<void> {
    const brokeOff = await bridge.broadcastBrokeOff().catch(() => false)
    if (status.creator !== creator || !brokeOff) return
    broken = true
    // Whatever says that they are live leaves.
    if (status.current) status.applyStatusSnapshot(status.current)
  }

  status.draw((_, { creator, creatorChanged }) => {
    if (!creatorChanged) return
    broken = false
    if (creator) void look(creator)
  })
  return () => {
    if (!broken) return
    broken = false
    tellHeader()
    bridge.brokenBroadcastSeen()
  }
}
