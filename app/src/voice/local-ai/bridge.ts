import { request } from '../../base/core/bridge-table.ts'

export interface OwnerPreviewInput {
  kind: 'reply' | 'subscription'
  /** What a viewer might write. */
  message?: string
  /** Who might subscribe. */
  name?: string
}

export interface OwnerPreviewAnswer {
  response: string
  elapsedMs: number
  /** It is a fixed sentence, and no model was asked. */
  simulated: boolean
}

export const localAiBridge = {
  /** Lets the owner of the service hear what a model would say to a viewer. */
  ownerAiPreview: request<[OwnerPreviewInput], OwnerPreviewAnswer>('owner-ai:preview'),
  ownerAiCancel: request<[], void>('owner-ai:cancel'),
}
