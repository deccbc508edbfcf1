import type { BroadcastDestinationSummary, BroadcastRouteSummary } from '../destinations/routes.ts'
import type { BroadcastVideoEncoder } from '../encoding/encoders.ts'
import type { LocalEncoderDiagnostic } from '../encoding/local-diagnostic.ts'
import type { BroadcastVideoSettings } from '../encoding/video-settings.ts'
import type { BroadcastLiveState } from '../shared/live-state.ts'
import type { BroadcastRecordingFailure } from '../shared/recording-failure.ts'
import type { BroadcastRecordingState } from '../shared/recording-state.ts'
import type { SoundAssociation, SoundObservationV1 } from '../shared/sound-observation.ts'
import type { SystemPerformance } from '../shared/system-performance.ts'

export interface BroadcastPreviewState {
  active: boolean
  ready: boolean
}

/** Everything that the studio shows of outputs. It holds no key, no device's name and no program's own words. */
export interface BroadcastOutputStatus {
  /** Null while nothing runs. */
  performance: SystemPerformance | null
  diagnostics: {
    soundObservation?: SoundObservationV1
    soundAssociations?: readonly SoundAssociation[]
    localCheck: LocalEncoderDiagnostic | null
    /** Of the last recording. */
    recordingFailure: BroadcastRecordingFailure | null
    platform: string
    architecture: string
  }
  appVersion: string
  videoSettings: BroadcastVideoSettings | null
  preview: BroadcastPreviewState
  destination: BroadcastDestinationSummary
  /** Null while the list can't be read. */
  routes: BroadcastRouteSummary[] | null
  /** An encoder is ready for this creator. */
  runtimeReady: boolean
  encoder: BroadcastVideoEncoder | null
  live: BroadcastLiveState
  recording: BroadcastRecordingState
  /** The id of the camera, screen or sound with which the last output ended. */
  endedInput: string | null
}
