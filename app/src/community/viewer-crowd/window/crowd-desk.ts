import type { CreatorDesk } from '../../../base/page-tools/window/index.ts'
import type { CrowdSnapshot } from '../bridge.ts'
import type { CrowdSettings } from '../crowd-settings.ts'

export type CrowdOrder =
  | { action: 'settings'; revision: string; settings: Partial<CrowdSettings> }
  | { action: 'clear' }
  | { action: 'remove'; slot: number }

export type CrowdDesk = CreatorDesk<CrowdSnapshot, CrowdOrder>
