import { type BridgeOf, request } from '../core/bridge-table.ts'
import type { ModuleId, WidgetModulePreference } from '../core/service-contract.ts'

export interface ModuleSwitch {
  creatorId: string
  id: ModuleId
  enabled: boolean
  /** Of the switch as the creator saw it; the service refuses a change of one that moved meanwhile. */
  revision: string
}

export const featureSwitchesBridge = {
  widgetModules: request<[creatorId: string], WidgetModulePreference[]>('widget-modules:get'),
  setWidgetModule: request<[ModuleSwitch], WidgetModulePreference[]>('widget-modules:set'),
}

export type FeatureSwitchesBridge = BridgeOf<typeof featureSwitchesBridge>
