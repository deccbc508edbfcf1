import type { CrowdMember, CrowdView } from './tavrin-looks.ts'

/** Three viewers who don't exist, for whoever wants to see the crowd before it comes. */
export function tavrinSample(growthStage?: number): CrowdView {
  const grown = (usual: number) => growthStage ?? usual
  const players: CrowdMember[] = [
    { slot: 1, name: 'Skyler · Sample', character: 'orbit', reaction: 'wave', reactionAt: 1, growthStage: grown(0) },
    { slot: 2, name: 'River · Sample', character: 'sprout', reaction: 'idle', reactionAt: 0, growthStage: grown(2) },
    { slot: 3, name: 'Alex · Sample', character: 'ember', reaction: 'dance', reactionAt: 1, growthStage: grown(3) },
  ]
  return { names: true, movement: 'roam', players }
}
