import { type BridgeOf, request } from '../../base/core/bridge-table.ts'
import type { OverlayDesignRequest } from '../overlay-projects/overlay-design-proposal.ts'

export const designRequestsBridge = {
  /** Whether a model may be asked for designs here. */
  internalDesignAvailable: request<[], boolean>('internal-design:available'),
  /** Begins a review of a saved project. Answers its id, which the project's save names when the design is applied. */
  openInternalDesign: request<[projectId: string], string>('internal-design:open'),
  /** Answers the text of a proposal for the draft that the request describes. */
  generateInternalDesign: request<[id: string, prompt: string, draft: OverlayDesignRequest], string>(
    'internal-design:generate',
  ),
  cancelInternalDesign: request<[id: string], void>('internal-design:cancel'),
}

export type DesignRequestsBridge = BridgeOf<typeof designRequestsBridge>
