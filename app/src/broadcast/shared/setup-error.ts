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
