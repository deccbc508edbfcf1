import { push, request } from '../../base/core/bridge-table.ts'

/** What a key of a control deck can do. */
export const deckActions = ['toggle-stream-assistant', 'toggle-chat-reading', 'test-alert', 'speak-to-tavrin'] as const
export type DeckAction = (typeof deckActions)[number]

/** Below it lies one address for each action. */
export const CONTROL_DECK = '/control-deck/'

export const controlDeckBridge = {
  onStreamDeckAction: push<DeckAction>('stream-deck:action'),
  /** Whether a key was made that a deck can send. */
  controlDeckReady: request<[], boolean>('stream-deck:ready'),
  /** Puts the key into the clipboard. `renew`: the old one opens nothing any more. */
  copyControlDeckKey: request<[renew: boolean], void>('stream-deck:copy-key'),
}
