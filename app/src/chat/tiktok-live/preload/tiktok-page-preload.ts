/*
 * Offers the page bridge under the key the hosted reader looks up.
 */
import { exposeBridge } from '../../../base/core/preload/index.ts'
import { PAGE_BRIDGE, tiktokPageBridge } from '../page-bridge.ts'

exposeBridge(PAGE_BRIDGE, tiktokPageBridge)
