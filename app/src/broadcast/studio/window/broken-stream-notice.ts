import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { MountedStreamSession } from '../../../evening/stream-session/window/index.ts'
import type { EarlierBroadcast } from '../../live/bridge.ts'

export interface BrokenStreamBridge {
  earlierBroadcast(): Promise<EarlierBroadcast>
  brokenBroadcastSeen(): void
}

export interface BrokenStreamOptions {
  stream: Pick<MountedStreamSession, 'provideEarlierEnd'>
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
  let became: EarlierBroadcast = 'none'
  const tellHeader = provideTrouble(() =>
    became === 'broken'
      ? {
          sentence: 'Your stream broke off when Tavrin closed. Viewers see nothing until you go live again.',
          loses: 'stream',
          mend: { action: 'Open Broadcast Studio', mend: openStudio },
        }
      : undefined,
  )
  stream.provideEarlierEnd(() => became !== 'none')

  async function look(creator: string): Promise<void> {
    const answer = await bridge.earlierBroadcast().catch(() => 'none' as const)
    if (status.creator !== creator || answer === 'none') return
    became = answer
    // Whatever says that they are live leaves.
    if (status.current) status.applyStatusSnapshot(status.current)
  }

  status.draw((_, { creator, creatorChanged }) => {
    if (creatorChanged || (became === 'over' && status.assistantRunning)) became = 'none'
    if (creatorChanged && creator) void look(creator)
  })
  return () => {
    if (became !== 'broken') return
    became = 'none'
    tellHeader()
    bridge.brokenBroadcastSeen()
  }
}
