/*
 * Offers the whole joined table under the one name `qivBridge`.
 */
import { exposeBridge } from './base/core/preload/index.ts'
import { bridgeTable } from './bridge-tables.ts'

exposeBridge('qivBridge', bridgeTable)
