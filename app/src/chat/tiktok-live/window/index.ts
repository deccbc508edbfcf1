/*
 * Connects TikTok setup and chat control to the parts of the window that need them. One setup
 * dialog serves the connections view, the hosted page's request for setup and resets from the
 * bridge. The chat gets the message controls and an account check, both of which go through the
 * same bridge. Mounting returns nothing.
 */
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { HostedPages } from '../../../base/hosted-pages/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { MountedStreamSession } from '../../../evening/stream-session/window/index.ts'
import type { Connections } from '../../../guide/connections/window/index.ts'
import type { MountedChat } from '../../chat-feed/window/index.ts'
import type { DirectTikTokControlResult, tiktokLiveBridge } from '../bridge.ts'
import { directTikTokControlDetail } from '../control-texts.ts'
import { messageControls } from './message-controls.ts'
import { createSetupDialog } from './setup-dialog.ts'

export interface TikTokLiveOptions {
  connections: Pick<Connections, 'provideTikTok' | 'focusPlatform'>
  hosted: Pick<HostedPages, 'tiktokSetupAsked'>
  stream: Pick<MountedStreamSession, 'read'>
  chat: Pick<MountedChat, 'provideTikTok' | 'follow'>
}

/** Lets the creator set TikTok up, and write and moderate there from their chat. */
export function mountTikTokLive(
  shell: Shell,
  bridge: BridgeOf<typeof tiktokLiveBridge>,
  { connections, hosted, stream, chat }: TikTokLiveOptions,
): void {
  // Hands focus back to the TikTok entry among the connections.
  const setup = createSetupDialog({ shell, bridge, stream, returnFocus: () => connections.focusPlatform('tiktok') })
  bridge.onSourceReset(setup.reset)
  connections.provideTikTok(setup)
  hosted.tiktokSetupAsked.add(setup.open)
  chat.provideTikTok({
    appendControls: messageControls({ shell, bridge, follow: chat.follow }),
    // Resolves to the acting account, or rejects with a text that explains why writing isn't
    // possible.
    async checkAccount(creatorId) {
      const asked = bridge.directTikTokControl({ creatorId, action: 'probe' })
      // Turns a failed call into an ordinary refusal, so both end in the same error below.
      const result = await asked.catch((): DirectTikTokControlResult => ({ ok: false }))
      // Success alone isn't enough: the account must be named and be able to send. An answer that
      // is ok but lacks either is explained as missing permission.
      if (result.ok && result.actor && result.capabilities?.send) return result.actor
      throw new Error(directTikTokControlDetail(result.ok ? { code: 'permission' } : result))
    },
  })
}
