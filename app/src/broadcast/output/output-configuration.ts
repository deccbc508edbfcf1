import type { BroadcastAudioLevel } from '../devices/audio-level.ts'
import type { BroadcastCompositionInput } from '../devices/composition-input.ts'
import type { BroadcastMixerState } from '../devices/mixer.ts'
import type { BroadcastCaptureBinding } from '../devices/sound-rules.ts'
import type { BroadcastCanvas, CanvasSize } from '../shared/canvas.ts'
import type { BroadcastAudioFailure } from '../shared/sound.ts'
import type { PageSoundObservation } from '../shared/sound-observation.ts'
import type { MediaAction, SceneMediaStatus } from './media-status.ts'
import type { FrozenGraphics } from './prepared-graphics.ts'

/** Everything that the output's page needs to compose a prepared plan. */
export interface OutputConfiguration {
  input: BroadcastCompositionInput
  graphics: FrozenGraphics[]
  bindings: BroadcastCaptureBinding[]
  /** The encoded height of a landscape picture. */
  streamResolution?: 720 | 1080
  fps?: 30 | 60
}

/** Why an output ended by itself. */
export interface OutputEnd {
  /** A sentence for the creator; empty when it was closed. */
  words: string
  audioFailure: BroadcastAudioFailure | null
  sound: PageSoundObservation | null
  /** The id of the camera, screen or sound that was the reason. */
  input?: string | undefined
}

/** The answer of a page whose sound has no port. */
export interface PulledSound {
  /** The next packet, its samples in base64; nothing while none waits; or why the sound has stopped. */
  value: { sequence: number; samples: string } | BroadcastAudioFailure | null
  observation: PageSoundObservation | null
}

/** What the creator sees and hears of an output while it runs. */
export interface OutputReadings {
  levels: BroadcastAudioLevel[]
  media: SceneMediaStatus[]
}

/** What the main process asks of the output's page, as `QIVBroadcastOutput`. Everything crosses as JSON. */
export interface OutputPageCalls {
  /** Settles once everything is drawn and every device is open. */
  prepareOutput(configuration: OutputConfiguration): Promise<CanvasSize>
  /** From now on, the page takes the port that comes with this word. */
  bindOutputAudioPort(nonce: string): boolean
  waitForOutputEnd(): Promise<OutputEnd>
  /** Puts the output on air: sound runs, films play, and the overlay pages begin to move. */
  startOutputAudio(): Promise<void>
  /** Gives the next packet of sound when no port was bound. */
  pullOutputAudio(): PulledSound
  /** Answers the scene that the canvas shows now. */
  takeOutput(sceneId: string, canvas?: BroadcastCanvas): Promise<string>
  replaceAutomaticCapture(deviceId: string, key: string | null): Promise<string>
  /** Lets the creator hear the mix on their own computer. Nothing leaves it. */
  monitorOutput(): Promise<void>
  mixOutput(state: BroadcastMixerState): void
  readOutput(): OutputReadings
  controlOutputMedia(id: string, action: MediaAction): Promise<void>
}
