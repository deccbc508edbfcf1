/*
 * Derives the window's bridge type from the `extraLifeBridge` table itself.
 */
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { extraLifeBridge } from '../bridge.ts'

export type ExtraLifeBridge = BridgeOf<typeof extraLifeBridge>
