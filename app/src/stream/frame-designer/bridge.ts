import { type BridgeOf, request } from '../../base/core/bridge-table.ts'
import type { LocalAiAssessment } from '../../voice/local-ai/computer-assessment.ts'
import type { ClarificationCode } from '../design-requests/design-clarification.ts'
import type { LocalDesignReceipt } from '../overlay-projects/bridge.ts'
import type { LocalDesignSelector } from './frame-policy.ts'

export interface LocalDesignStatus {
  available: boolean
  /** "supported-design-command" never stands here: commands need nobody who answers. */
  source: 'local-model' | 'injected-test-provider' | 'unavailable'
}

export interface LocalDesignPreview {
  receipt: LocalDesignReceipt
  /** The frame as a proposal, in JSON. */
  proposal: string
  source: 'supported-design-command' | 'local-model' | 'injected-test-provider'
}

/** A preview, or a question back. */
export type LocalDesignResult = LocalDesignPreview | { clarification: ClarificationCode }

/** What the window asks of the frame designer on this computer. */
export const frameDesignerBridge = {
  localDesignStatus: request<[], LocalDesignStatus>('local-design:status'),
  localDesignOpen: request<[LocalDesignSelector], { reviewId: string }>('local-design:open'),
  localDesignRequest: request<[{ reviewId: string; prompt: string }], LocalDesignResult>('local-design:request'),
  localDesignCancel: request<[reviewId: string], void>('local-design:cancel'),
  localDesignDispose: request<[reviewId: string], void>('local-design:dispose'),
  localDesignHardware: request<[], LocalAiAssessment>('local-design:hardware'),
  localDesignSetupStatus: request<[], { available: boolean }>('local-design:setup-status'),
  openLocalDesignSetup: request<[], void>('local-design:setup-open'),
}

export type FrameDesignerBridge = BridgeOf<typeof frameDesignerBridge>
