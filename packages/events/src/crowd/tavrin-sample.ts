import type { CrowdReaction, CrowdView } from './tavrin-looks.ts'

/** Three viewers who don't exist, for whoever wants to see the crowd before it comes. */
export function tavrinSample(growthStage?: number): CrowdView {
  const player = (slot: number, name: string, character: 'orbit' | 'sprout' | 'ember', reaction: CrowdReaction) => ({
    slot,
    name: `${name} · Sample`,
    character,
    reaction,
    reactionAt: reaction === 'idle' ? 0 : 1,
    growthStage: growthStage ?? slot,
  })
  const players = [
    { ...player(1, 'Skyler', 'orbit', 'wave'), growthStage: growthStage ?? 0 },
    player(2, 'River', 'sprout', 'idle'),
    player(3, 'Alex', 'ember', 'dance'),
  ]
  return { names: true, movement: 'roam', players }
}
