import type { accountBridge } from '../../../base/account/bridge.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { tiktokGiftsBridge } from '../../../chat/tiktok/bridge.ts'
import type { alertsBridge } from '../bridge.ts'

/** What this feature's window side asks of the main process. */
export type AlertsBridge = BridgeOf<typeof alertsBridge> &
  Pick<BridgeOf<typeof accountBridge>, 'copyDiagnostics'> &
  Pick<BridgeOf<typeof tiktokGiftsBridge>, 'tiktokGiftCatalog'>
