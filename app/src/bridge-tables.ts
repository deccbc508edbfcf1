import { accountBridge } from './account/bridge.ts'
import { coreBridge } from './core/bridge.ts'
import type { BridgeOf } from './core/bridge-table.ts'

/** Everything that the main window may ask of the main process. */
export const bridgeTable = {
  ...coreBridge,
  ...accountBridge,
}

export type QivBridge = BridgeOf<typeof bridgeTable>
