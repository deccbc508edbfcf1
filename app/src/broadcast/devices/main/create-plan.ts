import { createHash } from 'node:crypto'
import type { OverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { type BroadcastPlan, planContent } from '../broadcast-plan.ts'

/** Freezes the chosen projects. `choice` is what the window asked for, and is checked here. */
export function createBroadcastPlan(creatorId: string, config: OverlayStudioConfig, choice: unknown): BroadcastPlan {
  const content = planContent(creatorId, config, choice)
  return { ...content, id: createHash('sha256').update(JSON.stringify(content)).digest('hex') }
}
