import { createButton, element, show } from '../../../base/page-tools/window/index.ts'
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
 * Says first of all, on every page, that the app's sudden end took the creator's stream along. Answers what to call once
 * they are in the studio, where they go live again.
 */
export function createBrokenStreamNotice(
  { frame, status }: Pick<Shell, 'frame' | 'status'>,
  bridge: BrokenStreamBridge,
  { stream, openStudio }: BrokenStreamOptions,
): () => void {
  const root = element(
    'p',
    { id: 'brokenStream', class: 'headerNotice', role: 'status', hidden: true },
    element('span', {
      class: 'state bad',
      text: 'Your stream broke off when Tavrin closed. Viewers see nothing until you go live again.',
    }),
    ' ',
    createButton('Open Broadcast Studio', 'quiet', openStudio),
  )
  frame.headerLines.prepend(root)

  stream.provideBrokenStream(() => !root.hidden)

  async function look(creator: string): Promise<void> {
    const broken = await bridge.broadcastBrokeOff().catch(() => false)
    if (status.creator !== creator || !broken) return
    show(root, true)
    // Whatever says that they are live leaves.
    if (status.current) status.applyStatusSnapshot(status.current)
  }

  status.draw((_, { creator, creatorChanged }) => {
    if (!creatorChanged) return
    show(root, false)
    if (creator) void look(creator)
  })
  return () => {
    if (root.hidden) return
    show(root, false)
    bridge.brokenBroadcastSeen()
  }
}
