/*
 * Places the chat reader's settings card in the window and keeps it up to date. Each drawing of
 * the status feeds the panel, and the panel saves through the bridge.
 */
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { chatReadersBridge } from '../bridge.ts'
import { createChatReaderSettings } from './chat-reader-settings-ui.ts'

/** Lets the creator decide, beside the chat, what of it is read and remembered. */
export function mountReaderSettings(
  { status, frame }: Shell,
  bridge: Pick<BridgeOf<typeof chatReadersBridge>, 'setChatReaderSettings'>,
  speech: { readonly speechPaused: boolean },
): void {
  function createCard(): HTMLElement {
    // The pause is wrapped in a function so that it is read at each save; the plain value would
    // stay as it was when the card was made.
    const panel = createChatReaderSettings(bridge.setChatReaderSettings, () => speech.speechPaused)
    status.draw(({ serverOnline, paired, tavrinProfile }, { creator }) =>
      panel.update({ creator, connected: paired, online: serverOnline, profile: tavrinProfile }),
    )
    return panel.root
  }
  frame.place(createCard, { panel: 'localPanel', routes: ['community'], order: 210 })
}
