/*
 * Joins the charity calls with a single one of the chat readers, so that callers need one bridge
 * type.
 */
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { chatReadersBridge } from '../../../chat/chat-readers/bridge.ts'
import type { charityBridge } from '../bridge.ts'

export type CharityBridge = BridgeOf<typeof charityBridge> & Pick<BridgeOf<typeof chatReadersBridge>, 'fillChatCommand'>
