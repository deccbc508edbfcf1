/** The words in which a live output is told: to the window, and in the report that a creator can copy. */

export const broadcastLivePhases = ['idle', 'starting', 'live', 'stopping', 'failed', 'unconfirmed'] as const
/** "unconfirmed": a program was told to end, and nobody knows whether it did. The app stays open until it has. */
export type BroadcastLivePhase = (typeof broadcastLivePhases)[number]

export const broadcastLiveStages = ['readiness', 'sources', 'preroll', 'sound', 'media', 'live'] as const
/** How far a start has come. */
export type BroadcastLiveStage = (typeof broadcastLiveStages)[number]

export const broadcastLiveFailures = [
  'preparation',
  'access-check-failed',
  'scene-change-failed',
  'confirmation-timeout',
  'video-delivery',
  'audio-delivery',
  'encoder-exit',
  'launch',
  'progress-invalid',
  'progress-pipe',
  'video-pipe',
] as const
export type BroadcastLiveFailure = (typeof broadcastLiveFailures)[number]

/** What an encoder's own words said, before they were thrown away: they may hold a server or a key. */
export const broadcastEncoderCauses = ['destination-rejected', 'network', 'hardware'] as const
export type BroadcastEncoderCause = (typeof broadcastEncoderCauses)[number]
export const broadcastEncoderStages = ['output-open', 'codec-init', 'mux-write'] as const
export type BroadcastEncoderStage = (typeof broadcastEncoderStages)[number]
export const broadcastEncoderErrors = ['io-error', 'invalid-argument', 'permission-denied'] as const
export type BroadcastEncoderError = (typeof broadcastEncoderErrors)[number]

export const broadcastOverloadStates = ['normal', 'strained', 'overloaded', 'recovering'] as const
export type BroadcastOverloadState = (typeof broadcastOverloadStates)[number]

export const broadcastTransportStages = ['opening', 'writing', 'unknown'] as const
export const broadcastConnectionCauses = [
  'dns',
  'connect-refused',
  'connect-timeout',
  'tls-handshake',
  'tls-certificate',
  'peer-reset',
  'peer-closed',
  'open-io',
  'mux-write',
] as const
export type BroadcastConnectionCause = (typeof broadcastConnectionCauses)[number]
