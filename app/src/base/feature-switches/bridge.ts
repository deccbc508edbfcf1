import { type BridgeOf, request } from '../core/bridge-table.ts'
import type { Module, ModuleId } from '../core/service-contract.ts'

export interface ModuleSwitch {
  creatorId: string
  id: ModuleId
  enabled: boolean
  /** Of the switch as the creator saw it; the service refuses a change of one that moved meanwhile. */
  revision: string
}

export const featureSwitchesBridge = {
  widgetModules: request<[creatorId: string], Module[]>('widget-modules:get'),
  setWidgetModule: request<[ModuleSwitch], Module[]>('widget-modules:set'),
}

export type FeatureSwitchesBridge = BridgeOf<typeof featureSwitchesBridge>
