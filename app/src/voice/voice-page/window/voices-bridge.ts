/*
 * Derives the window's voice calls from the `voicesBridge` table, as types only.
 */
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { voicesBridge } from '../../voices/bridge.ts'

export type VoicesBridge = BridgeOf<typeof voicesBridge>
