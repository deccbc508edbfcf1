/** Where the setup of an output failed. Only this word crosses to the window: the failure's own text may hold a key. */
export const broadcastSetupStages = [
  'installation',
  'encoder',
  'destination',
  'configuration',
  'destination-input',
  'destination-storage',
  'destination-write',
] as const
export type BroadcastSetupStage = (typeof broadcastSetupStages)[number]

export function broadcastSetupError(stage: BroadcastSetupStage): Error {
  return new Error(`[QIV_BROADCAST_SETUP:${stage}]`)
}

/** The stage that an error names, also once it has crossed the bridge. */
export function broadcastSetupStage(error: unknown): BroadcastSetupStage | undefined {
  const text = error instanceof Error ? String(error.message) : ''
  const named = [...text.matchAll(/\[QIV_BROADCAST_SETUP:([a-z-]+)\]/g)].map(([, word]) => word)
  return named.find((word): word is BroadcastSetupStage => broadcastSetupStages.some((stage) => stage === word))
}
