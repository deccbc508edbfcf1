import type { BroadcastCanvas } from './canvas.ts'
import type { BroadcastRecordingFailure } from './recording-failure.ts'

export const broadcastRecordingPhases = [
  'idle',
  'prepared',
  'starting',
  'recording',
  'finalizing',
  'completed',
  'failed',
  /** Nobody knows whether it still runs. Stop finds out. */
  'unconfirmed',
] as const
export type BroadcastRecordingPhase = (typeof broadcastRecordingPhases)[number]

export interface BroadcastLastRecording {
  /** It is complete, and plays. */
  valid: boolean
  /** The file. One that isn't valid holds what was recorded until it ended. */
  output?: string
  failure?: BroadcastRecordingFailure
}

export interface BroadcastRecordingState {
  sessionId: string
  creatorId: string
  /** What the next command must name, so that nothing is done twice or too late. */
  revision: number
  phase: BroadcastRecordingPhase
  recordingAvailable: boolean
  /** What can be recorded or streamed now. */
  prepared: { id: string; mode: BroadcastCanvas | 'dual'; scenes: { id: string; name: string }[] }[]
  activeScene: string
  /** What the encoder told last, by its own names. */
  progress: Record<string, string>
  lastRecording: BroadcastLastRecording | null
}

/** While one of these lasts, nothing else may use the encoder. */
export function isRecording(phase: BroadcastRecordingPhase): boolean {
  return ['starting', 'recording', 'finalizing', 'unconfirmed'].includes(phase)
}

/** How much of a recording is written, in seconds; nothing while nobody knows. */
export function recordedSeconds({ out_time_us, out_time_ms }: Record<string, string>): number | undefined {
  // Both are microseconds, whatever the second one is called.
  const written = Number(out_time_us ?? out_time_ms ?? Number.NaN)
  return Number.isFinite(written) ? written / 1_000_000 : undefined
}
