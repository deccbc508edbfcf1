import { bridgeTable } from './bridge-tables.ts'
import { exposeBridge } from './core/preload/index.ts'

exposeBridge('qivBridge', bridgeTable)
