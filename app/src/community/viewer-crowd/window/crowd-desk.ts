import type { CreatorDesk } from '../../../base/page-tools/window/index.ts'
import type { CrowdOrder, CrowdSnapshot } from '../bridge.ts'

export type CrowdDesk = CreatorDesk<CrowdSnapshot, CrowdOrder>
