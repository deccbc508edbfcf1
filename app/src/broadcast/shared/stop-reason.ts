/** Why an output stopped. The first reason of an attempt stays. */
export const broadcastStopReasons = [
  'user-stop',
  /** The creator or their key changed. */
  'access-check-failed',
  'scene-change-failed',
  /** The app closes. */
  'session-close',
  /** Its source came to an end. */
  'duration-limit',
  'failure',
] as const
export type BroadcastStopReason = (typeof broadcastStopReasons)[number]

/** These two end an output as failed, and are told as its failure too. */
export function isFailedStop(reason: BroadcastStopReason): reason is 'access-check-failed' | 'scene-change-failed' {
  return reason === 'access-check-failed' || reason === 'scene-change-failed'
}
