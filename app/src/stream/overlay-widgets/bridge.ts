/*
 * Declares one request that takes no arguments and answers an `OutputsSeen`, with its bridge type.
 */
import { type BridgeOf, request } from '../../base/core/bridge-table.ts'
import type { OutputsSeen } from './outputs-seen.ts'

export const overlayWidgetsBridge = {
  overlayOutputsSeen: request<[], OutputsSeen>('overlay-studio:outputs-seen'),
}

export type OverlayWidgetsBridge = BridgeOf<typeof overlayWidgetsBridge>
