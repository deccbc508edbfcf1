/** Why picture or sound didn't reach an encoder. */
export const broadcastTransportCauses = [
  'video-buffer-full',
  'audio-buffer-full',
  'video-clock-late',
  'write-timeout',
  'source-stalled',
] as const
export type BroadcastTransportCause = (typeof broadcastTransportCauses)[number]

export class BroadcastTransportError extends Error {
  readonly transportCause: BroadcastTransportCause

  constructor(cause: BroadcastTransportCause, sentence: string) {
    super(sentence)
    // Kept apart from the standard `cause` of an Error, which stays unset here.
    this.transportCause = cause
  }
}

export function broadcastTransportCause(error: unknown): BroadcastTransportCause | undefined {
  // Goes by class, not by message: a wrapped error, or a copy that lost its class, gives
  // undefined.
  return error instanceof BroadcastTransportError ? error.transportCause : undefined
}
